/*
 * Looks up a palette's label in the texts it is given, by a key of whatever type.
 */
import type { operatorConsole } from "../../workspace/dictionary/en/operator-console.ts";

/**
 * A Map has no inherited keys, so "constructor" finds nothing.
 */
const NAMES = new Map<unknown, "saPalEmerald" | "saPalSapphire" | "saPalPlum" | "saPalGraphite">([
  ["emerald", "saPalEmerald"],
  ["sapphire", "saPalSapphire"],
  ["plum", "saPalPlum"],
  ["graphite", "saPalGraphite"],
]);

/** Empty for one that the operator can't choose. */
export function paletteName(palette: unknown, t: typeof operatorConsole): string {
  const name = NAMES.get(palette);
  return name ? t[name] : "";
}
