/*
 * Renders the tooth numbering card in a browser against a small made-up clinic and checks what is
 * sent, shown and announced. The clinic's store is a variable that the read and the write share,
 * so a read after a failed or lost write tells what was really stored. The cases cover a plain
 * save, a refusal, a failure, an answer that is missing or useless, and a numbering that can't be
 * read.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { losingAnswer } from "../../../data/api/lost-answer-fixture.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import type { ToothNumbering } from "../../../data/tables/tooth-numberings.ts";
import { pressIfThere } from "../../../kit/press-fixture.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { ToothNumberingCard } from "./ToothNumberingCard.tsx";

/**
 * These return locators that look the element up at each use, so they stay right when the card is
 * drawn again.
 */
const choice = (name: string) => page.getByRole("button", { name });
const alert = () => page.getByRole("alert");

/** A clinic that stores the choice, unless `take` throws. */
function open({ take = (system: ToothNumbering) => system } = {}) {
  // Made anew by each call of open, so no test sees the choice of another.
  let stored: ToothNumbering = "fdi";
  const setToothNumbering = vi.fn(async (system: ToothNumbering) => {
    // When take throws, the assignment doesn't happen and a later read still gives "fdi".
    stored = take(system);
    return stored;
  });
  const db: Partial<ClinicData> = { getToothNumbering: async () => stored, setToothNumbering };
  return { setToothNumbering, opened: renderStaff(<ToothNumberingCard />, { db }) };
}

// The store begins with "fdi", so the press on FDI repeats the present choice and only the one on
// Palmer is a change.
test("the chosen numbering is saved once, and the present one isn't sent", async () => {
  const { setToothNumbering, opened } = open();
  await opened;
  await choice("FDI").click();
  await choice("Palmer").click();
  await expect.element(choice("Palmer")).toHaveAttribute("aria-pressed", "true");
  await expect.element(page.getByText("Saved")).toBeVisible();
  // The buttons are disabled while the write runs, which could cost the pressed one its focus.
  // Somebody at the keyboard should still be on it afterwards.
  await expect.element(choice("Palmer")).toHaveFocus();
  // Compares the whole list of calls, so a write for FDI or a second one for Palmer would fail
  // here.
  expect(setToothNumbering.mock.calls).toEqual([["palmer"]]);
});

// The status alone picks the words: 403 is told as the owner's right, 500 as a failure to try
// again. In both cases nothing was stored.
test.each([
  ["refuses", 403, "Only the clinic owner may change this."],
  ["fails", 500, "Not saved — check your connection and try again"],
])("when the clinic %s, the card says why, and the present numbering stays", async (_, status, words) => {
  const { opened } = open({
    take: () => {
      throw staffFailure("/tooth-numbering", status);
    },
  });
  await opened;
  await choice("Palmer").click();
  await expect.element(alert()).toMatchTextContent(words);
  await expect.element(choice("FDI")).toHaveAttribute("aria-pressed", "true");
  await expect.element(choice("Palmer")).toBeEnabled();
});

/**
 * Keeps the choice and returns it in an object, which is the answer that the second case loses.
 */
type Store = (system: ToothNumbering) => { system: ToothNumbering };
// Each case builds its write around the store. In the first, the stored object is truthy, so the
// && passes on to null: the choice is kept, but the answer names no numbering.
test.each<[string, (store: Store) => ClinicData["setToothNumbering"]]>([
  ["names no numbering", (store) => async (system) => store(system) && null],
  ["got lost", (store) => losingAnswer("setToothNumbering", store)],
])("a choice that the clinic has is told as saved, although its answer %s", async (_, sending) => {
  let stored: ToothNumbering = "fdi";
  const setToothNumbering = sending((system) => ({ system: (stored = system) }));
  const db: Partial<ClinicData> = { getToothNumbering: async () => stored, setToothNumbering };
  await renderStaff(<ToothNumberingCard />, { db });
  await choice("Universal").click();
  // Exact, because "Saved" would otherwise also match the failure text "Not saved — check your
  // connection and try again".
  await expect.element(page.getByText("Saved", { exact: true })).toBeVisible();
  await expect.element(choice("Universal")).toHaveAttribute("aria-pressed", "true");
  await expect.element(alert()).not.toBeInTheDocument();
});

// An answer of null and a failed read must look the same: a message and no buttons, since a
// preselected FDI would be a guess.
test.each<[string, ClinicData["getToothNumbering"]]>([
  ["is unknown", async () => null],
  ["can't be read", () => Promise.reject(staffFailure("/tooth-numbering", 500))],
])("a numbering that %s is not taken for another one", async (_, getToothNumbering) => {
  await renderStaff(<ToothNumberingCard />, { db: { getToothNumbering } });
  await expect.element(alert()).toMatchTextContent("This setting could not be read.");
  await expect.element(choice("FDI")).not.toBeInTheDocument();
});

test("a numbering that couldn't be read can be read again", async () => {
  const getToothNumbering = vi.fn<() => Promise<ToothNumbering>>();
  // Fails for every call, not just the first, so a repeated read can't mend the card before the
  // message has been seen.
  getToothNumbering.mockRejectedValue(staffFailure("/tooth-numbering", 500));
  await renderStaff(<ToothNumberingCard />, { db: { getToothNumbering } });
  await expect.element(alert()).toMatchTextContent("This setting could not be read.");
  // From here on reads succeed, and the card must reach the numbering without being rendered anew
  // by the test.
  getToothNumbering.mockResolvedValue("fdi");
  pressIfThere(page.getByRole("button", { name: "Retry" }));
  await expect.element(choice("FDI")).toHaveAttribute("aria-pressed", "true");
});
