// What would be lost with this page. The browser asks before the page is closed or loaded anew, and the app itself asks before a
// sign-out and wherever it reloads the page: iPhones and iPads never ask.
import { isLeaving } from "./tables/leaving.ts";

export type Loss = {
  /**
   * "text": somebody has typed it. "change": it is on its way to the clinic. "backup": an archive that is being downloaded.
   * "key": what opens a new archive, and nobody has kept it yet. "file": a photo or another file that was picked, and waits for
   * somebody to upload it.
   */
  what: "text" | "change" | "backup" | "key" | "file";
  /** The screen and, in a file, its patient, as people read them. */
  where?: string;
};

type Find = () => Loss | Loss[] | null;

const finders = new Set<Find>();

/** `find` is called whenever somebody is about to leave. The returned function ends that. */
export function watchLosses(find: Find): () => void {
  const own = () => find();
  finders.add(own);
  return () => void finders.delete(own);
}

/** Nothing during a sign-out, which has asked already. */
export const findLosses = (): Loss[] => (isLeaving() ? [] : [...finders].flatMap((find) => find() ?? []));

let isAgreed = false;

/** For whoever has been asked already: the browser doesn't ask again. Never ends, because the page goes. */
export function reloadUnasked(): Promise<never> {
  isAgreed = true;
  location.reload();
  return new Promise(() => {});
}

globalThis.addEventListener?.("beforeunload", (event) => {
  if (!isAgreed && findLosses().length > 0) event.preventDefault();
  isAgreed = false;
});
