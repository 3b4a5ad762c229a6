/*
 * Checks how a recovery key is written, read back and refused, using the key for the bytes 0 to 31
 * and variations of it. The valid keys go through writing and reading, and the altered ones
 * through the parser that a key field uses, so the tests pin the reason given for a refusal as
 * well as the refusal itself.
 */
import { expect, test } from "vitest";
import {
  checkSymbols,
  decodeRecoveryKey,
  parseRecoveryKey,
  RECOVERY_KEY_ALPHABET,
  recoveryKeyText,
} from "./recovery-key.ts";

const BYTES = Uint8Array.from({ length: 32 }, (_, index) => index);
const KEY = "000G-40R4-0M30-E209-185G-R38E-1W81-24GK-2GAH-C5RR-34D1-P70X-3RFG-D97A";
const SYMBOLS = KEY.replaceAll("-", "");

test.each([
  ["the bytes 0 to 31", BYTES, KEY],
  ["all ones", new Uint8Array(32).fill(255), `${"ZZZZ-".repeat(12)}ZZZG-KBSE`],
])("the recovery key of %s is written and read", (_, material, text) => {
  // Both directions are compared with a fixed text, so a matching mistake in writer and reader
  // can't cancel out.
  expect(recoveryKeyText(material)).toBe(text);
  expect(decodeRecoveryKey(text)).toEqual(material);
});

test.each([
  ["lower case, with spaces", KEY.toLowerCase().replaceAll("-", " ")],
  ["dots, underscores and line breaks", KEY.replaceAll("0-", "0._\r\n\u00a0")],
  ["O for 0, and I or L for 1", SYMBOLS.replaceAll("0", "o").replace("1", "I").replaceAll("1", "l")],
])("a key that was typed with %s is understood", (_, text) => {
  expect(parseRecoveryKey(text)).toEqual({ state: "ok", material: BYTES });
});

test("every single wrong symbol and every swap of two neighbours is noticed", () => {
  const put = (at: number, symbols: string) =>
    SYMBOLS.slice(0, at) + symbols + SYMBOLS.slice(at + symbols.length);
  // Each of the 56 places gets all 32 symbols, then trades places with its right neighbour. The
  // last place has no neighbour, so its swap gives the key itself.
  const typos = [...SYMBOLS].flatMap((symbol, at) => [
    ...[...RECOVERY_KEY_ALPHABET].map((other) => put(at, other)),
    put(at, (SYMBOLS[at + 1] ?? "") + symbol),
  ]);
  // Putting a symbol over itself or swapping two equal neighbours changes nothing, and such a text
  // is still a valid key.
  const wrong = typos.filter((typo) => typo !== SYMBOLS && typo.length === SYMBOLS.length);
  // Replacements alone give 56 × 31 = 1736 wrong keys, so a higher count proves that swaps are
  // among them.
  expect(wrong.length).toBeGreaterThan(56 * 31);
  expect(wrong.filter((typo) => !isTypo(parseRecoveryKey(typo)))).toEqual([]);
});

const isTypo = (parsed: ReturnType<typeof parseRecoveryKey>) =>
  parsed.state === "bad" && parsed.reason === "check";

/** Its check symbols are right, but it ends in a bit that must be zero. */
function keyWithPadding(): string {
  // The 52nd symbol is 1, or 00001 in bits. Only its first bit belongs to the 32 bytes (256 of 260
  // bits), so a padding bit is set. The check symbols are computed to match, or the key would fail
  // as "check" before its padding is looked at.
  const data = [...new Array(51).fill(0), 1];
  return [...data, ...checkSymbols(data)].map((symbol) => RECOVERY_KEY_ALPHABET[symbol]).join("");
}

test.each([
  ["nothing", undefined, { state: "empty" }],
  ["separators only", " -_.\n", { state: "empty" }],
  ["one symbol less", SYMBOLS.slice(1), { state: "incomplete", typed: 55, needed: 56 }],
  ["one symbol more", `${SYMBOLS}U`, { state: "bad", reason: "length", typed: 57, needed: 56 }],
  ["a U after another fault", `*u${SYMBOLS.slice(2)}`, { state: "bad", reason: "u-misread" }],
  ["a star", `*${SYMBOLS.slice(1)}`, { state: "bad", reason: "check" }],
  ["superfluous bits", keyWithPadding(), { state: "bad", reason: "padding" }],
])("a key field with %s in it", (_, text, parsed) => {
  expect(parseRecoveryKey(text)).toMatchObject(parsed);
});
