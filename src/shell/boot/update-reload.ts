// After an update of the app, the server no longer has the files that an open page was built with. Reloading the page
// gets the new ones. This happens only while the server answers, because without a network the reload would fail and
// the open workspace would be lost. And it happens once in a row; if that doesn't help, the page says that it could not
// open.
import { tabStorage } from "../../data/device-storage.ts";
import { findLosses, reloadUnasked } from "../../data/page-losses.ts";

const KEY = "tvr_update_reload";
const ANSWER_MS = 5000;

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

export async function serverAnswers(withinMs = ANSWER_MS): Promise<boolean> {
  if (!navigator.onLine) return false;
  try {
    const signal = AbortSignal.timeout(withinMs);
    return (await fetch(location.href, { method: "HEAD", cache: "no-store", signal })).ok;
  } catch {
    return false;
  }
}

async function reloadOnce(): Promise<void> {
  // What is half typed may belong to a screen that was left.
  if (findLosses().length > 0) return;
  // without a stored mark the page might reload for ever
  if (tabStorage.read(KEY) || !tabStorage.write(KEY, "1")) return;
  await reloadUnasked();
}
