// Time-based one-time codes (RFC 6238) as authenticator apps make them: SHA-1, six digits, 30 seconds.
import { createHmac, randomBytes } from "node:crypto";

const alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZ234567";
const stepMs = 30_000;

export const newTotpSecret = () => toBase32(randomBytes(20));

export const isTotpSecret = (text: string) => Array.from(text).every((letter) => alphabet.includes(letter));

export const stepAt = (now: number) => Math.floor(now / stepMs);

/** How long the present code still works. */
export const secondsLeft = (now: number) => Math.ceil((stepMs - (now % stepMs)) / 1000);

export function codeOfStep(secret: string, step: number): string {
  const counter = Buffer.alloc(8);
  counter.writeBigUInt64BE(BigInt(step));
  const mac = createHmac("sha1", fromBase32(secret)).update(counter).digest();
  const offset = mac.readUInt8(mac.length - 1) & 0x0f;
  return String((mac.readUInt32BE(offset) & 0x7fffffff) % 1_000_000).padStart(6, "0");
}

/** The step that this code belongs to. One step early or late is fine, since clocks differ and people type slowly. */
export function stepOfCode(secret: string, code: string, now: number): number | undefined {
  const present = stepAt(now);
  return [present, present - 1, present + 1].find((step) => codeOfStep(secret, step) === code);
}

function toBase32(bytes: Uint8Array): string {
  const bits = Array.from(bytes, (byte) => byte.toString(2).padStart(8, "0")).join("");
  return (bits.match(/.{5}/g) ?? []).map((five) => alphabet.charAt(Number.parseInt(five, 2))).join("");
}

function fromBase32(text: string): Uint8Array {
  const bits = Array.from(text, (letter) => {
    const value = alphabet.indexOf(letter);
    if (value < 0) throw new Error("a one-time code's key is not base32");
    return value.toString(2).padStart(5, "0");
  }).join("");
  return Uint8Array.from(bits.match(/.{8}/g) ?? [], (eight) => Number.parseInt(eight, 2));
}
