/*
 * Renders the door in a real browser with a fake clinic, and follows a booking from the missing
 * file to the open prescription. Each test sets what the clinic answers, presses what staff would
 * press, and checks the dialog and, where a file is linked, the exact arguments of `linkChart`.
 * The mocks are shared by all tests and reset before each one, so answers must be set inside the
 * test, before the step that needs them.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient, Visit } from "../../../data/records/patients.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import { type Board, BoardProvider } from "../board.ts";
import { PrescriptionDoor } from "./PrescriptionDoor.tsx";

/**
 * A booking without a file. Its sex is male although the patient is a woman, which the first test
 * relies on when it changes the sex. The phone number is in the local form.
 */
const booking = {
  ...{ id: "b", patientId: null, status: "booked", assignedClinicianId: null, name: "Huda Ali", nameAr: "" },
  ...{ sex: "male", mobilePhone: "07701234567", slotStart: "2026-03-09T09:00:00.000Z" },
} as Reservation;
/**
 * The default number is that of the booking, written with the country code, so a match shows that
 * the two forms are treated as the same phone.
 */
const file = (id: string, fullName: string, mobilePhone = "9647701234567") =>
  ({
    id,
    fullName,
    fullNameAr: "",
    mobilePhone,
    age: null,
    createdAt: "2025-03-09T09:00:00.000Z",
  }) as Patient;

/**
 * Has no default answer: a test that links a file has to give one.
 */
const linkChart = vi.fn();
/**
 * What the clinic says about the booking when it is read again; by default it still has no file.
 */
const getReservation = vi.fn();
/** All that the clinic has. The search finds too many. */
const listPatients = vi.fn<() => Promise<Patient[]>>();

/**
 * `given` changes fields of the booking and `db` adds or replaces calls of the clinic. The board
 * is a stub whose writes succeed and whose relisting does nothing.
 */
async function open(given: Partial<Reservation> = {}, db: Partial<ClinicData> = {}) {
  const board = { relist: async () => {}, write: async () => true } as Partial<Board> as Board;
  await renderStaff(
    <BoardProvider value={board}>
      <PrescriptionDoor booking={{ ...booking, ...given }} onClose={() => {}} />
    </BoardProvider>,
    { db: { linkChart, getReservation, listPatients, getVisits: async () => [], ...db } },
  );
}

const button = (name: string | RegExp) => page.getByRole("button", { name });
/**
 * A locator and not an element: it is looked up anew at each expectation, so it can be defined
 * before the dialog exists.
 */
const prescription = page.getByRole("dialog", { name: "Prescription" });

// `mockReset` also drops answers queued with the `Once` variants, so one that was never used can't
// leak into the next test.
beforeEach(() => {
  linkChart.mockReset();
  getReservation.mockReset().mockResolvedValue(booking);
  listPatients.mockReset().mockResolvedValue([]);
});

test("without a file the door makes one of the chosen sex, and then opens its prescription", async () => {
  // The first attempt is refused with a reason, which must appear as a message while the button
  // stays usable.
  linkChart.mockRejectedValueOnce(staffFailure("", 409, { reason: "no_phone" }));
  await open();
  const link = button("Create the file from this booking and link it");
  await expect.element(link).toBeVisible();
  await expect.element(page.getByRole("dialog")).toMatchTextContent("No file has this phone number");
  await link.click();
  await expect.element(page.getByText("This booking has no phone number", { exact: false })).toBeVisible();

  // Held open by hand, so that the busy state lasts until the test resolves it.
  const { promise, resolve } = Promise.withResolvers<object>();
  linkChart.mockReturnValueOnce(promise);
  // A man's time went to a woman.
  await button("Female").click();
  // The second press comes while the first is still running. The list of calls below has two
  // entries, the refused one and this one, so the double click sent a single request.
  await link.dblClick();
  await expect.element(button("Creating…")).toBeDisabled();
  resolve({ patient: { id: "new", fullName: "Huda Ali" } });
  await expect.element(page.getByText("File created and linked")).toBeVisible();
  await expect.element(prescription).toMatchTextContent("Huda Ali");
  expect(linkChart.mock.calls).toEqual([
    ["b", { isNew: true, sex: "male", instead: null }],
    ["b", { isNew: true, sex: "female", instead: null }],
  ]);
});

test("a family's files are offered by name once the clinic has answered, and a colleague's choice stays", async () => {
  // Fails on every read until the answer is replaced below, so a retry in the background can't end
  // the failure early.
  listPatients.mockRejectedValue(new Error("/patients → 500"));
  await open();
  await expect.element(page.getByRole("alert")).toMatchTextContent("files can’t be read");
  // While the files are unread, neither creating nor linking may be on offer.
  await expect.element(button(/create|link/i)).not.toBeInTheDocument();
  // The daughter's number is in the local form with spaces and still matches. Omar's has one digit
  // more, 8 at the end, so it contains the booking's number but is a different one.
  listPatients.mockResolvedValue([
    file("mother", "Zainab Hasan"),
    file("daughter", "هدى حسن", "0770 123 4567"),
    file("other", "Omar", "96477012345678"),
  ]);
  await button("Try again").click();
  await expect.element(button(/Zainab Hasan/)).toBeVisible();
  await expect.element(button("None of these — create a new file")).toBeVisible();
  await expect.element(button(/Omar/)).not.toBeInTheDocument();

  // The clinic refuses because the booking has got another file meanwhile. The test then presses
  // the same file again, and `instead` is still null.
  linkChart.mockRejectedValueOnce(staffFailure("", 409, { reason: "has_other_file" }));
  await button(/هدى حسن/).click();
  await expect.element(page.getByText(/a colleague has linked another file/)).toBeVisible();
  linkChart.mockResolvedValueOnce({ patient: { id: "daughter", fullName: "هدى حسن" } });
  await button(/هدى حسن/).click();
  await expect.element(prescription).toMatchTextContent("هدى حسن");
  expect(linkChart.mock.lastCall).toEqual(["b", { patientId: "daughter", instead: null }]);
});

test("a known patient who calls from a new number keeps their file, and whoever has another name there is found too", async () => {
  // Matches by name in spite of capitals and a double space, while the number differs. The
  // namesake has a longer name and another number, so he is not offered and has to be searched
  // for.
  const known = { ...file("known", "HUDA  ALI", "9647809999999"), age: 34 };
  listPatients.mockResolvedValue([known, file("namesake", "Huda Ali Omar", "9647808888888")]);
  await open(
    {},
    { getVisits: async () => [{ visitDate: "2025-11-02T09:00:00.000Z", createdAt: "" }] as Visit[] },
  );
  await expect.element(button(/HUDA ALI.*Age 34 · Last visit 02\/11\/2025.*780 999 9999/)).toBeVisible();
  await expect.element(button(/Omar/)).not.toBeInTheDocument();
  await page.getByRole("combobox", { name: "Search all patients" }).fill("Omar");
  await page.getByRole("option", { name: /Huda Ali Omar/ }).click();
  // Picking somebody in the search only puts them on offer; the link is made by the press on their
  // button.
  expect(linkChart).not.toHaveBeenCalled();
  linkChart.mockResolvedValueOnce({ patient: { id: "namesake", fullName: "Huda Ali Omar" } });
  await button(/Huda Ali Omar.*Last visit/).click();
  await expect.element(prescription).toMatchTextContent("Huda Ali Omar");
  expect(linkChart.mock.lastCall).toEqual(["b", { patientId: "namesake", instead: null }]);
});

test("a new file was made, and only the answer is lost: nobody is asked to make another one", async () => {
  linkChart.mockRejectedValue(new TypeError("Failed to fetch"));
  // The request fails without a status, but the booking read again has a patient. That alone has
  // to be enough for success, without a second attempt.
  getReservation.mockResolvedValue({ ...booking, patientId: "new" });
  await open();
  await button(/^Create the file/).click();
  await expect.element(page.getByText("File created and linked")).toBeVisible();
  await expect.element(prescription).toMatchTextContent("Huda Ali");
});

test.each([
  ["", async () => file("sara", "Sara Ali")],
  [" before that is read", () => new Promise<Patient>(() => {})],
])(
  "a prescription has the name of whose file it is%s, also when the booking was given another one",
  async (_when, getPatient) => {
    // The booking's own name is still Huda Ali and only the file's name is Sara Ali. In the second
    // case `getPatient` never answers, so the title must come from the booking's `fileName`.
    await open({ patientId: "sara", fileName: "Sara Ali", fileNameAr: "" }, { getPatient });
    await expect.element(prescription).toMatchTextContent("Sara Ali");
    await expect.element(prescription).not.toMatchTextContent("Huda");
  },
);

test("the prescription names the booking's dentist, also before their first visit", async () => {
  // With no visits there is no earlier doctor to take the name from.
  const nothing = async () => [];
  await open(
    { patientId: "p1", assignedClinicianId: "noor" },
    {
      getPatient: async () => file("p1", "Huda"),
      getBaseline: async () => ({ patientId: "p1" }),
      // The id has to equal the booking's `assignedClinicianId`, as that is how the name in the
      // text box is found.
      getStaff: async () => [{ ...SESSION.clinician, id: "noor", fullName: "Dr. Noor", specialty: "" }],
      ...{ getAdvice: nothing, getRegimens: nothing, getVisits: nothing, listReservations: nothing },
    },
  );
  await expect.element(page.getByRole("textbox", { name: "Prescribing doctor" })).toHaveValue("Dr. Noor");
});
