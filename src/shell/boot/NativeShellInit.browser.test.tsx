/*
 * Checks what the component does to menus, clicks and capabilities by sending DOM events to a
 * small set of controls. `insidePhone` has to come before the render, because the component looks
 * for the phone's plugins when its effect runs. `data-shell` on the root element switches the
 * behaviour on and outlives the component, so it is removed after each test.
 */
import { afterEach, expect, it, vi } from "vitest";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { Layer } from "../../kit/layers/Layer.tsx";
import { NativeShellInit } from "./NativeShellInit.tsx";

const root = document.documentElement;
const impact = vi.fn(async () => {});

function insidePhone() {
  window.TavrinPhone = { isNative: () => true, plugins: { haptics: { impact } } };
}

afterEach(() => {
  vi.clearAllMocks();
  delete window.TavrinPhone;
  delete root.dataset.shell;
});

/** Whether the element's own context menu would open. */
function opensMenu(element: Element): boolean {
  // `dispatchEvent` returns false once a listener has called `preventDefault`, which has an effect
  // only on a cancelable event.
  return element.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true }));
}

/**
 * The tests aim at the inner `b` and `i`, so the component has to find the matching ancestor and
 * not just look at the target.
 */
const controls = (
  <>
    <button type="button" data-btn="solid">
      <b>Save</b>
    </button>
    <button type="button">Plain</button>
    <input aria-label="name" />
    <p data-allow-context="">
      <i>0770</i>
    </p>
  </>
);

const PathNote = ({ path }: { path: string }) => <p>at {path}</p>;

it("leaves menus and clicks alone in a browser", async () => {
  const { container } = await render(
    <>
      <NativeShellInit />
      {controls}
    </>,
  );
  const save = container.querySelector("b") as HTMLElement;
  expect(root.hasAttribute("data-shell")).toBe(false);
  expect(opensMenu(save)).toBe(true);
  save.click();
  expect(impact).not.toHaveBeenCalled();
});

it("in the phone app only text has a context menu, and main controls vibrate", async () => {
  insidePhone();
  const { container, unmount } = await render(
    <>
      <NativeShellInit />
      {controls}
    </>,
  );
  const find = (selector: string) => container.querySelector(selector) as HTMLElement;
  expect(root.dataset.shell).toBe("phone");
  expect([find("b"), find("input"), find("i")].map(opensMenu)).toEqual([false, true, true]);

  find("button:not([data-btn])").click();
  expect(impact).not.toHaveBeenCalled();
  find("b").click();
  expect(impact).toHaveBeenCalledOnce();

  await unmount();
  // `data-shell` is still set here, so the menu opens only because the listener is gone.
  expect(opensMenu(document.body)).toBe(true);
});

it("makes a dialog's main controls vibrate too", async () => {
  insidePhone();
  await render(
    <>
      <NativeShellInit />
      <Layer kind="dialog" aria-label="Visit" onClose={() => {}}>
        {controls}
      </Layer>
    </>,
  );
  // The dialog keeps this click from the document's bubble phase, so the vibration depends on the
  // capture listener.
  document.querySelector<HTMLElement>('[role="dialog"] b')?.click();
  expect(impact).toHaveBeenCalledOnce();
});

it("keeps the `data-shell` that the desktop app has set", async () => {
  root.dataset.shell = "desktop";
  insidePhone();
  await render(<NativeShellInit />);
  expect(root.dataset.shell).toBe("desktop");
});

it("starts each capability once and tells it every path", async () => {
  const start = vi.fn();
  const onPath = vi.fn();
  // Made once, outside the render: a new object would run the effect again and call `start` a
  // second time.
  const slots = { sample: { start, onPath, View: PathNote } };
  const { hook, navigate } = memoryLocation({ path: "/login" });
  const screen = await render(
    <Router hook={hook}>
      <NativeShellInit slots={slots} />
    </Router>,
  );
  navigate("/app");
  await expect.element(screen.getByText("at /app")).toBeVisible();
  expect(start).toHaveBeenCalledOnce();
  // The path at the start is reported too, not just the changes.
  expect(onPath.mock.calls).toEqual([["/login"], ["/app"]]);
});
