// Passwords are kept as scrypt hashes, each with its own salt: "<salt>.<hash>.<parameters>", the first two in base64.
// Hashing is slow on purpose. It runs beside the server's one thread, so that nobody else waits for it.
import { randomBytes, randomInt, type ScryptOptions, scrypt, scryptSync, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";

const length = 32;

/**
 * Cost, block size, parallelization. They can be raised at any time: a hash with others still works, and is replaced at
 * the next right password.
 */
const PARAMETERS = "16384.8.1";
/** Those of the first hashes, which don't name any. */
const FIRST_PARAMETERS = "16384.8.1";

const deriveNow = promisify<string, Uint8Array, number, ScryptOptions, Buffer>(scrypt);

/** Node has four threads for slow work. Passwords leave one free, so that pages can be compressed meanwhile. */
const lines: Promise<unknown>[] = Array(3).fill(Promise.resolve());
let turn = 0;

function derive(...given: Parameters<typeof deriveNow>): Promise<Buffer> {
  const line = turn++ % lines.length;
  const derived = Promise.resolve(lines[line]).then(() => deriveNow(...given));
  lines[line] = derived.catch(() => {});
  return derived;
}

/** Whether a new password is good enough. */
export const isSafePassword = (password: string): boolean =>
  password.length >= 8 && /\p{L}/u.test(password) && /\p{N}/u.test(password);

/** Three groups without letters and digits that look alike, easy to read and type. */
export function drawPassword(): string {
  const letters = "abcdefghjkmnpqrstuvwxyz23456789";
  const group = () => Array.from({ length: 4 }, () => letters[randomInt(letters.length)]).join("");
  const password = [group(), group(), group()].join("-");
  // A few have no digit.
  return isSafePassword(password) ? password : drawPassword();
}

export const hashPassword = (password: string): Promise<string> => hashWith(password, randomBytes(16));

/** Keeps everybody waiting. Only for the start, when there is nobody yet. */
export function hashPasswordAtStart(password: string): string {
  const salt = randomBytes(16);
  return join(salt, scryptSync(password, salt, length, optionsOf(PARAMETERS)));
}

export type CheckedPassword = {
  isRight: boolean;
  /** To be stored in place of the old one, if the password is right. Undefined when that is still good. */
  renewedHash?: string;
};

/** Takes as long without a stored hash and answers false, so that the time doesn't tell which accounts exist. */
export async function checkPassword(stored: string | undefined, password: string): Promise<CheckedPassword> {
  const [salt, expected, parameters] = stored
    ? parse(stored)
    : [randomBytes(16), Buffer.alloc(0), PARAMETERS];
  const isOld = stored !== undefined && !stored.endsWith(`.${PARAMETERS}`);
  // At the same time, and for wrong passwords too: otherwise an old hash could be told by the time as well.
  const [actual, renewedHash] = await Promise.all([
    derive(password, salt, length, optionsOf(parameters)),
    isOld ? hashWith(password, salt) : undefined,
  ]);
  return { isRight: actual.length === expected.length && timingSafeEqual(actual, expected), renewedHash };
}

/** Whether two hashes are of one password. A renewed hash keeps its salt, and a new password gets a new one. */
export const isSamePassword = (hash: string | undefined, other: string | undefined): boolean =>
  hash?.split(".")[0] === other?.split(".")[0];

const hashWith = async (password: string, salt: Buffer): Promise<string> =>
  join(salt, await derive(password, salt, length, optionsOf(PARAMETERS)));

const join = (salt: Buffer, hash: Buffer) =>
  `${salt.toString("base64")}.${hash.toString("base64")}.${PARAMETERS}`;

function parse(stored: string): [salt: Buffer, hash: Buffer, parameters: string] {
  const [salt = "", hash = "", ...parameters] = stored.split(".");
  return [Buffer.from(salt, "base64"), Buffer.from(hash, "base64"), parameters.join(".") || FIRST_PARAMETERS];
}

function optionsOf(parameters: string): ScryptOptions {
  const [cost = 0, blockSize = 0, parallelization = 0] = parameters.split(".").map(Number);
  return { cost, blockSize, parallelization, maxmem: 256 * cost * blockSize };
}
