/*
 * Edits and saves the medicines of a prescription in a browser, over a small clinic held in
 * memory. Reads give copies of `regimens`; writes change those rows and are noted in `sent`, so a
 * test can compare what was sent with what the paper then shows. The list and its bar share one
 * useMedicines, and the chart's card reads the same rows behind them. Both variables are filled
 * afresh before each test. Other rows have to be set before `open`, or be followed by
 * reloadScreen. The last test uses the app's own reads and writes instead.
 */
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { type ClinicData, getClinicData } from "../../../../../data/clinic-data/clinic-data.ts";
import {
  bodyOf,
  cutNetwork,
  openPage,
  restoreNetwork,
  server,
  writes,
} from "../../../../../data/offline/clinic-fixture.ts";
import type { Regimen } from "../../../../../data/records/chart.ts";
import { staffFailure } from "../../../../../data/requests/request-errors.ts";
import { reloadScreen, useClinicRead } from "../../../../workspace/reads/use-read.ts";
import { type Given, renderStaff } from "../../../../workspace/staff-fixture.tsx";
import { PaperDialog } from "../../frame/PaperDialog.tsx";
import { MedicinesBar } from "./MedicinesBar.tsx";
import { MedicinesList } from "./MedicinesList.tsx";
import { useMedicines } from "./use-medicines.ts";

/**
 * A complete, active medicine that isn't archived. The given fields are spread last, so they win
 * over these.
 */
const drug = (fields: Partial<Regimen>): Regimen => ({
  ...{
    id: "a",
    patientId: "p1",
    drugName: "Amoxicillin",
    drugNameAr: "",
    form: "capsule",
    strength: "500 mg",
  },
  ...{ doseQty: "1", frequency: "TID", frequencyText: "", prn: false, timing: "after_meals", route: "PO" },
  ...{
    duration: "5 days",
    indication: "",
    indicationAr: "",
    instructions: "",
    instructionsAr: "",
    notes: "",
  },
  ...{ status: "active", shareToPatient: false, updatedAt: "", archivedAt: null, since: "" },
  ...fields,
});

/** What the clinic has. */
let regimens: Regimen[];
/**
 * Medicine and changed fields of each write, in the order they were made. A write that a test
 * makes fail before it gets to `db` isn't in it.
 */
let sent: [string, object][];

// The first has instructions only in Arabic and the second only in English, so a test can tell
// which field a text is saved into. The archived and the completed one must not appear on the
// paper.
beforeEach(() => {
  regimens = [
    drug({ instructionsAr: "أكمل العلاج\nمع الماء" }),
    drug({ id: "b", drugName: "Ibuprofen", strength: "400 mg", instructions: "Not on an empty stomach" }),
    drug({ id: "gone", drugName: "Tramadol", archivedAt: "2026-01-01T00:00:00Z" }),
    drug({ id: "done", drugName: "Codeine", status: "completed" }),
  ];
  sent = [];
});

const db = {
  // Copies, as a server would give. With the rows themselves, a later write would change what the
  // screen already holds, and a missing reload could go unnoticed.
  getRegimens: async () => structuredClone(regimens),
  // The reference is taken off, so that `sent` can be compared with the changed fields alone.
  async patchRegimen(id, { clientRef: _, ...changes }: object & { clientRef?: string }) {
    sent.push([id, changes]);
    const row = regimens.find((one) => one.id === id);
    return row ? structuredClone(Object.assign(row, changes)) : null;
  },
} satisfies Partial<ClinicData>;

/**
 * Bar and list must get the same object, or a save in the bar would know nothing of what was typed
 * in the list. The output makes the pending state readable.
 */
function Paper() {
  const medicines = useMedicines("p1", async () => {});
  const { isPending } = medicines;
  return (
    <PaperDialog
      kind="rx"
      label="Prescription"
      paper="A5"
      economy={false}
      onClose={() => {}}
      actions={<MedicinesBar medicines={medicines} />}
    >
      <MedicinesList medicines={medicines} scale={1} />
      <output aria-label="pending">{String(isPending)}</output>
    </PaperDialog>
  );
}

/** The chart's card, which lies behind the paper. */
const Card = () => (
  <ul aria-label="card">
    {useClinicRead("getRegimens", "p1").value?.map((row) => (
      <li key={row.id}>{row.strength}</li>
    ))}
  </ul>
);

/**
 * The clinic is merged method by method, after the other options. A test can so replace
 * patchRegimen alone and keep the reads.
 */
async function open(given: Given = {}) {
  await renderStaff(
    <>
      <Card />
      <Paper />
    </>,
    { ...given, db: { ...db, ...given.db } },
  );
  // Asked within the dialog, because the card behind it has list items too, and those may be there
  // first.
  await expect.element(page.getByRole("dialog").getByRole("listitem").first()).toBeVisible();
}

const button = (name: string | RegExp) => page.getByRole("button", { name });
/**
 * Looks at once and doesn't wait, so the field has to be on the screen already. The cast hides a
 * null.
 */
const field = (name: string) =>
  document.querySelector<HTMLInputElement>(`[data-rx-med-field="${name}"]`) as HTMLElement;
/**
 * The colon ends the id: without it "a" would also find the lines of an id that merely begins with
 * a.
 */
const lines = (id: string) => [
  ...document.querySelectorAll<HTMLTextAreaElement>(`[data-rx-instr-line^="${id}:"] textarea`),
];

const printedNames = () =>
  page
    .getByRole("listitem")
    .elements()
    .flatMap((item) => {
      // They come in document order, so the number has to stand before the name. An item without
      // either gives an empty list, which flatMap drops.
      const [number, name] = item.querySelectorAll("[data-rx-t=num], [data-rx-t=dname]");
      return number ? [`${number.textContent}${name?.textContent}`] : [];
    });
const isPending = page.getByLabelText("pending");
const card = page.getByRole("list", { name: "card" });

test("the list has the active medicines as they are on the file", async () => {
  await open();
  expect(printedNames()).toEqual(["1.Cap. Amoxicillin 500 mg", "2.Cap. Ibuprofen 400 mg"]);
  // The Arabic instructions are shown although the page is English, as there are no others. Their
  // line break makes two fields of one text.
  expect([lines("a"), lines("b")].map((texts) => texts.map(({ value }) => value))).toEqual([
    ["أكمل العلاج", "مع الماء"],
    ["Not on an empty stomach"],
  ]);
  await expect.element(isPending).toMatchTextContent("false");
});

test("changed texts are saved into the field that was shown, and only those", async () => {
  await open();
  await userEvent.fill(lines("a")[1] as Element, "  بعد الطعام ");
  // Only a space is added. Trimmed, the text equals the one on the file, so this medicine isn't
  // sent at all.
  await userEvent.fill(lines("b")[0] as Element, "Not on an empty stomach ");
  await expect.element(isPending).toMatchTextContent("true");
  await button(/Save changes/).click();
  await expect.element(page.getByText("Changes saved")).toBeVisible();
  await expect.element(isPending).toMatchTextContent("false");
  // Both lines go out joined again, the untouched one too, because they are one field on the file.
  expect(sent).toEqual([["a", { instructionsAr: "أكمل العلاج\nبعد الطعام" }]]);
});

test("a strength can be cleared but a name can't, and the chart behind the paper shows the change", async () => {
  await open();
  await button(/Edit medicines/).click();
  await expect.element(button(/Save changes/)).toBeDisabled();
  expect(document.activeElement).toBe(field("drugName:a"));
  await userEvent.clear(field("drugName:a"));
  // An empty name alone is nothing to save. Once the strength is cleared the button works, but the
  // name is left out of what is sent and returns on the paper.
  await expect.element(button(/Save changes/)).toBeDisabled();
  await userEvent.clear(field("strength:a"));
  await userEvent.fill(field("duration:b"), "3 days");
  await button(/Save changes/).click();
  await expect.element(button(/Edit medicines/)).toBeVisible();
  expect(sent).toEqual([
    ["a", { strength: "" }],
    ["b", { duration: "3 days" }],
  ]);
  expect(printedNames()[0]).toBe("1.Cap. Amoxicillin");
  // The card reads for itself, so its empty item shows that the save reached it as well.
  await expect.element(card.getByRole("listitem").first()).toMatchTextContent(/^$/);
});

test("another medicine doesn't keep the Arabic name of the one before", async () => {
  regimens = [drug({ drugNameAr: "أموكسيسيلين" })];
  await open();
  await button(/Edit medicines/).click();
  await userEvent.fill(field("drugName:a"), "Azithromycin");
  await button(/Save changes/).click();
  await expect.element(page.getByText("Changes saved")).toBeVisible();
  // The Arabic name is cleared in the same write, or the old medicine would still be named in
  // Arabic.
  expect(sent).toEqual([["a", { drugName: "Azithromycin", drugNameAr: "" }]]);
});

test("lines are added and removed, and removing all clears them on the file", async () => {
  await open();
  await button("+ Line: Ibuprofen").click();
  // Typed without a click: a new line has to take the focus by itself.
  await userEvent.keyboard("With food");
  await button("Remove this line: Not on an empty stomach").click();
  expect(lines("b").map(({ value }) => value)).toEqual(["With food"]);
  // Buttons are named by the text of their line and not by its place, so the second is still found
  // when the first is gone.
  for (const line of ["أكمل العلاج", "مع الماء"]) await button(`Remove this line: ${line}`).click();
  await button(/Save changes/).click();
  await expect.element(isPending).toMatchTextContent("false");
  expect(sent).toEqual([
    ["a", { instructionsAr: "" }],
    ["b", { instructions: "With food" }],
  ]);
});

test("instructions that were removed in Arabic don't come back in English", async () => {
  Object.assign(regimens[0] as Regimen, { instructions: "Finish the course", indication: "Abscess" });
  await open({ lang: "ar" });
  for (const line of ["أكمل العلاج", "مع الماء"]) await button(`حذف هذا السطر: ${line}`).click();
  await button(/احفظ التعديلات/).click();
  await expect.element(isPending).toMatchTextContent("false");
  // Both languages are cleared. If only the Arabic were, the English text would be shown in its
  // place. One empty line remains to type in.
  expect(sent).toEqual([["a", { instructionsAr: "", instructions: "" }]]);
  expect(lines("a").map(({ value }) => value)).toEqual([""]);
});

test("cancelled changes are gone", async () => {
  await open();
  await userEvent.fill(lines("b")[0] as Element, "With food");
  await button("Cancel").click();
  await expect.element(button(/Edit medicines/)).toBeVisible();
  expect(lines("b").map(({ value }) => value)).toEqual(["Not on an empty stomach"]);
  expect(sent).toEqual([]);
});

test("when one medicine can't be saved, the earlier ones are, and the rest waits for another try", async () => {
  // Read at each call, so changing it later lets the second try succeed without opening the paper
  // again.
  let isBroken = true;
  await open({
    db: {
      patchRegimen: async (id, changes) => {
        if (id === "b" && isBroken) throw staffFailure("/regimens/b", 400);
        return db.patchRegimen(id, changes);
      },
    },
  });
  await userEvent.fill(lines("a")[0] as Element, "One");
  await userEvent.fill(lines("b")[0] as Element, "Two");
  await button(/Save changes/).click();
  await expect.element(page.getByText("Could not save the changes.")).toBeVisible();
  await expect.element(isPending).toMatchTextContent("true");
  expect(lines("b")[0]?.value).toBe("Two");
  isBroken = false;
  await button(/Save changes/).click();
  await expect.element(isPending).toMatchTextContent("false");
  // The first medicine is there once: it was saved before the failure, and the second try sends
  // only what still waits.
  expect(sent).toEqual([
    ["a", { instructionsAr: "One\nمع الماء" }],
    ["b", { instructions: "Two" }],
  ]);
});

test("what a colleague changes meanwhile shows, and stays when this person saves", async () => {
  await open();
  await button(/Edit medicines/).click();
  await userEvent.fill(field("duration:a"), "7 days");
  await userEvent.fill(lines("b")[0] as Element, "Mine");
  // New objects take the place of the rows, as if a colleague had saved. The screen learns of it
  // only by the reload below.
  regimens = [
    { ...regimens[0], strength: "1 g", instructionsAr: "كلام زميل" } as Regimen,
    { ...regimens[1], indication: "Pain" } as Regimen,
    drug({ id: "new", drugName: "Metronidazole", instructions: "No alcohol" }),
  ];
  reloadScreen();
  await expect
    .element(page.getByRole("textbox", { name: "Instructions: Metronidazole" }))
    .toHaveValue("No alcohol");
  await expect.element(page.getByRole("textbox", { name: "Indication: Ibuprofen" })).toHaveValue("Pain");
  // Strength and Arabic instructions weren't touched here, so they follow the colleague. The
  // duration and the other instructions keep what was typed.
  expect(
    [field("strength:a"), field("duration:a"), ...lines("a"), ...lines("b")].map(
      (input) => (input as HTMLInputElement).value,
    ),
  ).toEqual(["1 g", "7 days", "كلام زميل", "Mine"]);
  await button(/Save changes/).click();
  await expect.element(isPending).toMatchTextContent("false");
  // Only this person's fields are sent. Sending the whole medicine would put 500 mg back over the
  // colleague's 1 g.
  expect(sent).toEqual([
    ["a", { duration: "7 days" }],
    ["b", { instructions: "Mine" }],
  ]);
});

test("what is typed while a slow save runs is kept, and still has to be saved", async () => {
  // The save hangs until the test resolves this, which leaves time to act in the middle of it.
  const answer = Promise.withResolvers<void>();
  await open({
    db: { patchRegimen: (id, changes) => answer.promise.then(() => db.patchRegimen(id, changes)) },
  });
  await userEvent.fill(lines("b")[0] as Element, "With food");
  await button(/Save changes/).click();
  await expect.element(button(/Saving/)).toBeDisabled();
  // The save under way carries the shorter text. Its answer must neither replace this one nor
  // count it as saved.
  await userEvent.fill(lines("b")[0] as Element, "With food and water");
  answer.resolve();
  await expect.element(button(/Save changes/)).toBeEnabled();
  expect(lines("b")[0]?.value).toBe("With food and water");
  await expect.element(isPending).toMatchTextContent("true");
});

test("whoever goes on to another line while a slow save runs can type there when it ends", async () => {
  const answer = Promise.withResolvers<void>();
  await open({
    db: { patchRegimen: (id, changes) => answer.promise.then(() => db.patchRegimen(id, changes)) },
  });
  await button("Remove this line: أكمل العلاج").click();
  await button(/Save changes/).click();
  await userEvent.click(lines("a")[0] as Element);
  answer.resolve();
  await expect.element(isPending).toMatchTextContent("false");
  // Goes to whatever has the focus, with no new click. If the end of the save replaced the field
  // or moved the focus, these letters would be lost.
  await userEvent.keyboard("{End} البارد");
  expect(lines("a").map(({ value }) => value)).toEqual(["مع الماء البارد"]);
});

test("without a network the changes wait on this device, and the paper can be printed with them", async () => {
  await openPage();
  server.answers["GET /regimens?patientId=p1"] = () => Response.json(regimens);
  // With these in place of the ones in memory nothing gets into `sent`, so the test looks at the
  // writes that reached the server.
  const { getRegimens, patchRegimen } = getClinicData();
  await open({ db: { getRegimens, patchRegimen } });
  await userEvent.fill(lines("b")[0] as Element, "With food");
  // Cut only now, as the list had to be read first.
  cutNetwork();
  await button(/Save changes/).click();
  await expect.element(page.getByText("Changes saved")).toBeVisible();
  await expect.element(isPending).toMatchTextContent("false");
  expect(lines("b").map(({ value }) => value)).toEqual(["With food"]);
  await restoreNetwork();
  // Compared in part, so the body may hold more than the instructions. A second write would fail,
  // since the list has to have just one.
  expect(writes().map(bodyOf)).toMatchObject([{ instructions: "With food" }]);
});
