// In a narrow window a long list shows only its first rows until somebody asks for the rest.
import { useCallback, useState } from "react";
import { useMinWidth } from "../use-min-width.ts";

const WIDE_PX = 768;

type CappedList<Row> = {
  rows: Row[];
  /** How many are left out. */
  hidden: number;
  expanded: boolean;
  expand: () => void;
};

export function useCappedList<Row>(all: Row[], cap: number): CappedList<Row> {
  const isWide = useMinWidth(WIDE_PX);
  const [wantsAll, setWantsAll] = useState(false);
  const expand = useCallback(() => setWantsAll(true), []);
  const isCapped = !isWide && !wantsAll && all.length > cap;
  const rows = isCapped ? all.slice(0, cap) : all;
  return { rows, hidden: all.length - rows.length, expanded: !isCapped, expand };
}
