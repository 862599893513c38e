/**
 * The way of a project, in and out: first a plan of what will be copied (`copy-plan.ts`), and a question. A folder
 * that comes in is copied into a staging folder, many small files in one request, and takes the workspace's place
 * in one step; until then the old project stays whole, and its user can cancel. A folder that goes out is copied into
 * a hidden folder at its destination before any file there is replaced. One lock in the store lets no second transfer
 * begin.
 */

import { DeviceError } from "../../platform/device.ts";
import { askBeforeLeaving } from "../../platform/page-leaving.ts";
import { pickedFailure } from "../../platform/picked-failure.ts";
import { beginTransfer } from "../../workspace/store.ts";
import { Cancellation } from "./copy-progress.ts";

export type TransferFailure = { ok: false; cancelled?: boolean; message: string };

/**
 * Runs one transfer while no other one does. Until it ends the browser asks before the page closes.
 * A cancellation becomes a result, every other failure is thrown. `unchanged` says what a failure of browser
 * or device has left as it was; our own errors tell that themselves.
 */
export async function runTransfer<Result>(
  label: string,
  unchanged: string,
  work: () => Promise<Result>,
): Promise<Result | TransferFailure> {
  const transfer = beginTransfer(label);
  if (!transfer.ok) return transfer;
  const stopAsking = askBeforeLeaving();
  try {
    return await work();
  } catch (error) {
    if (error instanceof Cancellation) {
      return { ok: false, cancelled: true, message: error.message };
    }
    if (!(error instanceof DOMException || error instanceof DeviceError)) throw error;
    throw new Error(`${pickedFailure(error)}. ${unchanged}`);
  } finally {
    stopAsking();
    transfer.end();
  }
}
