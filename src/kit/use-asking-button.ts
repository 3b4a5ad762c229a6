// For a button that asks or warns at the first press and acts at the next one. Whoever goes on tapping hasn't read that yet, so
// those presses don't count, and for a moment it takes no others. The keyboard still reaches it.
import { type KeyboardEvent, type MouseEvent, useLayoutEffect, useRef } from "react";
import { rest } from "./moved-rows.ts";
import { isSecondPress } from "./second-press.ts";

/** What the button gets. `act` is for either press. */
export function useAskingButton(isAsking: boolean, act: () => unknown) {
  const ref = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    if (isAsking && ref.current) rest(ref.current);
  }, [isAsking]);
  return {
    ref,
    onClick: (event: MouseEvent) => void ((isAsking && isSecondPress(event)) || act()),
    /** While Enter is held down, it presses the button again and again. */
    onKeyDown: (event: KeyboardEvent) => event.repeat && event.key === "Enter" && event.preventDefault(),
  };
}
