// How the parts of the screen tell what is around them that a text in them isn't saved: the tab shows it, and the card in
// which they stand asks before they go with it.
import { useCallback, useEffect, useRef, useState } from "react";

/** `discard` throws away what isn't saved. */
export type OnDirtyChange = (isDirty: boolean, discard: () => void) => void;

export function useTellDirty(isDirty: boolean, discard: () => void, onDirtyChange?: OnDirtyChange): void {
  const latest = useRef({ discard, onDirtyChange });
  latest.current = { discard, onDirtyChange };
  useEffect(() => {
    latest.current.onDirtyChange?.(isDirty, () => latest.current.discard());
  }, [isDirty]);
  useEffect(() => () => void latest.current.onDirtyChange?.(false, () => {}), []);
}

/** What stands inside a card and is saved by itself. Its `onDirtyChange` is `tell`. */
export type Inside = { isDirty: boolean; discard: () => void; tell: OnDirtyChange };

export function useInside(): Inside {
  const [unsaved, note] = useState<{ discard: () => void } | null>(null);
  const tell = useCallback<OnDirtyChange>((isDirty, discard) => note(isDirty ? { discard } : null), []);
  return { isDirty: unsaved !== null, discard: () => unsaved?.discard(), tell };
}
