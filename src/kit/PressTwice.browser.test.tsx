/*
 * Presses a row's button by pointer and by keyboard and counts how often the removal is confirmed.
 * `Row` holds the armed state, as a caller of the button would.
 */
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { keepMovedRowsResting } from "./moved-rows-fixture.ts";
import { PressTwice } from "./PressTwice.tsx";

/**
 * Shared by both tests, so the second one clears the calls that the first has left.
 */
const remove = vi.fn();

/**
 * Nothing disarms it, so the question stays after a confirmation and can be answered again: the
 * count goes from 1 to 2.
 */
function Row() {
  const [isArmed, arm] = useState(false);
  return (
    <PressTwice isArmed={isArmed} onArm={() => arm(true)} onConfirm={remove} question="Yes, delete">
      Delete
    </PressTwice>
  );
}

test("however often somebody taps at once, it only asks; the keyboard and a later press answer", async () => {
  await render(<Row />);
  const question = page.getByRole("button", { name: "Yes, delete" });
  const letGo = keepMovedRowsResting();
  await page.getByRole("button", { name: "Delete" }).click();
  // A finger's taps count 1, 2, 3, 1, as these separate clicks do.
  for (const _tap of [2, 3, 4]) await question.click({ force: true });
  expect(remove).not.toHaveBeenCalled();
  await expect.element(question).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  expect(remove).toHaveBeenCalledTimes(1);
  await letGo();
  await question.click();
  expect(remove).toHaveBeenCalledTimes(2);
});

test("a key that is held down only asks", async () => {
  remove.mockClear();
  await render(<Row />);
  page.getByRole("button", { name: "Delete" }).element().focus();
  // Three keydowns come before the release: the first one asks, and the repeats must not answer.
  await userEvent.keyboard("{Enter>3/}");
  await expect.element(page.getByRole("button", { name: "Yes, delete" })).toHaveFocus();
  expect(remove).not.toHaveBeenCalled();
});
