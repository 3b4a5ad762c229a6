/*
 * Runs the chart's field editor in a browser against a small clinic kept in memory. `Fields` gives
 * each key a button, an input while it is edited, and a paragraph with the value in the records,
 * so a test can tell typed text from saved text. Saves go to `clinic`, which changes `patient` or
 * `sheet` at once and keeps its answer back while `isHeld` is set. A test plays the colleague by
 * assigning `sheet`, and `announceRevalidated` brings such a change to the open page. One test
 * takes the real patient calls instead and cuts the network under them.
 */
import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import { cutNetwork, openPage, server } from "../../data/offline/clinic-fixture.ts";
import { announceRevalidated } from "../../data/offline/reads/revalidation.ts";
import type { Baseline, Patient } from "../../data/records/patients.ts";
import { staffFailure } from "../../data/requests/request-errors.ts";
import { inEditor } from "../../staff-kit/sections/field-editor.ts";
import { InlineInput } from "../../staff-kit/sections/InlineEdit.tsx";
import type { Given } from "../../workspace/staff-fixture.tsx";
import { useChart } from "./chart-context.tsx";
import { PATIENT, renderInChart } from "./chart-fixture.tsx";

/**
 * The form of the key says where a text is stored: "id:" is a field of the patient, "sp:" a path
 * in the baseline's `specialty`, and a bare name a field of the baseline itself.
 */
const FIELDS = ["id:fullName", "id:fullNameAr", "id:age", "id:mobilePhone", "duration", "sp:ortho.overjet"];

/** What the clinic has, and the answers that it has not sent yet. */
let patient: Patient;
let sheet: Baseline;
/**
 * One entry for each write, also for those answered at once, so an empty list proves that nothing
 * was sent.
 */
let held: PromiseWithResolvers<void>[];
/**
 * Looked at when a write arrives: clearing it later does not release the answers already held.
 */
let isHeld: boolean;

// Some tests write straight into `sheet`, so each test needs fresh objects.
beforeEach(() => {
  patient = { ...PATIENT };
  sheet = { patientId: "p1" };
  held = [];
  isHeld = false;
});

/** Stores the change at once and answers when the test says so. */
async function stored<Answer>(answer: Answer): Promise<Answer> {
  const wait = Promise.withResolvers<void>();
  if (!isHeld) wait.resolve();
  held.push(wait);
  await wait.promise;
  return answer;
}

/**
 * Changes replace whole top-level fields. A save of `specialty` with only `ortho` in it would wipe
 * a stored `perio`, so the page has to send both.
 */
const clinic = {
  getPatient: async () => patient,
  getBaseline: async () => sheet,
  updatePatient: (_id: string, changes: Partial<Patient>) => {
    patient = { ...patient, ...changes };
    return stored(patient);
  },
  updateBaseline: (_id: string, changes: Partial<Baseline>) => {
    sheet = { ...sheet, ...changes };
    return stored(sheet);
  },
} satisfies Given["db"];

function Fields() {
  const { editor, records } = useChart();
  const shown: Record<string, unknown> = {
    ...{ "id:fullName": records.patient.last?.fullName, "id:age": records.patient.last?.age },
    "id:fullNameAr": records.patient.last?.fullNameAr,
    ...{ "id:mobilePhone": records.patient.last?.mobilePhone, duration: records.baseline.last?.duration },
    "sp:ortho.overjet": records.baseline.last?.specialty?.ortho?.overjet,
  };
  return FIELDS.map((key) => (
    <div key={key}>
      <button type="button" onClick={() => editor.startEdit(key, shown[key] as string)}>
        Edit {key}
      </button>
      {editor.editing(key) && <InlineInput {...inEditor(editor)} label={key} />}
      <p data-testid={key}>{String(shown[key] ?? "–")}</p>
    </div>
  ));
}

const open = (db: Given["db"] = {}) => renderInChart(<Fields />, { db: { ...clinic, ...db } });
/**
 * Without `exact`, "Edit id:fullName" would also match the button of "id:fullNameAr".
 */
const edit = (key: string) => page.getByRole("button", { name: `Edit ${key}`, exact: true }).click();
const field = (key: string) => page.getByRole("textbox", { name: key });
const shown = (key: string) => page.getByTestId(key);
const save = () => page.getByRole("button", { name: "Save" }).click();
const toast = () => page.getByRole("status");

async function write(key: string, text: string): Promise<void> {
  await edit(key);
  await field(key).fill(text);
  await save();
}

test("a finding is laid over what a colleague has saved since this page was opened", async () => {
  await open();
  await expect.element(shown("id:age")).toHaveTextContent("34");
  // The page is not told of this, so its own copy has no pockets. They survive only if the save
  // starts from what the clinic has now.
  sheet = { patientId: "p1", specialty: { perio: { pockets: "4 mm" } } };
  await write("sp:ortho.overjet", "6 mm");
  await expect.element(shown("sp:ortho.overjet")).toHaveTextContent("6 mm");
  expect(sheet.specialty).toEqual({ perio: { pockets: "4 mm" }, ortho: { overjet: "6 mm" } });
});

test("a field that was opened on an old copy shows the fresh text, unless somebody types in it", async () => {
  sheet.duration = "old";
  await open();
  await expect.element(shown("duration")).toHaveTextContent("old");
  const arrives = (duration: string) =>
    announceRevalidated("getBaseline|p1", { ok: true, value: { patientId: "p1", duration } });
  await edit("duration");
  arrives("a colleague's");
  await expect.element(field("duration")).toHaveValue("a colleague's");
  await field("duration").fill("mine");
  arrives("another");
  // Waiting for the paragraph first proves that the fresh answer has arrived; only then does the
  // unchanged field mean something.
  await expect.element(shown("duration")).toHaveTextContent("another");
  await expect.element(field("duration")).toHaveValue("mine");
});

test("an unchanged text is not sent", async () => {
  sheet.duration = "old";
  await open();
  await expect.element(shown("duration")).toHaveTextContent("old");
  await edit("duration");
  // If the untouched "old" were sent, it would overwrite this text.
  sheet.duration = "a colleague's";
  await save();
  await expect.element(field("duration")).not.toBeInTheDocument();
  expect(held).toEqual([]);
});

test("a saved text is told as saved also when it can't be read again", async () => {
  let isGone = false;
  const getBaseline = async () => (isGone ? Promise.reject(staffFailure("/baseline", 503)) : sheet);
  await open({ getBaseline });
  await expect.element(shown("id:age")).toHaveTextContent("34");
  // From here on each read of the baseline fails, so the new text on the page can only come from
  // the answer to the write.
  isGone = true;
  await write("duration", "two weeks");
  await expect.element(toast()).toHaveTextContent("Saved");
  await expect.element(shown("duration")).toHaveTextContent("two weeks");
  await expect.element(field("duration")).not.toBeInTheDocument();
});

test("while one field is being saved the next can be typed and saved, and nothing says that it was not", async () => {
  await open();
  isHeld = true;
  await write("duration", "two weeks");
  await edit("id:fullName");
  expect(toast().element()).not.toHaveTextContent("Change not saved");
  await field("id:fullName").fill("Ali Hasan");
  await save();
  // Both writes have reached the clinic although neither has been answered.
  expect([sheet.duration, patient.fullName]).toEqual(["two weeks", "Ali Hasan"]);
  await field("id:fullName").fill("Ali Hasan Omar");
  // Answers the later write first. Neither answer may undo the other's field or the longer name
  // typed since.
  for (const answer of held.reverse()) answer.resolve();
  await expect.element(shown("duration")).toHaveTextContent("two weeks");
  await expect.element(field("id:fullName")).toHaveValue("Ali Hasan Omar");
});

test("two presses save once, and a text that was not saved waits in its field", async () => {
  const sent: object[] = [];
  const updateBaseline = async (_id: string, changes: object) => {
    sent.push(changes);
    throw staffFailure("/baseline", 400);
  };
  await open({ updateBaseline });
  await edit("duration");
  await field("duration").fill("two weeks");
  const button = page.getByRole("button", { name: "Save" }).element() as HTMLButtonElement;
  // Two presses without an await between them: the second comes before the first can have been
  // answered.
  button.click();
  button.click();
  await expect.element(page.getByText("Not saved")).toBeVisible();
  expect(sent).toHaveLength(1);
  // Opening another field and coming back must not lose the refused text.
  await edit("id:fullName");
  await edit("duration");
  await expect.element(field("duration")).toHaveValue("two weeks");
});

// Each row has the key, the typed text, the message and the value the clinic holds afterwards. A
// refused text leaves the fixture's value and an open field. "٨" is stored as the number 8, an
// emptied age as null and an emptied phone as an empty text, but a name can't be emptied.
test.each([
  ["id:fullName", " ", "Enter a name", "Ali Hassan"],
  ["id:fullNameAr", "", "Enter a name", "علي حسن"],
  ["id:mobilePhone", "07701", "Not a valid number", "0770 123 4567"],
  ["id:mobilePhone", "", "Saved", ""],
  ["id:age", "x", "Enter the age", 34],
  ["id:age", "٨", "Saved", 8],
  ["id:age", "", "Saved", null],
])("%s saved as %j: %s", async (key, text, told, kept) => {
  await open();
  await expect.element(shown("id:age")).toHaveTextContent("34");
  await write(key, text);
  await expect.element(toast()).toHaveTextContent(told);
  expect(patient[key.slice(3) as keyof Patient]).toBe(kept);
  expect(field(key).elements()).toHaveLength(told === "Saved" ? 0 : 1);
});

test("without a network the changes wait, and this device's copy shows them", async () => {
  await openPage();
  const { getPatient, updatePatient } = getClinicData();
  server.answers["GET /patients/p1"] = () => Response.json(patient);
  await open({ getPatient, updatePatient });
  // The patient must have been read before the network is cut, or the device would have no copy to
  // lay the changes over.
  await expect.element(shown("id:age")).toHaveTextContent("34");
  cutNetwork();
  await write("id:age", "٨");
  await write("id:fullName", "Ali Hasan");
  await write("id:mobilePhone", "0771 000 0000");
  await expect.element(shown("id:mobilePhone")).toHaveTextContent("0771 000 0000");
  const changed = { age: 8, fullName: "Ali Hasan", mobilePhone: "0771 000 0000" };
  expect(await getPatient("p1")).toEqual({ ...PATIENT, ...changed });
  // Still waiting, they would be sent in the middle of the next test.
  await openPage();
});

test("a change that is taken back while it is being saved is taken back in the record too", async () => {
  await open();
  await expect.element(shown("id:age")).toHaveTextContent("34");
  isHeld = true;
  await write("id:fullName", "Ali Hasan");
  // This is the name from before the edit. Compared with that, the next save would look unchanged
  // and be skipped, and the clinic would keep "Ali Hasan"; it has to be compared with the text
  // last saved.
  await field("id:fullName").fill("Ali Hassan");
  isHeld = false;
  for (const answer of held) answer.resolve();
  await expect.element(toast()).toHaveTextContent("Saved");
  await expect.element(field("id:fullName")).toHaveValue("Ali Hassan");
  await save();
  await expect.poll(() => patient.fullName).toBe("Ali Hassan");
});

const overjet = (text: string) => ({ specialty: { ortho: { overjet: text } } });

// Each row has the key, the text at opening, the colleague's change and what the alert must say.
// An emptied text has no words to show, so it is told as "removed".
test.each([
  ["duration", { duration: "a week" }, { duration: "a month" }, "a month"],
  ["sp:ortho.overjet", overjet("4 mm"), overjet("6 mm"), "6 mm"],
  ["duration", { duration: "a week" }, { duration: "" }, "removed"],
])("%s: a colleague's text is shown before the next save replaces it", async (key, before, theirs, told) => {
  Object.assign(sheet, before);
  await open();
  await expect.element(shown(key)).toHaveTextContent(/a week|4 mm/);
  await edit(key);
  await field(key).fill("mine");
  // Also when somebody looks elsewhere meanwhile, and the page learns of the change.
  await edit("id:fullName");
  sheet = { ...sheet, ...theirs };
  announceRevalidated("getBaseline|p1", { ok: true, value: sheet });
  await edit(key);
  // A double click must not raise the warning and confirm it in one go: the colleague's text is
  // still stored afterwards.
  await page.getByRole("button", { name: "Save" }).dblClick({ delay: 50 });
  await expect.element(page.getByRole("alert")).toHaveTextContent(told);
  expect(sheet).toMatchObject(theirs);
  await expect.element(field(key)).toHaveValue("mine");
  await page.getByRole("button", { name: "Cancel" }).click();
  // Undo brings back the typed text together with its warning, so the single save that follows is
  // a decision made with the colleague's text in view.
  await page.getByRole("button", { name: "Undo" }).click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(told);
  await save();
  await expect.element(shown(key)).toHaveTextContent("mine");
  expect(page.getByRole("alert").elements()).toEqual([]);
});

test("one's own text is nobody else's: typed on while it is saved, or after its answer was lost", async () => {
  let isLost = false;
  const updateBaseline: typeof clinic.updateBaseline = async (id, changes) => {
    // Stores the change before it fails, as when only the answer gets lost.
    const saved = await clinic.updateBaseline(id, changes);
    if (isLost) throw staffFailure("/baseline", 503);
    return saved;
  };
  await open({ updateBaseline });
  await expect.element(shown("id:age")).toHaveTextContent("34");
  isHeld = true;
  await write("id:age", "٨");
  await expect.poll(() => patient.age).toBe(8);
  // The field was opened on 34 and the clinic now has 8, which is this user's own. Saving 9 must
  // go through at the first press, without a warning about a colleague.
  await field("id:age").fill("٩");
  isHeld = false;
  for (const answer of held) answer.resolve();
  await expect.element(shown("id:age")).toHaveTextContent("8");
  await save();
  await expect.element(shown("id:age")).toHaveTextContent("9");

  isLost = true;
  await write("sp:ortho.overjet", "4 mm");
  await expect.element(page.getByText("hasn’t confirmed")).toBeVisible();
  isLost = false;
  // The clinic already holds "4 mm" from the attempt that seemed to fail. It must count as one's
  // own text, so one more save is enough.
  await field("sp:ortho.overjet").fill("4 mm, left");
  await save();
  await expect.element(shown("sp:ortho.overjet")).toHaveTextContent("4 mm, left");
});
