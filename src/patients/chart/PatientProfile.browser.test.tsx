import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { OfflineReadUnavailableError } from "../../data/offline/reads/read-signals.ts";
import { announceRevalidated } from "../../data/offline/reads/revalidation.ts";
import { forgetPageMemory, scopeTo } from "../../data/page-memory.ts";
import type { Baseline, Patient } from "../../data/records/patients.ts";
import { staffFailure } from "../../data/requests/request-errors.ts";
import { renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import { putPreview } from "../list-cache.ts";
import { PatientProfile } from "./PatientProfile.tsx";

const ALI: Patient = {
  id: "p1",
  fullName: "Ali Hassan",
  fullNameAr: "علي حسن",
  age: 8,
  mobilePhone: "0770 123 4567",
  sex: "male",
  dentalConditionCategory: "Orthodontics",
  dentalConditionCategoryAr: "",
  createdAt: "2025-03-08T22:30:00Z",
};
const SHEET: Baseline = { patientId: "p1", chiefComplaint: "ألم في الضرس", drugAllergy: "None known" };
const answers = (patient: Partial<Patient> = {}, sheet: Partial<Baseline> = {}) => ({
  getPatient: async () => ({ ...ALI, ...patient }),
  getBaseline: async () => ({ ...SHEET, ...sheet }),
});
const never = () => new Promise<never>(() => {});
const name = (text: string) => page.getByRole("heading", { name: text, exact: true });

beforeEach(() => {
  forgetPageMemory();
  scopeTo(SESSION.clinic.id, SESSION.clinician.id);
});

test("a file shows who the patient is, and the history sheet", async () => {
  const { container } = await renderStaff(<PatientProfile patientId="p1" />, { db: answers() });
  await expect.element(page.getByText("ألم في الضرس")).toBeVisible();
  expect(container).toMatchAriaInlineSnapshot(`
    - article:
      - heading "Ali Hassan" [level=2]
      - paragraph: علي حسن
      - paragraph: Male · 8 yrs
      - term: Phone
      - definition:
        - link "+964 770 123 4567":
          - /url: tel:07701234567
      - term: Condition
      - definition: Orthodontics
      - term: Registered
      - definition: 09/03/2025
      - region "Baseline history":
        - heading "Baseline history" [level=3]
        - term: Chief complaint
        - definition: ألم في الضرس
        - term: Drug & allergy history
        - definition: None known
        - paragraph: "Not recorded: Duration, Present illness, Systems review, Past medical & surgical history, Family history, Social history"
    - status
  `);
});

test.each([
  ["en", { fullNameAr: "" }, "Ali Hassan Male · 8 yrs"],
  ["ar", { fullNameAr: "" }, "Ali Hassan ذكر · 8 سنوات"],
  ["ar", { age: 34, noShowFlaggedAt: "2025-03-09" }, "علي حسن Ali Hassan ذكر · 34 سنة متغيّب — مهلة أسبوع"],
  ["en", { age: null, scamRisk: true }, "Ali Hassan علي حسن Male Possible scam risk"],
] as const)("in %s the header shows what is known of a patient with %j", async (lang, patient, text) => {
  await renderStaff(<PatientProfile patientId="p1" />, { lang, db: answers(patient) });
  const head = page.getByRole("heading", { level: 2 });
  await expect.element(head).toBeVisible();
  const parts = head.element().parentElement?.querySelectorAll("h2, p, span") ?? [];
  expect([...parts].map(({ textContent }) => textContent).join(" ")).toBe(text);
});

test("an empty history sheet says so once", async () => {
  const db = answers({}, { chiefComplaint: " ", drugAllergy: "" });
  await renderStaff(<PatientProfile patientId="p1" />, { db });
  await expect.element(page.getByText("Nothing recorded yet.")).toBeVisible();
  expect(page.getByText(/Duration|Not recorded/).elements()).toEqual([]);
});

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
  putPreview({ ...ALI, id: patientId });
  let isBack = false;
  const getPatient = async () => (isBack ? ALI : Promise.reject(error));
  const { history } = await renderStaff(<PatientProfile patientId={patientId} />, {
    db: { ...answers(), getPatient },
  });
  await expect.element(page.getByRole("alert")).toHaveTextContent(title);
  expect(name("Ali Hassan").elements()).toEqual([]);
  await page.getByRole("button", { name: "Back to patient files" }).click();
  expect(history.at(-1)).toBe("/app/profiles");

  const retry = page.getByRole("button", { name: "Try again" });
  expect(retry.elements()).toHaveLength(canRetry ? 1 : 0);
  if (!canRetry) return;
  isBack = true;
  await retry.click();
  await expect.element(name("Ali Hassan")).toBeVisible();
  await expect.element(page.getByText("ألم في الضرس")).toBeVisible();
});

test("the header stays when the history sheet can't be read", async () => {
  const getBaseline = () => Promise.reject(new OfflineReadUnavailableError("getBaseline", 0));
  await renderStaff(<PatientProfile patientId="p1" />, { db: { ...answers(), getBaseline } });
  await expect.element(page.getByRole("alert")).toHaveTextContent("didn’t load");
  await expect.element(name("Ali Hassan")).toBeVisible();
});

test("what the list knows of the patient shows at once, and the fresh value replaces it", async () => {
  putPreview(ALI);
  await renderStaff(<PatientProfile patientId="p1" />, { db: { ...answers(), getBaseline: never } });
  await expect.element(name("Ali Hassan")).toHaveFocus();
  await expect.element(page.getByRole("status").filter({ hasText: "Loading…" })).toBeInTheDocument();
  announceRevalidated("getPatient|p1", { ok: true, value: { ...ALI, fullName: "Ali Hasan" } });
  await expect.element(name("Ali Hasan")).toBeVisible();
});

test("a file stays on the screen while it is read again with the clinic's id, also when that fails", async () => {
  const failure = Promise.withResolvers<Patient>();
  const getPatient = (id: string) => (id === "p1" ? failure.promise : Promise.resolve(ALI));
  const { show } = await renderStaff(<PatientProfile patientId="pending:1-0.5" />, {
    db: { ...answers(), getPatient },
  });
  await expect.element(page.getByText("ألم في الضرس")).toBeVisible();
  await show(<PatientProfile patientId="p1" />);
  await expect.element(name("Ali Hassan")).toBeVisible();
  failure.reject(staffFailure("/patients/p1", 503));
  await failure.promise.catch(() => {});
  await show(<PatientProfile patientId="p1" />);
  await expect.element(name("Ali Hassan")).toBeVisible();
  expect(page.getByRole("alert").elements()).toEqual([]);
});
