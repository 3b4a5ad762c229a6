/*
 * Renders `RecoveryOutcome` in a browser and checks that each tested ending, also a missing one,
 * is told in a visible status region.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { RecoveryOutcome } from "./RecoveryOutcome.tsx";

test.each([
  ["ok", "Your clinic is back."],
  ["wrong-recovery-key", "it is not the key this archive was sealed with"],
  [null, "Treat nothing as restored."],
] as const)("a restore that ended with %s is told", async (outcome, text) => {
  await renderStaff(<RecoveryOutcome outcome={outcome} />);
  // `hasText` matches a part, so each row needs only the telling words.
  await expect.element(page.getByRole("status").filter({ hasText: text })).toBeVisible();
});
