/*
 * Runs the sign-out and the deletion of an account in a browser and checks which steps they take
 * and in what order. The device store, the router, fetch and the hosted sign-out are fakes that
 * add a line to the shared `steps`, and the tests compare that list. `waiting` and `drained`
 * decide whether unsent writes remain after a drain and so whether a question comes up. Time is
 * faked, so steps that hang are tested by moving the clock. The tests of the deletion replace
 * fetch once more, with a queue of answers.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { readAllergyOff, writeAllergyOff } from "../../data/allergy-off.ts";
import { watchLosses } from "../../data/page-losses.ts";
import type { HostedSession } from "../../data/records/hosted-account.ts";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { dropHeldSession, holdSession } from "../../data/requests/held-session.ts";
import { setShellNavigate, setShellSessionRecovery } from "../../data/requests/session-hooks.ts";
import { isLeaving } from "../../data/tables/leaving.ts";
import { writePushNote } from "../notify/push-owner.ts";
import { deleteStaffAccount } from "./delete-account.ts";
import { setDeviceStore } from "./device-store.ts";
import { staffLogout, staffLogoutEverywhere } from "./staff-logout.ts";

/**
 * vi.mock is lifted above the imports, so the mock that its factory uses is lifted with it.
 */
const hostedSignOut = vi.hoisted(() => vi.fn());
vi.mock("../../data/requests/hosted-client.ts", () => ({
  getBackendClient: () => ({ signOut: hostedSignOut }),
}));

const never = () => new Promise<never>(() => {});
/**
 * Goes up by an hour before each test and is not reset, so what one test leaves behind in time
 * can't touch the next.
 */
let now = Date.UTC(2025, 2, 9);
let steps: string[];
/**
 * How many writes are unsent; null when the device can't tell.
 */
let waiting: number | null;
/**
 * How many of them one drain gets through: with 3 waiting and 1 drained, the question speaks of 2.
 */
let drained: number;

const router = { replace: (path: string) => void steps.push(`go to ${path}`) };
const step =
  <Answer>(name: string, answer: Answer) =>
  async () => {
    // The suffix appears when a step runs before the page is marked as leaving. A list of plain
    // names therefore also proves that the mark was set first.
    steps.push(isLeaving() ? name : `${name} (staying)`);
    return answer;
  };
const store = {
  waiting: async () => waiting,
  drain: async () => {
    // Logged without the check for leaving, because the drain comes before the question and the
    // person may still stay.
    steps.push("drain");
    if (waiting !== null) waiting -= drained;
  },
  wipe: (keepsUnsent: boolean) => step(keepsUnsent ? "wipe, but keep unsent writes" : "wipe", undefined)(),
  forgetPage: () => void steps.push("forget page"),
};
/**
 * What a sign-out without a hitch logs. The device is cleaned before any request goes out, the
 * requests come before the session ends, and the page changes last. Tests for other cases derive
 * their lists from this one.
 */
const signedOut = ["wipe", "forget page", "/api/staff/superadmin/exit", "sign out local", "go to /go"];

const dialog = () => page.getByRole("dialog");

// Only Date and setTimeout are faked. requestAnimationFrame goes on by itself, which the test of a
// form that closes relies on.
beforeEach(() => {
  // each test starts long after the sign-out of the one before
  vi.useFakeTimers({ toFake: ["Date", "setTimeout"], now: (now += 3_600_000) });
  document.documentElement.lang = "en";
  steps = [];
  waiting = 0;
  drained = 0;
  setDeviceStore(store);
  // Set again for each test, because some tests put a failing, hanging or refusing answer in its
  // place.
  hostedSignOut.mockImplementation((scope) => step(`sign out ${scope}`, { data: null, error: null })());
  vi.stubGlobal("fetch", (path: string, { method }: RequestInit) => {
    expect(method).toBe("POST");
    return step(path, Response.json({}))();
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  setDeviceStore(null);
});

test("signing out cleans the device before it ends the session", async () => {
  await staffLogout(router);
  expect(steps).toEqual(signedOut);
});

test("nothing of a patient's allergies stays in the browser, and what belongs to the device does", async () => {
  localStorage.setItem("dc_palette", "navy");
  writeAllergyOff("device", "clinic me", "p1", "NKDA");
  writeAllergyOff("tab", "clinic me", "p2", "Ibuprofen");
  // Shows that the note was really written. Otherwise the check after the sign-out would pass on
  // storage that was empty all along.
  expect(readAllergyOff("tab", "clinic me", "p2")).toBe("Ibuprofen");
  await staffLogout(router);
  // A Storage object turns into JSON with its keys and values, so this catches traces in either.
  const kept = JSON.stringify([localStorage, sessionStorage]);
  expect(kept).not.toMatch(/allergy|NKDA|Ibuprofen/);
  expect(localStorage.getItem("dc_palette")).toBe("navy");
});

test("the device's alerts are ended before the session, which that request needs", async () => {
  // Without this note the sign-out has no alerts to end and sends no such request, as the plain
  // list shows.
  writePushNote({ token: "phone-token" });
  await staffLogout(router);
  // Inserted at index 2: after the device is cleaned, and before the two requests that end the
  // session.
  expect(steps).toEqual(signedOut.toSpliced(2, 0, "/api/staff/push/register"));
});

test("a step that fails doesn't keep anybody signed in", async () => {
  const fail = async () => {
    throw new Error("broken");
  };
  setDeviceStore({ ...store, wipe: fail, forgetPage: fail });
  vi.stubGlobal("fetch", fail);
  hostedSignOut.mockImplementation(fail);
  await staffLogout(router);
  // The failing fakes log nothing, so the way out is all that is left. It must not depend on any
  // step before it.
  expect(steps).toEqual(["go to /go"]);
});

test("a step that hangs doesn't keep anybody signed in", async () => {
  setDeviceStore({ ...store, wipe: never });
  vi.stubGlobal("fetch", never);
  hostedSignOut.mockImplementation(never);
  const end = staffLogout(router);
  await expect.element(dialog()).toHaveAccessibleName("Signing out…");
  // The cover isn't a question: Escape must not give the page back while its data is being
  // deleted.
  await userEvent.keyboard("{Escape}");
  await expect.element(dialog()).toBeVisible();
  // Enough fake time for the sign-out to give up on each step that hangs.
  await vi.advanceTimersByTimeAsync(20_000);
  await end;
  // The page is still forgotten although the wipe before it never ended.
  expect(steps).toEqual(["forget page", "go to /go"]);
  await expect.element(dialog()).not.toBeInTheDocument();
});

test("waiting writes that get through are sent, and nobody is asked", async () => {
  waiting = 3;
  drained = 3;
  await staffLogout(router);
  expect(steps).toEqual(["drain", ...signedOut]);
});

test("nobody is asked about a form that is sending and closes a moment later", async () => {
  // The callback reports what would be lost if the page went away now, and the returned function
  // ends the report.
  const close = watchLosses(() => ({ what: "text" }));
  setDeviceStore({
    ...store,
    async drain() {
      await store.drain();
      // The form closes one frame after the drain is done. A sign-out that looked for typed text
      // at once would still find it and ask.
      requestAnimationFrame(close);
    },
  });
  await staffLogout(router);
  expect(steps).toEqual(["drain", ...signedOut]);
});

// Enter is here because a key pressed out of habit must not delete anything: the button it reaches
// is the one for staying.
test.each(["Enter", "Escape"])("with unsent changes, %s keeps the person signed in", async (key) => {
  waiting = 3;
  drained = 1;
  const end = staffLogout(router);
  await expect.element(dialog()).toHaveAccessibleName("2 changes haven’t been sent yet");
  await userEvent.keyboard(`{${key}}`);
  await end;
  expect(steps).toEqual(["drain"]);
  // The mark has to be off, since the person goes on working on this page.
  expect(isLeaving()).toBe(false);
  await expect.element(dialog()).not.toBeInTheDocument();
});

test("what somebody has typed and not saved is dropped only when they say so", async () => {
  const empty = watchLosses(() => ({ what: "text" }));
  // `steps` isn't emptied between the two rounds, so the second list begins with the drain of the
  // first.
  for (const [answer, then] of [
    ["Stay signed in", ["drain"]],
    ["Delete and sign out", ["drain", "drain", ...signedOut]],
  ] as const) {
    const end = staffLogout(router);
    await expect.element(dialog()).toHaveAccessibleName("Something you entered isn’t saved yet");
    await page.getByRole("button", { name: answer }).click();
    await end;
    expect(steps).toEqual(then);
  }
  // The report would otherwise last into the following tests and bring up the question there.
  empty();
});

test("without a network the person hears first that nobody could sign in again, and all else in the same question", async () => {
  const offline = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  // Reports “Chats” twice among the texts, and the file of Ali among both the texts and the files.
  // A place is named once for each kind of loss, so the text names “Chats” once, and Ali appears
  // under both headings.
  const ends = [
    ...["“Chats”", "the file of Ali", "“Chats”"].map((where) => watchLosses(() => ({ what: "text", where }))),
    watchLosses(() => ["the file of Ali", "the file of Noor"].map((where) => ({ what: "file", where }))),
    watchLosses(() => ({ what: "backup" })),
  ];
  // Nothing is drained here, so both writes are still unsent when the question comes.
  waiting = 2;
  const end = staffLogout(router);
  await expect.element(dialog()).toHaveAccessibleName("The clinic can’t be reached right now");
  const headings = dialog().getByRole("heading").elements();
  expect(headings.map(({ textContent }) => textContent)).toEqual([
    "The clinic can’t be reached right now",
    "2 changes haven’t been sent yet",
    "Something you entered isn’t saved yet",
    "Photos or files that you picked aren’t uploaded yet",
    "A backup is being downloaded",
  ]);
  await expect.element(dialog()).toMatchTextContent("You’ll find it in “Chats” and the file of Ali.");
  await expect
    .element(dialog())
    .toMatchTextContent("You’ll find them in the file of Ali and the file of Noor.");
  // Five headings share one pair of buttons: a single answer covers everything.
  expect(
    dialog()
      .getByRole("button")
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(["Stay signed in", "Delete and sign out"]);
  await userEvent.keyboard("{Enter}");
  await end;
  expect(steps).toEqual(["drain"]);

  // Nobody signs in again after that.
  const deletion = deleteStaffAccount(router, "");
  // The browser is still offline, yet the first heading is the one about unsent changes and not
  // the one about the clinic.
  await expect.element(dialog()).toHaveAccessibleName("2 changes haven’t been sent yet");
  await userEvent.keyboard("{Escape}");
  expect(await deletion).toBe("stays");
  for (const forget of ends) forget();

  waiting = 0;
  steps = [];
  // With nothing left to lose, being offline alone still brings up the question, but the button no
  // longer speaks of deleting.
  const alone = staffLogout(router);
  await page.getByRole("button", { name: "Sign out", exact: true }).click();
  await alone;
  expect(steps).toEqual(signedOut);
  // Put back by hand, because afterEach undoes stubbed globals but not this spy.
  offline.mockRestore();
});

test("unsent changes are dropped only when the person says so", async () => {
  waiting = 1;
  setDeviceStore({ ...store, drain: never });
  const end = staffLogout(router);
  // Long enough for the sign-out to stop waiting for a drain that never ends.
  await vi.advanceTimersByTimeAsync(6000);
  await expect.element(dialog()).toHaveAccessibleName("1 change hasn’t been sent yet");
  // This drain logs nothing, and nothing else may happen before the answer.
  expect(steps).toEqual([]);
  await page.getByRole("button", { name: "Delete and sign out" }).click();
  await end;
  expect(steps).toEqual(signedOut);
});

test("when the device can't tell what is unsent, the person is asked, and nothing unsent is deleted", async () => {
  waiting = null;
  const end = staffLogout(router);
  await expect.element(dialog()).toHaveAccessibleName("We couldn’t check for unsent changes");
  await page.getByRole("button", { name: "Sign out", exact: true }).click();
  await end;
  // The person agreed to sign out but wasn't told of any unsent writes, so the wipe has to spare
  // them.
  expect(steps).toEqual(signedOut.with(0, "wipe, but keep unsent writes"));
});

test("signing out everywhere says when the other devices were not reached", async () => {
  await staffLogoutEverywhere(router);
  expect(steps).toContain("sign out global");
  await expect.element(dialog()).not.toBeInTheDocument();

  // The service answers with an error here and doesn't throw, so the failure has to be read from
  // the answer.
  hostedSignOut.mockResolvedValue({ data: null, error: { __isAuthError: true } });
  await staffLogoutEverywhere(router);
  // This device has left already when the notice appears, so the notice doesn't hold up the
  // sign-out.
  expect(steps.at(-1)).toBe("go to /go");
  await expect.element(dialog()).toHaveAccessibleName("This device is signed out");
  await page.getByRole("button", { name: "OK" }).click();
  await expect.element(dialog()).not.toBeInTheDocument();
});

describe("deleting the account", () => {
  // What a request gets once the account is blocked and its session has ended.
  const gone = { status: 401 };
  const DELETE = "/api/staff/account/delete";
  /** What the platform answers to the first requests to delete the account; null when the answer gets lost. */
  let answers: (ResponseInit | null)[];
  let sent: unknown[];
  // Runs when the request has arrived and before its answer, so a test can change who is signed in
  // in between.
  let whileAsked: () => void;

  beforeEach(() => {
    sent = [];
    whileAsked = () => {};
    vi.stubGlobal("fetch", async (path: string, { body }: RequestInit = {}) => {
      steps.push(path);
      // Only requests to delete the account take from the queue; the others succeed.
      if (path !== DELETE) return Response.json({});
      // The reference is taken out, so the tests compare only what the person's choice put into
      // the body.
      const { clientRef, ...fields } = JSON.parse(String(body));
      sent.push(fields);
      whileAsked();
      const answer = answers.shift();
      // Both a null and an empty queue end as a broken connection, with the kind of error that
      // fetch throws.
      if (!answer) throw new TypeError("Failed to fetch");
      return Response.json({}, answer);
    });
    // The account is blocked, so its session can't be renewed.
    setShellSessionRecovery(async () => "dead");
    // The lost session may lead to the sign-in only after a test, when its clock is gone. The tests' page must stay.
    setShellNavigate(() => {});
  });
  // The navigation stays replaced, for the reason given above; only the recovery is taken back.
  afterEach(() => setShellSessionRecovery(null));

  // Differs from `signedOut` in its end: every session of the account is ended, and the way leads
  // to the sign-in.
  const cleaned = ["wipe", "forget page", "/api/staff/superadmin/exit", "sign out global", "go to /login"];

  test("leaves nothing on the device and leads to the sign-in", async () => {
    answers = [{ status: 200 }];
    expect(await deleteStaffAccount(router, "  ")).toBe("deleted");
    expect(steps).toEqual([DELETE, ...cleaned]);
    // A reason of nothing but spaces isn't sent at all.
    expect(sent).toEqual([{ confirm: true }]);
    await expect.element(dialog()).not.toBeInTheDocument();
  });

  test("asks about unsent work first", async () => {
    answers = [{ status: 200 }];
    waiting = 1;
    const stays = deleteStaffAccount(router, "");
    await page.getByRole("button", { name: "Stay signed in" }).click();
    expect(await stays).toBe("stays");
    // No request to delete is made before the question is answered.
    expect(steps).toEqual(["drain"]);

    // Nobody returns for what is unsent, so it isn't kept.
    waiting = null;
    steps = [];
    const leaves = deleteStaffAccount(router, "");
    await page.getByRole("button", { name: "Delete my account" }).click();
    expect(await leaves).toBe("deleted");
    expect(steps).toEqual([DELETE, ...cleaned]);
  });

  // A 403 is a clear no, so one request is enough. A lost answer leaves it open whether the
  // account is gone, so the request is made again, and a 502 doesn't settle it either.
  test.each([
    ["refused", [{ status: 403 }], 1],
    ["never answered", [null, { status: 502 }], 2],
  ])("changes nothing on the device when it is %s", async (_how, given, requests) => {
    answers = given;
    const outcome = deleteStaffAccount(router, " Moving to Basra ");
    // Lets the pause before the second request pass.
    await vi.advanceTimersByTimeAsync(1000);
    expect(await outcome).toBe("failed");
    // Only the requests are logged: without proof of the deletion nothing is wiped and nobody is
    // signed out.
    expect(steps).toEqual(Array(requests).fill(DELETE));
    expect(sent[0]).toEqual({ confirm: true, reason: "Moving to Basra" });
  });

  test.each([
    ["gets lost", null],
    ["comes late", { status: 200 }],
  ])("ends nothing for somebody else who has signed in when the answer %s", async (_how, answer) => {
    const signIn = (id: string) =>
      holdSession(documentCookies, { access_token: id, refresh_token: id, user: { id } } as HostedSession);
    signIn("dentist");
    // The second answer is there to be taken by a repeated request, which would show as a second
    // entry in `steps`.
    answers = [answer, { status: 200 }];
    whileAsked = () => signIn("reception");
    void deleteStaffAccount(router, "");
    await vi.advanceTimersByTimeAsync(20_000);
    // Even the 200 cleans nothing, because the session held by then is the receptionist's and not
    // the dentist's.
    expect(steps).toEqual([DELETE]);
    dropHeldSession(documentCookies);
  });

  // A 401 after a request to delete means that the account is already gone, whether the answer
  // before it was lost, came from a gateway or was never seen by the page.
  test.each([
    ["the connection breaks", [null, gone]],
    ["a gateway answers", [{ status: 502 }, gone]],
    ["the browser has repeated the request", [gone]],
  ])("was done although %s: the end of the session says so", async (_how, given) => {
    // A copy, because fetch takes answers out of the queue and `given` is needed whole for the
    // expected list.
    answers = [...given];
    void deleteStaffAccount(router, "");
    await expect.poll(() => steps).toContain("go to /login");
    // The requests for the status are left out, as they aren't part of the order checked here. The
    // wipe keeps unsent writes this time, since no answer plainly said that the deletion
    // succeeded; the rest is as in `cleaned`.
    expect(steps.filter((step) => step !== "/api/staff/superadmin/status")).toEqual([
      ...given.map(() => DELETE),
      "wipe, but keep unsent writes",
      ...cleaned.slice(1),
    ]);
  });
});
