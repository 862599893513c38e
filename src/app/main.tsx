/*
 * Sets up input handling, then hands the route table to the router; without an element "app"
 * nothing is drawn.
 */
import "../ui/base.css";
import { refuseDroppedFiles } from "../platform/dropped-files.ts";
import { followInputDevices } from "../platform/input-devices.ts";
import { followMouse } from "../ui/mouse.ts";
import { startRouter } from "./router.tsx";
import { ctx } from "./routes.ts";

followInputDevices();
followMouse();
refuseDroppedFiles();
const container = document.getElementById("app");
if (container) startRouter(ctx, container);
