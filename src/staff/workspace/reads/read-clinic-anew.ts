// After a restore of the clinic's data, all that this device shows and keeps of it is from before. Writes that wait here
// stay in their queue, and what people have typed stays too.
import { cacheForget } from "../../../data/offline/device/stored-cache.ts";
import { workingScope } from "../../../data/offline/scope.ts";
import { reloadScreen } from "./use-read.ts";

/** Names the channel that tells the pages on this device. */
const RESTORED = "tvr-restored";

/** For this page and those in other tabs. */
export async function readClinicAnew(): Promise<void> {
  const scope = workingScope();
  if (scope) await cacheForget(scope);
  const pages = new BroadcastChannel(RESTORED);
  pages.postMessage(null);
  pages.close();
}

/** Reads the screen again after a restore, wherever that was asked for. Returns the function that ends this. */
export function followRestores(): () => void {
  const pages = new BroadcastChannel(RESTORED);
  pages.onmessage = reloadScreen;
  return () => pages.close();
}
