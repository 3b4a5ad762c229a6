/*
 * Tests the layout as a whole, with its parts mounted together: the link that opened the phone app
 * must lead to its page, and a dropped file must not take the app's place.
 */
import { afterEach, expect, it, vi } from "vitest";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { installPhone } from "../../../doubles/phone.ts";
import { RootLayout } from "./RootLayout.tsx";

// Only the origin is replaced, so that the link below belongs to the app. The other settings stay
// real.
vi.mock(import("../../data/settings.ts"), async (original) => ({
  ...(await original()),
  PUBLIC_WEB_ORIGIN: "https://clinic.example",
}));

afterEach(() => {
  delete window.TavrinPhone;
  delete document.documentElement.dataset.shell;
});

it("follows the link that opened the phone app, even when it is reported at once", async () => {
  installPhone();
  const events = window.TavrinPhone?.plugins.appEvents;
  if (!events) throw new Error("the double has no app events");
  const { on } = events;
  // Sends the link while `on` is still running, so the navigation must be in place before the
  // shell starts. The listener is added first, or the link would reach nobody.
  events.on = (name, listener) => {
    const stop = on(name, listener);
    if (name === "openedByUrl")
      window.phoneDouble?.emit("appEvents.openedByUrl", { url: "https://clinic.example/login" });
    return stop;
  };
  const { hook, history } = memoryLocation({ path: "/go", record: true });
  await render(
    <Router hook={hook}>
      <RootLayout>{null}</RootLayout>
    </Router>,
  );
  expect(history.at(-1)).toBe("/login");
});

it("keeps the app open when a file is dropped where nothing takes it", async () => {
  await render(<RootLayout>{null}</RootLayout>);
  // True when a listener prevented the default, which for a file is that the browser opens it
  // instead of the page.
  const staysAfterDropOf = (fill: (dropped: DataTransfer) => void) => {
    const dataTransfer = new DataTransfer();
    fill(dataTransfer);
    const drop = new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true });
    return !document.body.dispatchEvent(drop);
  };
  expect(staysAfterDropOf(({ items }) => items.add(new File(["%PDF-1.7"], "plan.pdf")))).toBe(true);
  // Fields still take text.
  expect(staysAfterDropOf((dropped) => dropped.setData("text/plain", "caries"))).toBe(false);
});
