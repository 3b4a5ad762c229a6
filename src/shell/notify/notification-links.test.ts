/*
 * Checks which addresses of a tapped alert reach the app's navigation. A spy given to
 * `setShellNavigate` receives what `openNotificationTarget` would open, so a refused address shows
 * as no call.
 */
import { afterEach, expect, test, vi } from "vitest";
import { setShellNavigate } from "../../data/requests/session-hooks.ts";
import { openNotificationTarget, sameOriginNotificationPath } from "./notification-links.ts";

afterEach(() => setShellNavigate(null));

test.each([
  "",
  undefined,
  7,
  "app",
  "//evil.example",
  "/\\evil.example",
  "/\t/evil.example",
  "https://evil.example/app",
])("an alert that leads to %j opens nothing", (url) => {
  const go = vi.fn();
  setShellNavigate(go);
  openNotificationTarget(url);
  expect(go).not.toHaveBeenCalled();
});

// The path check returns its input unchanged, hash included. The move of `p7` into the query,
// behind `tab=plan`, happens later, in `shellHref`.
test("a path of the app keeps its query, and the path of a patient's chart opens the patients' page", () => {
  expect(sameOriginNotificationPath("/app/chats?x=1#last")).toBe("/app/chats?x=1#last");
  const go = vi.fn();
  setShellNavigate(go);
  openNotificationTarget("/app/profiles/p7?tab=plan");
  expect(go).toHaveBeenCalledWith("/app/profiles?tab=plan&id=p7");
});
