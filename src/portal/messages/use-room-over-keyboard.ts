// Some browsers lay a phone's keyboard over the page. How much of a page it covers depends on what lies below that, such as
// the navigation.
import { useLayoutEffect, useRef, useState } from "react";
import { useCoveredHeight } from "../../kit/keyboard/use-covered-height.ts";

/** `room` is what to leave free at the end of `page`, which fills the element around it. */
export function useRoomOverKeyboard() {
  const page = useRef<HTMLDivElement>(null);
  const covered = useCoveredHeight();
  const [room, setRoom] = useState(0);
  // After every change, since the navigation may make way for the keyboard.
  useLayoutEffect(() => {
    const around = covered > 0 && page.current?.parentElement;
    if (!around) return setRoom(0);
    const below = document.documentElement.clientHeight - around.getBoundingClientRect().bottom;
    setRoom(Math.max(0, covered - below));
  });
  return { page, room };
}
