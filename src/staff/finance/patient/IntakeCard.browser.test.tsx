/*
 * Mounts the intake card in a browser page and works it as the reception would: unfold, press an
 * edit button, type, send. The reads and the save go to a fake db, where one stored sheet per test
 * stands for the clinic, so a save is there at the next read. The tests follow an entry from the
 * field through the checks made before sending to the call itself, then back to what the card
 * shows. They cover accepted and refused entries, a colleague's simultaneous change, failed reads
 * and saves, and when the card is folded.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { Baseline, Patient } from "../../../data/records/patients.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { IntakeCard } from "./IntakeCard.tsx";

/**
 * Both reads are made inside the rendered tree, so the card gets real reads with their loading,
 * failure and retry, and not fixed values.
 */
const Card = () => (
  <IntakeCard
    patientId="p1"
    patient={useClinicRead("getPatient", "p1")}
    baseline={useClinicRead("getBaseline", "p1")}
  />
);

const NO_BLANK = "Reception can add or correct an entry, not clear it.";
const NO_DELABEL = "Removing a recorded drug allergy is the doctor’s decision.";
const ALLERGY = "Drug & allergy history";
const FAMILY = "Family history";

const text = (label: string) => page.getByRole("textbox", { name: label });
const save = () => page.getByRole("button", { name: "Send" }).click();
/** It says the same as the notice beside the field, and goes by itself only after some seconds. */
const closeMessage = () => page.getByRole("button", { name: "Hide message" }).click();

beforeEach(() => page.viewport(1280, 800));

/**
 * Renders the card over a sheet for p1 and hands back the sheet and the save mock, so a test can
 * change either after the card has been read.
 */
async function openCard(sheet: Partial<Baseline>) {
  const stored: Baseline = { patientId: "p1", ...sheet };
  // Writes into the shared sheet as the clinic would, the `seen` part included, which the card
  // ignores.
  const updateBaselineIntake = vi.fn(async (_id: string, fields: object) => Object.assign(stored, fields));
  await renderStaff(<Card />, {
    db: {
      getPatient: async () => ({ id: "p1" }) as Patient,
      // A copy, because the save changes the stored object in place and the page would otherwise
      // see the change without reading again.
      getBaseline: async () => ({ ...stored }),
      updateBaselineIntake,
    },
  });
  return { stored, updateBaselineIntake };
}

/** With a known allergy the card begins folded. */
async function unfoldCard(sheet: Partial<Baseline>) {
  const opened = await openCard(sheet);
  // Without an allergy the card is open already and has no such button to wait for, so "" and a
  // missing text skip the press. "NKDA" counts as known and needs it.
  if (sheet.drugAllergy) await page.getByRole("button", { name: "Expand section" }).click();
  return opened;
}

/**
 * The card must be unfolded, since the edit button lies inside it.
 */
async function write(label: string, typed: string): Promise<void> {
  await page.getByRole("button", { name: `Edit: ${label}` }).click();
  await text(label).fill(typed);
  await save();
}

test.each([
  [FAMILY, "", "Diabetes"],
  [FAMILY, "Diabetes", "Diabetes (mother)"],
  [ALLERGY, "", "NKDA"],
  [ALLERGY, "NKDA", "Penicillin"],
  [ALLERGY, "Penicillin", "Penicillin, aspirin"],
])("%s: %j can become %j", async (label, before, typed) => {
  const { updateBaselineIntake } = await unfoldCard({
    [label === FAMILY ? "familyHistory" : "drugAllergy"]: before,
  });
  await write(label, typed);
  await expect.element(page.getByRole("status")).toMatchTextContent("Saved");
  const name = label === FAMILY ? "familyHistory" : "drugAllergy";
  // Comparing all the calls also proves that there was just one. For family history from "" to
  // "Diabetes" it is p1 with familyHistory "Diabetes" and seen.familyHistory [""], the text the
  // card had shown before.
  expect(updateBaselineIntake.mock.calls).toEqual([["p1", { [name]: typed, seen: { [name]: [before] } }]]);
});

// A single space counts as blank, and a denial of allergies is recognised in Arabic as well as by
// its abbreviation.
test.each([
  [FAMILY, "Diabetes", " ", NO_BLANK],
  [ALLERGY, "Penicillin", "", NO_BLANK],
  [ALLERGY, "Penicillin", "NKDA", NO_DELABEL],
  [ALLERGY, "Penicillin", "لا توجد حساسية", NO_DELABEL],
])("%s: %j can't become %j", async (label, before, typed, why) => {
  const { updateBaselineIntake } = await unfoldCard({
    [label === FAMILY ? "familyHistory" : "drugAllergy"]: before,
  });
  await write(label, typed);
  // While the message is open the sentence is on the page twice, and a locator that finds two
  // elements fails.
  await closeMessage();
  await expect.element(page.getByText(why)).toBeVisible();
  await expect.element(text(label)).toHaveValue(before);
  // The clinic has what the field shows again.
  expect(page.getByText("Not saved yet").elements()).toEqual([]);
  // The refusal comes from the check on the page, before the clinic is asked.
  expect(updateBaselineIntake).not.toHaveBeenCalled();
});

test("an allergy that a colleague has recorded since the card was read stays, and shows", async () => {
  const { stored, updateBaselineIntake } = await unfoldCard({});
  await page.getByRole("button", { name: "Record: no known drug allergy" }).click();
  // Set after the card was read, so the page still believes that nothing is recorded. The answer
  // holds more than was sent, and that difference is what brings up the notice about both texts.
  updateBaselineIntake.mockImplementationOnce(async () =>
    Object.assign(stored, { drugAllergy: "No known drug allergy\nPenicillin" }),
  );
  await save();
  await closeMessage();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Both texts are saved");
  await expect.element(text(ALLERGY)).toHaveValue("No known drug allergy\nPenicillin");
});

test("when two people save at once, the clinic's refusal shows", async () => {
  const { updateBaselineIntake } = await unfoldCard({});
  // The failure carries only words and no current sheet, so the card has no other text to offer
  // and keeps the typed one as unsaved.
  const words = { messageEn: "Up to the dentist", messageAr: "للطبيب" };
  updateBaselineIntake.mockRejectedValueOnce(staffFailure("/baselines/intake", 409, words));
  await write(FAMILY, "Diabetes");
  await expect.element(page.getByText("Up to the dentist")).toBeVisible();
  await expect.element(page.getByText("Not saved yet")).toBeVisible();
});

test.each([
  ["Penicillin", "Penicillin", 0],
  ["NKDA", "NKDA", 0],
  ["", "Allergy not recorded", 1],
])(
  "with %j on file, the allergy is in sight, and the bill too unless it has to be asked",
  async (drugAllergy, said, others) => {
    await openCard({ drugAllergy });
    await expect.element(page.getByText(said)).toBeVisible();
    // The family history shows only in an unfolded card, so its count tells the state: 0 when
    // folded, 1 when open.
    await expect.element(page.getByText(FAMILY)).toHaveLength(others);
  },
);

test("a history that couldn't be read says so, instead of looking like one without allergies", async () => {
  // The first read fails and each later one succeeds, so the retry button gets the sheet. The
  // known allergy then folds the card, which the failure had held open.
  const getBaseline = vi.fn().mockRejectedValueOnce(staffFailure("/baseline", 500));
  getBaseline.mockResolvedValue({ patientId: "p1", drugAllergy: "Penicillin" });
  await renderStaff(<Card />, { db: { getPatient: async () => ({ id: "p1" }) as Patient, getBaseline } });
  await page.getByRole("button", { name: "Try again" }).click();
  await expect.element(page.getByText("Penicillin")).toBeVisible();
  await expect.element(page.getByText(FAMILY)).not.toBeInTheDocument();
});

// Whether to fold is decided once, at the first sheet read. A save that makes the allergy known
// must not close the card under the person writing in it.
test("the card stays open when the allergy is recorded there", async () => {
  await openCard({});
  await write(ALLERGY, "Penicillin");
  await expect.element(page.getByRole("status")).toMatchTextContent("Saved");
  await expect
    .element(page.getByRole("button", { name: `Edit: ${ALLERGY}` }))
    .toMatchTextContent("Penicillin");
});

test("a text that could not be saved stays in its field", async () => {
  const { updateBaselineIntake } = await unfoldCard({});
  updateBaselineIntake.mockRejectedValueOnce(staffFailure("/baselines/intake", 400));
  await write(FAMILY, "Diabetes");
  await expect.element(page.getByText("Not saved — check your connection and try again")).toBeVisible();
  await expect.element(text(FAMILY)).toHaveValue("Diabetes");
});
