// Tells a device without any room left from a browser that may not store anything.

export function isDeviceFull(): boolean {
  const key = "tvr_room";
  try {
    localStorage.setItem(key, key);
    localStorage.removeItem(key);
    return false;
  } catch (error) {
    return (error as Error).name === "QuotaExceededError";
  }
}
