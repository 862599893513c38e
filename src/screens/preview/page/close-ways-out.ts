/**
 * Ways into the network that a page's policy leaves open in some browsers: a connection from browser to
 * browser, also from a document inside the page, which would have all that was taken away here. A page can
 * make such a document with the attribute "srcdoc" alone, and for that the name has to reach the browser in
 * some text.
 */
import "./page-window.ts";

const NAME = "srcdoc";

export function closeWaysOut(): void {
  // The last one builds elements whose texts don't pass through the policy below.
  for (const name of ["RTCPeerConnection", "webkitRTCPeerConnection", "XSLTProcessor"]) {
    Reflect.deleteProperty(window, name);
  }
  // The browser hands every text that is to become markup to this one policy, and allows no other.
  window.trustedTypes?.createPolicy("default", {
    createHTML: (html, _type, sink) => (/srcdoc/i.test(sink) ? "" : withoutDocuments(html)),
    createScript: (script) => script,
    createScriptURL: (address) => address,
  });
  // Libraries that find it make policies of their own.
  Reflect.deleteProperty(window, "trustedTypes");
  joinWrittenTexts();
}

function withoutDocuments(html: string): string {
  return (
    html
      .replace(/srcdoc/gi, ([first = "", ...rest]) => asReference(first) + rest.join(""))
      // In XML a text with a name of its own, whose letters may be written as references.
      .replaceAll("<!ENTITY", "<!entity")
  );
}

/** Written so, a letter is the same in a text, and none in the name of an attribute. */
function asReference(letter: string): string {
  return `&#${letter.charCodeAt(0)};`;
}

/** The name may be written into a document in pieces. */
function joinWrittenTexts(): void {
  const ends = new WeakMap<Document, string>();
  const { write } = Document.prototype;
  const writeText = (target: Document, text: string) => {
    const before = ends.get(target) ?? "";
    ends.set(target, (before + text).slice(1 - NAME.length));
    const start = (before + text).toLowerCase().indexOf(NAME);
    const isSplit = start >= 0 && start < before.length;
    write.call(target, isSplit ? asReference(text.charAt(0)) + text.slice(1) : text);
  };
  Document.prototype.write = function (...texts) {
    writeText(this, texts.join(""));
  };
  Document.prototype.writeln = function (...texts) {
    writeText(this, `${texts.join("")}\n`);
  };
}
