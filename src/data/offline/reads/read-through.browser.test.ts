// The server answers a read, or else the copy, or else the read fails.
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import { addPatientDurable } from "../../clinic-data/durable-writes.ts";
import { createInvoicePayment, fetchPatientInvoices } from "../../clinic-data/invoices.ts";
import { handleAuthLost } from "../../requests/auth-lost.ts";
import { documentCookies } from "../../requests/cookie-store.ts";
import { dropHeldSession } from "../../requests/held-session.ts";
import { beginLeaving } from "../../tables/leaving.ts";
import {
  cutNetwork,
  joinNetwork,
  noAnswer,
  openPageAt,
  pathOf,
  refuse,
  restoreNetwork,
  server,
  sessionOf,
} from "../clinic-fixture.ts";
import { delayNext, signIn } from "../device/device-fixture.ts";
import { deviceStore } from "../device-store.ts";
import { NEWEST_PATIENTS, SWR_MAX_AGE_MS } from "../read-policy.ts";
import { getSyncSnapshot } from "../sync-status.ts";
import { changeCopy } from "../writes/taken-writes.ts";
import { sampleReadSignals } from "./read-signals.ts";
import { readThroughOp } from "./read-through.ts";
import { readAsRepainter, subscribeRevalidated } from "./revalidation.ts";

/**
 * Grows with each test and is not reset, so a test starts long after the copies of the one before
 * it have passed the age at which they are shown at once.
 */
let now = Date.parse("2025-03-09T08:00:00Z");
const db = getClinicData();
/**
 * Builds a new Response at each request, because the body of one can be read only once.
 */
const staff = (id: string) => () => Response.json([{ id }]);
const serve = (answer: (typeof server.answers)[string]) => (server.answers["GET /staff"] = answer);
/**
 * Moves the clock without running timers. Where a test needs a timeout to fire, it advances the
 * timers instead.
 */
const later = (ms: number) => vi.setSystemTime(Date.now() + ms);

const announced = vi.fn();
// This subscription lasts for the whole run, which is why the calls are cleared before each test.
subscribeRevalidated("getStaff", announced);
/**
 * Reads as a screen that can be repainted: it may get the copy at once, and the fresh value then
 * arrives through `announced`, which listens under the same key.
 */
const repaint = () => readAsRepainter("getStaff", () => db.getStaff());

beforeEach(async () => {
  await openPageAt((now += 30 * SWR_MAX_AGE_MS));
  announced.mockClear();
  serve(staff("old"));
  later(1);
  // Leaves a copy with "old" on the device and one "GET /staff" in the server's log. Tests that
  // count requests include this one or empty the log first.
  await db.getStaff();
});

test("a read uses the network first, and the copy only when the server doesn't answer, not when it refuses", async () => {
  // The copy is now too old to be shown ahead of the server's answer, but it still serves when no
  // answer comes.
  later(6 * SWR_MAX_AGE_MS);
  serve(noAnswer);
  const [read, signals] = sampleReadSignals(() => db.getStaff());
  expect(await read).toEqual([{ id: "old" }]);
  // The signals are filled in while the read runs, so they can be checked only after it has been
  // awaited.
  expect(signals).toEqual({ transportFailed: true, servedFromCache: true });
  expect(getSyncSnapshot()).toMatchObject({ connectivity: "offline", disputed: true });

  serve(refuse(403));
  await expect(db.getStaff()).rejects.toThrow("/api/staff/staff → 403");
  // A refusal is an answer, so it proves that the clinic can be reached. The error goes to the
  // caller although a copy exists.
  expect(getSyncSnapshot().connectivity).toBe("online");

  serve(staff("new"));
  expect(await db.getStaff()).toEqual([{ id: "new" }]);
  cutNetwork();
  // The copy now holds "new", as the successful read before the cut has replaced it.
  expect(await db.getStaff()).toEqual([{ id: "new" }]);
  await expect(db.getComms()).rejects.toMatchObject({
    name: "OfflineReadUnavailableError",
    message: expect.stringMatching(/^"getComms" could not be read: .* the value is unknown, not empty$/),
    cause: expect.objectContaining({ name: "ApiNetworkError" }),
  });
});

test("each of several reads tells only of itself", async () => {
  later(6 * SWR_MAX_AGE_MS);
  serve(noAnswer);
  // Both reads are under way at the same time. sampleReadSignals makes its object the current one
  // only until the callback returns, so each read has to take hold of its own before its first
  // await. Otherwise the copy used for the staff would be noted in the wrong place.
  const reads = [() => db.getStaff(), () => db.getComms()].map((read) =>
    sampleReadSignals<Promise<unknown>>(read),
  );
  await Promise.all(reads.map(([answer]) => answer));
  expect(reads.map(([, signals]) => signals)).toEqual([
    { transportFailed: true, servedFromCache: true },
    { transportFailed: false, servedFromCache: false },
  ]);
});

test("in a network where requests hang, the device's copies open the workspace and its screens", async () => {
  const bills = [{ visitId: "v1" }];
  server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices: bills });
  await fetchPatientInvoices("p1");
  const late = Promise.withResolvers<Response>();
  server.answers["GET /session"] = () => late.promise;
  const session = db.getSession();
  // The request must be out before the timers are advanced. A timeout that starts afterwards would
  // not have been reached by them.
  await expect.poll(() => server.log.map(pathOf)).toContain("GET /session");
  await vi.advanceTimersByTimeAsync(4_000);
  expect(await session).toMatchObject({ clinician: { id: "sara" } });
  // It may only be slow.
  expect(getSyncSnapshot().connectivity).toBe("online");
  // Ten seconds have now passed in all without an answer from the clinic, and that is what turns
  // the state to offline. After the first four, the copy was used while the state stayed online.
  await vi.advanceTimersByTimeAsync(6_000);
  expect(getSyncSnapshot().connectivity).toBe("offline");

  // From now on nobody waits, and screens get the answers when they come.
  const lateList = Promise.withResolvers<Response>();
  serve(() => lateList.promise);
  server.answers["GET /patients/p1/invoices"] = () => lateList.promise;
  const [list, signals] = sampleReadSignals(() => db.getStaff());
  expect([await list, await fetchPatientInvoices("p1")]).toEqual([[{ id: "old" }], bills]);
  expect(signals.servedFromCache).toBe(true);

  lateList.resolve(Response.json([]));
  late.resolve(Response.json(sessionOf("c1", "sara")));
  // The screen already has "old" from the copy, so the late empty list reaches it as an
  // announcement. An answer that comes late also brings the state back to online.
  await vi.waitFor(() => expect(announced).toHaveBeenCalledWith("getStaff", { ok: true, value: [] }));
  expect(getSyncSnapshot().connectivity).toBe("online");
});

test("when a request hangs, the copy is used, and only without a copy the read waits", async () => {
  const late = Promise.withResolvers<void>();
  // Each request gets its own Response once `late` resolves, so a request that is sent a second
  // time can be answered as well.
  const answerLate = () => late.promise.then(() => Response.json([]));
  serve(answerLate);
  server.answers["GET /session"] = answerLate;
  server.answers["GET /patients"] = answerLate;
  const staffList = db.getStaff();
  const patients = db.listPatients();
  await expect.poll(() => server.log.map(pathOf)).toContain("GET /patients");
  // The staff list has a copy and falls back to it. The patients have none, so their read is still
  // pending after these 15 seconds and ends only with the late answer.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await staffList).toEqual([{ id: "old" }]);
  expect(getSyncSnapshot().connectivity).toBe("offline");
  late.resolve();
  expect(await patients).toEqual([]);
  await expect.poll(() => getSyncSnapshot().connectivity).toBe("online");
});

test("a request that got lost while the clinic answers others is sent anew, and holds up no later read", async () => {
  const lost = Promise.withResolvers<Response>();
  // Lets go of the hanging request even if an expectation fails before the end. Resolving it twice
  // does no harm, because a promise keeps its first result.
  onTestFinished(() => lost.resolve(Response.json([])));
  serve(() => lost.promise);
  expect(await repaint()).toEqual([{ id: "old" }]);
  await expect.poll(() => server.log.map(pathOf)).toContain("GET /staff");
  serve(staff("new"));
  // Somebody opens the list again.
  expect(await repaint()).toEqual([{ id: "old" }]);
  expect(announced).not.toHaveBeenCalled();
  // After 15 seconds the hanging request counts as lost and is sent anew. The new one gets "new",
  // which was put in place after the first had gone out.
  await vi.advanceTimersByTimeAsync(15_000);
  await vi.waitFor(() =>
    expect(announced).toHaveBeenCalledWith("getStaff", { ok: true, value: [{ id: "new" }] }),
  );
  // The lost request is answered after all, with an empty list. That must not be announced, as it
  // would replace the newer value on the screen.
  lost.resolve(Response.json([]));
  await vi.advanceTimersByTimeAsync(1000);
  expect(announced).toHaveBeenCalledOnce();
});

// The second column holds the answers for the first and the second request, where null leaves a
// request hanging. The third is the value or the name of the error. Highlights have no copy here,
// so a failure comes through to the caller.
test.each([
  ["only the second is answered", [noAnswer, staff("new")], [{ id: "new" }]],
  ["the first is refused", [refuse(403)], "Error"],
  ["neither is answered", [noAnswer, noAnswer], "OfflineReadUnavailableError"],
  ["the second breaks off, the first hangs on", [null, noAnswer], "OfflineReadUnavailableError"],
])("a request that got lost is sent anew, and then %s", async (_what, answers, expected) => {
  const requests = [Promise.withResolvers<Response>(), Promise.withResolvers<Response>()] as const;
  onTestFinished(() => requests[0].resolve(Response.json([])));
  let sent = 0;
  // Hands out the two promises in the order of the requests, so a row can decide on its own when
  // and how each of them ends.
  server.answers["GET /highlights"] = () => requests[sent++ as 0 | 1].promise;
  const outcome = db.getHighlights().catch(({ name }) => name);
  await expect.poll(() => sent).toBe(1);
  await vi.advanceTimersByTimeAsync(15_000);
  await expect.poll(() => sent).toBe(2);
  // The answers come 100 ms apart, so the outcome of the first request is dealt with before the
  // second ends. A refusal of the first settles the read at once, while a lost connection leaves
  // it to the second.
  for (const [which, answer] of answers.entries()) {
    if (answer) requests[which as 0 | 1].resolve(answer({} as never));
    await vi.advanceTimersByTimeAsync(100);
  }
  // Needed for the last row: its first request gets no answer at all, so the read can fail only
  // when the time for that one has run out too.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await outcome).toEqual(expected);
});

test.each([
  ["somebody else has signed in", () => signIn("omar")],
  ["the session has ended", handleAuthLost],
])("a lost request isn't sent anew once %s", async (_what, happen) => {
  const lost = Promise.withResolvers<Response>();
  onTestFinished(() => lost.resolve(Response.json([])));
  serve(() => lost.promise);
  // Drops the staff read made before the test, so that the count below starts at zero.
  server.log.length = 0;
  await repaint();
  const asked = () => server.log.map(pathOf).filter((path) => path === "GET /staff").length;
  await expect.poll(asked).toBe(1);
  void happen();
  // Longer than the 15 seconds after which a lost request is otherwise sent anew. The count of one
  // therefore shows that the second request was held back, not that it was still to come.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(asked()).toBe(1);
});

test.each([
  ["the clinic has ended the session", async () => {}],
  [
    "they have signed out",
    async () => {
      beginLeaving();
      await deviceStore.wipe();
      deviceStore.forgetPage();
    },
  ],
])(
  "a list that was being read when %s shows news again once they have signed in anew",
  async (_what, leave) => {
    const late = Promise.withResolvers<Response>();
    serve(() => late.promise);
    await repaint();
    await leave();
    // The read began in the old session and ends in none. From here on other reads are refused
    // too, until somebody signs in.
    late.resolve(new Response(null, { status: 401 }));
    serve(refuse(401));
    dropHeldSession(documentCookies);
    // The page still stands for a moment, and goes on reading.
    void repaint();
    await vi.advanceTimersByTimeAsync(20_000);

    signIn("sara");
    await db.getSession();
    serve(staff("at first"));
    // Neither "old" nor an error may show here: the new session starts with what the server says
    // now.
    expect(await repaint()).toEqual([{ id: "at first" }]);
    serve(staff("a colleague's change"));
    later(30_000);
    // A repaint may return the copy and fetch behind it, so the first one can still show "at
    // first". Polling goes on until the fetched value is in the copy, which would not happen if
    // the read from the old session still held the key.
    await vi.waitFor(async () => expect(await repaint()).toEqual([{ id: "a colleague's change" }]));
  },
);

test("a list that was first read in a lost session shows news, also once that read has given up", async () => {
  const patients = (id: string) => () => Response.json([{ id }]);
  const path = "GET /patients";
  const open = () => readAsRepainter("listPatients|", () => db.listPatients());
  server.answers[path] = refuse(401);
  // Not awaited, because this read is refused for want of a session and may end only much later,
  // after the sign-in below.
  void open();
  await expect.poll(() => server.log.map(pathOf)).toContain(path);

  signIn("sara");
  await db.getSession();
  server.answers[path] = patients("at first");
  expect(await open()).toEqual([{ id: "at first" }]);
  // Gives the read from the lost session the time to give up. Its end must not disturb the key,
  // which by now belongs to the new session.
  await vi.advanceTimersByTimeAsync(20_000);
  server.answers[path] = patients("a colleague's change");
  await vi.waitFor(async () => expect(await open()).toEqual([{ id: "a colleague's change" }]));
});

test("bills are read anew too when a request for them got lost", async () => {
  const bills = (id: string) => () => Response.json({ invoices: [{ visitId: id }] });
  const path = "GET /patients/p1/invoices";
  server.answers[path] = bills("old");
  await fetchPatientInvoices("p1");
  const lost = Promise.withResolvers<Response>();
  onTestFinished(() => lost.resolve(Response.json({ invoices: [] })));
  server.answers[path] = () => lost.promise;
  const copy = fetchPatientInvoices("p1");
  // Two requests: the one that filled the copy and the one that now hangs.
  await expect.poll(() => server.log.map(pathOf).filter((asked) => asked === path)).toHaveLength(2);
  server.answers[path] = bills("new");
  await vi.advanceTimersByTimeAsync(15_000);
  // Whether this read gave the old bills or the new ones doesn't matter here. What counts is that
  // the next one has the new ones.
  await copy;
  expect(await fetchPatientInvoices("p1")).toEqual([{ visitId: "new" }]);
});

test("a long list that is still on its way makes nobody offline, and shows when it is here", async () => {
  await db.listPatients();
  // One millisecond over the limit, so the copy isn't given at once and the read waits for the
  // server first.
  later(SWR_MAX_AGE_MS + 1);
  const late = Promise.withResolvers<Response>();
  server.answers["GET /patients"] = () => late.promise;
  const shown = vi.fn();
  const unsubscribe = subscribeRevalidated("listPatients|", shown);
  const patients = readAsRepainter("listPatients|", () => db.listPatients());
  await expect.poll(() => server.log.map(pathOf).filter((path) => path === "GET /patients")).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(10_000);
  // An answer to another read shows that the clinic can be reached. The patients' read then falls
  // back to its copy after 15 seconds in all, but the state stays online.
  await db.getStaff();
  await vi.advanceTimersByTimeAsync(5_000);
  expect(await patients).toEqual([]);
  expect(getSyncSnapshot().connectivity).toBe("online");
  late.resolve(Response.json([{ id: "p1" }]));
  await vi.waitFor(() => expect(shown).toHaveBeenCalled());
  // Comes before the last expectation, so the listener is gone even when that one fails.
  unsubscribe();
  expect(shown.mock.calls).toEqual([["listPatients|", { ok: true, value: [{ id: "p1" }] }]]);
});

test("without a network copies are shown without a request", async () => {
  cutNetwork();
  const request = vi.spyOn(globalThis, "fetch");
  expect(await repaint()).toEqual([{ id: "old" }]);
  expect(request).not.toHaveBeenCalled();
  joinNetwork();
});

test("without a network the search finds patients whom the device knows", async () => {
  const patients = [
    { id: "p1", fullName: "Abdullah Karim", fullNameAr: "عبد الله كريم", mobilePhone: "07701234567" },
    { id: "p2", fullName: "Noor Adil", fullNameAr: "نور عادل", mobilePhone: "" },
  ];
  server.answers["GET /patients"] = () => Response.json(patients);
  await db.listPatients();
  cutNetwork();
  const newcomer = {
    fullName: "Noor Hadi",
    mobilePhone: "",
    sex: "female",
    dentalConditionCategory: "",
  } as const;
  await addPatientDurable(db, newcomer);
  const namesOf = async (typed: string) => (await db.listPatients(typed)).map(({ fullName }) => fullName);
  // Typed as one word, while the stored name has a space in it.
  expect(await namesOf("عبدالله")).toEqual(["Abdullah Karim"]);
  // namesOf calls listPatients before its first await, so the read still falls under these
  // signals.
  const [names, signals] = sampleReadSignals(() => namesOf("noor"));
  expect(await names).toEqual(["Noor Hadi", "Noor Adil"]);
  expect(signals.servedFromCache).toBe(true);
  // This patient's file was never read. The answer is taken from the list of all.
  expect(await db.getPatient("p2")).toMatchObject({ fullName: "Noor Adil" });
  // the clinic may know somebody whom the device doesn't
  await expect(db.getPatient("p3")).rejects.toThrow(/unknown, not empty/);
  await expect(namesOf("zahra")).rejects.toThrow(/unknown, not empty/);
  // Two known patients match "noor", but only the server can apply the filter, so the device gives
  // no answer at all.
  await expect(db.listPatients("noor", { filterId: "f1" })).rejects.toThrow(/unknown, not empty/);
  joinNetwork();
});

test("the newest patients never stand for all, whose list answers for them", async () => {
  const names = ["Noor", "Ali", "Sara"].map((fullName) => ({
    id: fullName,
    fullName,
    fullNameAr: "",
    mobilePhone: "",
  }));
  server.answers["GET /patients?limit=2"] = () => Response.json(names.slice(0, 2));
  await db.listPatients("", undefined, 2);
  cutNetwork();
  expect(await db.listPatients("", undefined, 2)).toHaveLength(2);
  for (const typed of ["", "noor"]) {
    // Noor is on the short list, yet a search for her fails as well, since two patients say
    // nothing about who else matches.
    await expect(db.listPatients(typed)).rejects.toThrow(/unknown, not empty/);
  }
  joinNetwork();
  later(1);
  server.answers["GET /patients"] = () => Response.json(names);
  await db.listPatients();
  cutNetwork();
  // The list of all is one millisecond newer than the copy with the limit, so it answers in its
  // place. It isn't cut to the limit: three names come back for a limit of two.
  expect(await db.listPatients("", undefined, 2)).toEqual(names);
  expect(await db.listPatients("sara", undefined, 2)).toEqual(names.slice(2));
  joinNetwork();
});

test("an older list of all shows whom the newest patients' list has learned of since", async () => {
  const named = (id: string, fullName: string) => ({ id, fullName, fullNameAr: "", mobilePhone: "" });
  const [noor, ali, sara] = [named("n", "Noor"), named("a", "Ali"), named("s", "Sara")];
  server.answers["GET /patients"] = () => Response.json([ali, sara]);
  await db.listPatients();
  later(1);
  // The same id as Ali under a new name, so the merged list must hold this patient once, as Aliya.
  const aliya = named("a", "Aliya");
  server.answers["GET /patients?limit=100"] = () => Response.json([noor, aliya]);
  await db.listPatients("", undefined, NEWEST_PATIENTS);

  // Also while there is a network, and the list of all is on its way.
  server.answers["GET /patients"] = noAnswer;
  // The newest patients come first, and then those of the older list whose ids are not among them:
  // Ali gives way to Aliya, and Sara stays.
  expect(await readAsRepainter("listPatients|", () => db.listPatients())).toEqual([noor, aliya, sara]);
  cutNetwork();
  expect([await db.listPatients(), await db.listPatients("noor")]).toEqual([[noor, aliya, sara], [noor]]);
  joinNetwork();
});

test("what the device learned last counts: neither an old search nor an old file hides what a newer list has", async () => {
  const noor = { id: "p1", fullName: "Noor Adil", fullNameAr: "", mobilePhone: "" };
  server.answers["GET /patients?q=noor"] = () => Response.json([]);
  server.answers["GET /patients/p1"] = () => Response.json({ ...noor, fullName: "Nour Adil" });
  // An empty search result and a file with another spelling are stored first. Both are older than
  // the list of all that follows, so the list must win over them.
  await Promise.all([db.listPatients("noor"), db.getPatient("p1")]);
  later(1);
  server.answers["GET /patients"] = () => Response.json([noor]);
  await db.listPatients();

  // Also while there seems to be a network.
  const search = () => readAsRepainter("listPatients|noor", () => db.listPatients("noor"));
  server.answers["GET /patients?q=noor"] = noAnswer;
  expect(await search()).toEqual([noor]);
  cutNetwork();
  expect([await search(), await db.getPatient("p1")]).toEqual([[noor], noor]);

  joinNetwork();
  later(1);
  server.answers["GET /patients/p1"] = () => Response.json({ ...noor, fullName: "Noora Adil" });
  await db.getPatient("p1");
  cutNetwork();
  // Now the file was read last, so its name counts and no longer the one in the list.
  expect(await db.getPatient("p1")).toMatchObject({ fullName: "Noora Adil" });
  joinNetwork();
});

test("a search with thousands of results stores no copy, and is answered from the list of all patients", async () => {
  const named = (fullName: string) => ({
    id: crypto.randomUUID(),
    fullName,
    fullNameAr: "",
    mobilePhone: "",
  });
  const found = Array.from({ length: 1000 }, (_, number) => named(`Noor ${number}`));
  server.answers["GET /patients"] = () => Response.json([named("Ali"), ...found]);
  // One result short of the list of all. When 1000 come back without a network, they can't be from
  // a stored copy of this answer.
  server.answers["GET /patients?q=no"] = () => Response.json(found.slice(1));
  server.answers["GET /patients?q=noor+7"] = () => Response.json(found.slice(7, 8));
  await Promise.all(["", "no", "noor 7"].map((typed) => db.listPatients(typed)));
  cutNetwork();
  // it takes a moment until a long list is kept
  await expect.poll(() => db.listPatients("no")).toEqual(found);
  // The short result was stored as its own copy. The list of all also holds names such as "Noor
  // 70", so a single hit shows that this copy answered.
  expect(await db.listPatients("noor 7")).toEqual(found.slice(7, 8));
  joinNetwork();
});

test("a screen that can be repainted gets a copy of the last day at once, then the fresh value", async () => {
  // The copy is exactly as old as the limit allows, and still counts.
  later(SWR_MAX_AGE_MS);
  const slow = Promise.withResolvers<Response>();
  serve(() => slow.promise);
  expect(await Promise.all([repaint(), repaint()])).toEqual([[{ id: "old" }], [{ id: "old" }]]);
  slow.resolve(staff("new")());
  await vi.waitFor(() => expect(announced).toHaveBeenCalled());
  expect(announced.mock.calls).toEqual([["getStaff", { ok: true, value: [{ id: "new" }] }]]);
  // The first is from before the test. The two repaints share the second.
  expect(server.log.map(pathOf)).toEqual(["GET /staff", "GET /staff"]);

  later(SWR_MAX_AGE_MS + 1);
  serve(staff("newest"));
  expect(await repaint()).toEqual([{ id: "newest" }]);
  expect(await readAsRepainter("getComms", () => db.getStaff())).toEqual([{ id: "newest" }]);
  // Once the copy is too old, the reader waits and gets the fresh value itself, so nothing more is
  // announced.
  expect(announced).toHaveBeenCalledOnce();
});

test("the clinic is asked before the device's copy is opened", async () => {
  const open = vi.spyOn(crypto.subtle, "decrypt");
  const openedBefore = Promise.withResolvers<number>();
  serve(() => {
    // Counts how often something was decrypted by the time the request arrives. Zero means that
    // the request didn't wait for the copy, which is opened afterwards.
    openedBefore.resolve(open.mock.calls.length);
    return noAnswer({} as never);
  });
  expect(await repaint()).toEqual([{ id: "old" }]);
  expect(await openedBefore.promise).toBe(0);
  expect(open).toHaveBeenCalled();
  open.mockRestore();
});

test("a copy from before a write is shown only when there is no network", async () => {
  await db.updateClinician("s1", {});
  serve(staff("new"));
  expect(await repaint()).toEqual([{ id: "new" }]);
  // Makes the next write younger than the copy with "new". That copy is still shown, because the
  // server doesn't answer and nothing better is at hand.
  later(1);
  await db.updateClinician("s1", {});
  serve(noAnswer);
  expect(await repaint()).toEqual([{ id: "new" }]);
});

test("a copy from before a write is not shown either when the clock was set back", async () => {
  // The write now bears a time an hour before the copy's. Going by the times alone, the copy would
  // look newer than the write.
  later(-3_600_000);
  await db.updateClinician("s1", {});
  serve(staff("new"));
  expect(await repaint()).toEqual([{ id: "new" }]);
});

test("the fresh value that a screen gets is never older than the writes made meanwhile", async () => {
  const early = [Promise.withResolvers<Response>(), Promise.withResolvers<Response>()];
  let reads = 0;
  // The first two requests are answered by hand, and every later one at once with the final value.
  serve(() => early[reads++]?.promise ?? staff("after both writes")());
  await repaint();
  for (const [read, { resolve }] of early.entries()) {
    await vi.waitFor(() => expect(reads).toBe(read + 1));
    // The write happens while the request is out, so the answer that follows may lack it. It is
    // dropped and the list is read again, twice in a row, until the third answer has no write
    // after its start.
    await db.updateClinician("s1", {});
    resolve(staff("before a write")());
  }
  await vi.waitFor(() => expect(announced).toHaveBeenCalled());
  expect(announced.mock.calls).toEqual([["getStaff", { ok: true, value: [{ id: "after both writes" }] }]]);
});

test("the fresh value doesn't wait for a slow device, which would show it after a newer one", async () => {
  // Holds up the sealing of the new copy. The announcement has to come while it is still held, so
  // it can't depend on the copy being stored.
  const sealing = delayNext(window, "encrypt");
  serve(staff("new"));
  await repaint();
  await sealing.reached;
  await vi.waitFor(() => expect(announced).toHaveBeenCalledOnce());
  sealing.goOn();
});

test("a screen is told when a background read is refused, but not when the network is lost", async () => {
  serve(noAnswer);
  await repaint();
  await vi.waitFor(() => expect(getSyncSnapshot().connectivity).toBe("offline"));
  serve(refuse(403));
  await repaint();
  await vi.waitFor(() => expect(announced).toHaveBeenCalled());
  // A single call, for the refusal. The lost connection before it was not announced, since the
  // screen already shows the copy.
  expect(announced.mock.calls).toEqual([["getStaff", { ok: false, error: expect.any(Error) }]]);
});

test("a waiting write stays in the copy when an older read ends after it", async () => {
  const teeth = () => Response.json({ teeth: [] });
  server.answers["GET /patients/p1/teeth"] = teeth;
  await db.getTeeth("p1");
  const slow = Promise.withResolvers<Response>();
  server.answers["GET /patients/p1/teeth"] = () => slow.promise;
  const read = db.getTeeth("p1");
  // The staff read, the first read of the teeth and the second. The write must start only when the
  // second is out, so that its empty answer is older than the write.
  await vi.waitFor(() => expect(server.log).toHaveLength(3));
  server.answers["PUT /patients/p1/teeth/11"] = noAnswer;
  await db.putTooth("p1", "11", { status: "ok" });
  slow.resolve(teeth());
  await read;
  cutNetwork();
  // The answer had no teeth, so the one tooth comes from the waiting write. Storing the answer as
  // it came would have lost it.
  expect(await db.getTeeth("p1")).toHaveLength(1);
});

test("a patient whom only this device knows is read from the device, without a request", async () => {
  cutNetwork();
  const newPatient = { fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" } as const;
  const made = await addPatientDurable(db, newPatient);
  const id = made.duplicate ? "" : made.patient.id;
  // The clinic refuses the new patient, so after the network is back they still exist only on this
  // device, under the id given here.
  server.answers["POST /patients"] = refuse(409);
  await restoreNetwork();
  // Sending the waiting patient has left its own request in the log.
  server.log.length = 0;
  expect([await db.getPatient(id), await fetchPatientInvoices(id)]).toMatchObject([{ fullName: "Ali" }, []]);
  expect(server.log).toEqual([]);
});

test("reads outside the data source use their copy too, and null, a refusal, is not stored", async () => {
  const answers = [[1], null, new TypeError("Failed to fetch"), new TypeError("Failed to fetch"), [2]];
  const fetch = vi.fn(async () => {
    const answer = answers.shift();
    if (answer instanceof Error) throw answer;
    return answer;
  });
  const read = (key: string) => readThroughOp("billingItems", key, fetch);
  // The null goes to the caller, but the third read finds [1] again when its request fails, so
  // null has not replaced the copy.
  expect([await read("a"), await read("a"), await read("a")]).toEqual([[1], null, [1]]);
  expect(await read("b")).toEqual([2]);
});

test("with tracing on, the page records where each read was answered from", async () => {
  const page = globalThis as { __O3_TRACE?: boolean; __O3?: object[] };
  page.__O3_TRACE = true;
  await db.getStaff();
  later(5);
  await repaint();
  await vi.waitFor(() => expect(announced).toHaveBeenCalled());
  await readThroughOp("billingItems", "billingItems", async () => []);
  // Switched off before the expectations, so a failing one doesn't leave tracing on for the tests
  // that follow.
  page.__O3_TRACE = false;
  const read = { ev: "read", name: "getStaff", key: "getStaff", hit: true, online: true, dirty: false };
  const asked = { reader: true, consumer: true };
  // A hit says that a copy existed, even where the network answered. The age of 5 is the time
  // moved on above, and -1 stands where there was no copy.
  expect(page.__O3).toMatchObject([
    { ...read, reader: false, consumer: false, served: "network", listeners: 1 },
    { ...read, ...asked, age: 5, served: "store" },
    { ev: "announce", key: "getStaff", ok: true },
    { ev: "read", name: "billingItems", hit: false, age: -1, reader: false, served: "network" },
  ]);
});

test("a waiting new patient shows in the list even when the server's answer doesn't have them yet", async () => {
  vi.useRealTimers();
  server.answers["POST /patients"] = refuse(503);
  await db.listPatients();
  const fields = { fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" } as const;
  await addPatientDurable(db, fields);
  const shown = await db.listPatients();
  cutNetwork();
  const kept = await db.listPatients();
  expect([shown, kept]).toMatchObject([[{ fullName: "Ali" }], [{ fullName: "Ali" }]]);
});

// Both ways bring the copy's phone number from 1 to 2, once through a write that had to wait and
// once directly.
test.each([
  [
    "that waited",
    async () => {
      cutNetwork();
      await db.updatePatient("p1", { mobilePhone: "2" });
      await restoreNetwork();
    },
  ],
  ["that was saved at once", () => changeCopy("getPatient|p1", () => ({ id: "p1", mobilePhone: "2" }))],
])("a change %s hides no later one of a colleague while another write waits", async (_which, change) => {
  const answerWith = (phone: string) => () => Response.json({ id: "p1", mobilePhone: phone });
  server.answers["GET /patients/p1"] = answerWith("1");
  await db.getPatient("p1");
  await change();
  server.answers["GET /patients/p1"] = answerWith("3");
  server.answers["POST /patients/p1/annotations"] = noAnswer;
  // This write has to wait, so the patient still has something pending when the next answer comes.
  // If the change from 1 to 2 were still taken for a waiting one, 2 would be laid over the
  // colleague's 3.
  await db.addAnnotation("p1", "waits");
  expect(await db.getPatient("p1")).toMatchObject({ mobilePhone: "3" });
});

test("while a proxy answers for the clinic, the device's copies show, also of bills, payments wait, and nobody is online again", async () => {
  vi.useRealTimers();
  const bill = { visitId: "v1", totalIqd: 20_000, paidIqd: 0, remainingIqd: 20_000, payments: [] };
  server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices: [bill] });
  await fetchPatientInvoices("p1");
  // A bare 502, 503 or 504 counts as the word of a proxy, so reads fall back to their copies and
  // the payment is kept to be sent later.
  serve(refuse(503));
  server.answers["GET /patients/p1/invoices"] = refuse(502);
  server.answers["POST /patients/p1/invoices/v1/payments"] = refuse(504);
  expect([await db.getStaff(), await fetchPatientInvoices("p1")]).toEqual([[{ id: "old" }], [bill]]);
  const payment = { kind: "payment", amountIqd: 5000, method: "cash", payer: "", recipient: "" } as const;
  expect(await createInvoicePayment("p1", "v1", payment)).toMatchObject({ ok: true });
  expect(getSyncSnapshot().connectivity).toBe("offline");

  // The clinic's own refusal has a code.
  serve(refuse(503, { error: "closed" }));
  // With a code in its body the same status counts as the clinic's answer, so the read fails
  // although the copy is still there.
  await expect(db.getStaff()).rejects.toThrow("/api/staff/staff → 503");
});
