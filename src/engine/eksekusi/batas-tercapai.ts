/** What a tick throws when the run has reached a limit. A program may catch it, but does not go on. */
export abstract class BatasTercapai extends Error {
  abstract readonly penghenti: "waktu" | "memori";
}

export class BatasWaktu extends BatasTercapai {
  override readonly name = "BatasWaktu";
  readonly penghenti = "waktu";

  /** Where the program was says something only of a loop that has no end. */
  constructor(pesan: string, diPerulangan = false) {
    super(pesan);
    if (!diPerulangan) this.stack = undefined;
  }
}

export class BatasMemori extends BatasTercapai {
  override readonly name = "BatasMemori";
  readonly penghenti = "memori";
}
