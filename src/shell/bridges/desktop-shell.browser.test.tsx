/*
 * Checks how pages detect the desktop host and run its commands. Each test puts a bridge on the
 * window, mostly a double that answers commands and records the calls. The bridge is looked up
 * anew at every call, so removing it takes effect at once.
 */
import { afterEach, expect, it } from "vitest";
import { renderHook } from "vitest-browser-react";
import { installDesktop } from "../../../doubles/desktop.ts";
import { invokeDesktop, invokeDesktopRaw, pickDirectory, useDesktopShell } from "./desktop-shell.ts";

const bridgeIsMissing = {
  name: "DesktopBridgeError",
  message: "the desktop bridge is not available",
};

afterEach(() => {
  delete document.documentElement.dataset.shell;
  delete window.TavrinDesktop;
  delete window.__TAVRIN_DESKTOP__;
});

it("counts as the desktop app only with both `data-shell` and the bridge", async () => {
  installDesktop();
  const seen: boolean[] = [];
  const shell = await renderHook(() => seen.push(useDesktopShell()));
  expect(seen[0]).toBe(false);
  expect(seen.at(-1)).toBe(true);
  await shell.unmount();

  // The attribute `data-shell` stays set here, so it is the missing bridge alone that makes the
  // hook false and both calls reject.
  delete window.TavrinDesktop;
  const { result } = await renderHook(useDesktopShell);
  expect(result.current).toBe(false);
  await expect(invokeDesktop("t6_cancel")).rejects.toMatchObject(bridgeIsMissing);
  await expect(invokeDesktopRaw("t6_write_at", new Uint8Array(), {})).rejects.toMatchObject(bridgeIsMissing);
});

it("sends commands with their arguments, and bytes unchanged", async () => {
  installDesktop({ answers: { t6_state_read: { gives: "{}" } } });
  const bytes = Uint8Array.of(1, 255);
  const headers = { "x-t6-offset": "0" };
  expect(await invokeDesktop("t6_state_read")).toBe("{}");
  await invokeDesktopRaw("t6_write_at", bytes, headers);
  expect(window.desktopDouble?.calls).toEqual([
    { command: "t6_state_read", with: {} },
    { command: "t6_write_at", with: bytes, headers },
  ]);
});

it("also finds the host's own function", async () => {
  window.__TAVRIN_DESKTOP__ = { invoke: async (command) => `${command} was run` };
  expect(await invokeDesktop("n1_notify")).toBe("n1_notify was run");
});

// The chooser may answer with a list or a single path. The first entry of a list counts, and an
// empty list has none, so it gives null just as no choice does.
it.each([
  ["D:\\files", "D:\\files"],
  [["D:\\a", "D:\\b"], "D:\\a"],
  [[], null],
  ["", null],
  [null, null],
])("when the folder chooser answers %j, the folder is %j", async (gives, expected) => {
  installDesktop({ answers: { "plugin:dialog|open": { gives } } });
  expect(await pickDirectory("Where?")).toBe(expected);
});
