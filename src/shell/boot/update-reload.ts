// After an update of the app the files that an open page was built with are gone. A fresh document brings the new
// ones, but only while the server answers: without a network there would be no document at all, and the workspace with
// what it holds would be lost. And only once in a row: otherwise the page says that it could not open.
import { tabStorage } from "../../data/device-storage.ts";
import { getSyncSnapshot, likelyOnline } from "../../data/offline/sync-status.ts";

const KEY = "tvr_update_reload";
const ANSWER_MS = 5000;

/** Gets the code of a page, if need be with a fresh document, but only for somebody who still waits for it. */
export async function loadOrReload(load: () => Promise<void>, isAwaited: () => boolean): Promise<void> {
  try {
    await load();
  } catch {
    if (!(await serverAnswers())) return;
    try {
      await load(); // the network was away for a moment only
    } catch (error) {
      console.error(error);
      if (isAwaited()) await reloadOnce();
      return;
    }
  }
  tabStorage.remove(KEY);
}

/** Comes back only when it does not reload. */
export async function reloadForUpdate(): Promise<void> {
  if (await serverAnswers()) await reloadOnce();
}

async function serverAnswers(): Promise<boolean> {
  if (!likelyOnline() || getSyncSnapshot().connectivity === "offline") return false;
  try {
    const signal = AbortSignal.timeout(ANSWER_MS);
    return (await fetch(location.href, { method: "HEAD", cache: "no-store", signal })).ok;
  } catch {
    return false;
  }
}

async function reloadOnce(): Promise<void> {
  // where it can't be remembered it might go on for ever
  if (tabStorage.read(KEY) || !tabStorage.write(KEY, "1")) return;
  location.reload();
  await new Promise(() => {});
}
