// The bridge to the desktop host, the Windows program around the pages. The host sets `data-shell` on the root element
// and adds a function to the window that runs its commands.
import { useEffect, useState } from "react";

type CallOptions = { headers?: Record<string, string> };
type Invoke = (
  command: string,
  body: Record<string, unknown> | Uint8Array,
  options?: CallOptions,
) => Promise<unknown>;

declare global {
  interface Window {
    TavrinDesktop?: { core?: { invoke?: Invoke } };
    /** The host's own copy of the same function. Some builds have only this one. */
    __TAVRIN_DESKTOP__?: { invoke?: Invoke };
  }
}

export class DesktopBridgeError extends Error {
  override name = "DesktopBridgeError";
  constructor() {
    super("the desktop bridge is not available");
  }
}

/** Only reads `data-shell`. The bridge may still be missing when a command runs. */
export function isDesktopShell(): boolean {
  return typeof document !== "undefined" && document.documentElement.dataset.shell === "desktop";
}

/** For screens. False on the first render, so that it matches the page's static file. */
export function useDesktopShell(): boolean {
  const [isThere, setIsThere] = useState(false);
  useEffect(() => setIsThere(isDesktopShell() && findInvoke() !== undefined), []);
  return isThere;
}

const findInvoke = (): Invoke | undefined =>
  window.TavrinDesktop?.core?.invoke ?? window.__TAVRIN_DESKTOP__?.invoke;

export async function invokeDesktop<Answer = unknown>(
  command: string,
  args: Record<string, unknown> = {},
): Promise<Answer> {
  const invoke = findInvoke();
  if (!invoke) throw new DesktopBridgeError();
  return (await invoke(command, args)) as Answer;
}

/** Sends bytes unchanged. The headers say what they belong to. */
export async function invokeDesktopRaw(
  command: string,
  bytes: Uint8Array,
  headers: Record<string, string>,
): Promise<unknown> {
  const invoke = findInvoke();
  if (!invoke) throw new DesktopBridgeError();
  return invoke(command, bytes, { headers });
}

/** The folder that the person chose, or null when they chose none. */
export async function pickDirectory(title: string): Promise<string | null> {
  const options = { directory: true, multiple: false, recursive: false, title };
  const answer = await invokeDesktop("plugin:dialog|open", { options });
  const path = Array.isArray(answer) ? answer[0] : answer;
  return typeof path === "string" && path ? path : null;
}
