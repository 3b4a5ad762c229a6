/*
 * Draws the chart's action buttons in a real browser and follows them by role and accessible name,
 * as the button names carry the counts. The two panels are replaced by bare text fields, so what
 * is typed shows whether a panel was kept or made anew. Answers from the data layer are passed in
 * through renderInChart where a case depends on them.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { MediaItem } from "../../../../data/records/media.ts";
import { staffFailure } from "../../../../data/requests/request-errors.ts";
import { renderInChart } from "../chart-fixture.tsx";
import { ChartActions } from "./ChartActions.tsx";
import "../../../../shell/boot/global.css";

// The input has no value of its own from React, so typed text lasts just as long as the element
// itself.
vi.mock("../media/MediaPanel.tsx", () => ({ MediaPanel: () => <input aria-label="Caption" /> }));
vi.mock("../patient-view/PatientViewPanel.tsx", () => ({
  PatientViewPanel: () => <input aria-label="Advice" />,
}));

const trigger = (name: RegExp) => page.getByRole("button", { name });
const field = (name: string) => page.getByRole("textbox", { name });

test("the album stays as it was left until the chart is left, and the patient's view begins anew", async () => {
  await renderInChart(<ChartActions />);
  // The value is compared before anything is typed, so it tells what the previous opening left
  // behind. Looking up by role passes over hidden elements, so a panel that is hidden but still
  // mounted counts as gone here.
  const type = async (button: RegExp, name: string, before: string) => {
    await trigger(button).click();
    await expect.element(field(name)).toHaveValue(before);
    await field(name).fill("typed");
    await userEvent.keyboard("{Escape}");
    await expect.element(field(name)).not.toBeInTheDocument();
    await expect.element(trigger(button)).toHaveFocus();
  };
  await type(/^Media album/, "Caption", "");
  await type(/^Patient app/, "Advice", "");
  // Second opening of both: the album still holds "typed", while the advice field is empty again.
  await type(/^Media album/, "Caption", "typed");
  await type(/^Patient app/, "Advice", "");
});

test("the album is read again when it is opened again, since a colleague may have changed it", async () => {
  let files = [{ id: "m1" }] as MediaItem[];
  // The function reads the variable on each call, so assigning a longer list below changes the
  // next answer.
  await renderInChart(<ChartActions />, { db: { getMedia: async () => files } });
  await trigger(/^Media album 1$/).click();
  await expect.element(field("Caption")).toBeVisible();
  await userEvent.keyboard("{Escape}");
  files = [...files, { id: "m2" } as MediaItem];
  // The name still counts 1 here, because the second file is learnt of only through this opening.
  await trigger(/^Media album 1$/).click();
  await userEvent.keyboard("{Escape}");
  await expect.element(trigger(/^Media album 2$/)).toBeVisible();
});

test("the buttons count the files and the open questions, and the chat opens on this patient", async () => {
  const files = [{ id: "m1" }, { id: "m2" }] as MediaItem[];
  const { history } = await renderInChart(<ChartActions />, {
    db: { getMedia: async () => files, getOpenQueryCount: async () => 3 },
  });
  await expect.element(trigger(/^Media album 2$/)).toBeVisible();
  // The closing $ makes the count exact: "Chat 30" wouldn't match.
  await trigger(/^Chat 3$/).click();
  expect(history?.at(-1)).toBe("/app/chats?patient=p1");
});

test("a count that can't be read isn't taken for none", async () => {
  const broken = async () => Promise.reject(staffFailure("/count", 500));
  await renderInChart(<ChartActions />, { db: { getMedia: broken, getOpenQueryCount: broken } });
  // A failed read shows an ellipsis where the number would be, so 0 would fail this.
  await expect.element(trigger(/^Media album …$/)).toBeVisible();
  await expect.element(trigger(/^Chat …$/)).toBeVisible();
});
