/*
 * Runs the prescription sheet in a browser against a pretend clinic, whose answers sit in
 * server.answers under method and path. openClinic fills those in and returns the record behind
 * the history sheet, so a test plays a colleague by changing that record while the paper is open.
 * The tests then type, print, save or close, and look at the fields, the writes that went out and
 * the calls of print and onClose. An answer has to be replaced before the read it is meant for.
 * The mocks are shared by all tests, so their calls are cleared before each one.
 */
import "../../../../shell/boot/global.css";
import { useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { getClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import { addPatientDurable } from "../../../../data/clinic-data/durable-writes.ts";
import {
  bodyOf,
  cutNetwork,
  openPage,
  refuse,
  restoreNetwork,
  server,
  writes,
} from "../../../../data/offline/clinic-fixture.ts";
import { watchServerId } from "../../../../data/offline/server-id.ts";
import type { Regimen } from "../../../../data/records/chart.ts";
import type { Baseline } from "../../../../data/records/patients.ts";
import { comeBack } from "../../../../kit/come-back-fixture.ts";
import { useClinicRead } from "../../../workspace/reads/use-read.ts";
import { type Given, renderStaff, SESSION } from "../../../workspace/staff-fixture.tsx";
import { skipPauses } from "../../skip-pauses-fixture.ts";
import { RxSheet, type RxSheetProps } from "./RxSheet.tsx";

/**
 * Read and written under the same path, so tests can hold back or count the reads of the allergy
 * without touching the other answers.
 */
const BASELINE = "/patients/p1/baseline";

/**
 * A penicillin, so that it sets off the cross-allergy warning beside the allergy in openClinic. It
 * has no start date, and the sheet ticks it for printing from the start.
 */
const amoxicillin: Partial<Regimen> = {
  ...{ id: "a", patientId: "p1", drugName: "Amoxicillin", strength: "500 mg", doseQty: "1", form: "capsule" },
  ...{ frequency: "TID", timing: "after_meals", duration: "5 days", instructions: "Finish the course" },
  ...{ status: "active", archivedAt: null },
};

/** What the clinic has on the patient's history sheet, also after writes. */
function openClinic(fields: Partial<Baseline> = {}) {
  // One object for reads and writes. Tests change its fields after opening to play a colleague,
  // and look at it afterwards to see what was really stored.
  const clinic = {
    baseline: { patientId: "p1", drugAllergy: "Penicillin", treatment: "Filling", ...fields },
  };
  // One visit by noor, one procedure and one piece of shared advice are enough to fill each part
  // of the paper. A test that needs something else replaces single answers after calling
  // openClinic, as a later call would overwrite them again.
  const answers: Record<string, unknown> = {
    "/patients/p1": { id: "p1", fullName: "Sara Ali", fullNameAr: "سارة علي", age: 34, sex: "female" },
    "/regimens?patientId=p1": [amoxicillin],
    "/advice?patientId=p1": [{ id: "x", body: "Rinse with salt water", bodyAr: "", shareToPatient: true }],
    "/patients/p1/visits": [
      { id: "v1", clinicianId: "noor", visitDate: "2024-03-09T07:00:00.000Z", chiefComplaint: "Pain" },
    ],
    "/patients/p1/mx": { v1: { procedures: [{ id: "m", name: "Implant", cost: 1234.5 }], drugs: [] } },
    "/rx-brand": { name: "Nakhla Dental", nameAr: "عيادة النخلة", logoMediaId: "", phone: "0780 111 2222" },
  };
  for (const [path, body] of Object.entries(answers))
    server.answers[`GET ${path}`] = () => Response.json(body);
  // The record is turned into JSON at each request, so a change made to it a moment before is
  // already in the answer.
  server.answers[`GET ${BASELINE}`] = () => Response.json(clinic.baseline);
  // Stores a change only over a value that the sender says it has seen. Any other field with an
  // unseen value refuses the whole write, while an unseen allergy is joined to the new one.
  server.answers[`PATCH ${BASELINE}`] = (sent) => {
    const { seen, ...changes } = bodyOf(sent) as { seen: Record<string, string[]>; drugAllergy?: string };
    // Names the changed fields whose present value isn't among the seen ones. Sending treatment
    // “Crown” with “Filling” as seen, while the record says “Extraction”, makes treatment unseen.
    const unseen = Object.keys(changes).filter(
      (name) => !seen[name]?.includes(clinic.baseline[name as never]),
    );
    // Comes before the allergies are joined, so that a refused write leaves the record as it was.
    // The present record goes back with the 409, which lets the sheet show the colleague's words.
    if (unseen.some((name) => name !== "drugAllergy")) {
      return refuse(409, { error: "changed_meanwhile", present: clinic.baseline })(sent);
    }
    // Only an allergy can be unseen here. “Latex” sent over an unseen “Penicillin” becomes
    // “Latex”, a line break and “Penicillin”, so neither is lost.
    if (unseen.length > 0) changes.drugAllergy += `\n${clinic.baseline.drugAllergy}`;
    Object.assign(clinic.baseline, changes);
    return Response.json(clinic.baseline);
  };
  return clinic;
}

/** The chart behind the paper. */
const Chart = () => <p data-chart="">{useClinicRead("getBaseline", "p1").value?.treatment}</p>;

/**
 * A mock closes nothing: after a call the sheet is still mounted, and a test can go on typing in
 * it. ClosablePaper is for tests where it has to disappear.
 */
const onClose = vi.fn();
/**
 * Keeps the browser's print dialog from opening and counts how often printing was reached.
 * Clearing the mocks removes the calls but leaves this empty implementation in place.
 */
const print = vi.spyOn(window, "print").mockImplementation(() => {});

/**
 * What a test passes comes last in both spreads, so it can replace the patient, the mode or the
 * data source.
 */
const open = (given: Given = {}, props: Partial<RxSheetProps> = {}) =>
  renderStaff(<RxSheet patientId="p1" onClose={onClose} {...props} />, { db: getClinicData(), ...given });

const button = (name: string | RegExp) => page.getByRole("button", { name });
const text = (name: string) => page.getByRole("textbox", { name });
const printButton = button(/^Print/);
/**
 * Found by a part of its label, and missing altogether for a receptionist, so tests on that role
 * ask whether it is in the document.
 */
const saveButton = button(/to the patient file/);
/**
 * Gives the size the sheet has settled on: “report” for a report, “A4-zoom” once the letters had
 * to shrink, otherwise the paper's name. It is undefined while no sheet is open.
 */
const paper = () => document.querySelector("[data-rx-sheet]")?.getAttribute("data-rx-fit");

// The width is set again each time because one test narrows the window to 390, which would
// otherwise carry over to the tests after it.
beforeEach(async () => {
  await openPage();
  vi.clearAllMocks();
  await page.viewport(1280, 900);
});

const noor = { id: "noor", fullName: "Noor Adel", role: "clinician", specialty: "" };
const omar = { ...noor, id: "omar", fullName: "Omar Sami" };
/**
 * A canceled booking after noor's visit. It must not make omar the prescribing doctor, although it
 * is the later of the two.
 */
const bookedWithOmar = {
  slotStart: "2024-03-16T07:00:00.000Z",
  status: "canceled",
  assignedClinicianId: "omar",
};

// Both rows hold the staff list back until the rest of the paper has been filled and typed on.
// Printing waits for the list, but a refusal ends the wait too: then the doctor's line stays empty
// and isn't filled with the default signature, which names somebody else.
test.each([
  ["comes late", () => Response.json([omar, noor]), "Dr. Noor Adel"],
  ["can’t be read", refuse(500), ""],
])("at the desk, a list of the staff that %s keeps nothing else off the paper", async (_, answer, doctor) => {
  openClinic();
  server.answers["GET /reservations?patientId=p1"] = () => Response.json([bookedWithOmar]);
  server.answers["GET /rx-brand"] = () =>
    Response.json({ name: "Nakhla", rxSignatureDefault: "Dr. Omar Sami" });
  // Keeps the request for the staff open until the test lets it go, so the state in between can be
  // looked at without relying on time.
  const late = Promise.withResolvers<void>();
  server.answers["GET /staff"] = async (sent) => {
    await late.promise;
    return answer(sent);
  };
  const clinician = { ...SESSION.clinician, role: "receptionist" as const };
  await open({ session: { role: "receptionist", clinician } });
  await expect.element(text("Advice for the patient…")).toHaveValue("• Rinse with salt water");
  await text("Requested investigations…").fill("OPG");
  // The advice is already there and can be read, yet the signature isn't known, so the button has
  // to stay off.
  await expect.element(printButton).toBeDisabled();
  late.resolve();
  await expect.element(printButton).toBeEnabled();
  await expect.element(text("Prescribing doctor")).toHaveValue(doctor);
  // The late list renders the sheet again. What was typed before it came has to survive that.
  await expect.element(text("Requested investigations…")).toHaveValue("OPG");
  await expect.element(saveButton).not.toBeInTheDocument();
  await button("Full report · A4").click();
  // Costs are kept in thousands of dinars: 1234.5 is shown as 1,234,500.
  await expect.element(text("Visit 09/03/2024")).toMatchTextContent("Implant: 1,234,500 IQD");
});

// The only visit on file is noor's, but a signed-in dentist is the one who signs. At the desk, the
// test above expects the dentist of the visit instead.
test("a dentist signs what they prescribe to a colleague’s former patient", async () => {
  openClinic();
  server.answers["GET /staff"] = () => Response.json([noor]);
  await open();
  await expect.element(printButton).toBeEnabled();
  await expect.element(text("Prescribing doctor")).toHaveValue("Dr. Zainab Karim — Orthodontics");
});

// The medicines are one of the reads the paper can't do without, so a refusal shows an alert in
// place of the paper. Trying again has to bring back a button that really prints.
test("nothing can be printed while a part of the file is unknown", async () => {
  openClinic();
  server.answers["GET /regimens?patientId=p1"] = refuse(500);
  await open();
  await expect.element(page.getByRole("alert")).toMatchTextContent("couldn’t be read");
  await expect.element(printButton).toBeDisabled();
  server.answers["GET /regimens?patientId=p1"] = () => Response.json([amoxicillin]);
  await button("Try again").click();
  await expect.element(printButton).toBeEnabled();
  await printButton.click();
  await expect.poll(() => print.mock.calls.length).toBe(1);
});

// Three fields differ in kind here: the allergy is emptied, the treatment is changed, and the
// investigations are changed by a colleague only. Just the treatment may be in the request.
test("only what was changed is saved to the file, an emptied allergy never, and the chart behind shows it", async () => {
  const clinic = openClinic({ investigations: "OPG" });
  await renderStaff(
    <>
      <Chart />
      <RxSheet patientId="p1" onClose={onClose} />
    </>,
    { db: getClinicData() },
  );
  await expect.element(saveButton).toBeDisabled();
  await text("Drug allergy").fill("");
  // Emptying the allergy alone gives nothing to save, so the button stays off.
  await expect.element(saveButton).toBeDisabled();
  await text("Treatment carried out").fill("Filling, crown");
  // Happens after the paper was filled and before it is saved. If the sheet sent all its fields,
  // this would be overwritten with “OPG”.
  clinic.baseline.investigations = "OPG, CBCT";
  await saveButton.click();
  await expect.element(page.getByText("Saved to the patient file", { exact: true })).toBeVisible();
  // The seen list carries the value from which the paper was filled, which is what lets the clinic
  // notice a change in between.
  expect(writes().map(bodyOf)).toEqual([{ treatment: "Filling, crown", seen: { treatment: ["Filling"] } }]);
  // The chart is a separate reader of the same record, so it shows the new treatment only if the
  // save also reaches other readers.
  await expect.poll(() => document.querySelector("[data-chart]")?.textContent).toBe("Filling, crown");
  // What a colleague has written meanwhile comes onto the paper.
  await expect.element(text("Requested investigations…")).toHaveValue("OPG, CBCT");
  await expect.element(saveButton).toBeDisabled();
});

// The paper was filled from an empty allergy, so “Penicillin” is unseen when “Latex” arrives and
// the clinic joins the two. The joined text then has to come back onto the paper and be checked
// against the amoxicillin there.
test("an allergy that a colleague has just recorded stays beside the one on the paper", async () => {
  const clinic = openClinic({ drugAllergy: "" });
  await open();
  await text("Drug allergy").fill("Latex");
  clinic.baseline.drugAllergy = "Penicillin";
  await saveButton.click();
  await expect.element(page.getByText("A colleague has recorded an allergy too")).toBeVisible();
  await expect.element(text("Drug allergy")).toMatchTextContent("Latex Penicillin");
  await expect.element(page.getByText(/cross-allergy risk/)).toBeVisible();
});

// The number says which read after the press is the first to have the new allergy. With 1 the
// first check already finds it. With 2 that check passes, and it turns up only in the later read.
test.each([
  ["since it was opened", 1],
  ["while it was read again for the printer", 2],
])(
  "a prescription is printed once somebody has seen the allergy that a colleague has recorded %s",
  async (_, answer) => {
    const clinic = openClinic({ drugAllergy: "NKDA" });
    await open();
    await expect.element(printButton).toBeEnabled();
    let answers = 0;
    server.answers[`GET ${BASELINE}`] = () => {
      // Counts before comparing, so the first request is number 1. The record stays changed for
      // all later reads.
      if (++answers === answer) clinic.baseline.drugAllergy = "Penicillin";
      return Response.json(clinic.baseline);
    };
    await printButton.click();
    await expect.element(page.getByText("an allergy that you may not have seen: “Penicillin”")).toBeVisible();
    await expect.element(page.getByText(/cross-allergy risk/)).toBeVisible();
    expect(print).not.toHaveBeenCalled();
    // The first press ended in a warning that names the allergy. That counts as having seen it, so
    // the same press now goes through.
    await printButton.click();
    await expect.poll(() => print.mock.calls.length).toBe(1);
  },
);

/**
 * Really takes the sheet away on closing, which the onClose mock doesn't do. The answer that comes
 * later then finds no paper on which to show its message.
 */
function ClosablePaper() {
  const [isOpen, setOpen] = useState(true);
  return isOpen && <RxSheet patientId="p1" onClose={() => setOpen(false)} />;
}

test("whoever has closed the paper, and may look at another patient, reads whose allergy is new", async () => {
  const clinic = openClinic({ drugAllergy: "NKDA" });
  await renderStaff(<ClosablePaper />, { db: getClinicData() });
  await expect.element(printButton).toBeEnabled();
  const late = Promise.withResolvers<void>();
  clinic.baseline.drugAllergy = "Penicillin";
  // The check has begun but can't end until the paper is closed, which fixes the order that would
  // otherwise depend on speed.
  server.answers[`GET ${BASELINE}`] = () => late.promise.then(() => Response.json(clinic.baseline));
  await printButton.click();
  await button("Cancel").click();
  await expect.element(printButton).not.toBeInTheDocument();
  late.resolve();
  // The colon follows the words that say whom the message is about. Without them it could be taken
  // for the patient now on the screen.
  await expect.element(page.getByText(/: The file has an allergy .* “Penicillin”/)).toBeVisible();
});

// The paper is opened at 07:05 UTC, which is 10:05 at the clinic, and printed later. The line has
// to give the time of the copy, not 12:30, the time of printing. In the last row the clock stands
// a day before the copy, so no time can be given and the words ask staff to check with the
// patient.
test.each([
  ["en", "2026-03-09T09:30:00Z", "Allergies as of 09/03/2026 · 10:05"],
  ["ar", "2026-03-09T09:30:00Z", "الحساسية كما كانت مسجّلة في 09/03/2026 · 10:05"],
  // The device's clock has been set back.
  ["en", "2026-03-08T09:30:00Z", "The patient’s allergies may have changed. Ask the patient."],
] as const)(
  "when the clinic is silent, a prescription in “%s” says at %s from when its allergies are",
  async (lang, now, words) => {
    // Only Date is faked. Timers go on running, and the polling in the assertions depends on them.
    vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2026-03-09T07:05:00Z") });
    const silence = Promise.withResolvers<Response>();
    try {
      openClinic();
      await open({ lang });
      const printed = lang === "ar" ? button("طباعة الوصفة") : printButton;
      await expect.element(printed).toBeEnabled();
      vi.setSystemTime(Date.parse(now));
      // Set after the paper is ready, so opening succeeds and only the reads from now on get no
      // answer.
      server.answers[`GET ${BASELINE}`] = () => silence.promise;
      // Now the device's copy shows, and isn't replaced.
      comeBack();
      skipPauses(5000);
      await printed.click();
      await expect.poll(() => print.mock.calls.length).toBe(1);
      const line = document.querySelector("[data-rx-allergies-of]");
      expect(line?.textContent).toBe(words);
      // The line has to be on the printed sheet too, so nothing around it may be hidden in print.
      expect(line?.closest("[data-print-hide]")).toBe(null);
    } finally {
      // Otherwise the next tests would go on waiting for it.
      silence.reject(new TypeError("Failed to fetch"));
      vi.useRealTimers();
    }
  },
);

// The first save is refused because the paper was filled from “Filling”, and the message quotes
// “Extraction”. From then on that value counts as seen, so a second press replaces it knowingly.
test("a treatment that a colleague has just written is shown before it can be replaced", async () => {
  const clinic = openClinic();
  await open();
  await text("Treatment carried out").fill("Crown");
  clinic.baseline.treatment = "Extraction";
  await saveButton.click();
  await expect.element(page.getByText(/“Extraction”/)).toBeVisible();
  expect(clinic.baseline.treatment).toBe("Extraction");
  await saveButton.click();
  await expect.poll(() => clinic.baseline.treatment).toBe("Crown");
});

// The medicines aren't being edited here, so the new answer may replace the old line while the
// paper stays open.
test("whoever comes back to an open prescription sees what a colleague has changed in the medicines", async () => {
  openClinic();
  await open();
  await expect.element(page.getByText("Amoxicillin 500 mg")).toBeVisible();
  const weaker = { ...amoxicillin, strength: "250 mg" };
  server.answers["GET /regimens?patientId=p1"] = () => Response.json([weaker]);
  comeBack();
  await expect.element(page.getByText("Amoxicillin 250 mg")).toBeVisible();
});

/**
 * Gives an empty string when no sheet is open, so that a poll goes on waiting instead of failing
 * on null.
 */
const onPaper = () => document.querySelector("[data-rx-sheet]")?.textContent ?? "";

/**
 * Far in the future, so the booking stays ahead of today whenever the tests run.
 */
const nextVisit = (day: string) => ({ slotStart: `2099-05-${day}T09:00:00Z`, status: "booked" });
const implant = { id: "m", name: "Implant", cost: 7 };
/**
 * The first medicine is stopped and another takes its place, which shows that a stopped one leaves
 * the paper as well as that a new one comes onto it.
 */
const stoppedForIbuprofen = [
  { ...amoxicillin, status: "stopped" },
  { ...amoxicillin, id: "b", drugName: "Ibuprofen" },
];

// Each row gives the mode, the words before and after, and the path whose answer changes while the
// paper is open. The cost of 7 thousand has to be printed as 7,000.
test.each([
  ["rx", "500 mg", "250 mg", "/regimens?patientId=p1", [{ ...amoxicillin, strength: "250 mg" }]],
  ["rx", "Amoxicillin", "Ibuprofen", "/regimens?patientId=p1", stoppedForIbuprofen],
  ["rx", "01/05/2099", "02/05/2099", "/reservations?patientId=p1", [nextVisit("02")]],
  ["report", "1,234,500", "7,000", "/patients/p1/mx", { v1: { procedures: [implant], drugs: [] } }],
] as const)(
  "what a colleague has changed since it was opened is printed (%s: %s is %s now)",
  async (initialMode, before, now, path, changed) => {
    openClinic();
    server.answers["GET /reservations?patientId=p1"] = () => Response.json([nextVisit("01")]);
    await open({}, { initialMode });
    await expect.element(printButton).toBeEnabled();
    await expect.poll(onPaper).toContain(before);
    server.answers[`GET ${path}`] = () => Response.json(changed);
    // Takes the text at the moment print is called. Read afterwards, it could already show
    // something that wasn't yet there for the printer.
    const printed = new Promise<string>((resolve) => print.mockImplementationOnce(() => resolve(onPaper())));
    await printButton.click();
    const paper = await printed;
    expect(paper).toContain(now);
    // The old words must be gone too, otherwise a paper with both strengths would pass.
    expect(paper).not.toContain(before);
  },
);

// The paper has nothing unsaved when Print is pressed, so a check at that moment alone isn't
// enough. The edit falls into the wait for the medicines, and the printing has to stop while the
// typed words stay in the field.
test("a medicine that somebody begins to change while the paper is read again isn’t printed", async () => {
  openClinic();
  await open();
  await expect.element(printButton).toBeEnabled();
  const late = Promise.withResolvers<void>();
  server.answers["GET /regimens?patientId=p1"] = () => late.promise.then(() => Response.json([amoxicillin]));
  await printButton.click();
  await text("Instructions").fill("With water");
  late.resolve();
  await expect.element(page.getByText("Save your changes first")).toBeVisible();
  await expect.element(text("Instructions")).toHaveValue("With water");
  expect(print).not.toHaveBeenCalled();
});

/** Its 5 days are over since June 2025. */
const ofJune = { ...amoxicillin, since: "2025-06-01T09:00:00.000Z" };

// Amoxicillin ran for 5 days from 1 June 2025 and is over, so it starts without a tick.
// Paracetamol has no duration and therefore no end, so it starts with one.
test("a medicine whose time is over is on the sheet, but printed only when somebody ticks it, as any other", async () => {
  openClinic();
  const paracetamol = { ...ofJune, id: "b", drugName: "Paracetamol", duration: "" };
  server.answers["GET /regimens?patientId=p1"] = () => Response.json([ofJune, paracetamol]);
  await open();
  const tick = (name: string) => page.getByRole("checkbox", { name });
  // Collects the numbers and names that would reach the printer, leaving out hidden sections and
  // hidden entries. An empty list means that the whole section is hidden.
  const printed = () =>
    [
      ...document.querySelectorAll(
        "section:not([data-print-hide]) > [data-rx-rxlist] > :not([data-print-hide])",
      ),
    ]
      .flatMap((entry) => [...entry.querySelectorAll("[data-rx-t=num], bdi[dir=ltr]")])
      .map((text) => text.textContent);
  const warning = page.getByText("in the penicillin family");
  await expect.element(page.getByText("Amoxicillin 500 mg")).toBeVisible();
  await expect.element(tick("Print: Amoxicillin · started 01/06/2025, duration over")).not.toBeChecked();
  await expect.element(tick("Print: Paracetamol · since 01/06/2025")).toBeChecked();
  // Numbers count the printed medicines only: Paracetamol is 1 here and becomes 2 once Amoxicillin
  // above it is ticked.
  expect(printed()).toEqual(["1.", "Paracetamol 500 mg"]);
  // A penicillin that is neither printed nor still taken is no reason to warn.
  expect(warning.elements()).toEqual([]);

  // Ticked with the space bar, so the box is shown to work from the keyboard as well.
  (tick("Amoxicillin").element() as HTMLElement).focus();
  await userEvent.keyboard(" ");
  await expect.poll(printed).toEqual(["1.", "Amoxicillin 500 mg", "2.", "Paracetamol 500 mg"]);
  await expect.element(warning).toBeVisible();
  await tick("Paracetamol").click();
  await expect.poll(printed).toEqual(["1.", "Amoxicillin 500 mg"]);
  await tick("Amoxicillin").click();
  // Not even the heading.
  await expect.poll(printed).toEqual([]);
  // Without a tick it is only kept from the printer. It has to stay on the screen, or nobody could
  // tick it again.
  await expect.element(page.getByText("Amoxicillin 500 mg")).toBeVisible();
});

// The same medicine is looked at from two dates. On 3 June 2025 its 5 days from 1 June are still
// running, so it is ticked, and today they are over. Saving 7 days starts it again from now, which
// ticks it.
test("with another duration a medicine is taken anew, and the paper of an earlier visit has what was taken then", async () => {
  openClinic();
  let stored = ofJune;
  server.answers["GET /regimens?patientId=p1"] = () => Response.json([stored]);
  // Sets a new start with each change, as if the course began at that moment. Without this the 7
  // days would still count from June 2025 and be over.
  server.answers["PATCH /regimens/a"] = (sent) => {
    stored = { ...stored, ...(bodyOf(sent) as object), since: new Date().toISOString() };
    return Response.json(stored);
  };
  const tick = page.getByRole("checkbox", { name: "Print: Amoxicillin" });
  const ofThen = await open({}, { sheetDate: "2025-06-03T09:00:00.000Z" });
  await expect.element(tick).toBeChecked();
  await ofThen.unmount();
  await open();
  await expect.element(tick).not.toBeChecked();
  await button(/Edit medicines/).click();
  await text("Duration").fill("7 days");
  await button(/Save changes/).click();
  await expect.element(tick).toBeChecked();
});

// While the penicillin is ticked, its warning belongs to the printed sheet. Without the tick the
// patient still takes it, so staff go on seeing the warning, but it would make no sense on a paper
// that doesn't name the drug.
test("staff are warned of a penicillin that is left off the paper but still taken, and nothing of that is printed", async () => {
  openClinic();
  await open();
  const warning = page.getByRole("alert").filter({ hasText: "in the penicillin family" });
  await expect.element(warning).not.toHaveAttribute("data-print-hide");
  await page.getByRole("checkbox", { name: "Print: Amoxicillin" }).click();
  await expect.element(warning).toHaveAttribute("data-print-hide");
});

// Starts with a medicine outside the penicillin family, so the warning can only come from the name
// in the field. Nothing is saved in this test.
test("a penicillin warns while it is typed over another medicine", async () => {
  openClinic();
  server.answers["GET /regimens?patientId=p1"] = () =>
    Response.json([{ ...ofJune, drugName: "Paracetamol" }]);
  await open();
  await button(/Edit medicines/).click();
  const warning = page.getByText("in the penicillin family");
  expect(warning.elements()).toEqual([]);
  await page.getByRole("textbox", { name: "Drug", exact: true }).fill("Augmentin");
  await expect.element(warning).toBeVisible();
});

test("changed medicines keep the paper open and off the printer until they are saved", async () => {
  openClinic();
  await open();
  await text("Instructions").fill("With water");
  await printButton.click();
  await expect.element(page.getByText("Save your changes first")).toBeVisible();
  // Escape is refused for the same reason as Print, so neither mock may have been called.
  await userEvent.keyboard("{Escape}");
  expect([onClose, print].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
  // The bar for the medicines has a Cancel of its own while something is changed. The last one
  // closes the paper and does so without asking.
  await button("Cancel").last().click();
  expect(onClose).toHaveBeenCalledOnce();
});

test("whoever types a medicine on the paper reads that the file doesn’t keep it, and nothing of that is printed", async () => {
  openClinic();
  await open();
  const medicines = text("Further medication");
  const hint = page.getByText("Only on this paper: the patient's file doesn't keep it.");
  await medicines.fill("Clindamycin 300 mg");
  await expect.element(hint).toBeVisible();
  // closest also looks at the element itself, so the hint may carry the mark or stand inside
  // something that does.
  expect(hint.element().closest("[data-print-hide]")).not.toBe(null);
  expect(medicines.element().closest("[data-print-hide]")).toBe(null);
  // A space alone counts as nothing typed, and the hint goes away with the medicine.
  await medicines.fill(" ");
  await expect.element(hint).not.toBeInTheDocument();
});

test("what was typed on the paper alone is only thrown away on purpose", async () => {
  openClinic();
  await open();
  const advice = text("Advice for the patient…");
  await advice.fill("No smoking");
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByText("only on this paper")).toBeVisible();
  expect(onClose).not.toHaveBeenCalled();
  // Cancel is pressed on purpose, so it closes the paper although the text is lost. Escape can
  // happen by accident and only shows a message.
  await button("Cancel").click();
  expect(onClose).toHaveBeenCalledOnce();
  // Typing the original text again leaves nothing to lose, so Escape closes at once. The count is
  // 2 because Cancel was the first call.
  await advice.fill("• Rinse with salt water");
  await userEvent.keyboard("{Escape}");
  expect(onClose).toHaveBeenCalledTimes(2);
});

// The patient gets an id on this device first and the clinic's id later. The sheet is keyed by the
// first one, so the change must not mount it anew and lose the text.
test("what was typed stays when a patient who was added without a network gets the clinic’s id", async () => {
  openClinic();
  cutNetwork();
  const fields = { fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" } as const;
  const made = await addPatientDurable(getClinicData(), fields);
  // The result has a patient only when no duplicate was found, so the check is needed before the
  // id can be read.
  const patientId = made.duplicate ? "" : made.patient.id;
  const { show } = await open({}, { patientId });
  await text("Advice for the patient…").fill("No smoking");
  server.answers["POST /patients"] = () => Response.json({ id: "p1" });
  const known = Promise.withResolvers<string>();
  // Registered before the network returns, since the new id may arrive as soon as it does.
  watchServerId(patientId, known.resolve);
  await restoreNetwork();
  await show(<RxSheet patientId={await known.promise} onClose={onClose} />);
  await expect.element(text("Advice for the patient…")).toHaveValue("No smoking");
});

// Two medicines, a longer piece of advice and a treatment stand for an everyday case. If a change
// to spacing or letters pushes this onto A4, the test fails.
test.each(["ar", "en"] as const)("an ordinary prescription is one A5 page in “%s”", async (lang) => {
  openClinic({ treatment: "Extraction of tooth 36" });
  const first = { ...amoxicillin, indication: "Infection" };
  const second = { ...first, id: "b", drugName: "Ibuprofen" };
  const advice = "Do not smoke for three days, because smoke delays healing and may cause a dry socket";
  const answers: Record<string, object[]> = {
    "/regimens?patientId=p1": [first, second],
    "/advice?patientId=p1": ["Rinse with salt water", advice].map((body) => ({ body, shareToPatient: true })),
  };
  for (const [path, body] of Object.entries(answers))
    server.answers[`GET ${path}`] = () => Response.json(body);
  await open({ lang });
  await expect.element(button(/^(Print|طباعة)/)).toBeEnabled();
  // Letters of another font take up other widths and heights, so the size is looked at only once
  // the fonts are there.
  await document.fonts.ready;
  window.dispatchEvent(new Event("beforeprint"));
  expect(paper()).toBe("A5");
});

// Six lines of advice fit on A5, fourteen need A4, and eighty need smaller letters on A4. Emptying
// the field gives back the letter size but not A5, so the paper doesn't jump between sizes while
// somebody types.
test.each([390, 1280])(
  "at a width of %d a prescription goes from A5 to A4 once, then gets smaller letters",
  async (width) => {
    openClinic();
    await page.viewport(width, 900);
    await open();
    const advice = text("Advice for the patient…");
    const lines = (count: number) => Array(count).fill("Rinse with salt water after every meal").join("\n");
    await advice.fill(lines(6));
    expect(paper()).toBe("A5");
    await advice.fill(lines(14));
    await expect.poll(paper).toBe("A4");
    await advice.fill(lines(80));
    await expect.poll(paper).toBe("A4-zoom");
    await advice.fill("");
    await expect.poll(paper).toBe("A4");
    await button("Full report · A4").click();
    await advice.fill(lines(80));
    // A report keeps this name however long it gets.
    await expect.poll(paper).toBe("report");
  },
);

// The first opening is needed to leave copies on this device. It is closed before the network
// goes, so the second one has to start from those copies alone.
test("a prescription opens without a network from this device's copies, and the allergy says that it is one", async () => {
  openClinic();
  const first = await open();
  await expect.element(printButton).toBeEnabled();
  // With the network there, the label must be missing, otherwise finding it later would prove
  // nothing.
  expect(page.getByText("Copy on this device").elements()).toEqual([]);
  await first.unmount();
  cutNetwork();
  window.dispatchEvent(new Event("offline"));
  await open();
  await expect.element(printButton).toBeEnabled();
  await expect.element(text("Treatment carried out")).toHaveValue("Filling");
  await expect
    .element(page.getByRole("region", { name: "Drug allergy" }))
    .toMatchTextContent("Copy on this device");
});
