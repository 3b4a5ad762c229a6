// How much of a long list is rendered: a first piece, and the next one whenever its end comes near.
import { useCallback, useState } from "react";

const STEP = 48;

export function useListWindow(restoredSize = STEP) {
  const [size, setSize] = useState(restoredSize);
  const restart = useCallback(() => setSize(STEP), []);
  const grow = useCallback(() => setSize((last) => last + STEP), []);
  return { size, restart, grow };
}
