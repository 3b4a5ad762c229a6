// Small objects that alerts keep in device storage. Storage that is blocked or holds something else reads as an
// empty object, and loses what is written.

export function readStoredObject(key: string): Record<string, unknown> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(key) ?? "");
    return stored && typeof stored === "object" && !Array.isArray(stored) ? { ...stored } : {};
  } catch {
    return {};
  }
}

export function writeStoredObject(key: string, value: object): void {
  try {
    localStorage.setItem(key, JSON.stringify(value));
  } catch {
    // the next read finds what stood there before
  }
}
