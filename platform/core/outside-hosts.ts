// Checks addresses that came from outside before the platform calls them: they must not lead to this machine or the
// network around it.
import { lookup } from "node:dns/promises";
import { BlockList } from "node:net";
import { networkInterfaces } from "node:os";

const inside = new BlockList();
for (const [network, prefix] of [
  ["0.0.0.0", 8],
  ["10.0.0.0", 8],
  ["100.64.0.0", 10],
  ["127.0.0.0", 8],
  ["169.254.0.0", 16],
  ["172.16.0.0", 12],
  ["192.0.0.0", 24],
  ["192.168.0.0", 16],
  ["198.18.0.0", 15],
  // Multicast and reserved addresses.
  ["224.0.0.0", 3],
] as const) {
  inside.addSubnet(network, prefix);
}

const outside = new BlockList();
outside.addSubnet("2000::", 3, "ipv6");
// These contain an IPv4 address, which may be an inner one.
inside.addSubnet("2001::", 32, "ipv6");
inside.addSubnet("2002::", 16, "ipv6");

/**
 * Refuses everything but https, and hosts with an address in this network. A host may still change its address after
 * this check, but the call then fails in the handshake: nothing inside has a certificate for it.
 */
export async function refuseInsideHost({ protocol, hostname }: URL): Promise<void> {
  if (protocol !== "https:") throw new Error(`${protocol} is not https:`);
  const addresses = await lookup(hostname.replace(/^\[|\]$/g, ""), { all: true });
  if (!addresses.every(isOutside)) throw new Error(`${hostname} is in this network`);
}

function isOutside({ address, family }: { address: string; family: number }): boolean {
  const kind = family === 6 ? "ipv6" : "ipv4";
  const isOwn = Object.values(networkInterfaces()).some((own) => own?.some((one) => one.address === address));
  return !isOwn && !inside.check(address, kind) && (kind === "ipv4" || outside.check(address, kind));
}
