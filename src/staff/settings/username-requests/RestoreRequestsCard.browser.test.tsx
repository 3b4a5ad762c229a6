/*
 * Renders the card of username restore requests and checks who sees it, which requests it lists
 * and what happens when one is resolved. Most tests keep the clinic's queue in a variable that the
 * read returns and the resolving call changes, so the card and the clinic can be compared after
 * each step. Failed reads and lost answers are played as well, since neither may pass for an empty
 * queue or a failed resolve.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { losingAnswer } from "../../../data/api/lost-answer-fixture.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { UsernameRestoreRequest } from "../../../data/records/administration.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { pressIfThere } from "../../../kit/press-fixture.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { RestoreRequestsCard } from "./RestoreRequestsCard.tsx";

const DAY = 24 * 60 * 60 * 1000;

/**
 * The id is also the last digit of the phone number, so "1" gives "0770 000 0001" and tells the
 * rows apart. The age is one day, which the list words as "yesterday". Whatever is in rest
 * replaces these values.
 */
const request = (id: string, rest: Partial<UsernameRestoreRequest> = {}): UsernameRestoreRequest => ({
  ...{ id, status: "open", phone: `0770 000 000${id}` },
  createdAt: new Date(Date.now() - DAY).toISOString(),
  ...rest,
});

/**
 * Only the id and the two names are given, and the cast stands in for the other fields of a
 * patient.
 */
const sara = { id: "sara", fullName: "Sara Ali", fullNameAr: "سارة علي" } as Patient;
const rows = () => page.getByRole("listitem");
/**
 * Counts rows from zero and looks for the button inside that row, as each open request has one of
 * the same name.
 */
const resolveIn = (row: number) => rows().nth(row).getByRole("button", { name: "Resolve" });

/**
 * The calls of a test are spread after the default getPatient and replace it. The returned spy is
 * then not the one in use, so it tells something only when the test passes no getPatient.
 */
async function open(calls: Partial<ClinicData>, lang: "en" | "ar" = "en") {
  const getPatient = vi.fn(async () => sara);
  await renderStaff(<RestoreRequestsCard />, {
    lang,
    session: { role: "receptionist" },
    db: { getPatient, ...calls },
  });
  return { getPatient };
}

test.each([
  ["en", "Sara Ali", "yesterday", "2 Open"],
  ["ar", "سارة علي", "أمس", "2 قيد الانتظار"],
] as const)("open requests are listed with number, name and age, in %s", async (lang, name, day, count) => {
  // Three requests for three outcomes: the first has a patient and shows the name, the second has
  // none and shows a dash, and the third is resolved and isn't listed. That leaves two rows and a
  // count of 2.
  const all = [request("1", { patientId: "sara" }), request("2"), request("3", { status: "resolved" })];
  const { getPatient } = await open({ getUsernameRequests: async () => all }, lang);
  await expect.element(rows().first()).toMatchTextContent(`0770 000 0001 ${name}${day}`);
  await expect.element(rows().nth(1)).toMatchTextContent(`0770 000 0002 —${day}`);
  await expect.element(page.getByText(count)).toBeVisible();
  expect(rows().elements()).toHaveLength(2);
  // Only the first request names a patient, so one lookup is enough.
  expect(getPatient).toHaveBeenCalledOnce();
});

test("a request leaves the list when it is resolved, and stays when it couldn't be", async () => {
  let all = [request("1"), request("2")];
  // One answer for each press below: the first resolve works, the second fails, the third works.
  const fails = vi.fn().mockReturnValueOnce(false).mockReturnValueOnce(true).mockReturnValue(false);
  await open({
    getUsernameRequests: async () => all,
    resolveUsernameRequest: async (id) => {
      if (fails()) throw staffFailure("/username-requests", 500);
      // The queue shrinks only after the possible throw, so the failed press leaves request 2 in
      // it.
      all = all.filter((request) => request.id !== id);
    },
  });
  await resolveIn(0).click();
  await expect.element(page.getByText("Restore request resolved")).toBeVisible();
  await expect.element(page.getByText("1 Open")).toBeVisible();
  // Request 1 is gone by now, so row 0 is request 2. Waiting for "1 Open" above makes sure that
  // the press doesn't hit the old row.
  await resolveIn(0).click();
  await expect.element(page.getByText("Could not resolve — try again")).toBeVisible();
  await expect.element(rows()).toMatchTextContent("0770 000 0002");
  await resolveIn(0).click();
  await expect.element(page.getByText("No open restore requests.")).toBeVisible();
  await expect.element(page.getByText("1 Open")).not.toBeInTheDocument();
});

test("a request that was resolved although the answer got lost is told as resolved", async () => {
  let all = [request("1")];
  await open({
    getUsernameRequests: async () => all,
    resolveUsernameRequest: losingAnswer("resolveUsernameRequest", () => {
      // The clinic has resolved the request even though the card gets no answer. It stays in the
      // queue with its new status, so the card must go by the status and not by the request being
      // absent.
      all = [request("1", { status: "resolved" })];
    }),
  });
  await resolveIn(0).click();
  await expect.element(page.getByText("Restore request resolved")).toBeVisible();
  await expect.element(page.getByText("No open restore requests.")).toBeVisible();
});

test("a queue that couldn't be read is not shown as empty", async () => {
  // The first read fails and later ones fall back to the list with one request, so the row can
  // appear only after a second read.
  const getUsernameRequests = vi
    .fn(async () => [request("1")])
    .mockRejectedValueOnce(staffFailure("/username-requests", 500));
  await open({ getUsernameRequests });
  await expect.element(page.getByRole("alert")).toMatchTextContent("The requests could not be read.");
  // An empty list would tell the staff that nobody waits, which a failed read can't know.
  await expect.element(page.getByText("No open restore requests.")).not.toBeInTheDocument();
  pressIfThere(page.getByRole("button", { name: "Retry" }));
  await expect.element(rows()).toBeVisible();
});

// The last value of each row says whether the card is expected, and the test's title prints it
// through %j.
test.each([
  ["the owner", { isSuperAdmin: true }, true],
  ["a dentist", {}, false],
])("%s: sees it is %j", async (_, session, isSeen) => {
  const getUsernameRequests = vi.fn(async () => []);
  const { container } = await renderStaff(<RestoreRequestsCard />, { session, db: { getUsernameRequests } });
  expect(container.querySelector("[data-restore-requests]") !== null).toBe(isSeen);
  // Hiding the card isn't enough: for the dentist the requests mustn't be read either.
  expect(getUsernameRequests).toHaveBeenCalledTimes(isSeen ? 1 : 0);
});

// The request names a patient, but the lookup fails. The row then shows "…" for a name that isn't
// known, and not the "—" of a request without a patient.
test("a patient whose file can't be read isn't shown as somebody without one", async () => {
  const getPatient = () => Promise.reject(new Error("/patients/sara → 500"));
  await open({ getPatient, getUsernameRequests: async () => [request("1", { patientId: "sara" })] });
  await expect.element(rows().first()).toMatchTextContent("0770 000 0001 …yesterday");
});
