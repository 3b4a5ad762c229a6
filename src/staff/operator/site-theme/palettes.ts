// The palettes that the operator can give a clinic's site.
import type { Palette } from "../../../data/records/portal.ts";
import type { operatorConsole } from "../../workspace/dictionary/en/operator-console.ts";

/** The colours are those of the buttons that choose them. They are darker than the palettes' own. */
export const PALETTE_CHOICES = [
  { key: "emerald", name: "saPalEmerald", shell: "#0b2a25", cta: "#0f463d", accent: "#cfa44d" },
  { key: "sapphire", name: "saPalSapphire", shell: "#0d1f3e", cta: "#1a3c70", accent: "#d6ab55" },
  { key: "plum", name: "saPalPlum", shell: "#2c1428", cta: "#5d2a50", accent: "#d39a86" },
  { key: "graphite", name: "saPalGraphite", shell: "#1a262b", cta: "#2c3b44", accent: "#d9a13f" },
] as const;

/** Empty for one that the operator can't choose. */
export function paletteName(palette: Palette | null | undefined, t: typeof operatorConsole): string {
  const choice = PALETTE_CHOICES.find(({ key }) => key === palette);
  return choice ? t[choice.name] : "";
}
