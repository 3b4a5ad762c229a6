// For values that only a browser knows. `before` is used in the prerendered page, until its code runs.
import { useSyncExternalStore } from "react";

const never = () => () => {};

export const useInBrowser = <Value>(read: () => Value, before: Value): Value =>
  useSyncExternalStore(never, read, () => before);
