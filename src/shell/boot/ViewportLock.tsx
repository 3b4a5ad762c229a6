// Keeps pinch zoom off, and the viewport tag's first width, scale and safe area, even when other code changes the tag.
import { useEffect } from "react";

const LOCKS = ["maximum-scale=1", "user-scalable=no"];
const DEFAULT_CONTENT = "width=device-width, initial-scale=1, viewport-fit=cover";

/** If other code undoes every correction, the two would never stop. After so many the other code's value stays. */
const CORRECTIONS_PER_SECOND = 10;

let firstContent = "";

export function lockedContent(current: string, first: string): string {
  const items = (content: string) => content.split(",").map((item) => item.trim());
  if (LOCKS.every((lock) => items(current).includes(lock))) return current;
  const kept = items(first || current || DEFAULT_CONTENT).filter(
    (item) => item && !/^(maximum-scale|user-scalable)=/.test(item),
  );
  return [...kept, ...LOCKS].join(", ");
}

/** Returns whether the tag needed a correction. */
export function applyViewportLock(): boolean {
  let tag = document.head.querySelector<HTMLMetaElement>('meta[name="viewport"]');
  const current = tag?.content ?? "";
  firstContent ||= current;
  const locked = lockedContent(current, firstContent);
  if (locked === current) return false;
  if (!tag) {
    tag = document.createElement("meta");
    tag.name = "viewport";
    document.head.append(tag);
  }
  tag.content = locked;
  return true;
}

export function ViewportLock() {
  useEffect(() => {
    let corrections = 0;
    let secondOver: ReturnType<typeof setTimeout> | undefined;
    const correct = () => {
      if (corrections >= CORRECTIONS_PER_SECOND || !applyViewportLock()) return;
      if (corrections++ === 0) {
        secondOver = setTimeout(() => {
          corrections = 0;
        }, 1000);
      }
    };
    correct();
    const watch = new MutationObserver(correct);
    watch.observe(document.head, {
      childList: true,
      subtree: true,
      attributes: true,
      attributeFilter: ["content"],
    });
    return () => {
      watch.disconnect();
      clearTimeout(secondOver);
    };
  }, []);
  return null;
}
