/*
 * Checks that a declared content type and the first bytes of a file are compared by kind, not by
 * exact format.
 */
import { expect, test } from "vitest";
import { findFileType } from "./file-kinds.ts";

const png = "\x89PNG\r\n\x1a\n";
const webm = "\x1a\x45\xdf\xa3";
const html = "<!doctype html>";

test.each([
  ["image/jpeg", png, true],
  ["image/jpeg", webm, false],
  ["video/mp4", webm, true],
  ["video/quicktime", "\0\0\0\x14ftypqt  ", true],
  ["application/pdf", html, false],
  ["application/octet-stream", html, true],
])("declared as %s, a file that begins %j passes: %s", (contentType, start, passes) => {
  // In Latin-1 each character becomes one byte; UTF-8 would make two of "\x89" and spoil the mark.
  const bytes = Buffer.from(start, "latin1");
  expect(findFileType(contentType)?.kind.hasMark(bytes)).toBe(passes);
});

test("a type is stored under its first name; one that nobody takes is not found", () => {
  expect(findFileType("Image/JPG; charset=binary")?.type).toBe("image/jpeg");
  expect(findFileType("text/html")).toBeUndefined();
});
