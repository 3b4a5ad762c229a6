// What the terminal tells whoever runs the platform to mend, in its settings or in the proxy. Each thing once per start.
import type { PlatformSettings } from "./platform.ts";

const told = new WeakMap<PlatformSettings, Set<string>>();

export function tellOnce(settings: PlatformSettings, subject: string, text: string): void {
  const before = told.get(settings) ?? new Set();
  if (before.has(subject)) return;
  told.set(settings, before.add(subject));
  console.error(text);
}
