// The three ways to number or name teeth, and how the palette arranges them.
import { deviceStorage } from "../../../data/device-storage.ts";
import type { Glyph } from "../../../data/tables/glyphs.ts";

export const TEETH_SYSTEMS = [
  { id: "fdi", codes: "fdi.", label: "teethFdi" },
  { id: "uni", codes: "uni.", label: "teethUni" },
  { id: "name", codes: "tn.", label: "teethName" },
] as const;

export type TeethSystem = (typeof TEETH_SYSTEMS)[number]["id"];

const KEY = "dc_teeth_sys";

export function readTeethSystem(): TeethSystem {
  const stored = deviceStorage.read(KEY);
  return TEETH_SYSTEMS.find(({ id }) => id === stored)?.id ?? "fdi";
}

export const keepTeethSystem = (system: TeethSystem) => deviceStorage.write(KEY, system);

export const isTooth = ({ code }: Glyph) => TEETH_SYSTEMS.some(({ codes }) => code.startsWith(codes));

/** Each tooth once. */
export function teethOf(system: TeethSystem, glyphs: Glyph[]): Glyph[] {
  const { codes } = TEETH_SYSTEMS.find(({ id }) => id === system) ?? TEETH_SYSTEMS[0];
  const teeth = new Map<string, Glyph>();
  for (const glyph of glyphs) {
    if (glyph.code.startsWith(codes) && !teeth.has(glyph.code)) teeth.set(glyph.code, glyph);
  }
  return [...teeth.values()];
}

/** As seen by somebody who faces the patient: the patient's right is on the left, the front teeth in the middle. */
export function fdiRows(teeth: Glyph[]): { right: Glyph[]; left: Glyph[] }[] {
  const quadrant = (number: string) =>
    teeth.filter(({ char }) => char.startsWith(number)).sort((a, b) => a.char.localeCompare(b.char));
  return [
    { right: quadrant("1").reverse(), left: quadrant("2") },
    { right: quadrant("4").reverse(), left: quadrant("3") },
  ];
}
