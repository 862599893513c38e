/**
 * The app's own script in a previewed page. It runs before all others and leaves nothing of itself that they could
 * find: what it tells the app goes through a port of its own, and what it needs of the browser it takes now, since
 * the page may put something else there later.
 */
import { SETTINGS_ATTRIBUTE } from "../page-message.ts";
import { captureForms } from "./capture-forms.ts";
import { closeWaysOut } from "./close-ways-out.ts";
import { connectPage } from "./connect-page.ts";
import { endLoops } from "./end-loops.ts";
import { errorTeller, forwardErrors } from "./forward-errors.ts";
import { leaveFocus } from "./leave-focus.ts";
import { measureLoad } from "./measure-load.ts";
import { nameMissingServices } from "./missing-services.ts";
import type { PageSettings } from "./page-window.ts";
import { tellOfTouch } from "./tell-of-touch.ts";

const script = document.currentScript;
const settings: PageSettings = JSON.parse(script?.getAttribute(SETTINGS_ATTRIBUTE) ?? "");
script?.remove();

const { port1, port2 } = new MessageChannel();
window.parent.postMessage("", "*", [port2]);
// A call by its name would hand the port to whoever has changed the class of ports.
const post: (message: unknown) => void = port1.postMessage.bind(port1);
/** Always a text, whatever the page has made of texts: a touch is none. */
const send = (text: string) => post(`${text}`);

closeWaysOut();
tellOfTouch(post);
connectPage(settings, send);
leaveFocus();
endLoops(send);
const tellError = errorTeller(send);
nameMissingServices(tellError);
forwardErrors(tellError);
captureForms(send);
if (settings.isMeasured) measureLoad(send);
