// The one-line answer of every staff screen to what somebody did. The latest one counts.
import { createStore } from "../kit/store.ts";

const SHOWN_MS = 2600;

export function toastStore() {
  const shown = createStore<string | null>(null);
  let timer: ReturnType<typeof setTimeout>;
  return {
    shown,
    showToast(text: string): void {
      clearTimeout(timer);
      shown.write(text);
      timer = setTimeout(() => shown.write(null), SHOWN_MS);
    },
  };
}
