import "../../../shell/boot/global.css";
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import { type Board, BoardProvider, type PrescriptionTarget } from "../board.ts";
import { PrescriptionDoor } from "./PrescriptionDoor.tsx";

const target: PrescriptionTarget = {
  ...{ reservationId: "b", patientId: null, hasArrived: false, clinicianId: null },
  ...{ name: "Huda", sex: "male", mobilePhone: "07701234567", slotStart: "2026-03-09T09:00:00.000Z" },
};
const file = (id: string, fullName: string, mobilePhone = "9647701234567") =>
  ({
    id,
    fullName,
    fullNameAr: "",
    mobilePhone,
    age: null,
    createdAt: "2025-03-09T09:00:00.000Z",
  }) as Patient;

const linkChart = vi.fn();
const listPatients = vi.fn<() => Promise<Patient[]>>();

async function open(booking: Partial<PrescriptionTarget> = {}, db: Partial<ClinicData> = {}) {
  const board = { relist: async () => {} } as Board;
  await renderStaff(
    <BoardProvider value={board}>
      <PrescriptionDoor target={{ ...target, ...booking }} onClose={() => {}} />
    </BoardProvider>,
    { db: { linkChart, listPatients, ...db } },
  );
}

const button = (name: string | RegExp) => page.getByRole("button", { name });
const prescription = page.getByRole("dialog", { name: "Prescription" });

beforeEach(() => {
  linkChart.mockReset();
  listPatients.mockReset().mockResolvedValue([]);
});

test("without a file the door makes one, and then opens its prescription", async () => {
  linkChart.mockRejectedValueOnce(staffFailure("", 409, { reason: "no_phone" }));
  await open();
  const link = button("Create the file from this booking and link it");
  await expect.element(link).toBeVisible();
  await expect.element(page.getByRole("dialog")).not.toMatchTextContent("arrival");
  await link.click();
  await expect.element(page.getByText("This booking has no phone number", { exact: false })).toBeVisible();

  const { promise, resolve } = Promise.withResolvers<object>();
  linkChart.mockReturnValueOnce(promise);
  await link.dblClick();
  await expect.element(button("Creating…")).toBeDisabled();
  resolve({ patient: { id: "new", fullName: "Huda Salim" } });
  await expect.element(prescription).toMatchTextContent("Huda Salim");
  expect(linkChart.mock.calls).toEqual([
    ["b", undefined],
    ["b", undefined],
  ]);
});

test.each([
  ["", async () => file("new", "Huda"), "File created and linked"],
  [
    ", and whoever can't save that reads it",
    () => Promise.reject(new Error("→ 500")),
    /its sex wasn’t saved/,
  ],
] as const)("a man's time went to a woman: her new file gets her sex%s", async (_what, answer, text) => {
  const updatePatient = vi.fn(answer);
  linkChart.mockResolvedValue({ patient: { id: "new", fullName: "Huda" } });
  await open({}, { updatePatient });
  await button("Female").click();
  await button(/^Create the file/).click();
  await expect.element(page.getByText(text)).toBeVisible();
  await expect.element(prescription).toMatchTextContent("Huda");
  expect(updatePatient.mock.calls).toEqual([["new", { sex: "female" }]]);
});

test("a family's files are offered by name once the clinic has answered, and a colleague's choice stays", async () => {
  listPatients.mockRejectedValueOnce(new Error("/patients → 500"));
  await open();
  await expect.element(page.getByRole("alert")).toMatchTextContent("files can’t be read");
  await expect.element(button(/create|link/i)).not.toBeInTheDocument();
  // The search also finds who has these digits within a longer number.
  listPatients.mockResolvedValue([
    file("mother", "Zainab Hasan"),
    file("daughter", "هدى حسن", "0770 123 4567"),
    file("other", "Omar", "96477012345678"),
  ]);
  await button("Try again").click();
  await expect.element(button(/Zainab Hasan/)).toBeVisible();
  await expect.element(button("None of these — create a new file")).toBeVisible();
  await expect.element(button(/Omar/)).not.toBeInTheDocument();

  linkChart.mockRejectedValueOnce(staffFailure("", 409, { reason: "has_other_file" }));
  await button(/هدى حسن/).click();
  await expect.element(page.getByText(/a colleague has linked another file/)).toBeVisible();
  linkChart.mockResolvedValueOnce({ patient: { id: "daughter", fullName: "هدى حسن" } });
  await button(/هدى حسن/).click();
  await expect.element(prescription).toMatchTextContent("هدى حسن");
  expect(linkChart.mock.lastCall).toEqual(["b", { patientId: "daughter" }]);
});

test("a prescription has the name of whose file it is, also when the booking was given another one", async () => {
  await open({ patientId: "sara" }, { getPatient: async () => file("sara", "Sara Ali") });
  await expect.element(prescription).toMatchTextContent("Sara Ali");
  await expect.element(prescription).not.toMatchTextContent("Huda");
});

test("the prescription names the booking's dentist, also before their first visit", async () => {
  const nothing = async () => [];
  await open(
    { patientId: "p1", clinicianId: "noor" },
    {
      getPatient: async () => file("p1", "Huda"),
      getBaseline: async () => ({ patientId: "p1" }),
      getStaff: async () => [{ ...SESSION.clinician, id: "noor", fullName: "Dr. Noor", specialty: "" }],
      ...{ getAdvice: nothing, getRegimens: nothing, getVisits: nothing, listReservations: nothing },
    },
  );
  await expect.element(page.getByRole("textbox", { name: "Prescribing doctor" })).toHaveValue("Dr. Noor");
});
