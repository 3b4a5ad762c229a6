// Draws what `showToast` was given, over whatever is open and out of the way of what is typed.
import { useKeyboardOpen } from "../../kit/keyboard/use-keyboard-open.ts";
import { numbersInOrder } from "../../kit/numbers-in-order.tsx";
import { useToast } from "../staff-context.tsx";
import styles from "./Toast.module.css";

/** Always there, so that a screen reader hears what comes into it. */
export function Toast() {
  const toast = useToast();
  const isTyping = useKeyboardOpen();
  return (
    <div role="status" className={isTyping ? styles.low : styles.high} data-over-layers="">
      {toast && <p>{numbersInOrder(toast)}</p>}
    </div>
  );
}
