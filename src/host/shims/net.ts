/** Answers for `node:net` inside the app: IP addresses as text, and lists of blocked ranges. */

export type Keluarga = "ipv4" | "ipv6";

interface Rentang {
  keluarga: Keluarga;
  awal: bigint;
  akhir: bigint;
}

const BIT: Record<Keluarga, number> = { ipv4: 32, ipv6: 128 };
/** "::ffff:0:0/96", in which IPv6 carries IPv4 addresses. */
const AWALAN_IPV4 = 0xffffn << 32n;

export function isIPv4(teks: string): boolean {
  return bacaIPv4(teks) !== null;
}

export function isIPv6(teks: string): boolean {
  return bacaIPv6(teks) !== null;
}

export function isIP(teks: string): 0 | 4 | 6 {
  return isIPv4(teks) ? 4 : isIPv6(teks) ? 6 : 0;
}

export class BlockList {
  private readonly rentang: Rentang[] = [];

  addAddress(alamat: string, keluarga: Keluarga = "ipv4"): void {
    this.addRange(alamat, alamat, keluarga);
  }

  addRange(awal: string, akhir: string, keluarga: Keluarga = "ipv4"): void {
    const rentang = { keluarga, awal: baca(awal, keluarga), akhir: baca(akhir, keluarga) };
    if (rentang.awal > rentang.akhir) throw new RangeError("Rentang alamat IP terbalik.");
    this.rentang.push(rentang);
  }

  addSubnet(jaringan: string, panjang: number, keluarga: Keluarga = "ipv4"): void {
    if (!Number.isInteger(panjang) || panjang < 0 || panjang > BIT[keluarga]) {
      throw new RangeError("Panjang awalan jaringan di luar batas.");
    }
    const sisa = BigInt(BIT[keluarga] - panjang);
    const awal = (baca(jaringan, keluarga) >> sisa) << sisa;
    this.rentang.push({ keluarga, awal, akhir: awal + (1n << sisa) - 1n });
  }

  check(alamat: string, keluarga: Keluarga = "ipv4"): boolean {
    let nilai = keluarga === "ipv4" ? bacaIPv4(alamat) : bacaIPv6(alamat);
    if (nilai === null) return false;
    let jenis = keluarga;
    if (keluarga === "ipv6" && nilai >> 32n === AWALAN_IPV4 >> 32n) {
      jenis = "ipv4";
      nilai &= 0xffffffffn;
    }
    const dicari = nilai;
    return this.rentang.some((r) => r.keluarga === jenis && r.awal <= dicari && dicari <= r.akhir);
  }
}

function baca(alamat: string, keluarga: Keluarga): bigint {
  const nilai = keluarga === "ipv4" ? bacaIPv4(alamat) : bacaIPv6(alamat);
  if (nilai === null) throw new TypeError(`Alamat IP tidak sah: ${alamat}`);
  return nilai;
}

function bacaIPv4(teks: string): bigint | null {
  const bagian = teks.split(".");
  if (bagian.length !== 4) return null;
  let nilai = 0n;
  for (const angka of bagian) {
    if (!/^(0|[1-9]\d{0,2})$/.test(angka) || Number(angka) > 255) return null;
    nilai = (nilai << 8n) | BigInt(angka);
  }
  return nilai;
}

function bacaIPv6(teks: string): bigint | null {
  const sisi = teks.split("::");
  if (sisi.length > 2) return null;
  const kiri = bacaKelompok(sisi[0], sisi.length === 1);
  const kanan = sisi.length === 2 ? bacaKelompok(sisi[1], true) : [];
  if (!kiri || !kanan) return null;
  const kosong = 8 - kiri.length - kanan.length;
  if (sisi.length === 2 ? kosong < 1 : kosong !== 0) return null;
  return [...kiri, ...Array(kosong).fill(0), ...kanan].reduce<bigint>(
    (nilai, kelompok) => (nilai << 16n) | BigInt(kelompok),
    0n,
  );
}

/** Groups of 16 bits; the last two may be written as an IPv4 address. */
function bacaKelompok(teks: string, bolehIPv4: boolean): number[] | null {
  if (teks === "") return [];
  const bagian = teks.split(":");
  const hasil: number[] = [];
  for (const [i, kelompok] of bagian.entries()) {
    const ekor = bolehIPv4 && i === bagian.length - 1 ? bacaIPv4(kelompok) : null;
    if (ekor !== null) hasil.push(Number(ekor >> 16n), Number(ekor & 0xffffn));
    else if (/^[0-9a-f]{1,4}$/i.test(kelompok)) hasil.push(Number.parseInt(kelompok, 16));
    else return null;
  }
  return hasil;
}

export default { isIP, isIPv4, isIPv6, BlockList };
