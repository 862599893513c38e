import { Fragment, memo } from "react";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { followLink } from "./docs-view.ts";
import type { DocSpan } from "./document.ts";

/** Running text with its code, its bold words and its links. */
export const Inline = memo(function Inline({ spans }: { spans: readonly DocSpan[] }) {
  return spans.map((span, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a document never changes
    <Span key={index} span={span} />
  ));
});

function Span({ span }: { span: DocSpan }) {
  const { styles } = useIdeStyles(createStyles);
  switch (span.t) {
    case "x":
      return span.x;
    case "b":
      return <strong style={styles.bold}>{span.x}</strong>;
    case "c":
      return <code style={{ ...styles.code, fontFamily: monoFamily() }}>{breakable(span.x)}</code>;
    case "a": {
      const [id, anchor] = span.h.split("#");
      return (
        <a
          href={`#${span.h}`}
          style={styles.link}
          onClick={(event) => {
            event.preventDefault();
            followLink({ id, anchor });
          }}
        >
          {span.x}
        </a>
      );
    }
  }
}

/** A long name may go on in the next line behind a dot or an underscore; a number may not. */
function breakable(code: string) {
  return code.split(/(?<=[\w)\]"]\.|\w[_/])(?=[a-z])/i).map((part, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a document never changes
    <Fragment key={index}>
      {index > 0 ? <wbr /> : null}
      {part}
    </Fragment>
  ));
}

const createStyles = styleFactory((colors) => ({
  bold: { fontWeight: 700 },
  code: {
    padding: "0.1em 0.35em",
    borderRadius: RADIUS.mark,
    backgroundColor: colors.panelRaised,
    color: colors.accent,
    fontSize: "0.875em",
    boxDecorationBreak: "clone",
    WebkitBoxDecorationBreak: "clone",
  },
  link: { color: colors.blue, textDecoration: "underline", textUnderlineOffset: "0.18em" },
}));
