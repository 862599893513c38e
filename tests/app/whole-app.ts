/** The app as users get it, with its navigation and its workspace in reach of the tests. */
import "../../src/app/main.tsx";
import * as navigation from "../../src/platform/navigation.ts";
import * as workspace from "../../src/workspace/store.ts";

const app = { ...navigation, workspace };
declare global {
  interface Window {
    app: typeof app;
  }
}
window.app = app;
