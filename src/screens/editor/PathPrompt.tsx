import { NamePrompt } from "../../ui/dialog/NamePrompt.tsx";
import {
  createFile,
  createFolder,
  currentEditorEpoch,
  type OperationResult,
  renamePath,
  WORKSPACE_CHANGED,
} from "../../workspace/store.ts";
import { type EditorView, getEditorView, show, useEditorView } from "./editor-view.ts";

type Request = NonNullable<EditorView["request"]>;

/** Asks for the path of a new file or folder, or for the new one of an old. */
export function PathPrompt() {
  const { request, refusal } = useEditorView((view) => ({
    request: view.request,
    refusal: view.refusal,
  }));
  return (
    <NamePrompt
      visible={request !== null}
      {...textsOf(request)}
      error={refusal}
      onSubmit={submit}
      onClose={() => show({ request: null })}
    />
  );
}

function textsOf(request: Request | null) {
  if (request?.kind === "rename") {
    return {
      title: "Ganti nama / pindahkan",
      hint: `Dari: ${request.target}`,
      initial: request.target,
      confirmLabel: "Terapkan",
    };
  }
  return {
    title: request?.kind === "folder" ? "Folder baru" : "Berkas baru",
    hint: "Jalur relatif, mis. halaman/kontak.indo",
    initial: request?.initial,
    confirmLabel: "Buat",
  };
}

/** A refused name stays in the field, with the reason. */
function submit(text: string): void {
  const { request } = getEditorView();
  if (!request) return;
  const result = perform(request, text);
  if (!result.ok) show({ refusal: result.message });
  else if (request.kind === "file") show({ request: null, refusal: null, drawer: false });
  else show({ request: null, refusal: null });
}

function perform(request: Request, text: string): OperationResult {
  if (request.epoch !== currentEditorEpoch()) return { ok: false, message: WORKSPACE_CHANGED };
  switch (request.kind) {
    case "file":
      return createFile(text);
    case "folder":
      return createFolder(text);
    case "rename":
      return renamePath(request.target, text);
  }
}
