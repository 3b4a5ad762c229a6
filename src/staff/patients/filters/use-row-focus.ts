// For a list whose rows can be removed. When the focused row is gone, the row that took its place gets the focus, so
// that somebody who works by keyboard can go on.
import { type FocusEvent, useLayoutEffect, useRef } from "react";

export function useRowFocus<List extends HTMLElement>() {
  const ref = useRef<List>(null);
  const place = useRef(-1);

  useLayoutEffect(() => {
    if (!ref.current || place.current < 0 || document.activeElement !== document.body) return;
    const rows = ref.current.children;
    rows[Math.min(place.current, rows.length - 1)]
      ?.querySelector<HTMLElement>('button:not(:disabled, [aria-disabled="true"])')
      ?.focus();
  });

  const onFocus = ({ target, currentTarget }: FocusEvent<List>) => {
    place.current = [...currentTarget.children].findIndex((row) => row.contains(target));
  };
  return { ref, onFocus };
}
