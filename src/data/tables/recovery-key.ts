// The recovery key of a sealed archive as people write it down: 32 bytes as 52 symbols, and four check symbols that
// reveal any single wrong symbol.

/** Without I, L, O and U, which are easily mistaken for others. */
export const RECOVERY_KEY_ALPHABET = "0123456789ABCDEFGHJKMNPQRSTVWXYZ";

/** The name of this way to write a key. */
export const RECOVERY_KEY_FORMAT = "tvrrk1";

const DATA_SYMBOLS = 52;
export const KEY_SYMBOLS = 56;

/** What a restore may answer. */
export const RECOVERY_OUTCOMES = {
  OK: "ok",
  BAD_FORMAT: "bad-recovery-key-format",
  WRONG_KEY: "wrong-recovery-key",
  CORRUPT: "corrupt-archive",
  EMPTY: "empty-archive",
  LEGACY_KEK: "legacy-kek-archive",
  MANIFEST_INVALID: "manifest-invalid",
} as const;

export type RecoveryOutcomeCode = (typeof RECOVERY_OUTCOMES)[keyof typeof RECOVERY_OUTCOMES];

export const RECOVERY_OUTCOME_CODES: readonly RecoveryOutcomeCode[] = Object.values(RECOVERY_OUTCOMES);

/** What is wrong with a typed key: it is too long, has a U in it, ends in bits that must be zero, or has another typo. */
export type KeyFault = "length" | "u-misread" | "padding" | "check";

export class RecoveryError extends Error {
  override name = "RecoveryError";
  readonly outcome: RecoveryOutcomeCode = RECOVERY_OUTCOMES.BAD_FORMAT;
  readonly reason: KeyFault;
  constructor(reason: KeyFault, message: string) {
    super(message);
    this.reason = reason;
  }
}

export type ParsedKey =
  | { state: "empty" }
  | { state: "incomplete"; typed: number; needed: number }
  | { state: "ok"; material: Uint8Array }
  | { state: "bad"; reason: KeyFault; typed: number; needed: number };

/** In groups of four, with hyphens between them. */
export function recoveryKeyText(material: Uint8Array): string {
  const bits = [...material].map((byte) => byte.toString(2).padStart(8, "0")).join("");
  const symbols = (bits.match(/.{1,5}/g) ?? []).map((group) => Number.parseInt(group.padEnd(5, "0"), 2));
  const text = [...symbols, ...checkSymbols(symbols)].map((symbol) => RECOVERY_KEY_ALPHABET[symbol]).join("");
  return text.replace(/.{4}(?=.)/g, "$&-");
}

/** Each character that a person may type, and its value. */
const TYPED_SYMBOLS = new Map<string, number>([
  ...[...RECOVERY_KEY_ALPHABET].flatMap((symbol, value): [string, number][] => [
    [symbol, value],
    [symbol.toLowerCase(), value],
  ]),
  ...[..."Oo"].map((symbol): [string, number] => [symbol, 0]),
  ...[..."IiLl"].map((symbol): [string, number] => [symbol, 1]),
]);

/** Without what people put between the symbols. */
const typedSymbols = (text: string) => [...text.replace(/[\s\-_.]/g, "")];

export const countKeySymbols = (text: string): number => typedSymbols(text).length;

/** In groups of four. */
export const keyGroups = (text: string): string[] =>
  typedSymbols(text)
    .join("")
    .match(/.{1,4}/gu) ?? [];

/** The 32 bytes of a typed key. Throws a `RecoveryError` when it isn't one. */
export function decodeRecoveryKey(text: string): Uint8Array {
  const typed = typedSymbols(text);
  if (typed.length === 0) throw new RecoveryError("length", "recovery key is empty");
  if (typed.length !== KEY_SYMBOLS)
    throw new RecoveryError(
      "length",
      `recovery key has ${typed.length} characters; a ${RECOVERY_KEY_FORMAT} key has exactly ${KEY_SYMBOLS} (spaces and dashes do not count). Check for a missing or duplicated group.`,
    );

  const symbols = typed.map((character, index) => {
    const value = TYPED_SYMBOLS.get(character);
    if (value !== undefined) return value;
    throw new RecoveryError(
      /u/i.test(text) ? "u-misread" : "check",
      `recovery key character ${index + 1} is "${character}", which is not in the alphabet. Valid: ${RECOVERY_KEY_ALPHABET} (plus O/I/L, read as 0/1/1). U is never used.`,
    );
  });

  const data = symbols.slice(0, DATA_SYMBOLS);
  if (checkSymbols(data).some((symbol, place) => symbol !== symbols[DATA_SYMBOLS + place]))
    throw new RecoveryError(
      "check",
      "recovery key CHECK DIGITS do not match — this is a transcription error, not a wrong key. Every single mistyped character and every swap of two neighbouring characters lands here. Re-read the key and try again; nothing has been decrypted.",
    );

  const bits = data.map((symbol) => symbol.toString(2).padStart(5, "0")).join("");
  if (!bits.endsWith("0000"))
    throw new RecoveryError(
      "padding",
      "recovery key's final symbol carries 4 padding bits that are not zero, so it is not a canonical encoding of 32 bytes. Accepting it would let two different strings mean one key.",
    );
  return Uint8Array.from({ length: 32 }, (_, index) =>
    Number.parseInt(bits.slice(8 * index, 8 * index + 8), 2),
  );
}

/** What a key field says about the text in it. */
export function parseRecoveryKey(text: string | null | undefined): ParsedKey {
  const count = { typed: countKeySymbols(text ?? ""), needed: KEY_SYMBOLS };
  if (count.typed === 0) return { state: "empty" };
  if (count.typed < KEY_SYMBOLS) return { state: "incomplete", ...count };
  try {
    return { state: "ok", material: decodeRecoveryKey(text ?? "") };
  } catch (error) {
    if (!(error instanceof RecoveryError)) throw error;
    return { state: "bad", reason: error.reason, ...count };
  }
}

/** The remainder of the symbols, read as a polynomial over GF(32), after division by the code's generator. */
export function checkSymbols(symbols: readonly number[]): [number, number, number, number] {
  let cells: [number, number, number, number] = [0, 0, 0, 0];
  for (const symbol of symbols) {
    const factor = symbol ^ cells[0];
    cells = [
      cells[1] ^ product(factor, 15),
      cells[2] ^ product(factor, 19),
      cells[3] ^ product(factor, 23),
      product(factor, 10),
    ];
  }
  return cells;
}

/** In GF(32) with x⁵ = x² + 1. */
function product(one: number, other: number): number {
  let sum = 0;
  for (let bit = 16; bit > 0; bit >>= 1) {
    sum <<= 1;
    if (sum & 32) sum ^= 0b100101;
    if (other & bit) sum ^= one;
  }
  return sum;
}
