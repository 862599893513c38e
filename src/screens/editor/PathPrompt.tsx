import { announce } from "../../platform/announcer.ts";
import { NamePrompt } from "../../ui/dialog/NamePrompt.tsx";
import { trimSlashes } from "../../workspace/model/path-name.ts";
import {
  createFile,
  createFolder,
  currentEditorEpoch,
  getState,
  type OperationResult,
  renamePath,
  useWorkspace,
  WORKSPACE_CHANGED,
} from "../../workspace/store.ts";
import {
  chooseFile,
  type EditorView,
  getEditorView,
  show,
  showNotice,
  useEditorView,
} from "./editor-view.ts";

type Request = NonNullable<EditorView["request"]>;

const DONE = { file: "Berkas baru", folder: "Folder baru", rename: "Nama kini" };

/** Asks for the path of a new file or folder, or for the new one of an old. */
export function PathPrompt() {
  const { request, refusal } = useEditorView((view) => ({
    request: view.request,
    refusal: view.refusal,
  }));
  const slowWork = useWorkspace((state) => state.slowWork);
  return (
    <NamePrompt
      visible={request !== null}
      {...textsOf(request)}
      error={refusal}
      progress={slowWork}
      onSubmit={(text) => void submit(text)}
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

/** What is being carried out: a second tap asks for nothing new. */
let submitted: Request | null = null;

/** A refused name stays in the field, with the reason. */
async function submit(text: string): Promise<void> {
  const { request } = getEditorView();
  if (!request || request === submitted) return;
  submitted = request;
  const result = await perform(request, text);
  submitted = null;
  const path = trimSlashes(text);
  const done = `${DONE[request.kind]}: ${path}`;
  // The prompt was closed meanwhile.
  if (getEditorView().request !== request) showNotice(result.ok ? done : result.message);
  else if (!result.ok) show({ refusal: result.message });
  else if (request.kind === "file") showNewFile();
  else {
    // Its row may stand anywhere in the list, and a neighbour where the question was asked.
    show({ request: null, refusal: null, entersRow: getEditorView().drawer ? path : null });
    announce(done);
  }
}

function showNewFile(): void {
  const { activePath } = getState();
  show({ request: null, refusal: null, drawer: false });
  if (activePath !== null) chooseFile(activePath);
}

async function perform(request: Request, text: string): Promise<OperationResult> {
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
