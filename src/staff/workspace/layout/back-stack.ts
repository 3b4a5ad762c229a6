// The paths that a person opened since they last used the navigation, the oldest first. The header's back button leads
// through them, also after a reload of the tab.
import { tabStorage } from "../../../data/device-storage.ts";
import { BACK_STACK_KEY } from "../../../data/kept-for-person.ts";

export function readStack(): string[] {
  try {
    const stored: unknown = JSON.parse(tabStorage.read(BACK_STACK_KEY) ?? "");
    return Array.isArray(stored) && stored.every((path) => typeof path === "string") ? stored : [];
  } catch {
    return [];
  }
}

export const keepStack = (stack: string[]): boolean =>
  tabStorage.write(BACK_STACK_KEY, JSON.stringify(stack));
export const forgetStack = (): void => tabStorage.remove(BACK_STACK_KEY);

/**
 * How a person came to a path. `link` also stands for the browser's forward button, `history` for its back button, and
 * `replacement` means that the last path was exchanged for this one.
 */
export type Arrival = "link" | "navigation" | "history" | "replacement";

/** The stack after the person has come to a path. */
export function arriveAt(path: string, stack: string[], by: Arrival = "link"): string[] {
  if (by === "navigation") return [path];
  if (by === "replacement") return arriveAt(path, stack.slice(0, -1));
  if (stack.at(-2) === path) return stack.slice(0, -1); // went back
  if (stack.at(-1) === path) return stack;
  // What comes before this path in the browser's history is unknown. It may be the sign-in page.
  return by === "history" ? [path] : [...stack, path];
}

const segments = (path: string) => path.split("/").filter(Boolean);

/** A patient's chart always has a back button. */
export const hasWayBack = (path: string, stack: string[]): boolean =>
  stack.length > 1 || segments(path).length > 2;

export function pathAbove(path: string): string {
  const parts = segments(path);
  return parts.length > 2 ? `/${parts.slice(0, -1).join("/")}` : "/app";
}

/** The address of a chart is that of the list with a patient in its query. Here a chart has a path below the list. */
export function placeOf(path: string, search: string): string {
  const patient = path === "/app/profiles" && new URLSearchParams(search).get("id");
  return patient ? `${path}/${encodeURIComponent(patient)}` : path;
}
