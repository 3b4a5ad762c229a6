// For what follows when somebody leaves a field. It waits until the press that did it is over: the press may be on
// "Cancel", and nothing may move away under the pointer before it is released.
let isDown = false;
const waiting: (() => void)[] = [];

function release(): void {
  isDown = false;
  // The click comes right after the pointer is released.
  for (const run of waiting.splice(0)) setTimeout(run);
}

globalThis.addEventListener?.("pointerdown", () => void (isDown = true), true);
globalThis.addEventListener?.("pointerup", release, true);
globalThis.addEventListener?.("pointercancel", release, true);

export function afterPress(run: () => void): void {
  if (isDown) waiting.push(run);
  else setTimeout(run);
}
