/** Tells the addresses of the internet from those of this device and of the network around it. */
import { lookup } from "node:dns/promises";
import { BlockList, isIP, isIPv6 } from "node:net";

export interface AlamatIp {
  address: string;
  family: number;
}

/** Where no server of the internet stands. */
const SUBNET_KHUSUS = `
  0.0.0.0/8 10.0.0.0/8 100.64.0.0/10 127.0.0.0/8 169.254.0.0/16 172.16.0.0/12 192.0.0.0/24 192.0.2.0/24
  192.88.99.0/24 192.168.0.0/16 198.18.0.0/15 198.51.100.0/24 203.0.113.0/24 224.0.0.0/4 240.0.0.0/4
  ::/96 100::/64 2001::/23 2001:db8::/32 2002::/16 3fff::/20 5f00::/16 fc00::/7 fe80::/10 fec0::/10
  ff00::/8 64:ff9b:1::/48
`;
/** Mobile networks without IPv4 reach it by such addresses; the last four bytes are the real one. */
const AWALAN_NAT64 = "64:ff9b::";

const khusus = new BlockList();
for (const subnet of SUBNET_KHUSUS.trim().split(/\s+/)) {
  const [alamat, panjang] = subnet.split("/");
  khusus.addSubnet(alamat, Number(panjang), isIPv6(alamat) ? "ipv6" : "ipv4");
}

export function adalahPrivat(alamat: string): boolean {
  if (!isIPv6(alamat)) return khusus.check(alamat);
  // In one form, whatever zeros were written.
  const baku = new URL(`http://[${alamat.split("%")[0]}]`).hostname.slice(1, -1);
  if (baku.startsWith(AWALAN_NAT64)) return khusus.check(ipv4Di(baku.slice(AWALAN_NAT64.length)));
  return khusus.check(baku, "ipv6");
}

/** "c000:201" → "192.0.2.1" */
function ipv4Di(dua: string): string {
  const [tinggi, rendah] = ["0", ...dua.split(":")]
    .slice(-2)
    .map((n) => Number.parseInt(n, 16) || 0);
  return [tinggi >> 8, tinggi & 255, rendah >> 8, rendah & 255].join(".");
}

/** `hostname` is that of a URL. */
export async function cariAlamat(hostname: string): Promise<AlamatIp[]> {
  const nama = hostname.replace(/^\[|\]$/g, "");
  const family = isIP(nama);
  return family ? [{ address: nama, family }] : lookup(nama, { all: true });
}
