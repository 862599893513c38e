/** Answers for `node:fs` inside the app. */
import { fsProxy } from "../vfs.ts";

export const {
  existsSync,
  statSync,
  lstatSync,
  readFileSync,
  readdirSync,
  writeFileSync,
  copyFileSync,
  mkdirSync,
  rmSync,
  unlinkSync,
  renameSync,
  realpathSync,
  chmodSync,
} = fsProxy;

export default fsProxy;
