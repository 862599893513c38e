/** Sends the forms of a previewed page to the IDE, since the page itself may submit none. */
import { MAX_FORM_ENTRIES, MAX_FORM_NAME_CHARS, MAX_FORM_VALUE_CHARS } from "../forms.ts";
import { buildPageMessage } from "../page-message.ts";
import { resolveAddress } from "./page-address.ts";

export function captureForms(send: (text: string) => void): void {
  // The page's handlers on the form or on the document run first and may have dealt with it.
  window.addEventListener("submit", (event) => {
    try {
      capture(event, send);
    } catch {
      // The page goes on as if nothing was sent.
    }
  });
}

function capture(event: SubmitEvent, send: (text: string) => void): void {
  const form = event.target;
  if (event.defaultPrevented || !(form instanceof HTMLFormElement)) return;
  const { submitter } = event;
  // What the button says about the submission wins over the form.
  const option = (name: string) => read(submitter, `form${name}`) ?? read(form, name) ?? "";
  const method = option("method").toLowerCase();
  if (method === "dialog") return;
  event.preventDefault();

  const entries: [string, string][] = [];
  let hasFiles = false;
  for (const [name, value] of collect(form, submitter)) {
    if (typeof value !== "string") {
      hasFiles = true;
    } else if (entries.length < MAX_FORM_ENTRIES) {
      entries.push([name.slice(0, MAX_FORM_NAME_CHARS), value.slice(0, MAX_FORM_VALUE_CHARS)]);
    }
  }
  const action = option("action");
  const enctype = option("enctype").toLowerCase();
  const isKnown = enctype === "multipart/form-data" || enctype === "text/plain";
  send(
    buildPageMessage("form-submit", {
      metode: method === "post" ? "POST" : "GET",
      action: action === "" ? "" : resolveAddress(action),
      enctype: isKnown ? enctype : "application/x-www-form-urlencoded",
      entries,
      berkas: hasFiles,
    }),
  );
}

/** A form's fields hide its own properties of the same names. */
function read(element: HTMLElement | null, name: string): string | null {
  return element && Element.prototype.getAttribute.call(element, name);
}

function collect(form: HTMLFormElement, submitter: HTMLElement | null): FormData {
  try {
    const data = new FormData(form, submitter);
    const name = read(submitter, "name");
    const value = read(submitter, "value") ?? "";
    const isImage = read(submitter, "type")?.toLowerCase() === "image";
    // Older browsers leave the button out.
    if (name && !isImage && !data.getAll(name).includes(value)) data.append(name, value);
    return data;
  } catch {
    return new FormData(form);
  }
}
