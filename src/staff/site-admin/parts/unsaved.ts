// A part of the screen tells what stands around it whether it has an unsaved text. So its tab shows a dot, and its card asks
// before it closes.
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

/** What stands inside a card and is saved by itself. */
export type Inside = {
  isDirty: boolean;
  /** The same of one of several parts. */
  isDirtyIn: (part: string) => boolean;
  discard: () => void;
  /** Its `onDirtyChange`. */
  tell: OnDirtyChange;
  /** The same for one of several parts. */
  tellOf: (part: string, ...told: Parameters<OnDirtyChange>) => void;
};

export function useInside(): Inside {
  /** What throws away the unsaved texts, for each part that has some. */
  const [unsaved, note] = useState<Readonly<Record<string, () => void>>>({});
  const tellOf = useCallback<Inside["tellOf"]>((part, isDirty, discard) => {
    note(({ [part]: _before, ...others }) => (isDirty ? { ...others, [part]: discard } : others));
  }, []);
  const tell = useCallback<OnDirtyChange>((...told) => tellOf("", ...told), [tellOf]);
  const discard = () => {
    for (const discardPart of Object.values(unsaved)) discardPart();
  };
  const isDirtyIn = (part: string) => part in unsaved;
  return { isDirty: Object.keys(unsaved).length > 0, isDirtyIn, discard, tell, tellOf };
}
