// The short messages ("toasts") that tell people the result of what they did. A new one replaces the last. Only a
// success waits, until a failure or a message with a button has been there long enough to be read. It doesn't wait for a
// failure of its own form: whoever has tried again has read that.
import { createStore } from "../store.ts";
import { tabbedAt, touches } from "../touches.ts";

const SHORT_MS = 2600;
/** For failures and messages with a button, unless the person closes them earlier. */
const LONG_MS = 8000;
/** Some messages quote a colleague's text, which may be long. */
const READING_MS_PER_CHARACTER = 60;
/** How long these two stay before a success may replace them. */
const READ_MS = 4000;

/** A button in the message, such as "Undo". */
export type ToastAction = {
  label: string;
  run: () => void;
  /** Perhaps nobody has seen the message: it stays until somebody closes it, and comes back after others. */
  waits?: boolean;
  /** What it is about, such as a booking's id, for a message that waits: others may have the same text. */
  about?: string;
};
type Message = { text: string; isFailure?: boolean; action?: ToastAction; form: symbol };
export type Toast = Message & { since: number; touches: number };

const keyOf = ({ text, action }: Message): string => action?.about ?? text;

export const staysLong = ({ isFailure, action }: Message): boolean => Boolean(isFailure || action);

export function toastStore() {
  const shown = createStore<Toast | null>(null);
  let waiting: Message | null = null;
  /** Those that wait for somebody. */
  const unclosed = new Map<string, Message>();
  let timer: ReturnType<typeof setTimeout>;

  function show(message: Message | null): void {
    waiting = null;
    shown.write(message && { ...message, since: performance.now(), touches: touches() });
    if (!message || !staysLong(message)) showNextIn(SHORT_MS);
    else if (message.action?.waits) clearTimeout(timer);
    else showNextIn(Math.max(LONG_MS, message.text.length * READING_MS_PER_CHARACTER));
  }
  const showNext = () => show(waiting ?? [...unclosed.values()].at(-1) ?? null);
  function closeToast(): void {
    const last = shown.read();
    if (last) unclosed.delete(keyOf(last));
    showNext();
  }
  /** For a message that doesn't hold any more, whether it is shown or comes back later. */
  function closeToastAbout(about: string): void {
    unclosed.delete(about);
    if (waiting?.action?.about === about) waiting = null;
    if (shown.read()?.action?.about === about) showNext();
  }
  function showNextIn(ms: number): void {
    clearTimeout(timer);
    if (shown.read()) timer = setTimeout(end, ms);
  }
  /** Whoever is on the way to the message's button by the Tab key gets there first. */
  function end(): void {
    const isLookedFor = !waiting && shown.read()?.action;
    const left = isLookedFor ? tabbedAt() + LONG_MS - performance.now() : 0;
    if (left > 0) showNextIn(left);
    else showNext();
  }

  function showSuccess(message: Message): void {
    const last = shown.read();
    const isHeld = last && staysLong(last) && !givesWay(last, message);
    const unreadFor = isHeld ? last.since + READ_MS - performance.now() : 0;
    if (unreadFor > 0) {
      waiting = message;
      showNextIn(unreadFor);
    } else show(message);
  }

  function say(message: Message): void {
    if (message.action?.waits) unclosed.set(keyOf(message), message);
    if (message.isFailure) show(message);
    else showSuccess(message);
  }

  /** For the messages of one form. */
  function toastsOfForm() {
    const form = Symbol();
    return {
      showToast: (text: string, action?: ToastAction): void => say({ text, action, form }),
      showFailure: (text: string, action?: ToastAction): void => say({ text, isFailure: true, action, form }),
      /** For a hook whose form says its successes elsewhere: to be called when somebody tries again. */
      closeFailure(): void {
        const last = shown.read();
        if (last?.isFailure && last.form === form) closeToast();
      },
    };
  }

  /** The function that it answers brings back a message that waits for somebody. */
  function hideToast(): () => void {
    show(waiting);
    return () => {
      if (!shown.read()) showNext();
    };
  }

  return { shown, closeToast, closeToastAbout, hideToast, toastsOfForm, ...toastsOfForm() };
}

/** Whether the next message replaces it at once. */
function givesWay(last: Toast, { form, action }: Message): boolean {
  if (!last.isFailure) return action !== undefined;
  // Without a press or a key since, the success is that of something begun before the failure.
  return last.form === form && last.touches !== touches();
}
