// The way that a person took through the workspace since he last chose a place in the navigation: paths, the oldest
// first. The header's back button follows it. It outlasts a reload of the tab.
import { tabStorage } from "../../data/device-storage.ts";

const KEY = "dc_navstack";

export function readStack(): string[] {
  try {
    const stored: unknown = JSON.parse(tabStorage.read(KEY) ?? "");
    return Array.isArray(stored) && stored.every((path) => typeof path === "string") ? stored : [];
  } catch {
    return [];
  }
}

export const keepStack = (stack: string[]): boolean => tabStorage.write(KEY, JSON.stringify(stack));
export const forgetStack = (): void => tabStorage.remove(KEY);

/**
 * By a link of a screen or forward again, by the navigation, by the browser's own way back, or because the address of
 * the last place has become another one.
 */
export type Arrival = "link" | "navigation" | "history" | "replacement";

/** The stack once the person has come to a path. */
export function arriveAt(path: string, stack: string[], by: Arrival = "link"): string[] {
  if (by === "navigation") return [path];
  if (by === "replacement") return arriveAt(path, stack.slice(0, -1));
  if (stack.at(-2) === path) return stack.slice(0, -1); // went back
  if (stack.at(-1) === path) return stack;
  // Behind what the browser went back to lies who knows what: the sign-in, perhaps.
  return by === "history" ? [path] : [...stack, path];
}

const segments = (path: string) => path.split("/").filter(Boolean);

/** A patient's chart has a way back however the person came there. */
export const hasWayBack = (path: string, stack: string[]): boolean =>
  stack.length > 1 || segments(path).length > 2;

export function pathAbove(path: string): string {
  const parts = segments(path);
  return parts.length > 2 ? `/${parts.slice(0, -1).join("/")}` : "/app";
}

/** A chart's address names its patient in the query; here it is a place of its own below the list. */
export function placeOf(path: string, search: string): string {
  const patient = path === "/app/profiles" && new URLSearchParams(search).get("id");
  return patient ? `${path}/${encodeURIComponent(patient)}` : path;
}
