// What was written here stands once in every answer, wherever the write is by then: in the queue, on its way, or taken.
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import { addPatientDurable } from "../../clinic-data/durable-writes.ts";
import { json } from "../../requests/fetch-fixture.ts";
import {
  bodyOf,
  cutNetwork,
  joinNetwork,
  noAnswer,
  openPage,
  pathOf,
  server,
  writes,
} from "../clinic-fixture.ts";
import { getSyncSnapshot } from "../sync-status.ts";
import { drain } from "../writes/drain.ts";

const NOTES = "/patients/p1/annotations";
const db = getClinicData();
/** The clinic's notes, and the answers to reads and writes that the test lets go. */
const notes: object[] = [];
const held: (() => void)[] = [];

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  await openPage();
  notes.length = held.length = 0;
});

afterEach(() => {
  vi.useRealTimers();
});

/** What the clinic does at once is answered when the test says so. Returns the function that lets the oldest answer go. */
function answerLate(): () => void {
  const late = (body: object) => new Promise<Response>((go) => held.push(() => go(json(body))));
  server.answers[`GET ${NOTES}`] = () => late([...notes]);
  server.answers[`POST ${NOTES}`] = (sent) => {
    const createdAt = new Date().toISOString();
    notes.push({ id: `n${notes.length}`, patientId: "p1", authorId: "sara", createdAt, ...bodyOf(sent) });
    return late({ ...notes.at(-1) });
  };
  return () => held.shift()?.();
}

const asked = (path: string) => server.log.map(pathOf).filter((each) => each === path).length;
const isAsked = (path: string, times: number) => vi.waitFor(() => expect(asked(path)).toBe(times));
const texts = async () => (await db.getAnnotations("p1")).map(({ body }) => body);

test("a note that the clinic has taken since it was asked for the notes isn't missing, nor from the copy", async () => {
  cutNetwork();
  for (const body of ["first", "second", "third"]) await db.addAnnotation("p1", body);
  joinNetwork();
  const answerNext = answerLate();
  const read = texts();
  await isAsked(`POST ${NOTES}`, 1);
  // The read waits only so long for what was written before.
  await vi.advanceTimersByTimeAsync(3000);
  await isAsked(`GET ${NOTES}`, 1);
  answerNext();
  await isAsked(`POST ${NOTES}`, 2);
  answerNext();
  await isAsked(`GET ${NOTES}`, 2);
  answerNext();
  await isAsked(`POST ${NOTES}`, 3);
  // The clinic had two notes when it was asked, and has taken the third since.
  const [ofRead, ofWrite] = held.splice(0);
  ofWrite?.();
  await vi.waitFor(() => expect(getSyncSnapshot()).toMatchObject({ queued: 0, syncing: false }));
  ofRead?.();
  expect(await read).toEqual(["first", "second", "third"]);
  cutNetwork();
  expect(await texts()).toEqual(["first", "second", "third"]);
});

test("a record whose answer was lost shows once, and others with the same words stay", async () => {
  const lost = (path: string, list: object[], own: object) => {
    server.answers[`GET ${path}`] = () => json(list);
    server.answers[`POST ${path}`] = (sent) => {
      if (!sent.before)
        list.push({ id: "new", createdAt: new Date().toISOString(), ...own, ...bodyOf(sent) });
      return noAnswer(sent);
    };
  };
  const earlier = {
    patientId: "p1",
    authorId: "sara",
    createdAt: new Date(Date.now() - 600_000).toISOString(),
  };
  lost(NOTES, [{ ...earlier, id: "old", body: "Call the lab" }], { patientId: "p1", authorId: "sara" });
  lost("/patients", [], {});
  const saved = Promise.all([
    db.addAnnotation("p1", "Call the lab"),
    db.addAnnotation("p1", "Call the lab"),
    addPatientDurable(db, { fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" }),
  ]);
  await vi.advanceTimersByTimeAsync(1000);
  await saved;
  expect(writes().length).toBeGreaterThan(0);
  expect(getSyncSnapshot().queued).toBe(3);
  expect(await texts()).toEqual(Array(3).fill("Call the lab"));
  expect(await db.listPatients()).toHaveLength(1);
  server.answers = {};
  await drain();
});

test("a patient whom the clinic has taken at once is in the list when the network is lost before the next read", async () => {
  await db.listPatients();
  await addPatientDurable(db, { fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" });
  cutNetwork();
  await expect.poll(() => db.listPatients()).toMatchObject([{ id: "server-1", fullName: "Ali" }]);
});
