// Passwords are kept as scrypt hashes, each with its own salt: "<salt>.<hash>", both in base64.
import { randomBytes, scryptSync, timingSafeEqual } from "node:crypto";

const length = 32;

/** Whether a new password is good enough. */
export const isSafePassword = (password: string): boolean =>
  password.length >= 8 && /\p{L}/u.test(password) && /\p{N}/u.test(password);

export function hashPassword(password: string): string {
  const salt = randomBytes(16);
  return `${salt.toString("base64")}.${scryptSync(password, salt, length).toString("base64")}`;
}

/** Takes as long without a stored hash and answers false, so that the time doesn't tell which accounts exist. */
export function passwordMatches(stored: string | undefined, password: string): boolean {
  const [salt = "", hash = ""] = (stored ?? `${randomBytes(16).toString("base64")}.`).split(".");
  const expected = Buffer.from(hash, "base64");
  const actual = scryptSync(password, Buffer.from(salt, "base64"), length);
  return actual.length === expected.length && timingSafeEqual(actual, expected);
}
