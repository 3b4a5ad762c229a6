// After an update of the app the files that an open page was built with are gone. A fresh document brings the new
// ones, but only while the server answers, and only once in a row: otherwise the page says that it could not open.
import { tabStorage } from "../../data/device-storage.ts";

const KEY = "tvr_update_reload";

/** Comes back only when it does not reload. */
export async function reloadForUpdate(): Promise<void> {
  try {
    if (tabStorage.read(KEY)) return;
    const answer = await fetch(location.href, { method: "HEAD", cache: "no-store" });
    if (!answer.ok) return;
  } catch {
    return; // no network
  }
  // where it can't be remembered it might go on for ever
  if (!tabStorage.write(KEY, "1")) return;
  location.reload();
  await new Promise(() => {});
}

export const pageOpened = (): void => tabStorage.remove(KEY);
