/*
 * Renders the chart in Vitest's browser mode over a fake clinic database, and checks what stands
 * on the screen while a patient is being read, after the read has failed, and after a newer value
 * was announced. The tests replace the reads of the empty chart that matter to them, and some
 * first put a preview of the patient. What is kept in the browser would outlast a test, so it is
 * emptied before each.
 */
import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { OfflineReadUnavailableError } from "../../data/offline/reads/read-signals.ts";
import { announceRevalidated } from "../../data/offline/reads/revalidation.ts";
import { forgetPageMemory, scopeTo } from "../../data/page-memory.ts";
import type { Patient } from "../../data/records/patients.ts";
import { staffFailure } from "../../data/requests/request-errors.ts";
import { renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import { putPreview } from "../list-cache.ts";
import { EMPTY_CHART, PATIENT } from "./chart-fixture.tsx";
import { PatientProfile } from "./PatientProfile.tsx";

/**
 * A read without an answer: what the screen shows then can't have come from the database.
 */
const never = () => new Promise<never>(() => {});
const name = (text: string) => page.getByRole("heading", { name: text, exact: true });

beforeEach(() => {
  localStorage.clear();
  forgetPageMemory();
  // Set before each test's own code, because some tests put a preview before anything is rendered.
  scopeTo(SESSION.clinic.id, SESSION.clinician.id);
});

// Each row gives its name, the opened id, the error of the read, a part of the title, and whether
// a retry is offered. The second and last rows fail with the same kind of error. Only the id
// differs, and "pending:1-0.5" alone changes the title.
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
  // The preview carries the name, so the check for no heading below shows that a failure also
  // hides what was known already.
  putPreview({ ...PATIENT, id: patientId });
  let isBack = false;
  // Looks at isBack on each call, so the same fake refuses at first and answers once the flag is
  // set.
  const getPatient = async () => (isBack ? PATIENT : Promise.reject(error));
  const { history } = await renderStaff(<PatientProfile patientId={patientId} />, {
    db: { ...EMPTY_CHART, getPatient },
  });
  await expect.element(page.getByRole("alert")).toHaveTextContent(title);
  expect(name("Ali Hassan").elements()).toEqual([]);
  await page.getByRole("button", { name: "Back to patient files" }).click();
  // The way back is only recorded in this history. The profile stays rendered, which lets the test
  // go on to the retry button.
  expect(history.at(-1)).toBe("/app/profiles");

  const retry = page.getByRole("button", { name: "Try again" });
  expect(retry.elements()).toHaveLength(canRetry ? 1 : 0);
  if (!canRetry) return;
  isBack = true;
  await retry.click();
  await expect.element(name("Ali Hassan")).toBeVisible();
});

test("what the list knows of the patient shows at once, and the fresh value replaces it", async () => {
  putPreview(PATIENT);
  const db = { ...EMPTY_CHART, getPatient: never, getBaseline: never };
  await renderStaff(<PatientProfile patientId="p1" />, { db });
  await expect.element(name("Ali Hassan")).toBeVisible();
  // The announced name has one "s" less than the preview. As both reads stay unanswered, the new
  // heading can only come from this message.
  announceRevalidated("getPatient|p1", { ok: true, value: { ...PATIENT, fullName: "Ali Hasan" } });
  await expect.element(name("Ali Hasan")).toBeVisible();
});

test("a file stays on the screen while it is read again with the clinic's id, also when that fails", async () => {
  // Lets the test choose when the read of "p1" fails. The pending id is answered at once, so a
  // chart is already there when the id changes.
  const failure = Promise.withResolvers<Patient>();
  const getPatient = (id: string) => (id === "p1" ? failure.promise : Promise.resolve(PATIENT));
  const { show } = await renderStaff(<PatientProfile patientId="pending:1-0.5" />, {
    db: { ...EMPTY_CHART, getPatient },
  });
  await expect.element(name("Ali Hassan")).toBeVisible();
  await show(<PatientProfile patientId="p1" />);
  await expect.element(name("Ali Hassan")).toBeVisible();
  failure.reject(staffFailure("/patients/p1", 503));
  // Waits until the rejection is settled, and the chart is then rendered once more. Otherwise the
  // last checks could pass just because the failure had not arrived yet.
  await failure.promise.catch(() => {});
  await show(<PatientProfile patientId="p1" />);
  await expect.element(name("Ali Hassan")).toBeVisible();
  expect(page.getByRole("alert").elements()).toEqual([]);
});
