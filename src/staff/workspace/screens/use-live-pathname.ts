import { useLocation, useSearch } from "wouter";
import { offlineTarget, pathOf } from "./offline-param.ts";

/** The path of the open screen, or of the one that the parameter `offline` leads to. */
export function useLivePathname(): string {
  const [path] = useLocation();
  const target = offlineTarget(useSearch());
  return target ? pathOf(target) : path;
}
