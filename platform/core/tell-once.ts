// What the terminal tells whoever runs the platform to mend in its settings, each thing once per start.
import type { PlatformSettings } from "./platform.ts";

const told = new WeakMap<PlatformSettings, Set<string>>();

export function tellOnce(settings: PlatformSettings, setting: string, text: string): void {
  const before = told.get(settings) ?? new Set();
  if (before.has(setting)) return;
  told.set(settings, before.add(setting));
  console.error(text);
}
