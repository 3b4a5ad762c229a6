/*
 * Tests how texts in a patient's chart are typed, saved, refused and brought back, through the
 * chart's real editor and a small clinic held in memory. `Fields` draws a button, an input and the
 * recorded value for each key, so a test can compare the draft with the record. The clinic keeps
 * its data in `patient` and `sheet`, which tests also change directly to play a colleague. A
 * change is stored at once, but its answer can be held back with `isHeld` and released through
 * `held`, which makes the order of saving, typing and leaving exact.
 */
import type { ReactNode } from "react";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { getClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { isSame } from "../../../data/is-same.ts";
import { cutNetwork, openPage, refuse, server } from "../../../data/offline/clinic-fixture.ts";
import { announceRevalidated } from "../../../data/offline/reads/revalidation.ts";
import type { Baseline, Patient } from "../../../data/records/patients.ts";
import type { PortalUser } from "../../../data/records/portal.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { InlineInput } from "../../staff-kit/sections/InlineEdit.tsx";
import type { Given } from "../../workspace/staff-fixture.tsx";
import { ChartProvider, useChart } from "./chart-context.tsx";
import { PATIENT, renderInChart } from "./chart-fixture.tsx";

/**
 * The prefix tells where a text lives: "id:" in the patient's record, "sp:" inside the baseline's
 * `specialty`, and no prefix directly in the baseline.
 */
const FIELDS = [
  ...["id:fullName", "id:fullNameAr", "id:age", "id:mobilePhone"],
  ...["duration", "drugAllergy", "sp:ortho.overjet"],
];

/** What the clinic has, and the answers that it has not sent yet. */
let patient: Patient;
/**
 * Some tests write into this object and others replace it. The clinic below reads the variable at
 * each call, so both take effect.
 */
let sheet: Baseline;
/**
 * One entry for each change that was stored, in order, whether or not its answer was held. Its
 * length therefore counts the stored changes; a refused one leaves no entry.
 */
let held: PromiseWithResolvers<void>[];
/**
 * Looked at when a change arrives. Setting it to false lets later changes through, but those
 * already held still need their `resolve`.
 */
let isHeld: boolean;

// New objects for each test, so that nothing that one test writes is found by the next.
beforeEach(() => {
  patient = { ...PATIENT };
  sheet = { patientId: "p1" };
  held = [];
  isHeld = false;
});

/** Stores the change at once and answers when the test says so. */
async function stored<Answer>(answer: Answer): Promise<Answer> {
  // The entry is added even when the answer goes out at once, because tests also use `held` to
  // prove that nothing was stored.
  const wait = Promise.withResolvers<void>();
  if (!isHeld) wait.resolve();
  held.push(wait);
  await wait.promise;
  return answer;
}

/** As the clinic takes a change: it keeps both allergies, and refuses any other text that replaces an unseen one. */
function lay<Sheet extends object>(stored: Sheet, { seen = {}, ...changes }: Changes): Sheet {
  // `seen` is left out of what is stored; it only tells what the sender knew.
  const taken: Record<string, unknown> = { ...changes };
  for (const [field, known] of Object.entries(seen)) {
    // A field that is missing counts as an empty text, so a first entry isn't taken for a conflict
    // with one.
    const there = stored[field as keyof Sheet] ?? "";
    // No conflict if the clinic's text is one that the sender has seen, or already equals the new
    // one. The second case lets the same change be sent twice.
    if ([...known, changes[field]].some((value) => isSame(value, there))) continue;
    if (field !== "drugAllergy") {
      // The refusal carries the clinic's present record, so that the other text can be shown
      // beside the person's own.
      throw staffFailure("/change", 409, { error: "changed_meanwhile", present: stored });
    }
    // The new text goes first: "Latex" sent over an unseen "Penicillin" becomes "Latex", a line
    // break, "Penicillin".
    taken[field] = `${changes[field]}\n${there}`;
  }
  // Only the top level is merged. A changed `specialty` replaces the whole object, so keeping a
  // colleague's findings within it is up to the sender.
  return { ...stored, ...taken };
}

/**
 * For each field, `seen` lists the values that the sender has known; the other keys are the new
 * values.
 */
type Changes = { [field: string]: unknown; seen?: Record<string, unknown[]> };

/**
 * Stands in for the clinic's data calls; a test can replace single ones through `open`.
 */
const clinic = {
  getPatient: async () => patient,
  getBaseline: async () => sheet,
  updatePatient: async (_id: string, changes: object) => {
    // Assigned before the answer is awaited, so a held answer means "stored, but not confirmed
    // yet". When `lay` throws, the record stays as it was.
    patient = lay(patient, changes as Changes);
    return stored(patient);
  },
  updateBaseline: async (_id: string, changes: object) => {
    sheet = lay(sheet, changes as Changes);
    return stored(sheet);
  },
} satisfies Given["db"];

/**
 * Takes the place of the chart's cards. Input and paragraph come from different sources: the input
 * from the editor's draft, the paragraph from the last known record.
 */
function Fields() {
  const { editor, records } = useChart();
  // `last` is empty until a record has been read, hence the `?.`; the paragraph then shows a dash.
  // Many tests wait for the age to appear, to be sure that reading is over.
  const shown: Record<string, unknown> = {
    ...{ "id:fullName": records.patient.last?.fullName, "id:age": records.patient.last?.age },
    "id:fullNameAr": records.patient.last?.fullNameAr,
    ...{ "id:mobilePhone": records.patient.last?.mobilePhone, duration: records.baseline.last?.duration },
    drugAllergy: records.baseline.last?.drugAllergy,
    "sp:ortho.overjet": records.baseline.last?.specialty?.ortho?.overjet,
  };
  // The input exists only while the editor has the key open, so its absence tells that a field has
  // closed.
  const fields = FIELDS.map((key) => (
    <fieldset key={key} aria-label={`Field ${key}`}>
      <button type="button" onClick={() => editor.startEdit(key)}>
        Edit {key}
      </button>
      {editor.editing(key) && <InlineInput {...editor.field(key)} label={key} />}
      <p data-testid={key}>{String(shown[key] ?? "–")}</p>
    </fieldset>
  ));
  return (
    <>
      {fields}
      <button type="button" onClick={() => editor.fillIn("drugAllergy", "None")}>
        Propose
      </button>
    </>
  );
}

const open = (db: Given["db"] = {}) => renderInChart(<Fields />, { db: { ...clinic, ...db } });
/**
 * `exact` is needed because "Edit id:fullName" is also the beginning of "Edit id:fullNameAr".
 */
const edit = (key: string) => page.getByRole("button", { name: `Edit ${key}`, exact: true }).click();
const field = (key: string) => page.getByRole("textbox", { name: key });
const shown = (key: string) => page.getByTestId(key);
const toast = () => page.getByRole("status");
/**
 * Several fields can be open together, each with its own Save, Cancel and notice, so these are
 * looked up within the group of one key.
 */
const inField = (key: string) => page.getByRole("group", { name: `Field ${key}`, exact: true });
const press = (key: string, name: "Save" | "Cancel") => inField(key).getByRole("button", { name }).click();
const notice = (key: string) => inField(key).getByRole("alert");

/**
 * Leaves the field open and unsaved.
 */
async function type(key: string, text: string): Promise<void> {
  await edit(key);
  await field(key).fill(text);
}

/**
 * Presses Save but doesn't wait for the answer, so a test can act while the save is under way.
 */
async function write(key: string, text: string): Promise<void> {
  await type(key, text);
  await press(key, "Save");
}

// Each way of leaving gets `show`, though only the last uses it: there the provider stays and its
// content is replaced, so the field disappears while the chart is still open.
test.each<[how: string, leave: (show: (card: ReactNode) => Promise<void>) => Promise<unknown>]>([
  ["opening another field", () => edit("id:fullName")],
  ["a press beside it", () => shown("id:age").click()],
  ["Enter", () => userEvent.keyboard("{Enter}")],
  ["the keyboard", () => userEvent.keyboard("{Tab}{Tab}{Tab}")],
  ["folding its section, another tab or the phone's Back", (show) => show(<p>Folded</p>)],
])("a text is saved by %s", async (_how, leave) => {
  const { show } = await open();
  // The record has to be there first, since a field takes no text before that.
  await expect.element(shown("id:age")).toMatchTextContent("34");
  await type("drugAllergy", "Penicillin");
  await leave((card) => show(<ChartProvider patientId="p1">{card}</ChartProvider>));
  await expect.poll(() => sheet.drugAllergy).toBe("Penicillin");
  await expect.element(field("drugAllergy")).not.toBeInTheDocument();
});

test("a text that is half typed when somebody goes to another app is saved, and they go on typing", async () => {
  await open();
  await type("drugAllergy", "Penicil");
  // The window's own blur, as when somebody switches to another app; the field keeps the focus
  // within the page.
  dispatchEvent(new Event("blur"));
  await expect.element(shown("drugAllergy")).toMatchTextContent("Penicil");
  // Typed without clicking the field again, so this also proves that the save left the focus and
  // the cursor in place.
  await userEvent.keyboard("lin");
  await edit("id:fullName");
  await expect.element(shown("drugAllergy")).toMatchTextContent("Penicillin");
});

test("a field that is left while another app's visit still saves it closes afterwards", async () => {
  await open();
  // Set before the blur, so that the save it starts remains open.
  isHeld = true;
  await type("drugAllergy", "Penicillin");
  dispatchEvent(new Event("blur"));
  await edit("id:fullName");
  // The next field can be used although the first is still waiting for its answer.
  await expect.element(field("id:fullName")).toHaveFocus();
  // Only with this answer may the field that was left close.
  held[0]?.resolve();
  await expect.element(shown("drugAllergy")).toMatchTextContent("Penicillin");
  await expect.element(field("drugAllergy")).not.toBeInTheDocument();
});

test("an allergy that is deleted to be written anew stays on the file while somebody looks at another app", async () => {
  sheet.drugAllergy = "Penicillin";
  await open();
  await expect.element(shown("drugAllergy")).toMatchTextContent("Penicillin");
  // Emptying the field and switching apps must not send the empty text: for that moment the
  // allergy would be gone from the file.
  await type("drugAllergy", "");
  dispatchEvent(new Event("blur"));
  await userEvent.keyboard("Latex");
  await edit("id:fullName");
  await expect.poll(() => sheet.drugAllergy).toBe("Latex");
  // One stored change, "Latex"; an emptied text sent on blur would have made it two.
  expect(held).toHaveLength(1);
});

test.each([
  ["Cancel", () => press("drugAllergy", "Cancel")],
  ["Escape", () => userEvent.keyboard("{Escape}")],
])("%s discards what was typed, and it can be brought back", async (_how, cancel) => {
  await open();
  await type("drugAllergy", "Penicillin");
  await cancel();
  await expect.element(toast()).toMatchTextContent("Change not saved");
  await expect.element(field("drugAllergy")).not.toBeInTheDocument();
  // Discarding sends nothing, so Undo brings the text back from this page and not from the clinic.
  expect(held).toEqual([]);
  await page.getByRole("button", { name: "Undo" }).click();
  await expect.element(field("drugAllergy")).toHaveValue("Penicillin");
});

// `fillIn` opens the field with a text that nobody typed, so leaving it is not taken as agreement.
test("a proposed text is saved only by Save, or once somebody has changed it", async () => {
  await open();
  await page.getByRole("button", { name: "Propose" }).click();
  await edit("id:fullName");
  await expect.element(notice("drugAllergy")).toMatchTextContent("Not saved yet");
  expect(held).toEqual([]);
  await press("drugAllergy", "Save");
  await expect.element(shown("drugAllergy")).toMatchTextContent("None");
});

test("a text that is typed on and left while it is being saved is saved when that has ended", async () => {
  await open();
  // Holds the answer to "two", while "two weeks" is typed over it and the field is left.
  isHeld = true;
  await write("duration", "two");
  await field("duration").fill("two weeks");
  await edit("id:fullName");
  // Comes before the release, because the second save starts once the first has ended and would
  // otherwise be held too.
  isHeld = false;
  held[0]?.resolve();
  await expect.element(shown("duration")).toMatchTextContent("two weeks");
  expect(sheet.duration).toBe("two weeks");
  await expect.element(field("duration")).not.toBeInTheDocument();
});

test("a colleague's text that came up while somebody typed on is not replaced when they leave", async () => {
  sheet.duration = "a week";
  // Holds the change back before it reaches the clinic, unlike `isHeld`, which delays only the
  // answer. The colleague's text can so get in between.
  const refusal = Promise.withResolvers<void>();
  const updateBaseline: typeof clinic.updateBaseline = async (id, changes) => {
    await refusal.promise;
    return clinic.updateBaseline(id, changes);
  };
  await open({ updateBaseline });
  await expect.element(shown("duration")).toMatchTextContent("a week");
  await write("duration", "two");
  // The person has seen "a week", so "two" now meets an unseen text and is refused.
  sheet = { ...sheet, duration: "a month" };
  await field("duration").fill("two weeks");
  await edit("id:fullName");
  refusal.resolve();
  await expect.element(notice("duration")).toMatchTextContent("a month");
  // Typing on and leaving again doesn't count as an answer to the notice. The clinic keeps "a
  // month" until Save is pressed.
  await field("duration").fill("two weeks, left side");
  await edit("id:fullName");
  await expect.element(notice("duration")).toMatchTextContent("a month");
  expect(sheet.duration).toBe("a month");
  await press("duration", "Save");
  await expect.poll(() => sheet.duration).toBe("two weeks, left side");
});

/**
 * `dispatchEvent` returns false when a listener has cancelled the event, and cancelling is how a
 * page has the browser ask. Negated, true means that it asks.
 */
const asks = () => !dispatchEvent(new Event("beforeunload", { cancelable: true }));

test("a page about to go asks while something typed isn't saved", async () => {
  await open();
  await edit("duration");
  // An open field alone is no reason to ask; its text has to differ.
  expect(asks()).toBe(false);
  await field("duration").fill("two weeks");
  expect(asks()).toBe(true);
  await edit("id:fullName");
  await expect.element(shown("duration")).toMatchTextContent("two weeks");
  expect(asks()).toBe(false);
});

test("whoever has left the file is told whose texts weren't saved, is asked before they are lost, and finds them", async () => {
  // Hides the imported `refuse` within this test and turns down every change to the baseline.
  const refuse = async () => Promise.reject(staffFailure("/baseline", 400));
  const { show } = await open({ updateBaseline: refuse });
  await expect.element(shown("id:age")).toMatchTextContent("34");
  // 220 characters, to see it shortened. The pattern below allows the first 11 and then 40 to 50
  // more before the ellipsis, so 51 to 61 are shown.
  await write("duration", "Two weeks. ".repeat(20));
  await expect.element(notice("duration")).toBeVisible();
  await type("drugAllergy", "Penicillin");
  // Drawn without the provider, so the file itself is left and not just one of its cards. The
  // message has to name the patient, since the chart is no longer there to show whose texts these
  // are.
  await show(<p>List</p>);
  await expect
    .element(page.getByRole("alert"))
    .toMatchTextContent(/^Ali Hassan, “Two weeks\. .{40,50}…”, “Penicillin”: Not saved/);
  expect(asks()).toBe(true);
  // A newly mounted provider finds the draft again, so it has to be kept outside the chart.
  await show(
    <ChartProvider patientId="p1">
      <Fields />
    </ChartProvider>,
  );
  await expect.element(field("drugAllergy")).toHaveValue("Penicillin");
  await expect.element(notice("drugAllergy")).toMatchTextContent("Not saved yet");
});

test("a finding is laid over what a colleague has saved since this page was opened", async () => {
  await open();
  await expect.element(shown("id:age")).toMatchTextContent("34");
  // Replaced without telling the page, whose copy has no `specialty` yet.
  sheet = { patientId: "p1", specialty: { perio: { pockets: "4 mm" } } };
  await write("sp:ortho.overjet", "6 mm");
  await expect.element(shown("sp:ortho.overjet")).toMatchTextContent("6 mm");
  // Both findings remain, although the clinic's merge would drop the first if only the second were
  // sent.
  expect(sheet.specialty).toEqual({ perio: { pockets: "4 mm" }, ortho: { overjet: "6 mm" } });
});

test("a field that was opened on an old copy shows the fresh text, unless somebody types in it", async () => {
  sheet.duration = "old";
  await open();
  await expect.element(shown("duration")).toMatchTextContent("old");
  // Plays a later read that brings a newer record, with no request made. The key has to name the
  // same read and patient as the chart's own.
  const arrives = (duration: string) =>
    announceRevalidated("getBaseline|p1", { ok: true, value: { patientId: "p1", duration } });
  await edit("duration");
  arrives("a colleague's");
  // The field is open but untouched, so it follows the record.
  await expect.element(field("duration")).toHaveValue("a colleague's");
  await field("duration").fill("mine");
  arrives("another");
  // The record moves on to "another" while the draft stays. Waiting for the paragraph first makes
  // sure that the new record has arrived before the field is checked.
  await expect.element(shown("duration")).toMatchTextContent("another");
  await expect.element(field("duration")).toHaveValue("mine");
});

test("a field takes no text before its record is read", async () => {
  const reading = Promise.withResolvers<Baseline>();
  await open({ getBaseline: () => reading.promise });
  // The field is asked for, left and asked for again while the read is still open. No input may
  // appear, as it would be empty and look like the recorded text.
  await edit("duration");
  await edit("id:age");
  await edit("duration");
  expect(field("duration").elements()).toEqual([]);
  // With the record there, the field that was asked for last opens by itself, with the recorded
  // text in it.
  reading.resolve({ patientId: "p1", duration: "2 weeks" });
  await expect.element(field("duration")).toHaveValue("2 weeks");
});

test("an unchanged text is not sent", async () => {
  sheet.duration = "old";
  await open();
  await expect.element(shown("duration")).toMatchTextContent("old");
  await edit("duration");
  // The clinic's text is now different, but the person changed nothing. Save only closes the
  // field, and the colleague's text isn't put back to "old".
  sheet.duration = "a colleague's";
  await press("duration", "Save");
  await expect.element(field("duration")).not.toBeInTheDocument();
  expect(held).toEqual([]);
});

test("a saved text is told as saved also when it can't be read again", async () => {
  // Lets the first reading succeed and fails the ones after the save. The new text then has to
  // come from the answer to the save.
  let isGone = false;
  const getBaseline = async () => (isGone ? Promise.reject(staffFailure("/baseline", 503)) : sheet);
  await open({ getBaseline });
  await expect.element(shown("id:age")).toMatchTextContent("34");
  isGone = true;
  await write("duration", "two weeks");
  await expect.element(toast()).toMatchTextContent("Saved");
  await expect.element(shown("duration")).toMatchTextContent("two weeks");
  await expect.element(field("duration")).not.toBeInTheDocument();
});

test("while one field is being saved the next can be typed and saved, and nothing says that it was not", async () => {
  await open();
  isHeld = true;
  await write("duration", "two weeks");
  await write("id:fullName", "Ali Hasan");
  expect(toast().element()).not.toMatchTextContent("Change not saved");
  // Both are stored although neither answer has gone out, so the second didn't wait for the first.
  expect([sheet.duration, patient.fullName]).toEqual(["two weeks", "Ali Hasan"]);
  await field("id:fullName").fill("Ali Hasan Omar");
  // The name is saved once more when the test ends. Without an answer to that, the next test's would wait for its turn.
  isHeld = false;
  // Released in reverse, the name before the duration, so answers that arrive in another order are
  // covered too.
  for (const answer of held.reverse()) answer.resolve();
  await expect.element(shown("duration")).toMatchTextContent("two weeks");
  await expect.element(field("id:fullName")).toHaveValue("Ali Hasan Omar");
});

test("two presses save once, and a text that was not saved stands in its field and says so", async () => {
  const sent: object[] = [];
  const updateBaseline = async (_id: string, changes: object) => {
    sent.push(changes);
    throw staffFailure("/baseline", 400);
  };
  await open({ updateBaseline });
  await type("duration", "two weeks");
  // The bare element is clicked twice in a row, with no waiting in between, so the second press
  // comes before the page can show that it is busy.
  const button = page.getByRole("button", { name: "Save" }).element() as HTMLButtonElement;
  button.click();
  button.click();
  await expect.element(notice("duration")).toMatchTextContent("Not saved yet");
  expect(sent).toHaveLength(1);
  await edit("id:fullName");
  // Waits until the other field has the focus; only then is it certain that leaving didn't discard
  // the refused text.
  await expect.element(field("id:fullName")).toHaveFocus();
  await expect.element(field("duration")).toHaveValue("two weeks");
  await press("duration", "Save");
  await expect.poll(() => sent).toHaveLength(2);
});

// The last column is what the clinic has afterwards. A refused text leaves the old value; "٨" is
// stored as the number 8; an emptied age becomes `null`, but an emptied phone number stays an
// empty text.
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
  await expect.element(shown("id:age")).toMatchTextContent("34");
  await write(key, text);
  // A success is told in the toast, a refusal beside the field, which then stays open with its
  // text.
  await expect.element(told === "Saved" ? toast() : notice(key)).toMatchTextContent(told);
  // `slice(3)` takes off "id:", which leaves the name of the field in the record.
  expect(patient[key.slice(3) as keyof Patient]).toBe(kept);
  expect(field(key).elements()).toHaveLength(told === "Saved" ? 0 : 1);
});

/**
 * Makes a `getPortalUser` that answers with an account in the given status.
 */
const portal = (status: PortalUser["status"]) => async () => ({
  ...{ id: "u1", patientId: "p1", username: "ali1", status },
});

// The longer message needs an active account and a number that really changed. "+964 770 123 4567"
// is the recorded "0770 123 4567" written differently, so it says only "Saved". The same holds
// when the account is suspended, missing or can't be read.
test.each<[typed: string, told: string, access: () => Promise<PortalUser | null>, lang?: Lang]>([
  ["0771 000 0000", "Saved. The patient now signs in to the patient app with this number.", portal("active")],
  ["0771 000 0000", "تم الحفظ. من الآن يسجّل المريض دخوله إلى تطبيقه بهذا الرقم.", portal("active"), "ar"],
  ["", "Saved. Without a phone number, the patient can’t sign in to the patient app.", portal("active")],
  ["+964 770 123 4567", "Saved", portal("active")],
  ["0771 000 0000", "Saved", portal("suspended")],
  ["0771 000 0000", "Saved", async () => null],
  ["0771 000 0000", "Saved", async () => Promise.reject(staffFailure("/portal", 503))],
])(
  "a phone number corrected to “%s” says who signs in with it: %s",
  async (typed, told, access, lang = "en") => {
    await renderInChart(<Fields />, { lang, db: { ...clinic, getPortalUser: access } });
    await expect.element(shown("id:age")).toMatchTextContent("34");
    await type("id:mobilePhone", typed);
    await userEvent.keyboard("{Enter}");
    await expect.element(toast()).toMatchTextContent(told);
    // Compared in full, because the looser check above would also accept a longer sentence that
    // begins with "Saved".
    expect(toast().element().querySelector("p")?.textContent).toBe(told);
    expect(patient.mobilePhone).toBe(typed);
  },
);

test("on a slow line, too, whoever corrects the phone number reads that the patient signs in with it", async () => {
  // The account is still being read when the number is saved, and its answer comes last.
  const access = Promise.withResolvers<PortalUser | null>();
  await open({ getPortalUser: () => access.promise });
  await expect.element(shown("id:age")).toMatchTextContent("34");
  // Only timeouts are replaced, so five seconds can pass at once while everything else runs
  // normally.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  isHeld = true;
  await write("id:mobilePhone", "0771 000 0000");
  // Passes while the save is still open, so a time limit that began with the press would be over
  // before the answer comes.
  await vi.advanceTimersByTimeAsync(5000);
  held[0]?.resolve();
  await expect.element(shown("id:mobilePhone")).toMatchTextContent("0771 000 0000");
  access.resolve(await portal("active")());
  await expect.element(toast()).toMatchTextContent("The patient now signs in");
});

test("nobody reads that a number opens the patient app while it still waits on this device", async () => {
  await openPage();
  // The clinic turns the change down with a 503, so it stays on this device.
  server.answers["PATCH /patients/p1"] = refuse(503);
  // The real write and not the one in memory, because only that one can put a change in the queue.
  const { updatePatient } = getClinicData();
  await open({ updatePatient, getPortalUser: portal("active") });
  await expect.element(shown("id:age")).toMatchTextContent("34");
  await write("id:mobilePhone", "0771 000 0000");
  await expect.element(toast()).toMatchTextContent("Saved");
  expect(toast().element().querySelector("p")?.textContent).toBe("Saved");
  // Still waiting, it would be sent in the middle of the next test.
  await openPage();
});

test("without a network the changes wait, and this device's copy shows them", async () => {
  await openPage();
  const { getPatient, updatePatient } = getClinicData();
  // A function, so each read gets a new response; a body can be read only once.
  server.answers["GET /patients/p1"] = () => Response.json(patient);
  await open({ getPatient, updatePatient });
  await expect.element(shown("id:age")).toMatchTextContent("34");
  // Cut only after the first read, so that this device has a copy for the changes to be laid over.
  cutNetwork();
  await write("id:age", "٨");
  await write("id:fullName", "Ali Hasan");
  await write("id:mobilePhone", "0771 000 0000");
  await expect.element(shown("id:mobilePhone")).toMatchTextContent("0771 000 0000");
  const changed = { age: 8, fullName: "Ali Hasan", mobilePhone: "0771 000 0000" };
  // Read with no network: the fixture's patient with all three changes in it, the age as a number.
  expect(await getPatient("p1")).toEqual({ ...PATIENT, ...changed });
  // Still waiting, they would be sent in the middle of the next test.
  await openPage();
});

test("a change that is taken back while it is being saved is taken back in the record too", async () => {
  await open();
  await expect.element(shown("id:age")).toMatchTextContent("34");
  isHeld = true;
  await write("id:fullName", "Ali Hasan");
  // The same text as before the first save, but the clinic already has "Ali Hasan". Compared with
  // the old record it would look unchanged and never be sent.
  await field("id:fullName").fill("Ali Hassan");
  isHeld = false;
  for (const answer of held) answer.resolve();
  await expect.element(toast()).toMatchTextContent("Saved");
  await expect.element(field("id:fullName")).toHaveValue("Ali Hassan");
  await press("id:fullName", "Save");
  await expect.poll(() => patient.fullName).toBe("Ali Hassan");
});

/**
 * A baseline with this one finding, for the row whose text lies inside `specialty`.
 */
const overjet = (text: string) => ({ specialty: { ortho: { overjet: text } } });

// The third row has the colleague empty the field. There is no text to show then, so the notice
// has to say that it was removed.
test.each([
  ["duration", { duration: "a week" }, { duration: "a month" }, "a month"],
  ["sp:ortho.overjet", overjet("4 mm"), overjet("6 mm"), "6 mm"],
  ["duration", { duration: "a week" }, { duration: "" }, "removed"],
])("%s: a colleague's text is shown before the next save replaces it", async (key, before, theirs, told) => {
  Object.assign(sheet, before);
  await open();
  await expect.element(shown(key)).toMatchTextContent(/a week|4 mm/);
  await type(key, "mine");
  // A new object, not announced to the page, so the person's save is the first to meet it.
  sheet = { ...sheet, ...theirs };
  // Also when the person has gone on to another field.
  await edit("id:fullName");
  await expect.element(notice(key)).toMatchTextContent(told);
  expect(sheet).toMatchObject(theirs);
  await expect.element(field(key)).toHaveValue("mine");
  // Cancel and Undo must bring back the notice along with the text; otherwise the next save would
  // replace something that the person is no longer shown.
  await press(key, "Cancel");
  await page.getByRole("button", { name: "Undo" }).click();
  await expect.element(notice(key)).toMatchTextContent(told);
  // Leaving it again is no answer to what it says.
  await edit("id:fullName");
  expect(sheet).toMatchObject(theirs);
  // Save, pressed beside the notice, is the answer that lets the text replace the colleague's.
  await press(key, "Save");
  await expect.element(shown(key)).toMatchTextContent("mine");
  expect(notice(key).elements()).toEqual([]);
});

test("two allergies written at once both stay, and the field shows them", async () => {
  await open();
  await expect.element(shown("id:age")).toMatchTextContent("34");
  await type("drugAllergy", "Latex");
  // Written by a colleague after the page was read, so the clinic joins it to "Latex" instead of
  // refusing.
  sheet = { ...sheet, drugAllergy: "Penicillin" };
  await edit("id:fullName");
  // A field of one line leaves out the line break.
  await expect.element(field("drugAllergy")).toHaveValue("LatexPenicillin");
  await expect.element(notice("drugAllergy")).toMatchTextContent("Both texts are saved");
  await press("drugAllergy", "Save");
  await expect.element(field("drugAllergy")).not.toBeInTheDocument();
  // The line break is still there: saving the untouched field doesn't store the joined-up form
  // that the input shows.
  expect(sheet.drugAllergy).toBe("Latex\nPenicillin");
});

test("whoever has left the file is told in whose a colleague has written too", async () => {
  const { show } = await open();
  await expect.element(shown("id:age")).toMatchTextContent("34");
  await type("drugAllergy", "Latex");
  sheet = { ...sheet, drugAllergy: "Penicillin" };
  // Leaving the file is what saves the text here, so the answer about the colleague's allergy
  // comes when the field is already gone.
  await show(<p>List</p>);
  await expect.element(page.getByRole("alert")).toMatchTextContent("Ali Hassan, “Latex”: Saved. A colleague");
});

test("one's own text is nobody else's: typed on while it is saved, or after its answer was lost", async () => {
  let isLost = false;
  const updateBaseline: typeof clinic.updateBaseline = async (id, changes) => {
    // The change is stored first and the error thrown afterwards, as when only the answer gets
    // lost on its way.
    const saved = await clinic.updateBaseline(id, changes);
    if (isLost) throw staffFailure("/baseline", 503);
    return saved;
  };
  await open({ updateBaseline });
  await expect.element(shown("id:age")).toMatchTextContent("34");
  isHeld = true;
  await write("id:age", "٨");
  // The clinic has 8 while the page still waits for the answer; "٩" is typed in that gap.
  await expect.poll(() => patient.age).toBe(8);
  await field("id:age").fill("٩");
  isHeld = false;
  for (const answer of held) answer.resolve();
  await expect.element(shown("id:age")).toMatchTextContent("8");
  // The clinic refuses a text over an unseen one, so this goes through only if the person's own 8
  // counts as seen.
  await press("id:age", "Save");
  await expect.element(shown("id:age")).toMatchTextContent("9");

  isLost = true;
  await write("sp:ortho.overjet", "4 mm");
  await expect.element(page.getByText("hasn’t confirmed")).toBeVisible();
  isLost = false;
  // The clinic has "4 mm", though the page was told of a failure. The longer text must replace it
  // without being held up as if a colleague had written it.
  await field("sp:ortho.overjet").fill("4 mm, left");
  await press("sp:ortho.overjet", "Save");
  await expect.element(shown("sp:ortho.overjet")).toMatchTextContent("4 mm, left");
});
