import "../ui/base.css";
import { startRouter } from "./router.tsx";
import { ctx } from "./routes.ts";

const container = document.getElementById("app");
if (container) startRouter(ctx, container);
