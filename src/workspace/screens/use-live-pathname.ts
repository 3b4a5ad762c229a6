import { useLocation, useSearch } from "wouter";
import { offlineTarget, pathOf } from "./offline-param.ts";

/** The path of the screen that the person is on, or is being led to. */
export function useLivePathname(): string {
  const [path] = useLocation();
  const target = offlineTarget(useSearch());
  return target ? pathOf(target) : path;
}
