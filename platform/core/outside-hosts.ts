// For addresses that come from outside and that the platform itself calls: they must not lead it to this machine or
// into the network around it.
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
  // Not for one receiver alone, or for nobody.
  ["224.0.0.0", 3],
] as const) {
  inside.addSubnet(network, prefix);
}

const outside = new BlockList();
outside.addSubnet("2000::", 3, "ipv6");
// These carry an address of the older kind, which may be an inner one.
inside.addSubnet("2001::", 32, "ipv6");
inside.addSubnet("2002::", 16, "ipv6");

/**
 * Rejects what is not https, and a host with any address inside. A name that leads elsewhere a moment later, when it is
 * called, gets no further than the handshake: nothing inside has a certificate for it.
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
