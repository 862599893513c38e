/**
 * Ways into the network that a page's policy leaves open in some browsers: connections from browser to browser, and
 * frames. Their markup is gone from the page's text; here they go from whatever its scripts make. What is used for
 * that is taken from the browser before they run.
 */
import "./page-window.ts";
import { framelessName, withoutFrames } from "../frameless.ts";

const { apply } = Reflect;
const { exec } = RegExp.prototype;
const { slice } = String.prototype;
/** A tag whose name may go on in the next text. */
const OPEN_TAG = /<[^\s>]*$/;
/** In XML such a text can hold markup in which letters are written as references. */
const ENTITY = /<!ENTITY/;

export function closeWaysOut(): void {
  // The last one builds elements whose texts don't pass through the policy below.
  for (const name of ["RTCPeerConnection", "webkitRTCPeerConnection", "XSLTProcessor"]) {
    Reflect.deleteProperty(window, name);
  }
  // The browser hands every text that is to become markup to this one policy, and allows no other.
  window.trustedTypes?.createPolicy("default", {
    createHTML: (html) => (apply(exec, ENTITY, [html]) ? "" : withoutFrames(html)),
    createScript: (script) => script,
    createScriptURL: (address) => address,
  });
  // Libraries that find it make policies of their own.
  Reflect.deleteProperty(window, "trustedTypes");
  makeNoFrames();
  writeWholeTags();
}

function makeNoFrames(): void {
  const { createElement, createElementNS } = Document.prototype;
  const { define } = CustomElementRegistry.prototype;
  Object.assign(Document.prototype, {
    createElement(name: unknown, options: unknown): unknown {
      return apply(createElement, this, [framelessName(`${name}`), options]);
    },
    createElementNS(space: unknown, name: unknown, options: unknown): unknown {
      return apply(createElementNS, this, [space, framelessName(`${name}`), options]);
    },
  });
  CustomElementRegistry.prototype.define = function (name, maker, options) {
    const base = options?.extends;
    const kept = base === undefined ? undefined : { extends: framelessName(`${base}`) };
    apply(define, this, [name, maker, kept]);
  };
}

/** A name may be written into a document in pieces. */
function writeWholeTags(): void {
  const { write } = Document.prototype;
  const begun = new WeakMap<Document, string>();
  const { get, set } = WeakMap.prototype;
  const writeText = (target: Document, texts: readonly unknown[], end: string) => {
    let text: string = apply(get, begun, [target]) ?? "";
    for (let i = 0; i < texts.length; i++) text += `${texts[i]}`;
    text += end;
    const tag: RegExpExecArray | null = apply(exec, OPEN_TAG, [text]);
    const length = tag?.index ?? text.length;
    apply(set, begun, [target, apply(slice, text, [length])]);
    apply(write, target, [apply(slice, text, [0, length])]);
  };
  Document.prototype.write = function (...texts) {
    writeText(this, texts, "");
  };
  Document.prototype.writeln = function (...texts) {
    writeText(this, texts, "\n");
  };
}
