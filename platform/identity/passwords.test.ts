/*
 * Starts 24 hashes at once and checks that a gzip finishes before half of them, because passwords
 * leave a thread free for it.
 */
import { promisify } from "node:util";
import { gzip } from "node:zlib";
import { expect, test } from "vitest";
import { hashPassword } from "./passwords.ts";

test("other slow work doesn't wait for the passwords of many people", async () => {
  let hashed = 0;
  const hashes = Array.from({ length: 24 }, () => hashPassword("Garden 12").then(() => hashed++));
  await promisify(gzip)("a page");
  expect(hashed).toBeLessThan(12);
  await Promise.all(hashes);
  expect(hashed).toBe(24);
});
