/** One request of a visitor, and the way of its answer to him. */
import type { IncomingMessage, ServerResponse } from "node:http";
import { type Jawaban, kirim } from "./jawaban.ts";
import { type KukiSitus, kukiSitus, susunKuki } from "./kuki-sesi.ts";
import { type Alamat, bacaKuki, sambunganAman } from "./permintaan.ts";
import {
  bacaTahap,
  sampaiDiTujuan,
  type Tahap,
  type Tujuan,
  tahapBerikut,
} from "./tahap-formulir.ts";

export class Kunjungan {
  readonly permintaan: IncomingMessage;
  readonly tujuan: ServerResponse;
  readonly kuki: Readonly<Record<string, string>>;
  readonly namaKuki: KukiSitus;
  readonly tahap: Tahap;
  /** The answer shows the visitor what became of his form. */
  ditunggu = false;
  private readonly terakhir: boolean;
  private yangDiminta: Tujuan = { alamat: "" };

  /** `terakhir`: the connection ends with the answer. */
  constructor(permintaan: IncomingMessage, tujuan: ServerResponse, terakhir: boolean) {
    this.permintaan = permintaan;
    this.tujuan = tujuan;
    this.namaKuki = kukiSitus(permintaan.headers);
    this.terakhir = terakhir;
    this.kuki = bacaKuki(permintaan.headers.cookie);
    this.tahap = bacaTahap(this.kuki[this.namaKuki.tahap]);
  }

  /** Whether the visitor's browser would keep a cookie that is for safe connections only. */
  get aman(): boolean {
    return sambunganAman(this.permintaan);
  }

  kenali({ jalur, kueri }: Alamat): void {
    this.yangDiminta = { alamat: jalur + kueri, cara: this.permintaan.headers.accept };
    this.ditunggu = sampaiDiTujuan(this.tahap, this.yangDiminta);
  }

  balas(jawaban: Jawaban): void {
    this.catatTerlihat(jawaban);
    kirim(this.tujuan, jawaban, this.terakhir);
  }

  /** To be called before an answer leaves. */
  catatTerlihat(jawaban: Jawaban): void {
    if (!this.ditunggu || this.tujuan.headersSent) return;
    const tahap = tahapBerikut(this.tahap, jawaban, this.yangDiminta);
    this.tujuan.appendHeader("set-cookie", susunKuki(this.namaKuki.tahap, tahap, this.aman));
  }
}
