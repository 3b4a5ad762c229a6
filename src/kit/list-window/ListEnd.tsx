import { useEffect } from "react";
import type { Marks } from "../marks.ts";
import { useInView } from "./use-in-view.ts";

const AHEAD = 600;

/** Stands after the rendered rows. Give it the window's size as its `key`: after a growth it may still be in view. */
export function ListEnd({ onNear, ...marks }: Marks & { onNear: () => void }) {
  const [end, isNear] = useInView<HTMLDivElement>(AHEAD);
  useEffect(() => {
    if (isNear) onNear();
  }, [isNear, onNear]);
  return <div ref={end} style={{ height: 1 }} {...marks} />;
}
