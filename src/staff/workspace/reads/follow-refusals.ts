import { getSyncSnapshot, subscribeSync } from "../../../data/offline/sync-status.ts";
import { reloadScreen } from "./use-read.ts";

/**
 * A change that waits on this device shows on the screen. When the clinic refuses it, the screen is read again, so that nobody
 * goes on with what the clinic never had. The attention list has it from then on. Returns the function that ends this.
 */
export function followRefusals(): () => void {
  let before = getSyncSnapshot();
  return subscribeSync(() => {
    const now = getSyncSnapshot();
    const isRefused = now.attention > before.attention && before.queued > 0;
    before = now;
    if (isRefused) reloadScreen();
  });
}
