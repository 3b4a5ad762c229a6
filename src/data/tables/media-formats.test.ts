/*
 * Checks the lookups in the format table, the `accept` text built from it and the size limits.
 * Unknown or missing input must give null or false, not an error.
 */
import { expect, test } from "vitest";
import {
  acceptAttribute,
  canonicalExtForContentType,
  extAgreesWithContentType,
  formatForContentType,
  formatForExt,
  maxBytesForKind,
} from "./media-formats.ts";

test("a format is found by any of its content types and extensions, however they are written", () => {
  expect(formatForContentType("Image/JPEG ")?.format).toBe("jpeg");
  expect(formatForContentType("image/jpg")?.format).toBe("jpeg");
  expect(formatForContentType(null)).toBeNull();
  expect(formatForExt("JPG")?.format).toBe("jpeg");
  expect(formatForExt(".jpg")).toBeNull();
  // "image/heif" is the second type of its format, but the first extension is given.
  expect(canonicalExtForContentType("image/heif")).toBe("heic");
});

test.each([
  ["image/jpeg", "JPEG", true],
  ["image/jpeg", "png", false],
  ["image/jpeg", "", false],
  ["text/html", "html", false],
])("%s and the extension '%s' agree: %s", (contentType, ext, agree) => {
  expect(extAgreesWithContentType(contentType, ext)).toBe(agree);
});

test("a file input takes the formats of the kinds asked for, types before extensions", () => {
  // The PDF comes first although video was asked for first: the table sets the order.
  expect(acceptAttribute(["video", "pdf"])).toBe(
    "application/pdf,video/mp4,video/webm,video/quicktime,.pdf,.mp4,.webm,.mov",
  );
  expect(acceptAttribute()).toMatch(/^image\/jpeg,image\/jpg,image\/png,.*,\.raw,\.mhd,\.mha$/);
  // An empty list means no kinds, while no list at all means every kind.
  expect(acceptAttribute([])).toBe("");
});

test("each kind of file has its own size limit", () => {
  const kinds = ["image", "pdf", "video", "diagnostic", "attachment"];
  expect(kinds.map((kind) => maxBytesForKind(kind) / 1024 / 1024)).toEqual([20, 10, 80, 80, 80]);
});
