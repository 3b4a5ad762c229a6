// After an update of the app, the server no longer has the files that an open page was built with. Reloading the page
// gets the new ones. This happens only while the server answers, because without a network the reload would fail and
// the open workspace would be lost. And it happens once in a row; if that doesn't help, the page says that it could not
// open.
import { tabStorage } from "../../data/device-storage.ts";
import { getSyncSnapshot, likelyOnline } from "../../data/offline/sync-status.ts";

const KEY = "tvr_update_reload";
const ANSWER_MS = 5000;
/** After the browser's question. Whoever leaves is gone by then, or soon after. */
const STAYING_MS = 1000;

/** Loads the code of a page. If that needs a reload, `mayReload` is asked first. */
export async function loadOrReload(load: () => Promise<void>, mayReload: () => boolean): Promise<void> {
  try {
    await load();
  } catch {
    if (!(await serverAnswers())) return;
    try {
      await load(); // the network may have been away only for a moment
    } catch (error) {
      console.error(error);
      if (mayReload()) await reloadOnce();
      return;
    }
  }
  tabStorage.remove(KEY);
}

export async function serverAnswers(): Promise<boolean> {
  if (!likelyOnline() || getSyncSnapshot().connectivity === "offline") return false;
  try {
    const signal = AbortSignal.timeout(ANSWER_MS);
    return (await fetch(location.href, { method: "HEAD", cache: "no-store", signal })).ok;
  } catch {
    return false;
  }
}

async function reloadOnce(): Promise<void> {
  // without a stored mark the page might reload for ever
  if (tabStorage.read(KEY) || !tabStorage.write(KEY, "1")) return;
  await reload();
  tabStorage.remove(KEY);
}

/** Ends only if the page stays: the browser asks whoever has begun to write something. */
export async function reload(): Promise<void> {
  const staying = new Promise((resolve) => {
    const onQuestion = (event: Event) => event.defaultPrevented && setTimeout(resolve, STAYING_MS);
    addEventListener("beforeunload", onQuestion, { once: true });
  });
  location.reload();
  await staying;
}
