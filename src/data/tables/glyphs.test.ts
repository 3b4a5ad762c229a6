/*
 * Flattens all tabs of the glyph table into one list, then checks its size, that no code occurs
 * twice even across tabs, and the order of the tooth numbers.
 */
import { expect, test } from "vitest";
import { GLYPH_CATEGORIES } from "./glyphs.ts";

const glyphs = GLYPH_CATEGORIES.flatMap((category) => category.glyphs);

test("every glyph has its own code", () => {
  expect(glyphs.length).toBe(156);
  expect(new Set(glyphs.map(({ code }) => code)).size).toBe(glyphs.length);
});

test("tooth numbers come in the order in which the palette lays out the quadrants", () => {
  const numbers = (group: string) =>
    glyphs.filter(({ code }) => code.startsWith(group)).map(({ char }) => char);
  // Quadrant 4 comes before 3, so the row isn't in numeric order.
  expect(numbers("fdi.").join(" ")).toBe(
    "11 12 13 14 15 16 17 18 21 22 23 24 25 26 27 28 41 42 43 44 45 46 47 48 31 32 33 34 35 36 37 38",
  );
  expect([numbers("uni.").length, numbers("uni.")[0], numbers("uni.").at(-1)]).toEqual([32, "#1", "#32"]);
});
