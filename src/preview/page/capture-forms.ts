/**
 * Sends the forms of a previewed page to the IDE, since the page itself may submit none.
 *
 * This file's function runs in the page from its text: it uses nothing but its arguments and what
 * every page has.
 */
import "./page-window.ts";

export interface FormCaptureConfig {
  /** The address to which a form's action is relative. */
  base: string;
  maxEntries: number;
  maxNameChars: number;
  maxValueChars: number;
}

export function captureForms(config: FormCaptureConfig): void {
  if (window.__kwgPreviewForm) return;
  window.__kwgPreviewForm = true;

  // A form's fields hide its own properties of the same names.
  const read = (element: HTMLElement | null, name: string) =>
    element && Element.prototype.getAttribute.call(element, name);

  const collect = (form: HTMLFormElement, submitter: HTMLElement | null) => {
    try {
      return new FormData(form, submitter);
    } catch {
      return new FormData(form);
    }
  };

  const resolve = (action: string) => {
    try {
      return new URL(action, config.base).href;
    } catch {
      return action;
    }
  };

  // The page's handlers on the form or on the document run first and may have dealt with it.
  window.addEventListener("submit", (event) => {
    try {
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
        } else if (entries.length < config.maxEntries) {
          entries.push([name.slice(0, config.maxNameChars), value.slice(0, config.maxValueChars)]);
        }
      }
      const action = option("action");
      const enctype = option("enctype").toLowerCase();
      const isKnown = enctype === "multipart/form-data" || enctype === "text/plain";
      window.__kwgPreviewSend?.(
        JSON.stringify({
          __kwgPreview: 1,
          kind: "form-submit",
          metode: method === "post" ? "POST" : "GET",
          action: action === "" ? "" : resolve(action),
          enctype: isKnown ? enctype : "application/x-www-form-urlencoded",
          entries,
          berkas: hasFiles,
        }),
      );
    } catch {
      // The page goes on as if nothing was sent.
    }
  });
}
