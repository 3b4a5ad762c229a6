// After an update of the app the files that an open page was built with are gone. A fresh document brings the new
// ones, but only while the server answers, and only once in a row: otherwise the page says that it could not open.
const KEY = "tvr_update_reload";

/** Comes back only when it does not reload. */
export async function reloadForUpdate(): Promise<void> {
  try {
    if (sessionStorage.getItem(KEY)) return;
    const answer = await fetch(location.href, { method: "HEAD", cache: "no-store" });
    if (!answer.ok) return;
    sessionStorage.setItem(KEY, "1");
  } catch {
    return; // no network, or nowhere to remember the reload
  }
  location.reload();
  await new Promise(() => {});
}

export function pageOpened(): void {
  try {
    sessionStorage.removeItem(KEY);
  } catch {
    // then it was never set
  }
}
