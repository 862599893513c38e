/**
 * The way of a project, in and out: first a plan of what will be copied (`copy-plan.ts`), and a question. A folder
 * that comes in is copied into a staging folder, many small files in one request, and takes the workspace's place
 * in one step; until then the old project stays whole. A folder that goes out is copied into a hidden folder at its
 * destination before any file there is replaced. One lock in the store lets no second transfer begin.
 */
import { askBeforeLeaving } from "../../platform/page-leaving.ts";
import { beginTransfer } from "../../workspace/store.ts";
import { isCancellation } from "./copy-progress.ts";

export type TransferFailure = { ok: false; cancelled?: boolean; message: string };

/**
 * Runs one transfer while no other one does. Until it ends the browser asks before the page closes.
 * A cancellation becomes a result, every other failure is thrown.
 */
export async function runTransfer<Result>(
  label: string,
  work: () => Promise<Result>,
): Promise<Result | TransferFailure> {
  const transfer = beginTransfer(label);
  if (!transfer.ok) return transfer;
  const stopAsking = askBeforeLeaving();
  try {
    return await work();
  } catch (error) {
    if (!isCancellation(error)) throw error;
    return { ok: false, cancelled: true, message: error.message };
  } finally {
    stopAsking();
    transfer.end();
  }
}
