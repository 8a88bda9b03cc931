import { BlockList, isIP, isIPv6 } from "node:net";

/** Without the brackets, port and IPv4 mapping that sockets and proxies add. */
export const bareAddress = (written: string) =>
  written
    .trim()
    .replace(/^\[(.*)\](:\d+)?$/, "$1")
    .replace(/^([\d.]+):\d+$/, "$1")
    .replace(/^::ffff:(?=\d+\.)/i, "");

/** Of an address or host name, with or without a port. */
export const isThisMachine = (host: string) =>
  /^(127(\.\d+){3}|::1|localhost(:\d+)?)$/i.test(bareAddress(host));

/** An address, or a range such as 10.0.0.0/8. */
export function isAddressRange(written: string): boolean {
  const [address = "", bits = "0", ...more] = written.split("/");
  const longest = { 0: -1, 4: 32, 6: 128 }[isIP(address)] ?? -1;
  return more.length === 0 && /^\d+$/.test(bits) && Number(bits) <= longest;
}

export function addressList(ranges: string[]): BlockList {
  const list = new BlockList();
  for (const range of ranges) {
    const [address = "", bits] = range.split("/");
    const family = isIPv6(address) ? "ipv6" : "ipv4";
    if (bits === undefined) list.addAddress(address, family);
    else list.addSubnet(address, Number(bits), family);
  }
  return list;
}
