// How much of a long list is rendered: a first piece, and the next one whenever its end comes near.
import { useCallback, useRef, useState } from "react";

const STEP = 48;

export function useListWindow(restoredSize: number | undefined) {
  const [size, setSize] = useState(restoredSize ?? STEP);
  /** The first answer after somebody has come back leaves him where he was. */
  const isRestoring = useRef(restoredSize !== undefined);

  const restart = useCallback(() => {
    isRestoring.current = false;
    setSize(STEP);
  }, []);
  const onAnswer = useCallback(() => {
    if (!isRestoring.current) setSize(STEP);
    isRestoring.current = false;
  }, []);
  const grow = useCallback(() => setSize((last) => last + STEP), []);
  return { size, restart, onAnswer, grow };
}
