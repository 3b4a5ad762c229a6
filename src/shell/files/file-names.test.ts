/*
 * Checks the name rules as tables of input and expected output: cleaning for any system, cutting
 * to length, the extra rules of Windows, and reading a name from a header.
 */
import { expect, it } from "vitest";
import { filenameFromDisposition, safeFileName, windowsFileName } from "./file-names.ts";

it.each([
  ["invoice 12.pdf", "invoice 12.pdf"],
  ["فاتورة زينب.pdf", "فاتورة زينب.pdf"],
  ["../../docs/x.pdf", "-..-docs-x.pdf"],
  ["..\\x\u0000\n.pdf ", "-x.pdf"],
  [" . .. ", "tavrin-export"],
  ["", "tavrin-export"],
])("%j is saved as %j", (name, expected) => {
  expect(safeFileName(name, "tavrin-export")).toBe(expected);
});

// With ".docx" 115 characters are left for the rest. In the last row the text after the dot holds
// a space, so it is no ending and the cut is plain: 110 + 2 + 8.
it.each([
  ["a".repeat(200), "a".repeat(120)],
  [`${"a".repeat(200)}.docx`, `${"a".repeat(115)}.docx`],
  // the cut would split the tooth, which is two characters long
  [`${"a".repeat(114)}🦷🦷.docx`, `${"a".repeat(114)}.docx`],
  [`${"a".repeat(110)}. ${"b".repeat(30)}`, `${"a".repeat(110)}. ${"b".repeat(8)}`],
])("a long name is cut to 120 characters and keeps its ending: %s", (name, expected) => {
  expect(safeFileName(name, "")).toBe(expected);
});

// A device name counts with any ending, but "com10" has two digits and is free.
it.each([
  ["12:30 <copy> |a|?*.pdf", "12-30 -copy- -a---.pdf"],
  ['"x".', "-x-"],
  ["report. . ", "report"],
  ["con", "_con"],
  ["NUL.tar.gz", "_NUL.tar.gz"],
  ["Lpt¹ .txt", "_Lpt¹ .txt"],
  ["console.txt", "console.txt"],
  ["com10.txt", "com10.txt"],
])("on Windows %j is saved as %j", (name, expected) => {
  expect(windowsFileName(name)).toBe(expected);
});

it.each([
  ['attachment; filename="فاتورة 12.pdf"; size=3', "فاتورة 12.pdf"],
  ["attachment; filename=invoice.pdf", null],
  ["attachment; filename*=UTF-8''invoice.pdf", null],
  ['attachment; filename=""', null],
  [null, null],
])("the file name in the header %j is %j", (header, expected) => {
  expect(filenameFromDisposition(header)).toBe(expected);
});
