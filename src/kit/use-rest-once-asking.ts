// For a button that asks or warns at the first press and acts at the next one. Whoever goes on tapping hasn't read that yet, so
// it takes no press for a moment. The keyboard still reaches it.
import { useLayoutEffect, useRef } from "react";
import { rest } from "./moved-rows.ts";

export function useRestOnceAsking(isAsking: boolean) {
  const button = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    if (isAsking && button.current) rest(button.current);
  }, [isAsking]);
  return button;
}
