// For what only a browser can tell. A page that is drawn ahead of it shows `before`.
import { useSyncExternalStore } from "react";

const never = () => () => {};

export const useInBrowser = <Value>(read: () => Value, before: Value): Value =>
  useSyncExternalStore(never, read, () => before);
