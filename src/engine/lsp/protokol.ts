/** The records of the language-server protocol as this server sends and reads them. */

/** Both count from 0; `character` counts UTF-16 units. */
export interface PosisiLsp {
  line: number;
  character: number;
}

export interface RentangLsp {
  start: PosisiLsp;
  end: PosisiLsp;
}

export interface Lokasi {
  uri: string;
  range: RentangLsp;
}

export interface SuntinganTeks {
  range: RentangLsp;
  newText: string;
}

/** Document uri → its edits. */
export interface SuntinganRuangKerja {
  changes: Record<string, SuntinganTeks[]>;
}

/** 1 is an error, 2 a warning. */
export type Keparahan = 1 | 2;

export interface Diagnostik {
  range: RentangLsp;
  severity: Keparahan;
  code: string;
  source: "kawung";
  message: string;
  data?: {
    /** A name to write instead. */
    saran?: string;
    /** The edits that would mend it. */
    perbaikan?: SuntinganTeks[];
    /** What the change is called, where what it writes does not tell. */
    judulPerbaikan?: string;
    /** A comment above its line may silence it. */
    abaikanDi?: number;
  };
}

export interface Hover {
  contents: { kind: "markdown"; value: string };
  range: RentangLsp;
}

/** 2 is a read, 3 a write. */
export interface Sorotan {
  range: RentangLsp;
  kind: 2 | 3;
}

export interface NamaTersiap {
  range: RentangLsp;
  placeholder: string;
}

export interface SimbolDokumen {
  name: string;
  detail: string;
  kind: number;
  range: RentangLsp;
  selectionRange: RentangLsp;
  children: SimbolDokumen[];
}

/** Whole lines, from 0. */
export interface Lipatan {
  startLine: number;
  endLine: number;
  kind?: "imports";
}

export interface AksiKode {
  title: string;
  kind: "quickfix";
  diagnostics: Diagnostik[];
  isPreferred: boolean;
  edit: SuntinganRuangKerja;
}

export interface ItemLengkapi {
  label: string;
  kind: number;
  detail?: string;
  sortText?: string;
  documentation?: string | { kind: "markdown"; value: string };
  filterText?: string;
  textEdit: SuntinganTeks;
  /** The new text is a snippet. */
  insertTextFormat?: 2;
}

export interface DaftarLengkapi {
  isIncomplete: false;
  items: ItemLengkapi[];
}
