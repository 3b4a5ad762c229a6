// How many rows of a long list are rendered. More are added whenever the person scrolls near the end.
import { useCallback, useState } from "react";

const STEP = 48;

/** `list` identifies the list. A new one starts small again. */
export function useListWindow(list: string, restoredSize = STEP) {
  const [grown, setGrown] = useState({ list, size: restoredSize });
  const size = grown.list === list ? grown.size : STEP;
  const grow = useCallback(() => setGrown({ list, size: size + STEP }), [list, size]);
  return { size, grow };
}
