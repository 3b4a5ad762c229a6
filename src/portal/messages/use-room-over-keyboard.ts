// Some browsers lay a phone's keyboard over the page. What the page has to leave free at its end for that depends on what
// lies below it, such as the navigation.
import { useLayoutEffect, useRef, useState } from "react";
import { useCoveredHeight } from "../../kit/keyboard/use-covered-height.ts";

export function useRoomOverKeyboard() {
  const page = useRef<HTMLDivElement>(null);
  const covered = useCoveredHeight();
  const [room, setRoom] = useState(0);
  // After every change, since the navigation may make way for the keyboard.
  useLayoutEffect(() => {
    if (!page.current || covered === 0) return setRoom(0);
    const below = document.documentElement.clientHeight - page.current.getBoundingClientRect().bottom;
    setRoom(Math.max(0, covered - below));
  });
  return { page, room };
}
