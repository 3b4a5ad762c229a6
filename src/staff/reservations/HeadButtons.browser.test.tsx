/*
 * Renders the head buttons for three kinds of session and checks that the button for the booking
 * hours is there only for those who may change them.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { renderStaff } from "../workspace/staff-fixture.tsx";
import { type Board, BoardProvider } from "./board.ts";
import { HeadButtons } from "./HeadButtons.tsx";

test.each([
  ["the owner", { isSuperAdmin: true }, 1],
  ["who edits the clinic's site, as receptionists do", { isContentAdmin: true }, 1],
  ["another dentist", {}, 0],
])("the booking hours are offered to those who may change them: %s", async (_who, session, count) => {
  const board = {} as Board;
  await renderStaff(
    <BoardProvider value={board}>
      <HeadButtons arrived={0} />
    </BoardProvider>,
    { session },
  );
  // This button is there for everybody, so waiting for it proves that the head was drawn before
  // absent buttons are counted.
  await expect.element(page.getByRole("button", { name: "Quick add" })).toBeVisible();
  expect(page.getByRole("button", { name: "Availability" }).elements()).toHaveLength(count);
});
