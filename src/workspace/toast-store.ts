// The one-line answer of every staff screen to what somebody did. The newest one takes the place of the last, with one
// exception: what went well waits until the failure that is shown has been there long enough to be read.
import { createStore } from "../kit/store.ts";

const DONE_MS = 2600;
/** Unless somebody closes it. */
const FAILED_MS = 8000;
const READ_MS = 4000;

export type Toast = { text: string; isFailure: boolean; since: number };

export function toastStore() {
  const shown = createStore<Toast | null>(null);
  let waiting: string | null = null;
  let timer: ReturnType<typeof setTimeout>;

  function show(text: string | null, isFailure = false): void {
    waiting = null;
    shown.write(text === null ? null : { text, isFailure, since: performance.now() });
    showNextIn(isFailure ? FAILED_MS : DONE_MS);
  }
  const showNext = () => show(waiting);
  function showNextIn(ms: number): void {
    clearTimeout(timer);
    if (shown.read()) timer = setTimeout(showNext, ms);
  }

  return {
    shown,
    showToast(text: string): void {
      const last = shown.read();
      const unreadFor = last?.isFailure ? last.since + READ_MS - performance.now() : 0;
      if (unreadFor > 0) {
        waiting = text;
        showNextIn(unreadFor);
      } else show(text);
    },
    showFailure: (text: string): void => show(text, true),
    closeToast: showNext,
  };
}
