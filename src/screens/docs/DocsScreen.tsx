/** The Dokumentasi tab: the list of documents, and over it the one that is being read. */
import { type ReactNode, useEffect, useLayoutEffect, useState } from "react";
import { useBackLayer } from "../../platform/back.ts";
import { isFocusLost, rememberFocus } from "../../platform/focus-place.ts";
import { useInsets } from "../../platform/insets.ts";
import { useRouteParams } from "../../platform/navigation.ts";
import { useKeyboardHeight } from "../../ui/layout/keyboard.ts";
import { SafeArea } from "../../ui/layout/SafeArea.tsx";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { DocsList } from "./DocsList.tsx";
import { answerRequest, goBack, useDocsView } from "./docs-view.ts";
import { docById } from "./documents.ts";
import { Reader } from "./Reader.tsx";
import { prepareSearch } from "./search/search-docs.ts";

export default function DocsScreen() {
  const { styles } = useIdeStyles(createStyles);
  const request = useRouteParams("/docs");
  const { places } = useDocsView();
  const keyboard = useKeyboardHeight(useInsets().bottom);
  const place = places.at(-1);
  const doc = place && docById(place.target.id);

  useLayoutEffect(() => answerRequest(request), [request]);
  useEffect(prepareSearchInSteps, []);
  useBackLayer(place !== undefined, goBack);

  return (
    <SafeArea style={styles.screen}>
      {/* Hidden it stays as it was, for the way back. */}
      <div style={{ ...styles.list, display: doc ? "none" : "flex", paddingBottom: keyboard }}>
        <DocsList />
      </div>
      {place && doc ? (
        <InPlaceOfList>
          <Reader key={place.key} doc={doc} place={place} hasHistory={places.length > 1} />
        </InPlaceOfList>
      ) : null}
    </SafeArea>
  );
}

/** Gives the focus back to the row that led here, once the list is there again. */
function InPlaceOfList({ children }: { children: ReactNode }) {
  const [returnFocus] = useState(rememberFocus);
  useLayoutEffect(
    () => () =>
      queueMicrotask(() => {
        if (isFocusLost()) returnFocus();
      }),
    [returnFocus],
  );
  return children;
}

/** So that the first letter typed finds everything ready. Taps are answered between the steps. */
function prepareSearchInSteps(): () => void {
  let next = setTimeout(function step() {
    if (!prepareSearch()) next = setTimeout(step);
  });
  return () => clearTimeout(next);
}

const createStyles = styleFactory((colors) => ({
  screen: { backgroundColor: colors.canvas },
  list: { flexDirection: "column", flex: 1, minHeight: 0 },
}));
