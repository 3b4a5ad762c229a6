// The one update that the person put off last. A newer one is offered again.
const KEY = "tvr_update_dismissed";

export function dismiss(dismissKey: string | undefined): void {
  if (!dismissKey) return;
  try {
    localStorage.setItem(KEY, dismissKey);
  } catch {
    // storage blocked: the update is offered again next time
  }
}

export function isDismissed(dismissKey: string | undefined): boolean {
  try {
    return Boolean(dismissKey) && localStorage.getItem(KEY) === dismissKey;
  } catch {
    return false;
  }
}
