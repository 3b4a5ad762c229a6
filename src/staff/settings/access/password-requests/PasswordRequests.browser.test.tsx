/*
 * Runs the owner’s list of password requests in a browser, with a small clinic behind it. The
 * variable requests is what the server has: the read mock returns its present value, and the
 * decision mock removes the decided one and says whether it was still there. A test that assigns
 * requests therefore acts as somebody else deciding elsewhere, and the page learns of it only by a
 * new read. Between them the tests cover decisions, lost and refused answers, the owner’s own
 * request, failed reads and the names shown.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { losingAnswer } from "../../../../data/api/lost-answer-fixture.ts";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import type { PasswordRequest } from "../../../../data/records/administration.ts";
import { staffFailure } from "../../../../data/requests/request-errors.ts";
import { broadcastPasswordRequestsChanged } from "../../../../shell/services/password-requests-signal.ts";
import { renderStaff, SESSION } from "../../../workspace/staff-fixture.tsx";
import { PasswordRequests } from "./PasswordRequests.tsx";

/**
 * One word makes a whole request: it is the id, the staff id and, after “Dr.”, the label. Fields
 * in given come last and win.
 */
const request = (id: string, given: Partial<PasswordRequest> = {}): PasswordRequest => ({
  id,
  requesterKind: "staff",
  requesterStaffId: id,
  requesterLabel: `Dr. ${id}`,
  status: "pending",
  createdAt: "2025-03-09T08:00:00.000Z",
  ...given,
});

/** What the clinic has. */
let requests: PasswordRequest[];
const getPasswordRequests = vi.fn<ClinicData["getPasswordRequests"]>();
const decidePasswordRequest = vi.fn<ClinicData["decidePasswordRequest"]>();

beforeEach(() => {
  // The fourth one is approved already and must not show, so the list starts with three rows.
  // Their order matters to the test that drops the first with slice(1).
  requests = [request("Rand"), request("Ali"), request("Zainab"), request("done", { status: "approved" })];
  getPasswordRequests.mockReset().mockImplementation(async () => requests);
  decidePasswordRequest.mockReset().mockImplementation(async (id) => {
    // Looked up before the request is removed, otherwise the answer would be ok false each time.
    const isOpen = requests.some((request) => request.id === id);
    requests = requests.filter((request) => request.id !== id);
    return { ok: isOpen };
  });
});

const open = () => renderStaff(<PasswordRequests />, { db: { getPasswordRequests, decidePasswordRequest } });
const rows = page.getByRole("listitem");
/**
 * Matches a part of the row’s text, so “Rand” finds the row labelled “Dr. Rand”.
 */
const rowOf = (name: string) => rows.filter({ hasText: name });
const press = (name: string, answer: string) => rowOf(name).getByRole("button", { name: answer }).click();
const toast = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible();

test("each request is decided once, and the list follows what is decided elsewhere", async () => {
  await open();
  await expect.element(rowOf("Rand")).toBeVisible();
  expect(rows.elements()).toHaveLength(3);
  // The second click comes while the first is being handled, and the list of calls below must
  // still hold a single decision.
  await rowOf("Rand").getByRole("button", { name: "Approve" }).dblClick();
  await toast("Request approved");
  expect(decidePasswordRequest.mock.calls).toEqual([["Rand", true]]);
  await expect.element(rowOf("Rand")).not.toBeInTheDocument();

  await press("Ali", "Reject");
  await toast("Request rejected");
  // Everything has been decided elsewhere, but nobody has told the page, so the row of Zainab is
  // still there to press. The mock then answers ok false.
  requests = [];
  await press("Zainab", "Approve");
  await toast("That request is no longer open — the list is now up to date.");
  // With nothing left to decide the whole block goes, including its title.
  await expect.element(page.getByText("Incoming requests")).not.toBeInTheDocument();

  requests = [request("Hayder")];
  // The signal alone must lead to a new read. Without it the request just added would stay unseen.
  broadcastPasswordRequestsChanged();
  await expect.element(rowOf("Hayder")).toBeVisible();
});

test("without any answer the request stays, and can be decided again", async () => {
  await open();
  // Fails one call and leaves the clinic’s list as it is, so the row has to stay.
  decidePasswordRequest.mockRejectedValueOnce(new Error("no answer"));
  await press("Rand", "Approve");
  await toast("Could not action the request — please try again");
  await expect.element(rowOf("Rand")).toBeVisible();

  // Now one answer gets lost.
  const approve = losingAnswer("decidePasswordRequest", () => {
    // Drops the first request, which is the one being approved, so the decision has happened
    // although its answer is lost.
    requests = requests.slice(1);
  });
  // Replaces the usual mock for one call. The page is expected to report the approval and not a
  // failure.
  decidePasswordRequest.mockImplementationOnce(approve);
  await press("Rand", "Approve");
  await toast("Request approved");
  await expect.element(rowOf("Rand")).not.toBeInTheDocument();
});

test("a request that the clinic no longer knows leaves the list", async () => {
  await open();
  decidePasswordRequest.mockImplementation(async () => {
    requests = [];
    // Here the refusal is an error with status 404, where the usual mock answers ok false. The
    // page must say the same in both cases.
    throw staffFailure("/password-requests/Rand", 404);
  });
  await press("Rand", "Reject");
  await toast("That request is no longer open — the list is now up to date.");
  await expect.element(page.getByText("Incoming requests")).not.toBeInTheDocument();
  // A 404 is a clear answer, so the decision must not be sent again.
  expect(decidePasswordRequest).toHaveBeenCalledOnce();
});

test("only one’s own request can’t be decided", async () => {
  // Both requests carry the staff id of the signed-in person, but the second is of the kind
  // patient. The id alone must not make a request one’s own. Its label is empty too, so the row
  // has to fall back to a general heading.
  requests = [
    request("me"),
    request("x", { requesterStaffId: "me", requesterKind: "patient", requesterLabel: "" }),
  ];
  await open();
  await expect.element(rows.nth(0)).toMatchTextContent("This is your own request");
  await expect.element(rows.nth(0).getByRole("button")).not.toBeInTheDocument();
  await expect.element(rows.nth(1)).toMatchTextContent("Password requests");
  await expect.element(rows.nth(1).getByRole("button", { name: "Approve" })).toBeVisible();
});

test("a failed read is no empty list, and a later one keeps what was there", async () => {
  // Only the first read fails. The retry below gets the usual answer again.
  getPasswordRequests.mockRejectedValueOnce(new Error("→ 500"));
  await open();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Could not load the password requests");
  await page.getByRole("button", { name: "Retry" }).click();
  await expect.element(rowOf("Rand")).toBeVisible();

  // Now each further read fails. The decided row must go all the same, and the others must stay
  // instead of giving way to the error.
  getPasswordRequests.mockRejectedValue(new Error("→ 500"));
  await press("Ali", "Approve");
  await toast("Request approved");
  await expect.element(rowOf("Ali")).not.toBeInTheDocument();
  await expect.element(rowOf("Rand")).toBeVisible();
});

test("a colleague has their name in the reader's language, and one who has left the one they asked with", async () => {
  // The staff list knows one of the three who ask. Her Arabic name comes from there, while the
  // others keep the label stored with their request.
  const getStaff = async () => [{ ...SESSION.clinician, id: "Rand", fullNameAr: "رند" }];
  const db = { getPasswordRequests, decidePasswordRequest, getStaff };
  await renderStaff(<PasswordRequests />, { db, lang: "ar" });
  await expect.element(rowOf("رند")).toBeVisible();
  await expect.element(rowOf("Dr. Ali")).toBeVisible();
});
