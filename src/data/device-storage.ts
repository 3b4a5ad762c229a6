// Small texts that the browser stores for this device or for this tab. Where storage is blocked or full nothing fails:
// reads find nothing, and writes are lost.

function guarded(storage: () => Storage) {
  const attempt = <Result>(use: (storage: Storage) => Result, otherwise: Result): Result => {
    try {
      return use(storage()); // where storage is blocked, even `localStorage` itself throws
    } catch {
      return otherwise;
    }
  };

  return {
    read: (key: string): string | null => attempt((kept) => kept.getItem(key), null),

    /** Whether it was kept. */
    write: (key: string, text: string): boolean =>
      attempt((kept) => {
        kept.setItem(key, text);
        return true;
      }, false),

    remove: (key: string): void => attempt((kept) => kept.removeItem(key), undefined),

    removeAll: (prefix: string): void =>
      attempt((kept) => {
        for (const key of Object.keys(kept)) if (key.startsWith(prefix)) kept.removeItem(key);
      }, undefined),
  };
}

export const deviceStorage = guarded(() => localStorage);
export const tabStorage = guarded(() => sessionStorage);

/** Anything but an object reads as an empty one. */
export function readStoredObject(key: string): Record<string, unknown> {
  try {
    const stored: unknown = JSON.parse(deviceStorage.read(key) ?? "");
    return stored && typeof stored === "object" && !Array.isArray(stored) ? { ...stored } : {};
  } catch {
    return {};
  }
}

export const writeStoredObject = (key: string, value: object): boolean =>
  deviceStorage.write(key, JSON.stringify(value));
