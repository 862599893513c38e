/**
 * Stands in front of everything that puts another workspace in the place of this one: a shell that
 * still works in the old folder would be left in a deleted one.
 */
import { confirmAppDialog } from "../../../ui/dialog/queue.ts";
import {
  isTerminalSessionRunning,
  stopTerminalSessionForWorkspaceOp,
} from "./terminal-registry.ts";

export type TerminalGateResult =
  | { ok: true }
  /** `cancelled`: the user wants to keep the terminal, and knows it. Else the message says what failed. */
  | { ok: false; cancelled: boolean; message: string };

interface GateInput {
  /** As the user knows it: "Impor folder". */
  actionLabel: string;
  running: () => boolean;
  /** Ends all sessions; false or a rejection when one is left. */
  stop: () => Promise<boolean>;
  confirmStop: (actionLabel: string) => Promise<boolean>;
}

/** Asks, and ends the sessions, only when one runs. */
export function ensureTerminalStoppedFor(actionLabel: string): Promise<TerminalGateResult> {
  return resolveTerminalGate({
    actionLabel,
    running: isTerminalSessionRunning,
    stop: stopTerminalSessionForWorkspaceOp,
    confirmStop,
  });
}

export async function resolveTerminalGate({
  actionLabel,
  running,
  stop,
  confirmStop,
}: GateInput): Promise<TerminalGateResult> {
  if (!running()) return { ok: true };
  if (!(await confirmStop(actionLabel))) {
    return {
      ok: false,
      cancelled: true,
      message: `${actionLabel} dibatalkan; Terminal sistem tetap berjalan.`,
    };
  }
  const stopped = await stop().catch(() => false);
  // A session may have started meanwhile.
  if (stopped && !running()) return { ok: true };
  return {
    ok: false,
    cancelled: false,
    message:
      "Sesi Terminal sistem gagal diakhiri, jadi operasi tidak dilanjutkan. Akhiri sesi dari tab Terminal, lalu coba lagi.",
  };
}

function confirmStop(actionLabel: string): Promise<boolean> {
  return confirmAppDialog({
    title: "Terminal sistem masih berjalan",
    message: `Ada sesi Terminal sistem aktif di folder workspace saat ini. ${actionLabel} mengganti workspace, jadi semua sesi terminal harus diakhiri dulu agar shell tidak tertinggal di folder lama yang terhapus. Proses yang berjalan di terminal akan berhenti; riwayat tiap tab tetap tersimpan.`,
    confirmText: "Akhiri sesi & lanjut",
    destructive: true,
  });
}
