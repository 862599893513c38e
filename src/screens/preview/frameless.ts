/**
 * Takes frames and links to other resources out of markup. In a preview they show nothing, and each is a way out of
 * it: the browser connects to the host that one names, and a document inside the page would lack the rules that the
 * page's first script sets.
 * Whatever else the text says, an element comes only from "<" and its name right behind it, so nobody has to know
 * here what is markup and what is not.
 */

/** What stands where a frame would: as large as that, or with the text that it has for browsers without frames. */
const STAND_INS: Readonly<Record<string, string>> = {
  iframe: "canvas",
  fencedframe: "canvas",
  frameset: "div",
  frame: "wbr",
  embed: "wbr",
  object: "span",
  link: "wbr",
};
const NAMES = Object.keys(STAND_INS).join("|");
/** In XML a name may have another one before it, with a colon between them. */
const TAG = new RegExp(`<(/?)(?:[^\\s<>/:]+:)?(${NAMES})(?=[\\s/>]|$)`, "gi");
const NAME = new RegExp(`^(?:[^:]*:)?(${NAMES})$`, "i");

/** Taken before a page can put others in their place. */
const { apply } = Reflect;
const { exec } = RegExp.prototype;
const { slice, toLowerCase } = String.prototype;

export function withoutFrames(markup: string): string {
  let kept = "";
  let end = 0;
  TAG.lastIndex = 0;
  for (let tag = find(TAG, markup); tag; tag = find(TAG, markup)) {
    kept += `${apply(slice, markup, [end, tag.index])}<${tag[1]}${standIn(tag[2])}`;
    end = TAG.lastIndex;
  }
  return kept + apply(slice, markup, [end]);
}

/** The name of the element that may be made when one of this name is asked for. */
export function framelessName(name: string): string {
  const frame = find(NAME, name);
  return frame ? standIn(frame[1]) : name;
}

function find(pattern: RegExp, text: string): RegExpExecArray | null {
  return apply(exec, pattern, [text]);
}

function standIn(name = ""): string {
  return STAND_INS[apply(toLowerCase, name, [])] ?? "span";
}
