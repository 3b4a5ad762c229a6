/*
 * Checks how an operator's requests get the `clinicId` of the page, and what becomes of them when
 * the session is renewed, lost or taken over by somebody else. Two pieces of shared state decide
 * this: the session held in the document's cookies and the clinic set by `setClinicOfPage`. Both
 * are set before each test and cleared after it, together with the shell's hooks.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { unansweredWrites } from "./api-fetch.ts";
import { atClinic, setClinicOfPage } from "./clinic-of-page.ts";
import { documentCookies } from "./cookie-store.ts";
import { json, type Sent, scriptFetch, status } from "./fetch-fixture.ts";
import { dropHeldSession, holdSession } from "./held-session.ts";
import { sessionFixture } from "./session-fixture.ts";
import { setShellNavigate, setShellSessionRecovery } from "./session-hooks.ts";
import { staffFetch } from "./staff-fetch.ts";
import { staffRequest, staffRequestNoBody } from "./staff-requests.ts";

/**
 * `isOperator` reads `platform_superadmin` from the held session, so empty metadata makes an
 * ordinary member of staff.
 */
function signIn(id: string, isOperator = true): void {
  const session = sessionFixture(id);
  const app_metadata = isOperator ? ({ platform_superadmin: true } as const) : {};
  holdSession(documentCookies, { ...session, user: { ...session.user, id, app_metadata } });
}

const addresses = (sent: Sent[]) => sent.map(({ url }) => url.replace("/api/staff", ""));

beforeEach(() => {
  signIn("operator");
  setClinicOfPage("c1");
});
afterEach(() => {
  vi.unstubAllGlobals();
  setShellNavigate(null);
  setShellSessionRecovery(null);
  setClinicOfPage(null);
  dropHeldSession(documentCookies);
});

test("an operator's requests name the clinic that the page shows: reads, writes and files", async () => {
  const sent = scriptFetch(() => json({ id: "r1" }));
  await staffRequest("/patients?q=omar");
  await staffRequest("/comms", { method: "POST", body: '{"body":"hello"}' });
  await staffRequestNoBody("/mx/m1", { method: "DELETE" });
  await staffFetch("/api/staff/invoice-template", { method: "POST", body: new Blob(["file"]) });
  // The first path has a query already, so the clinic is joined to it with `&`, and to the others
  // with `?`.
  expect(addresses(sent)).toEqual([
    "/patients?q=omar&clinicId=c1",
    "/comms?clinicId=c1",
    "/mx/m1?clinicId=c1",
    "/invoice-template?clinicId=c1",
  ]);
});

test("the question where the operator is, the console's calls and other people's requests name none", async () => {
  const sent = scriptFetch(() => json({}));
  await staffFetch("/api/staff/session");
  await staffFetch("/api/staff/superadmin/switch", { method: "POST", body: '{"clinicId":"c2"}' });
  // The page still shows `c1`. Only the person changes, and that alone keeps the clinic out of the
  // next address.
  signIn("dentist", false);
  await staffFetch("/api/staff/rooms");
  expect(addresses(sent)).toEqual(["/session", "/superadmin/switch", "/rooms"]);
});

test("a write that has waited names the clinic at which it was made, however often it is sent", async () => {
  setShellSessionRecovery(async () => "refreshed");
  // The 503 and the 401 each lead to another attempt, the latter after the session is renewed, and
  // the third answer ends it.
  const answers = [status(503), status(401), json({})];
  const sent = scriptFetch(() => answers.shift() ?? status(404));
  // `atClinic` puts `c1` back as soon as `staffRequest` returns its promise. The later attempts
  // still name `c0`, so the address must be settled before the first `await`.
  await atClinic("c0", () => staffRequest("/comms", { method: "POST", body: "{}" }));
  expect(addresses(sent)).toEqual(Array(3).fill("/comms?clinicId=c0"));
});

const inSeat = () => json({ ok: true, active: true });
const inOwnSeat = () => json({ ok: true, active: false });
const isOver = () => json({ error: "switch_invalid" }, 409);
const noAnswer = () => Promise.reject(new TypeError("Failed to fetch"));

test.each(["import/v4-stage", "exports/j1/resolve"])(
  "%s holds nobody on the page, also while an operator's session is renewed",
  async (path) => {
    const recovery = Promise.withResolvers<"refreshed">();
    const recover = vi.fn(() => recovery.promise);
    setShellSessionRecovery(recover);
    // `before` is 0 for the first request, which gets the 401. The repeated one has the same
    // method and address, so it counts 1 and succeeds.
    scriptFetch(({ before }) => (before === 0 ? status(401) : json({})));
    const answer = staffFetch(`/api/staff/${path}`, { method: "POST" });
    // The renewal is held open from here until `recovery` resolves, so the list of writes is read
    // while the request is still unanswered.
    await vi.waitFor(() => expect(recover).toHaveBeenCalled());
    expect(unansweredWrites()).toEqual([]);
    recovery.resolve("refreshed");
    await answer;
  },
);

// Each row gives the answer about the visit, the answer about the session and the number of exits
// expected. Only the 409 says that the visit is over, so only that row sends one. Without a
// network the held session still tells that this is an operator, so the console opens and not the
// sign-in.
test.each([
  ["whose visit has run out", inSeat, isOver, 1],
  ["who has left the clinic in another window", inOwnSeat, () => json({}), 0],
  // Their visit may go on in another window, and they are still signed in.
  ["whose seat can't be read for now", inSeat, () => status(503), 0],
  ["whose network is lost at this moment", noAnswer, noAnswer, 0],
])(
  "an operator %s comes back to the console, whatever they wanted to do",
  async (_who, visit, session, exits) => {
    const left = vi.fn();
    setShellNavigate(left);
    const sent = scriptFetch(({ url }) => {
      if (url.endsWith("/status")) return visit();
      return url.endsWith("/session") ? session() : isOver();
    });
    const settled = vi.fn();
    // Not awaited, because a request that lost its session never settles and the test would hang.
    // Both outcomes are watched instead.
    staffFetch("/api/staff/reservations/r1/approve", { method: "POST" }).then(settled, settled);
    await vi.waitFor(() => expect(left.mock.calls).toEqual([["/app/superadmin"]]));
    expect(settled).not.toHaveBeenCalled();
    expect(addresses(sent).filter((address) => address.endsWith("/exit"))).toHaveLength(exits);
  },
);

test("a request is not repeated in the name of somebody who has signed in meanwhile", async () => {
  setShellSessionRecovery(async () => {
    // This person is an operator too, so it is the other id that stops the repetition, not a
    // missing right.
    signIn("dentist");
    return "refreshed";
  });
  const sent = scriptFetch(() => status(401));
  await expect(staffFetch("/api/staff/comms", { method: "POST" })).rejects.toMatchObject({
    name: "ApiNetworkError",
  });
  expect(sent).toHaveLength(1);
});
