/*
 * Renders the letterhead hook with a logo that stays on its way, and checks that the papers become
 * ready once the waiting time has run out.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { openPage, server } from "../../../../data/offline/clinic-fixture.ts";
import { renderStaff } from "../../../workspace/staff-fixture.tsx";
import { useLetterhead } from "./use-letterhead.ts";

// No source and no failure: the state of an image still loading, held for good.
vi.mock("../../../../shell/images/authed-media.ts", () => ({
  useAuthedMediaSrcState: () => ({ src: null, failed: false }),
}));
vi.mock("../frame/when-drawn.ts", () => ({ IMAGE_PATIENCE_MS: 1000 }));

const Paper = () => {
  const { isReady, name } = useLetterhead();
  return (
    <output>
      {name}: {isReady ? "ready" : "waiting"}
    </output>
  );
};

test("a logo that never arrives delays the papers, but doesn't stop them", async () => {
  await openPage();
  server.answers["GET /rx-brand"] = () => Response.json({ name: "Nakhla Dental", logoMediaId: "logo" });
  await renderStaff(<Paper />);
  // Has to be seen before the patience of 1000 ms ends.
  await expect.element(page.getByText("Nakhla Dental: waiting")).toBeVisible();
  await expect.element(page.getByText("Nakhla Dental: ready")).toBeVisible();
});
