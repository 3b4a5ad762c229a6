/*
 * Renders the patient's chart in a real browser and checks what a person can read, where the focus
 * goes and which presses count while answers come late, fail or change. Most tests take the empty
 * chart and replace a few of its reads by functions that the test can hold back, reject or answer
 * differently later. Those about this device's copy use the real clinic data with a fixture server
 * instead. `show` swaps what is rendered, which stands for leaving a chart and coming back.
 * Storage and page memory outlive a render, so they are emptied before each test.
 */
import { useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { getClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { addPatientDurable } from "../../../data/clinic-data/durable-writes.ts";
import {
  cutNetwork,
  joinNetwork,
  openPage,
  refuse,
  restoreNetwork,
  server,
} from "../../../data/offline/clinic-fixture.ts";
import { cacheGet } from "../../../data/offline/device/stored-cache.ts";
import { OfflineReadUnavailableError } from "../../../data/offline/reads/read-signals.ts";
import { announceRevalidated } from "../../../data/offline/reads/revalidation.ts";
import { forgetPageMemory, recall, scopeTo } from "../../../data/page-memory.ts";
import type { Advice } from "../../../data/records/chart.ts";
import type { Baseline, Patient, Visit } from "../../../data/records/patients.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { NO_TEXTS } from "../../../data/tables/visit-texts.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import { keepMovedRowsResting, keepRestingFromPress } from "../../../kit/moved-rows-fixture.ts";
import { StaffShellLayout } from "../../workspace/layout/StaffShellLayout.tsx";
import { ListReadState, SLOW_MS } from "../../workspace/reads/ListReadState.tsx";
import { type Given, renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import { putPreview } from "../list-cache.ts";
import { EMPTY_CHART, PATIENT } from "./chart-fixture.tsx";
import { draftName } from "./own-storage.ts";
import { PatientProfile } from "./PatientProfile.tsx";

/**
 * A read that never settles. Whatever the chart shows beside it must have come from somewhere
 * else.
 */
const never = () => new Promise<never>(() => {});
/**
 * A locator looks anew at each use, so the same call can serve before and after a change of name.
 */
const name = (text: string) => page.getByRole("heading", { name: text, exact: true });

// A section or a draft left by one test would change how the chart opens in the next. The memory
// is then scoped to the clinician of the session that the tests use by default.
beforeEach(() => {
  localStorage.clear();
  forgetPageMemory();
  scopeTo(SESSION.clinic.id, SESSION.clinician.id);
});
// Also runs when a test with fake timers fails before it has restored them, so the next one
// doesn't wait on a stopped clock.
afterEach(() => void vi.useRealTimers());

// The same offline error leads to two titles: "didn't load" for a patient with the clinic's id,
// and "isn't available" for an id that begins with "pending:". Only the 404 offers no retry.
test.each([
  [
    "a patient whom the clinic doesn't have",
    "p1",
    staffFailure("/patients/p1", 404),
    "isn’t available",
    false,
  ],
  [
    "a file that neither network nor device has",
    "p1",
    new OfflineReadUnavailableError("", 0),
    "didn’t load",
    true,
  ],
  ["a refusal", "p1", staffFailure("/patients/p1", 403), "didn’t load", true],
  [
    "a patient added on another device",
    "pending:1-0.5",
    new OfflineReadUnavailableError("", 0),
    "isn’t available",
    true,
  ],
])("%s: the page says so and offers a way on", async (_, patientId, error, title, canRetry) => {
  // The name is known from the list under the very id that fails. The check below that no such
  // heading is left shows that the failure replaces the preview.
  putPreview({ ...PATIENT, id: patientId });
  let isBack = false;
  // `isBack` is read at each call, so one function fails at first and answers after the retry.
  const getPatient = async () => (isBack ? PATIENT : Promise.reject(error));
  const { history } = await renderStaff(<PatientProfile patientId={patientId} />, {
    db: { ...EMPTY_CHART, getPatient },
  });
  await expect.element(page.getByRole("alert")).toMatchTextContent(title);
  expect(name("Ali Hassan").elements()).toEqual([]);
  // Going back only adds to the recorded history here. The page stays rendered, which is why the
  // retry button can still be checked afterwards.
  await page.getByRole("button", { name: "Back to patient files" }).click();
  expect(history.at(-1)).toBe("/app/profiles");

  const retry = page.getByRole("button", { name: "Try again" });
  // `elements()` doesn't wait. That is enough, as the alert which holds the button has already
  // been seen.
  expect(retry.elements()).toHaveLength(canRetry ? 1 : 0);
  if (!canRetry) return;
  isBack = true;
  await retry.click();
  await expect.element(name("Ali Hassan")).toBeVisible();
});

test("until anything is known, the chart's parts stand there as grey shapes", async () => {
  // Both reads stay open and no preview is put, so there is nothing to show but the skeleton.
  const db = { ...EMPTY_CHART, getPatient: never, getBaseline: never };
  const { container } = await renderStaff(<PatientProfile patientId="p1" />, { db });
  await expect.element(page.getByText("Loading…")).toBeInTheDocument();
  const parts = [...container.querySelectorAll<HTMLElement>("[data-skeleton-section]")];
  // The elements come in document order, so this compares the order of the parts as well as their
  // names.
  expect(parts.map(({ dataset }) => dataset.skeletonSection)).toEqual([
    ...["namepanel", "pinbar", "profile-summary", "profile-tabstrip", "profile-tabpanel"],
  ]);
});

test("what the list knows of the patient shows at once, and the fresh value replaces it", async () => {
  putPreview(PATIENT);
  const db = { ...EMPTY_CHART, getPatient: never, getBaseline: never };
  await renderStaff(<PatientProfile patientId="p1" />, { db });
  await expect.element(name("Ali Hassan")).toBeVisible();
  // The key is the name of the read and its argument. As `getPatient` never answers, the new
  // spelling can only arrive through this announcement.
  announceRevalidated("getPatient|p1", { ok: true, value: { ...PATIENT, fullName: "Ali Hasan" } });
  await expect.element(name("Ali Hasan")).toBeVisible();
});

test("whoever writes in a chart reads whose it is, also over the album, and the name goes with the chart", async () => {
  localStorage.setItem("dc_theme_seen", "1");
  // The second patient's read is held until the header has been checked without a name.
  const other = Promise.withResolvers<Patient>();
  // On a slow machine the chart reads him again after the change.
  let ali: Patient = PATIENT;
  const db = {
    ...{ ...EMPTY_CHART, countRequestedReservations: async () => 0, listPatients: async () => [] },
    getPatient: async (id: string) => (id === "p1" ? ali : other.promise),
    // Keeps the change as a server would, so that a later read doesn't bring the old name back.
    updatePatient: async (_id: string, changes: Partial<Patient>) => {
      ali = { ...ali, ...changes };
      return ali;
    },
    getProgressAlbums: async () => [],
    getProgressSeriesStatus: async () => ({ promotedMediaIds: [] }),
  };
  // The key makes a new chart for each patient, and null leaves the layout standing without one.
  const chartOf = (id: string | null) => (
    <StaffShellLayout>{id && <PatientProfile key={id} patientId={id} />}</StaffShellLayout>
  );
  const { show } = await renderStaff(chartOf("p1"), { db, path: "/app/profiles" });
  // Undefined while the header isn't there yet. The polls put up with that, the direct checks come
  // after `show`.
  const header = () => document.querySelector("[data-header-sub]")?.textContent;
  await expect.poll(header).toBe("Ali Hassan");
  // Each panel has to name the patient inside its own dialog, since it covers the chart. Escape
  // closes it, or the button of the next one would lie beneath it.
  for (const panel of ["Media album", "Patient app"]) {
    await page.getByRole("button", { name: panel }).click();
    await expect.element(page.getByRole("dialog", { name: panel }).getByText("Ali Hassan")).toBeVisible();
    await userEvent.keyboard("{Escape}");
  }

  await page.getByRole("button", { name: "Edit name" }).click();
  await page.getByRole("textbox", { name: "Full name" }).fill("Ali Hasan");
  await userEvent.keyboard("{Enter}");
  await expect.poll(header).toBe("Ali Hasan");

  await show(chartOf("p2"));
  // Not polled: as soon as the second chart stands there unread, the first patient's name must be
  // gone. The clinic's line takes its place until the read is answered.
  expect(header()).toBe("Nakhla Dental · Baghdad");
  other.resolve({ ...PATIENT, id: "p2", fullName: "Sara Ali" });
  await expect.poll(header).toBe("Sara Ali");
  await show(chartOf(null));
  expect(header()).toBe("Nakhla Dental · Baghdad");
});

test("before the patient is read, their phone is changed from the one that the header shows", async () => {
  // The only source of the phone number in this test, because the patient and the history are
  // never read.
  putPreview(PATIENT);
  const updatePatient = vi.fn(async (_id: string, changes: Partial<Patient>) => ({ ...PATIENT, ...changes }));
  const db = { ...EMPTY_CHART, getPatient: never, getBaseline: never, updatePatient };
  await renderStaff(<PatientProfile patientId="p1" />, { db });
  await page.getByRole("button", { name: /^Edit: Mobile/ }).click();
  const phone = page.getByRole("textbox", { name: "Mobile" });
  await expect.element(phone).toHaveValue(PATIENT.mobilePhone);
  await phone.fill("07701234568");
  await userEvent.keyboard("{Enter}");
  // The number is shown in groups, so the end of 07701234568 is looked for as "123 4568".
  await expect.element(page.getByRole("button", { name: /^Edit: Mobile/ })).toMatchTextContent("123 4568");
  // The write carries the value that the person had before their eyes, as a list under the field's
  // name. It must be the preview's number although no read has answered.
  const seen = { mobilePhone: [PATIENT.mobilePhone] };
  expect(updatePatient).toHaveBeenCalledWith("p1", { mobilePhone: "07701234568", seen });
});

test("while the history can't be read, nobody takes the examinations that show for all", async () => {
  // Switched off before the retry, so the same read fails with 500 first and then returns a sheet
  // with one examination filled in.
  let isBroken = true;
  const getBaseline = async () => {
    if (isBroken) throw staffFailure("/baseline", 500);
    return { patientId: "p1", specialty: { endo: { vitality: "Positive" } } };
  };
  const { container } = await renderStaff(<PatientProfile patientId="p1" />, {
    db: { ...EMPTY_CHART, getBaseline },
  });
  await page.getByRole("tab", { name: /^Examination/ }).click();
  const panel = page.getByRole("tabpanel");
  // The panel has to say that the answer is unknown. Without that, examinations which show for
  // everybody could be taken for this patient's.
  await expect.element(panel.getByRole("alert")).toMatchTextContent("unknown, not empty");
  isBroken = false;
  await panel.getByRole("button", { name: "Try again" }).click();
  // This section comes from the sheet's `specialty`, so its presence proves that the second read
  // has arrived.
  await expect.poll(() => container.querySelector("[data-sp=endo]")).not.toBe(null);
  expect(panel.getByRole("alert").elements()).toEqual([]);
});

test("a file stays on the screen while it is read again with the clinic's id, also when that fails", async () => {
  const failure = Promise.withResolvers<Patient>();
  // The id given on the device answers at once, while the clinic's id stays open until the test
  // rejects it.
  const getPatient = (id: string) => (id === "p1" ? failure.promise : Promise.resolve(PATIENT));
  const { show } = await renderStaff(<PatientProfile patientId="pending:1-0.5" />, {
    db: { ...EMPTY_CHART, getPatient },
  });
  await expect.element(name("Ali Hassan")).toBeVisible();
  // Neither render has a key, so React keeps the same component and only its `patientId` changes.
  // With a key the chart would start empty and the test would check something else.
  await show(<PatientProfile patientId="p1" />);
  await expect.element(name("Ali Hassan")).toBeVisible();
  failure.reject(staffFailure("/patients/p1", 503));
  // Lets the rejection arrive before the next render, and catches it here so that it doesn't fail
  // the test.
  await failure.promise.catch(() => {});
  await show(<PatientProfile patientId="p1" />);
  await expect.element(name("Ali Hassan")).toBeVisible();
  expect(page.getByRole("alert").elements()).toEqual([]);
});

/**
 * Opens the chart by a click inside a page that is already rendered, as a list does, instead of
 * with the first render.
 */
function List() {
  const [isOpen, setOpen] = useState(false);
  if (isOpen) return <PatientProfile patientId="p1" />;
  return (
    <button type="button" onClick={() => setOpen(true)}>
      Ali
    </button>
  );
}

test("the rest is asked for when name, allergies and history can be read, so that no answer delays them", async () => {
  const readable: boolean[] = [];
  const getVisits = async () => {
    const text = document.body.textContent ?? "";
    // Looks at the page at the very moment when the visits are asked for. Name and allergy must
    // both be readable by then.
    readable.push(text.includes("Ali Hassan") && text.includes("Penicillin"));
    return [];
  };
  const getBaseline = async () => ({ patientId: "p1", drugAllergy: "Penicillin" });
  await renderStaff(<List />, { db: { ...EMPTY_CHART, getBaseline, getVisits } });
  await page.getByRole("button", { name: "Ali" }).click();
  // Only the first call counts. The entry is undefined until the visits have been asked for, so
  // the poll waits for it.
  await expect.poll(() => readable[0]).toBe(true);
});

/**
 * A plain string also matches part of a name, so "Treatment" finds the tab "Treatment &
 * follow-up".
 */
const tab = (name: string) => page.getByRole("tab", { name });
/**
 * The sections whose arrow says that they are expanded, in document order. Empty when all are
 * closed, or when the open tab has none that is open.
 */
const openSections = () =>
  [...document.querySelectorAll<HTMLElement>("[data-acc-section]")]
    .filter((section) => section.querySelector('[data-acc-chev][aria-expanded="true"]'))
    .map(({ dataset }) => dataset.accSection);

test("the chart opens where this person has left it, and at its first section for anybody else", async () => {
  const chart = <PatientProfile patientId="p1" />;
  // Kept in a variable because the session is changed on this same object further down, before the
  // chart is shown again.
  const given: Given = { db: EMPTY_CHART };
  const { show } = await renderStaff(chart, given);
  await expect.poll(openSections).toEqual(["baseline"]);
  await tab("Treatment").click();
  await expect.poll(openSections).toEqual([]);
  await page.getByRole("button", { name: "Advice" }).first().click();
  await expect.poll(openSections).toEqual(["advice"]);

  // Takes the chart off the page. What it opens with afterwards has to come from memory, not from
  // its state.
  await show(<p>List</p>);
  await show(chart);
  await expect.poll(openSections).toEqual(["advice"]);
  // The memory is per patient: the second one opens at the first section although "advice" was
  // left open for the other.
  await show(<PatientProfile key="p2" patientId="p2" />);
  await expect.poll(openSections).toEqual(["baseline"]);

  // Another clinician signs in on the same device. Neither the tab nor the section of the first
  // may carry over.
  given.session = { clinician: { ...SESSION.clinician, id: "somebody else" } };
  await show(<p>List</p>);
  await show(chart);
  await expect.element(tab("Information")).toHaveAttribute("aria-selected", "true");
  await expect.poll(openSections).toEqual(["baseline"]);
});

// The name in the link needn't be that of a section: "dates" opens "visits", and "sp:ortho" opens
// "baseline".
test.each([
  ["dates", ["visits"]],
  ["sp:ortho", ["baseline"]],
])("a link to the section %s counts once", async (section, opened) => {
  const path = `/app/profiles?id=p1&section=${section}`;
  const visit = { ...NO_TEXTS, id: "v1", notes: "26", visitType: "new_category" } as Visit;
  const db = { ...EMPTY_CHART, getVisits: async () => [visit] };
  const { history, navigate } = await renderStaff(<PatientProfile patientId="p1" />, { db, path });
  // The section leaves the address once the link has been followed. The tests use this as the sign
  // that it is done with.
  await expect.poll(() => history.at(-1)).not.toContain("section");
  await expect.poll(openSections).toEqual(opened);
  await tab("Information").click();
  // A new answer draws the chart again after the person has changed the tab. The link must not
  // pull them back.
  announceRevalidated("getPatient|p1", { ok: true, value: { ...PATIENT, fullName: "Ali Hasan" } });
  await expect.element(name("Ali Hasan")).toBeVisible();
  await expect.element(tab("Information")).toHaveAttribute("aria-selected", "true");

  navigate(path); // from an alert, while the chart is open
  await expect.poll(() => history.at(-1)).not.toContain("section");
  // Following the same address once more is a new wish, so it counts although the first was used
  // up.
  await expect.poll(openSections).toEqual(opened);
});

test("a link opens its section while the chart still loads, and nobody is taken from what they write then", async () => {
  // As long as the visits are held, the chart isn't complete and the link stays in the address.
  const visits = Promise.withResolvers<[]>();
  const db = { ...EMPTY_CHART, getVisits: () => visits.promise };
  const path = "/app/profiles?id=p1&section=billing";
  const { history } = await renderStaff(<PatientProfile patientId="p1" />, { db, path });
  // The section opens before the visits arrive. A link to "billing" leads to the section "mx".
  await expect.poll(openSections).toEqual(["mx"]);
  await tab("Information").click();
  await page.getByRole("button", { name: "Edit name" }).click();
  // Completes the chart while the name is being edited on another tab. The link is then dropped
  // from the address, but tab and focus stay with the person.
  visits.resolve([]);
  await expect.poll(() => history.at(-1)).not.toContain("section");
  await expect.element(tab("Information")).toHaveAttribute("aria-selected", "true");
  await expect.element(page.getByRole("textbox", { name: "Full name" })).toHaveFocus();
});

test("whoever writes in a link's section while the chart still loads finds it open when they come back", async () => {
  const visits = Promise.withResolvers<[]>();
  const chart = <PatientProfile patientId="p1" />;
  const path = "/app/profiles?id=p1&section=advice";
  const { history, show } = await renderStaff(chart, {
    db: { ...EMPTY_CHART, getVisits: () => visits.promise },
    path,
  });
  // Writing begins before the chart is complete, so the link never gets to move this person. The
  // section that it opened must be remembered all the same.
  await page.getByRole("button", { name: "Edit name" }).click();
  visits.resolve([]);
  await expect.poll(() => history.at(-1)).not.toContain("section");
  await show(<p>List</p>);
  await show(chart);
  await expect.poll(openSections).toEqual(["advice"]);
});

test.each([
  ["writes", () => page.getByRole("textbox", { name: "Full name" })],
  ["saves", () => page.getByRole("button", { name: "Save", exact: true })],
])(
  "a link's section comes into view too late to take the focus from somebody who %s by then",
  async (_, place) => {
    const frames: FrameRequestCallback[] = [];
    // Collects the frame callbacks instead of running them, which stretches the moment between
    // opening a section and bringing it into view. `push` returns a number, as the real function
    // does.
    const hold = vi.spyOn(window, "requestAnimationFrame").mockImplementation((run) => frames.push(run));
    const path = "/app/profiles?id=p1&section=advice";
    await renderStaff(<PatientProfile patientId="p1" />, { db: EMPTY_CHART, path });
    await expect.poll(openSections).toEqual(["advice"]);
    await page.getByRole("button", { name: "Edit name" }).click();
    // Focused by script, so that the focus is there for certain before the first held frame runs.
    (place().element() as HTMLElement).focus();
    // Takes one callback after another from the front, which also runs those that a callback has
    // asked for in the meantime.
    while (frames.length > 0) frames.shift()?.(0);
    hold.mockRestore();
    await expect.element(place()).toHaveFocus();
  },
);

/**
 * Locators are made once for several tests. They hold no element, so it doesn't matter that no
 * chart is rendered yet.
 */
const editHistory = page.getByRole("button", { name: "Edit: Family history" });
/** Without waiting until it can be pressed. */
const pressNow = () => editHistory.click({ force: true });
const editor = page.getByRole("textbox", { name: "Family history" });

/**
 * Used before checking that something has not happened, or has come to rest: work put off to the
 * next frames gets its chance first. The promise's `resolve` is itself the frame callback.
 */
const threeFrames = async () => {
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
};

// Only a person who has done nothing is moved to the section. Scrolling by a single pixel or one
// press is enough to be left alone.
test.each<[who: string, isMoved: boolean, act: () => unknown]>([
  ["waits", true, () => {}],
  ["has scrolled", false, () => userEvent.wheel(document.body, { delta: { y: 1 } })],
  ["has pressed something", false, () => name("Ali Hassan").click({ force: true })],
])(
  "once the chart is complete, a link's section comes into view for whoever %s: %s",
  async (_, isMoved, act) => {
    await page.viewport(390, 700);
    // Rows that have moved refuse presses until `letGo` is called, so the outcome doesn't hang on
    // how fast the machine is.
    const letGo = keepMovedRowsResting();
    const visits = Promise.withResolvers<[]>();
    const getBaseline = async () => ({ patientId: "p1", familyHistory: "Diabetes" });
    const db = { ...EMPTY_CHART, getBaseline, getVisits: () => visits.promise };
    const path = "/app/profiles?id=p1&section=baseline";
    const { history } = await renderStaff(<PatientProfile patientId="p1" />, { db, path });
    await expect.element(editHistory).toBeInTheDocument();
    await act();
    letGo();
    const section = document.querySelector("[data-acc-section=baseline]");
    // Switched on again just before the last answer, so that the move which this answer causes is
    // held for the press below.
    keepMovedRowsResting();
    visits.resolve([]);
    await expect.poll(() => history.at(-1)).not.toContain("section");
    await threeFrames();
    // The focus goes along with the view, so an active element inside the section tells whether
    // the person was moved.
    expect(section?.contains(document.activeElement)).toBe(isMoved);
    if (!isMoved) return;
    // The rows have just moved under the pointer. A press at this moment must not open the editor.
    await pressNow();
    expect(editor.elements()).toEqual([]);
  },
);

test("whoever leaves at the moment when the chart is complete isn't taken back to it", async () => {
  const visits = Promise.withResolvers<[]>();
  const db = { ...EMPTY_CHART, getVisits: () => visits.promise };
  const path = "/app/profiles?id=p1&section=visits";
  const { history, navigate } = await renderStaff(<PatientProfile patientId="p1" />, { db, path });
  // Matches only while the chart is loading, so the observer below starts before the change that
  // it waits for.
  const workspace = () => document.querySelector("[data-role=profile-workspace][data-loading]");
  await expect.poll(workspace).not.toBeNull();
  // An observer is called right after the script that changed the attribute, before the next
  // frame. The person thus leaves after the chart is complete but before any put-off move to the
  // section. It disconnects first, so it navigates only once.
  const leave = new MutationObserver(() => {
    leave.disconnect();
    navigate("/app/finance");
  });
  leave.observe(workspace() as Element, { attributeFilter: ["data-loading"] });
  visits.resolve([]);
  // Asks whether the address was reached at all. After three frames, the last entry shows whether
  // the chart has taken the person back.
  await expect.poll(() => history).toContain("/app/finance");
  await threeFrames();
  expect(history.at(-1)).toBe("/app/finance");
});

test("a burst of clicks presses nothing on a chart that has just opened, nor on the tiles that float over it", async () => {
  await page.viewport(1000, 800);
  // Puts the pinned tiles at the bottom, where they lie over the chart. The test presses one of
  // them as well as a button of the chart.
  localStorage.setItem("dc_featured_pos", "bottom");
  putPreview(PATIENT);
  const letGo = keepMovedRowsResting();
  const db = { ...EMPTY_CHART, getPatient: never, getBaseline: never };
  await renderStaff(<PatientProfile patientId="p1" />, { db });
  const edit = page.getByRole("button", { name: "Edit name" });
  const unpin = page.getByRole("button", { name: "Unpin from featured: Mx" });
  // Each button disappears when its press counts, so a button that is still visible has ignored
  // the click. `force` clicks without waiting until it can be pressed.
  for (const button of [edit, unpin]) {
    await button.click({ force: true });
    await expect.element(button).toBeVisible();
  }
  letGo();
  // The same two presses work once the rest is over, which shows that the clicks above did hit the
  // buttons.
  for (const button of [edit, unpin]) {
    await button.click();
    await expect.element(button).not.toBeInTheDocument();
  }
});

test("what an answer has moved on the chart takes no press", async () => {
  const sheet = { patientId: "p1", familyHistory: "Diabetes" };
  const getBaseline = async () => sheet;
  await renderStaff(<PatientProfile patientId="p1" />, { db: { ...EMPTY_CHART, getBaseline } });
  await expect.element(editHistory).toBeVisible();
  // Switched on only after the first answer has settled, so what rests is what the second answer
  // moves.
  const letGo = keepMovedRowsResting();
  const value = { ...sheet, pastMedicalSurgical: "Asthma" };
  // Adds a text to the sheet that was not there before. "Asthma" on the screen shows that the
  // chart has been laid out with it.
  announceRevalidated("getBaseline|p1", { ok: true, value });
  await expect.element(page.getByText("Asthma")).toBeVisible();
  await pressNow();
  expect(editor.elements()).toEqual([]);
  letGo();
  await editHistory.click();
  await expect.element(editor).toBeVisible();
});

test("what comes late at the top of the chart takes no press that was meant for what stood there", async () => {
  const sheet = Promise.withResolvers<Baseline>();
  const db = { ...EMPTY_CHART, getBaseline: () => sheet.promise };
  await renderStaff(<PatientProfile patientId="p1" />, { db });
  // What stands at the top while the history is unread. The complaint arrives there later, under a
  // press that was meant for this.
  await expect.element(page.getByRole("button", { name: "Condition category" })).toBeVisible();
  const letGo = keepMovedRowsResting();
  sheet.resolve({ patientId: "p1", chiefComplaint: "Toothache" });
  const complaint = page.getByRole("button", { name: "Toothache" }).first();
  await complaint.click({ force: true });
  const field = page.getByRole("textbox");
  // No text field at all, so the press has opened neither the complaint nor anything else.
  expect(field.elements()).toEqual([]);
  letGo();
  await complaint.click();
  await expect.element(field).toHaveValue("Toothache");
});

test("whoever opens a section goes on in it at once", async () => {
  await renderStaff(<PatientProfile patientId="p1" />, { db: EMPTY_CHART });
  // Waits until the chart is complete. A late answer would move rows by itself and blur what is
  // tested here.
  await expect
    .poll(() => document.querySelector("[data-role=profile-workspace]:not([data-loading])"))
    .toBeTruthy();
  keepRestingFromPress();
  await page.getByRole("button", { name: "Medical & drug history" }).first().click();
  // Opening the section has moved rows too, but through the person's own press, so the next one
  // counts at once. `force` matters: a click that waits would also succeed after a rest.
  await page.getByRole("button", { name: "Edit: Drug & allergy history" }).click({ force: true });
  await expect.element(page.getByRole("textbox", { name: "Drug & allergy history" })).toBeVisible();
});

test("a text that wasn't saved is marked on its section and tab while it is out of sight", async () => {
  // Every attempt to save is refused, so the typed text stays unsaved to the end of the test.
  const updateBaseline = () => Promise.reject(staffFailure("/baseline", 400));
  const getBaseline = async () => ({ patientId: "p1", familyHistory: "Diabetes" });
  await renderStaff(<PatientProfile patientId="p1" />, {
    db: { ...EMPTY_CHART, getBaseline, updateBaseline },
  });
  // Searched for in the panel only, because the tab bears the same words as its title later on.
  const mark = page.getByRole("tabpanel").getByText("Not saved yet");
  await page.getByRole("button", { name: "Edit: Family history" }).click();
  await page.getByRole("textbox", { name: "Family history" }).fill("Asthma");
  // Opening another section puts the text out of sight on the same tab, so the mark has to stand
  // on the section.
  await page.getByRole("button", { name: "Notes" }).first().click();
  await expect.element(mark).toBeVisible();
  await tab("Treatment").click();
  await expect.element(mark).not.toBeInTheDocument();
  // With the whole tab out of sight the mark moves to the tab itself.
  await expect.element(tab("Information")).toHaveAttribute("title", "Not saved yet");
  await tab("Information").click();
  await page.getByRole("button", { name: "Baseline history" }).first().click();
  await expect.element(page.getByRole("alert").filter({ hasText: "Not saved yet" })).toBeVisible();
  // The typed text is still in its field, not the saved "Diabetes".
  await expect.element(page.getByRole("textbox", { name: "Family history" })).toHaveValue("Asthma");
});

test("a section that is opened at the lower edge of a phone's screen comes into view", async () => {
  await page.viewport(390, 700);
  const getBaseline = async () => ({ patientId: "p1", familyHistory: "Diabetes", socialHistory: "Teacher" });
  await renderStaff(<PatientProfile patientId="p1" />, { db: { ...EMPTY_CHART, getBaseline } });
  const title = page.getByRole("button", { name: "Family & social history" }).last();
  await expect.element(title).toBeVisible();
  // Puts the title at the lower edge, so that all its content would open below the screen.
  title.element().scrollIntoView({ block: "end" });
  await title.click();
  // A ratio of 1 asks for the whole text to be visible, not just its upper edge.
  await expect.element(page.getByText("Teacher").last()).toBeInViewport({ ratio: 1 });
});

test.each(["Medical & drug history", "Advice & Rx"])("a double click opens the section %s", async (name) => {
  await renderStaff(<PatientProfile patientId="p1" />, { db: EMPTY_CHART });
  if (name === "Advice & Rx") await tab("Treatment").click();
  const title = page.getByRole("tabpanel").getByRole("button", { name }).last();
  // The delay stretches the clicks as a hand would. The second must not close what the first has
  // opened.
  await title.dblClick({ delay: 80 });
  await threeFrames();
  expect(title.element().closest("section")?.querySelector("[data-acc-body]")).not.toBeNull();
});

test("a section that is opened below a long one shows from its beginning", async () => {
  await page.viewport(390, 700);
  // Twenty entries make both sections much longer than the phone's screen.
  const ids = Array.from({ length: 20 }, (_, n) => `${n}`);
  const db = {
    ...EMPTY_CHART,
    getAdvice: async () => ids.map((id) => ({ id, kind: "routine", body: "Rinse" }) as Advice),
    getVisits: async () => ids.map((id) => ({ ...NO_TEXTS, id, visitType: "follow_up" }) as Visit),
  };
  await renderStaff(<PatientProfile patientId="p1" />, { db, path: "/app/profiles?id=p1&section=advice" });
  await expect.poll(openSections).toEqual(["advice"]);
  const title = page
    .getByRole("tabpanel")
    .getByRole("button", { name: "Repeated visits details", exact: true });
  await title.click();
  // Only "visits" is left, so opening it has closed the long section above. The title moves up by
  // that height, and without a correction it would end above the screen.
  await expect.poll(openSections).toEqual(["visits"]);
  await threeFrames();
  await expect.element(title).toBeInViewport();
});

test("a section that a tile brings into view shows from its beginning, also when a notice above it goes on the way there", async () => {
  await page.viewport(1280, 500);
  const visits = Array.from({ length: 20 }, (_, n) => ({ ...NO_TEXTS, id: `${n}`, visitType: "follow_up" }));
  const db = { ...EMPTY_CHART, getVisits: async () => visits as Visit[] };
  await renderStaff(
    <>
      <p style={{ height: 200 }}>Not read yet</p>
      <PatientProfile patientId="p1" />
    </>,
    { db },
  );
  const notice = page.getByText("Not read yet").element() as HTMLElement;
  await page
    .getByRole("button", { name: /^Repeated visits details/ })
    .first()
    .click();
  // The page is on its way down, or there already, when the notice goes.
  await expect.poll(() => scrollY).toBeGreaterThan(250);
  // Removing the paragraph shifts everything below it up by its height of 200, after the target of
  // the scroll was chosen.
  notice.hidden = true;
  const card = () => document.querySelector("[data-acc-section=visits]")?.getBoundingClientRect().top;
  await expect
    .poll(async () => {
      // Two readings three frames apart must agree, so a position passed during the scroll doesn't
      // count. The top must then lie from 0 to below 100: 60 passes, -140 fails. A card that isn't
      // there counts as 500 and fails too.
      const before = card();
      await threeFrames();
      return card() === before && Math.abs(before ?? 500) < 100 && (before ?? -1) >= 0;
    })
    .toBe(true);
});

test("from a pinned tile the focus goes to its section, so that the Tab key goes on there", async () => {
  await page.viewport(1280, 800);
  await renderStaff(<PatientProfile patientId="p1" />, { db: EMPTY_CHART });
  // Looks for a focused element inside the place. The place itself having the focus would not
  // match.
  const focused = (place: string) => document.querySelector(`${place} :focus`);
  for (const [key, place] of [
    ["visits", "[data-acc-section=visits]"],
    ["summary", "[data-role=profile-summary]"],
  ]) {
    const tile = `[data-featured-panel=${key}] > button`;
    await expect.poll(() => document.querySelector(tile)).not.toBeNull();
    // Focus and Enter instead of a click, since it is the keyboard's way through the chart that is
    // tested.
    document.querySelector<HTMLElement>(tile)?.focus();
    await userEvent.keyboard("{Enter}");
    await expect.poll(() => focused(place ?? "")).not.toBeNull();
  }
});

test("what stands above the tabs leads to the rest of the chart, and the plan stays open for its patient only", async () => {
  await page.viewport(1000, 800);
  const { show } = await renderStaff(<PatientProfile patientId="p1" />, { db: EMPTY_CHART });
  const plan = page.getByRole("button", { name: "Treatment plan" });
  // Adding a step opens the plan as a side effect. It is remembered for this patient, and nothing
  // is written under the device-wide key.
  await page.getByRole("button", { name: "Add a plan step" }).click();
  await expect.element(plan).toHaveAttribute("aria-expanded", "true");
  expect(localStorage.getItem("dc_planopen")).toBeNull();

  const pinned = page.getByRole("region", { name: "Featured" });
  await pinned.getByRole("button", { name: /^Mx/ }).click();
  await expect.element(tab("Treatment & follow-up")).toHaveAttribute("aria-selected", "true");

  await pinned.getByRole("button", { name: "Move to the bottom" }).click();
  // The button is replaced by its opposite when the tiles move. The focus has to pass to the new
  // one, or a person at the keyboard would lose their place.
  await expect.element(pinned.getByRole("button", { name: "Move to the top" })).toHaveFocus();

  // The plan is found open after leaving and coming back, but closed for the second patient.
  await show(<p>List</p>);
  await show(<PatientProfile key="p1" patientId="p1" />);
  await expect.element(plan).toHaveAttribute("aria-expanded", "true");
  await show(<PatientProfile key="p2" patientId="p2" />);
  await expect.element(plan).toHaveAttribute("aria-expanded", "false");
});

test("keys of earlier layouts go from the device, once", async () => {
  for (const key of ["dc_dock", "dc_railpin:p1", "dc_planopen"]) localStorage.setItem(key, "1");
  const { show } = await renderStaff(<PatientProfile patientId="p1" />, { db: EMPTY_CHART });
  // This mark is what makes the removal happen once. The poll waits for it before the other keys
  // are read.
  await expect.poll(() => localStorage.getItem("dc_dock_retired")).toBe("1");
  // Two keys are gone, while "dc_planopen" keeps its value.
  expect(["dc_dock", "dc_railpin:p1", "dc_planopen"].map((key) => localStorage.getItem(key))).toEqual([
    ...[null, null, "1"],
  ]);
  // Put back after the mark was set. A chart that is mounted anew must leave it alone.
  localStorage.setItem("dc_dock", "1");
  await show(<PatientProfile key="again" patientId="p1" />);
  // Waits for the new chart, since the key would also be there if nothing had been mounted yet.
  await expect.element(name("Ali Hassan")).toBeVisible();
  expect(localStorage.getItem("dc_dock")).toBe("1");
});

/** This device has the whole chart, and somebody has left it. */
async function leaveKeptChart() {
  await openPage();
  const db = getClinicData();
  // Each answer is a function that makes a new response, because the body of a response can be
  // read only once.
  server.answers["GET /patients/p1"] = () => Response.json(PATIENT);
  server.answers["GET /patients/p1/baseline"] = () => Response.json({ patientId: "p1" });
  server.answers["GET /patients/p1/mx"] = () => Response.json({});
  server.answers["GET /patients/p1/teeth"] = () => Response.json({ teeth: [] });
  server.answers["GET /tooth-numbering"] = () => Response.json({ system: "fdi" });
  const chart = <PatientProfile patientId="p1" />;
  const { show } = await renderStaff(chart, { db });
  const workspace = () => document.querySelector<HTMLElement>("[data-role=profile-workspace]");
  // Asks first whether the workspace exists. Without that, a page with no chart on it would count
  // as loaded.
  const isLoaded = () => expect.poll(() => workspace() && !workspace()?.dataset.loading).toBe(true);
  await isLoaded();
  await show(<p>List</p>);
  return { chart, show, isLoaded };
}

test("a chart that comes from this device says so once while the clinic is slow, moves nothing for it, and is complete without a network", async () => {
  const { chart, show, isLoaded } = await leaveKeptChart();
  // The clinic doesn't answer any more, so the patient can only come from the copy on this device.
  server.answers["GET /patients/p1"] = never;
  // Only timeouts are faked: the wait for the notice can be skipped, while frames and promises go
  // on as usual.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  await show(chart);
  const headTop = () => document.querySelector<HTMLElement>("[data-role=profile-head]")?.offsetTop;
  await expect.poll(headTop).toBeDefined();
  // Measured before the notice appears and compared afterwards, to show that it takes no space
  // from the chart.
  const top = headTop();
  const notices = () => page.getByText("Slow connection —").elements();
  // The chart learns that it shows a copy once the device has been read, and waits a moment from then on.
  const seenLater = async () => {
    await vi.advanceTimersByTimeAsync(SLOW_MS);
    return notices().length;
  };
  // Each attempt moves the clock on by one more `SLOW_MS`, because the wait may begin only after
  // the first. The exact number of notices is checked after it.
  await expect.poll(seenLater).toBeGreaterThan(0);
  await expect.element(page.getByText("Slow connection —")).toBeVisible();
  expect(notices()).toHaveLength(1);
  expect(headTop()).toBe(top);
  vi.useRealTimers();

  await show(<p>List</p>);
  // The second half goes without a network altogether. The chart must still finish loading, with
  // no part reported as failed.
  cutNetwork();
  await show(chart);
  await isLoaded();
  expect(page.getByText(/could not be loaded/).elements()).toEqual([]);
  // Joined again so that the cut doesn't reach into the next test.
  joinNetwork();
});

test("a chart of which the clinic refuses a part doesn't say that the line is slow, but that this part may be old", async () => {
  const { chart, show } = await leaveKeptChart();
  // Kept to be put back before the retry. Only this one part is refused, and the others answer as
  // before.
  const answer = server.answers["GET /patients/p1/mx"];
  server.answers["GET /patients/p1/mx"] = refuse(500);
  await show(chart);
  const told = page.getByRole("alert").filter({ hasText: "could not be read again" });
  await expect.element(told).toBeVisible();
  server.answers["GET /patients/p1/mx"] = answer as typeof never;
  await told.getByRole("button", { name: "Retry" }).click();
  await expect.element(told).not.toBeInTheDocument();
});

test("this device's copy gives way when the clinic no longer has the patient", async () => {
  const scope = await openPage();
  server.answers["GET /patients/p2"] = () => Response.json({ ...PATIENT, id: "p2" });
  const { getPatient } = getClinicData();
  await getPatient("p2");
  // The copy may be written after the answer was handed out, so the test waits until it is there.
  await expect.poll(() => cacheGet(scope, "getPatient", "getPatient|p2")).toBeTruthy();
  const refusal = Promise.withResolvers<Response>();
  // Held back so that the copy can be seen on the screen before the refusal arrives.
  server.answers["GET /patients/p2"] = () => refusal.promise;
  await renderStaff(<PatientProfile patientId="p2" />, { db: { ...EMPTY_CHART, getPatient } });
  await expect.element(name("Ali Hassan")).toBeVisible();
  refusal.resolve(new Response(null, { status: 404 }));
  await expect.element(page.getByRole("alert")).toMatchTextContent("isn’t available");
  // A 404 outweighs the copy: the name must go, not stay beside the alert.
  expect(name("Ali Hassan").elements()).toEqual([]);
});

test("somebody who comes back to the page sees what was changed meanwhile, in another tab too", async () => {
  const step = { id: "s1", patientId: "p1", stage: "next" as const, notes: "", archivedAt: null };
  let title = "Filling";
  // The title is read at each call, so the second read brings "Crown" without any announcement.
  const db = { ...EMPTY_CHART, getPlanSteps: async () => [{ ...step, title }] };
  await renderStaff(<PatientProfile patientId="p1" />, { db });
  await expect.element(page.getByText("Filling").first()).toBeVisible();
  title = "Crown";
  // Nothing else asks for the steps again here, so the new title depends on the return to the
  // page.
  comeBack();
  await expect.element(page.getByText("Crown").first()).toBeVisible();
});

test("the chart of a patient whom the clinic has refused is not called a copy that is being updated", async () => {
  await openPage();
  const db = getClinicData();
  cutNetwork();
  // Added without a network, so the patient exists on this device only. The clinic then refuses
  // the sending with 409.
  const made = await addPatientDurable(db, { ...PATIENT });
  server.answers["POST /patients"] = refuse(409);
  await restoreNetwork();
  // The result carries a patient only when it is no duplicate, so the type asks for this check.
  const chart = <PatientProfile key="chart" patientId={made.duplicate ? "" : made.patient.id} />;
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  // An array with keys, so that the list can be added later while the chart stays mounted and its
  // wait goes on.
  const { show } = await renderStaff([chart, null], { db });
  await expect.element(name("Ali Hassan")).toBeVisible();
  const copies = () =>
    [...document.querySelectorAll<HTMLElement>("[data-list-read]")].map(({ dataset }) => dataset.listRead);
  // A list that is a copy says so after a while. By then the chart would have said it too.
  const list = (
    <ListReadState key="list" verdict={{ kind: "rows", cached: true }} scope="list" isAr={false} />
  );
  await show([chart, list]);
  await vi.advanceTimersByTimeAsync(SLOW_MS);
  // The list's own notice proves that enough time has passed. Only then does the absence of
  // "chart:cached" mean anything.
  await expect.poll(copies).toContain("list:cached");
  expect(copies()).toEqual(["list:cached"]);
});

test("what is half typed about a patient who was added here is found under the clinic's id", async () => {
  await openPage();
  const db = { ...EMPTY_CHART };
  cutNetwork();
  const made = await addPatientDurable(getClinicData(), { ...PATIENT });
  const pendingId = made.duplicate ? "" : made.patient.id;
  const { show } = await renderStaff(<PatientProfile patientId={pendingId} />, { db });
  await page.getByRole("button", { name: "Edit name" }).click();
  await page.getByRole("textbox", { name: "Full name" }).fill("Ali Has");
  // Leaving the chart is what keeps the half-typed name, at this point still under the id given on
  // the device.
  await show(<p>List</p>);
  server.answers["POST /patients"] = () => Response.json({ id: "p77" });
  await restoreNetwork();
  // Waits until the draft has moved to the id from the clinic's answer. Opened earlier, the chart
  // would find nothing to restore.
  await expect.poll(() => recall(draftName("p77"), 60_000)).toBeTruthy();
  await show(<PatientProfile patientId="p77" />);
  await expect.element(page.getByRole("textbox", { name: "Full name" })).toHaveValue("Ali Has");
});
