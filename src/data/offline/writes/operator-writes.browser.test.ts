/*
 * Checks that a write made by an operator in another person's seat keeps its clinic and its author
 * while it waits. Each test starts with the operator in sara's seat on the page of clinic c1,
 * makes a write, and then changes the page's clinic, the signed-in person or the server's seat
 * before the write can go out. The paths that reach the server show which clinic was named. The
 * clinic of the page outlives a test, so it is cleared after each one.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import { addCommsDurable } from "../../clinic-data/durable-writes.ts";
import type { HostedSession } from "../../records/hosted-account.ts";
import { setClinicOfPage } from "../../requests/clinic-of-page.ts";
import { documentCookies } from "../../requests/cookie-store.ts";
import { json } from "../../requests/fetch-fixture.ts";
import { holdSession, readHeldSession } from "../../requests/held-session.ts";
import { setShellNavigate } from "../../requests/session-hooks.ts";
import { bodyOf, cutNetwork, openPage, pathOf, restoreNetwork, server, writes } from "../clinic-fixture.ts";
import { signIn } from "../device/device-fixture.ts";
import { drainNow } from "./drain.ts";

const NOTES = "POST /patients/p1/annotations?clinicId=c1";

afterEach(() => setClinicOfPage(null));

/** The operator signs in and sits in sara's seat. */
async function visitSara(): Promise<void> {
  // The order matters: signing in gives the session that is then read and held again with the
  // operator's mark, and only after that is the session fetched.
  signIn("operator");
  const held = readHeldSession(documentCookies) as HostedSession;
  const user = { ...held.user, app_metadata: { platform_superadmin: true } } as const;
  holdSession(documentCookies, { ...held, user });
  await getClinicData().getSession();
}

beforeEach(async () => {
  await openPage();
  await visitSara();
  setClinicOfPage("c1");
});

test("an operator's write that has waited names the clinic at which it was made, also before the page shows one", async () => {
  cutNetwork();
  await getClinicData().addAnnotation("p1", "Call Noor");
  // With the page's clinic gone before the network returns, c1 in the path can only come from what
  // was kept with the write.
  setClinicOfPage(null);
  expect(await restoreNetwork()).toBe(true);
  expect(writes().map(pathOf)).toEqual([NOTES]);
});

test("an operator's write that was lined up names the clinic at which it was made, although the page is left", async () => {
  const first = Promise.withResolvers<Response>();
  server.answers[NOTES] = () => first.promise;
  const notes = ["Call Noor", "Call Ali"].map((body) => getClinicData().addAnnotation("p1", body));
  // The first note's answer is held back, so the second is still lined up when the page loses its
  // clinic.
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  setClinicOfPage(null);
  first.resolve(json({ id: "n1" }));
  await Promise.all(notes);
  expect(writes().map((write) => bodyOf(write).body)).toContain("Call Ali");
  expect(writes().filter((write) => pathOf(write) !== NOTES)).toEqual([]);
});

test("what an operator wrote in somebody's seat isn't sent in that person's name, who signs in on the same device", async () => {
  cutNetwork();
  await getClinicData().addAnnotation("p1", "Call Noor");
  signIn("sara");
  await restoreNetwork();
  await getClinicData().getSession();
  // True although the note is still kept: another person's write doesn't count as left over for
  // sara. It goes out below, once the operator is back.
  expect(await drainNow()).toBe(true);
  expect(writes()).toEqual([]);

  await visitSara();
  expect(await drainNow()).toBe(true);
  expect(writes().map(pathOf)).toEqual([NOTES]);
});

test("what the operator writes on the page of a clinic that they have left waits for that clinic, and the page leaves", async () => {
  const leave = vi.fn();
  setShellNavigate(leave);
  onTestFinished(() => setShellNavigate(null));
  cutNetwork();
  await getClinicData().addAnnotation("p1", "Call Noor");
  // The server now has the operator in ali's seat at c2, while the page still stands at c1. The
  // note for c1 must not go there, so sending reports false.
  Object.assign(server, { clinicId: "c2", personId: "ali" });
  expect(await restoreNetwork()).toBe(false);
  // The page may read its session again before it is gone.
  await getClinicData().getSession();
  await addCommsDurable(getClinicData(), { audience: "everyone", body: "Hello" });
  await vi.waitFor(() => expect(leave).toHaveBeenCalled(), 5000);
  expect(writes()).toEqual([]);

  Object.assign(server, { clinicId: "c1", personId: "sara" });
  expect(await drainNow()).toBe(true);
  // The message was written after the seat had changed, yet it names c1, the clinic of its page,
  // and follows the note in the order they were made.
  expect(writes().map(pathOf)).toEqual([NOTES, "POST /comms?clinicId=c1"]);
});
