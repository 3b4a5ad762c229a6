/*
 * Shows the history card in a real browser and checks what staff read and do there: allergy
 * states, editing in place, folding, shortened texts and the view of the front desk. A case
 * describes its situation in a Given; the faked database answers with its sheet, and Host reads
 * that through the clinic's read hooks before passing it to the card. Saving ends in the `saved`
 * callback and leaves the sheet as it was, so cases check the call and not a changed text.
 */
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { markReachable, markUnreachable } from "../../../data/offline/sync-status.ts";
import type { Baseline, Patient } from "../../../data/records/patients.ts";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { useFieldEditor } from "../sections/use-field-editor.ts";
import { BaselineCard } from "./BaselineCard.tsx";

/**
 * `sheet` is laid over a baseline that has only its patientId, so a field left out is a field
 * without a text. `card` is spread last in Host and wins over the props set there.
 */
type Given = {
  sheet?: Partial<Baseline>;
  isEditMode?: boolean;
  saved?: (key: string, text: string) => void;
  card?: Partial<Parameters<typeof BaselineCard>[0]>;
};

/**
 * The card doesn't keep its edit mode itself, so Host holds it in state; without that, pressing
 * the switch would change nothing.
 */
function Host({ isEditMode = false, saved = () => {}, card }: Given) {
  const [isEditing, setEditing] = useState(isEditMode);
  const patient = useClinicRead("getPatient", "p1");
  const baseline = useClinicRead("getBaseline", "p1");
  const editor = useFieldEditor("p1", patient, {
    // Undefined as long as the baseline isn't read, but "" for a field that was read and has no
    // text. The cast only satisfies the index type; any key of the history comes through here.
    textOf: (key) => baseline.last && (baseline.last[key as "drugAllergy"] ?? ""),
    faultOf: () => null,
    async save(key, text) {
      saved(key, text);
      return null;
    },
  });
  return (
    <BaselineCard
      open
      onToggleSection={() => {}}
      patient={patient}
      baseline={baseline}
      editor={editor}
      baselineEditMode={isEditing}
      onToggleBaselineEdit={() => setEditing(!isEditing)}
      {...card}
    />
  );
}

/**
 * Waits for the name of the allergy field, which is there only once the baseline is read. After
 * that, cases can query the container at once without waiting themselves.
 */
async function renderHistory(given: Given = {}) {
  const getPatient = async () => ({ id: "p1" }) as Patient;
  const getBaseline = async () => ({ patientId: "p1", ...given.sheet });
  const view = await renderStaff(<Host {...given} />, { db: { getPatient, getBaseline } });
  await expect.element(page.getByText("Drug & allergy history").first()).toBeVisible();
  return view;
}

const button = (name: string) => page.getByRole("button", { name, exact: true });
/**
 * The keys come in document order, so comparing the list checks the order of the fields as well as
 * which ones show.
 */
const fieldsOf = (container: Element) =>
  [...container.querySelectorAll<HTMLElement>("[data-bl-field]")].map(({ dataset }) => dataset.blField);

// The last row guards against reading "no known allergies" as an all-clear when an exception
// follows it.
test.each([
  ["", "unrecorded"],
  ["NKDA", "nkda"],
  ["penicillin", "danger"],
  ["no known allergies except penicillin", "danger"],
])("the allergy text %j has the state %s", async (drugAllergy, state) => {
  const { container } = await renderHistory({ sheet: { drugAllergy } });
  const field = container.querySelector("[data-role=baseline-allergy]");
  expect(field?.getAttribute("data-allergy-state")).toBe(state);
  // Number turns the comparison into 1 or 0: one quick answer for the unrecorded text, none for
  // the other three.
  expect(button("Record: no known drug allergy").elements()).toHaveLength(Number(state === "unrecorded"));
});

test("only the allergies say that they may be an old copy", async () => {
  await renderHistory({ sheet: { drugAllergy: "Latex", pastMedicalSurgical: "Asthma" } });
  const old = page.getByText("Copy on this device");
  expect(old.elements()).toEqual([]);
  markUnreachable();
  // The locator has to match a single definition. If the note stood under "Asthma" too, two would
  // match and this would fail.
  await expect.element(page.getByRole("definition").filter({ has: old })).toMatchTextContent("Latex");
  markReachable();
  await expect.element(old).not.toBeInTheDocument();
});

/**
 * Holds the date as a screen would: null shows the button, "" opens the picker without a day.
 */
function WithFirstVisit() {
  const [day, setDay] = useState<string | null>(null);
  const since = {
    ...{ editDateVal: day, setEditDateVal: setDay, onSaveEditDate: () => {} },
    ...{ onEditSince: () => setDay(""), onCancelEditDate: () => setDay(null) },
  };
  return <Host card={{ since }} />;
}

test("whoever changes the date of the first visit by keys goes on in its field, and afterwards at its button", async () => {
  await renderStaff(<WithFirstVisit />, {
    db: { getPatient: async () => ({ id: "p1" }) as Patient, getBaseline: async () => ({ patientId: "p1" }) },
  });
  const opener = page.getByTitle("Edit date");
  opener.element().focus();
  // Enter replaces the focused button by the picker, and the focus moves to the element around
  // both. Tab goes on from there to the picker's own button; had the focus been lost with the old
  // button, it would start elsewhere.
  await userEvent.keyboard("{Enter}{Tab}");
  await expect.element(page.getByRole("button", { name: "First arrived" })).toHaveFocus();
  await button("Cancel").click();
  await expect.element(opener).toHaveFocus();
});

test("the quick answer for allergies is a text to look at, not yet saved", async () => {
  const saved = vi.fn();
  await renderHistory({ saved });
  await button("Record: no known drug allergy").click();
  const text = page.getByRole("textbox", { name: "Drug & allergy history" });
  await expect.element(text).toHaveValue("No known drug allergy");
  // The text so far stands only in the editor; the call comes with Save.
  expect(saved).not.toHaveBeenCalled();
  await button("Save").click();
  expect(saved).toHaveBeenCalledWith("drugAllergy", "No known drug allergy");
});

test("a text is edited where it stands, and its neighbours stay", async () => {
  const saved = vi.fn();
  const sheet = { socialHistory: "Smoker", familyHistory: "Diabetes" };
  const { container } = await renderHistory({ sheet, saved });
  await button("Edit: Social history").click();
  const text = page.getByRole("textbox", { name: "Social history" });
  await expect.element(text).toHaveValue("Smoker");
  // The allergies are in the list although the sheet has none, and the field being edited keeps
  // its place between the others.
  expect(fieldsOf(container)).toEqual(["drugAllergy", "socialHistory", "familyHistory"]);
  await text.fill("Stopped smoking");
  await button("Save").click();
  expect(saved).toHaveBeenCalledWith("socialHistory", "Stopped smoking");
  await expect.element(button("Edit: Social history")).toHaveFocus();
});

test("an empty history offers to fill it in, also when the complaint is known", async () => {
  // Complaint and duration belong to the head and not to the groups, so the history below still
  // counts as empty.
  const { container } = await renderHistory({ sheet: { chiefComplaint: "Pain", duration: "2 weeks" } });
  expect(fieldsOf(container)).toEqual(["drugAllergy"]);
  await button("+ Fill in baseline history").click();
  // Edit mode shows fields without a text too: 1 + 3 + 2 + 2 in the clinic's four groups.
  expect(fieldsOf(container)).toHaveLength(8);
  await button("Edit: Family history").click();
  await expect.element(page.getByRole("textbox", { name: "Family history" })).toHaveFocus();
});

test("only a text that is longer than its place has a button that shows the rest", async () => {
  await page.viewport(1000, 800);
  // 38 characters twelve times, 456 in all, which needs more than two lines at this width.
  const long = "Diabetes since 2018, well controlled. ".repeat(12);
  const { container } = await renderHistory({
    sheet: { pastMedicalSurgical: long, systemsReview: "Normal" },
  });
  const height = () =>
    container.querySelector<HTMLElement>("[data-bl-value=pastMedicalSurgical]")?.offsetHeight;
  // Both fields are cut to one line, so the height of the short one serves as the measure for the
  // long one.
  const lineHeight = container.querySelector<HTMLElement>("[data-bl-value=systemsReview]")?.offsetHeight ?? 0;
  await expect.element(button("Show more")).toBeVisible();
  expect(height()).toBe(lineHeight);
  await button("Show more").click();
  expect(height()).toBeGreaterThan(2 * lineHeight);
  await button("Show less").click();
  expect(height()).toBe(lineHeight);
});

test("at the front desk the doctor's fields can be read and not changed", async () => {
  const sheet = { presentIllness: "Pain at night\nSince Monday", socialHistory: "Smoker" };
  const { container } = await renderHistory({ sheet, isEditMode: true, card: { reception: true } });
  // Edit mode would show every field, but the doctor's group is folded at first, so its four are
  // missing until its heading is pressed.
  expect(fieldsOf(container)).toEqual([
    "drugAllergy",
    "pastMedicalSurgical",
    "socialHistory",
    "familyHistory",
  ]);
  await expect.element(page.getByText("Allergy not recorded — ask the patient")).toBeVisible();
  await button("Completed by the doctor").click();
  const locked = page.getByText("Pain at night");
  await expect.element(locked).toBeVisible();
  // biome-ignore lint/performance/useDomNodeTextContent: only this tells whether the text shows its lines
  expect((locked.element() as HTMLElement).innerText).toBe("Pain at night\nSince Monday");
  const group = container.querySelector("[data-bl-group=doc]");
  expect(fieldsOf(group as Element)).toEqual([
    "presentIllness",
    "systemsReview",
    "investigations",
    "treatment",
  ]);
  // Edit mode is on, yet a locked field offers no button to edit it.
  expect(group?.querySelectorAll("[data-bl-edit]")).toHaveLength(0);
});

test("a part of the history stands under its own title", async () => {
  const sheet = { socialHistory: "Smoker", systemsReview: "Normal", chiefComplaint: "Pain" };
  const { container } = await renderHistory({ sheet, card: { only: ["med"], subTitle: "Medical" } });
  await expect.element(button("Medical")).toHaveAttribute("aria-expanded", "true");
  // The social history has a text but lies outside the wanted group; past illnesses lie inside it
  // but have none. The complaint is gone with the head.
  expect(fieldsOf(container)).toEqual(["drugAllergy", "systemsReview"]);
  expect(page.getByText("Pain").elements()).toEqual([]);
});
