// The recovery key of a sealed archive as people write it down: 32 bytes as 52 symbols, and four check symbols that
// reveal any single wrong symbol.

/** Without I, L, O and U, which are easily mistaken for others. */
export const RECOVERY_KEY_ALPHABET = "0123456789ABCDEFGHJKMNPQRSTVWXYZ";

/** In groups of four, with hyphens between them. */
export function recoveryKeyText(material: Uint8Array): string {
  const bits = [...material].map((byte) => byte.toString(2).padStart(8, "0")).join("");
  const symbols = (bits.match(/.{1,5}/g) ?? []).map((group) => Number.parseInt(group.padEnd(5, "0"), 2));
  const text = [...symbols, ...checkSymbols(symbols)].map((symbol) => RECOVERY_KEY_ALPHABET[symbol]).join("");
  return text.replace(/.{4}(?=.)/g, "$&-");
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
