// How much of a long list is rendered: a first piece, and the next one whenever its end comes near.
import { useCallback, useState } from "react";

const STEP = 48;

/** `list` tells one list from another: each begins with its first piece. */
export function useListWindow(list: string, restoredSize = STEP) {
  const [grown, setGrown] = useState({ list, size: restoredSize });
  const size = grown.list === list ? grown.size : STEP;
  const grow = useCallback(() => setGrown({ list, size: size + STEP }), [list, size]);
  return { size, grow };
}
