/**
 * Ways into the network that a page's policy leaves open in some browsers: a connection from browser to
 * browser, also from a document inside the page, which would have all that was taken away here.
 */
import "./page-window.ts";

export function closeWaysOut(): void {
  for (const name of ["RTCPeerConnection", "webkitRTCPeerConnection"]) {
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
}

/** Written with a reference the name is the same in a text, and no name of an attribute. */
function withoutDocuments(html: string): string {
  return html.replace(/s(?=rcdoc)/gi, (letter) => `&#${letter.charCodeAt(0)};`);
}
