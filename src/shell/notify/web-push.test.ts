/*
 * Takes the settings as they are, without a key, and checks that the web push functions stop at
 * their first check, before they read the permission or a subscription.
 */
import { expect, test } from "vitest";
import { readPushPromptDecision } from "./push-decision.ts";
import { currentPushState, enableWebPush, pushFeatureFlagOn, reconcilePushSubscription } from "./web-push.ts";

test("pages built without a key have no web push", async () => {
  expect(pushFeatureFlagOn()).toBe(false);
  expect(await currentPushState()).toBe("hidden");
  expect(await enableWebPush("staff")).toBe("unsupported");
  expect(await reconcilePushSubscription("staff")).toEqual({ outcome: "skipped" });
  expect(readPushPromptDecision()).toBeNull();
});
