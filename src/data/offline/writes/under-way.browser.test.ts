// A write lies in the queue from the moment it is made until the clinic's answer is there.
import { beforeEach, expect, test, vi } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import { addPatientDurable } from "../../clinic-data/durable-writes.ts";
import {
  answer,
  bodyOf,
  cutNetwork,
  joinNetwork,
  noAnswer,
  openPage,
  pathOf,
  refuse,
  restoreNetwork,
  server,
  writes,
} from "../clinic-fixture.ts";
import { openTab, signIn } from "../device/device-fixture.ts";
import { closeConnection } from "../device/scoped-store.ts";
import { queueCount, queueListAll } from "../device/stored-queue.ts";
import { deviceStore } from "../device-store.ts";
import type { OfflineScope } from "../scope.ts";
import { getSyncSnapshot } from "../sync-status.ts";
import { drain } from "./drain.ts";
import { listAttention } from "./write-queue.ts";

const db = getClinicData();
const newPatient = { fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" } as const;
let scope: OfflineScope;

beforeEach(async () => {
  vi.useFakeTimers({
    toFake: ["Date", "setTimeout", "clearTimeout"],
    now: Date.parse("2025-03-09T08:00:00Z"),
  });
  scope = await openPage();
});

/** The answer to this request comes when the returned function is called. */
function slowly(path: string): () => void {
  const slow = Promise.withResolvers<Response>();
  server.answers[path] = () => slow.promise;
  return () => slow.resolve(Response.json({}));
}
const mayLeavePage = () => dispatchEvent(new Event("beforeunload", { cancelable: true }));

test("writes under way and lined up are in the queue, count as unsent, and don't show as waiting", async () => {
  const answerNow = slowly("PATCH /patients/p1");
  const saves = [db.updatePatient("p1", {}), db.putTooth("p1", "11", { status: "ok" })];
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  await vi.waitFor(async () => expect(await queueListAll(scope)).toHaveLength(2));
  expect(await deviceStore.waiting()).toBe(2);
  expect([await queueCount(scope), getSyncSnapshot().queued, mayLeavePage()]).toEqual([0, 0, true]);
  answerNow();
  await Promise.all(saves);
  expect(await queueListAll(scope)).toEqual([]);
  expect(server.log.map(pathOf)).toEqual(["PATCH /patients/p1", "PUT /patients/p1/teeth/11"]);
});

test("a refusal is told to the screen that waits for it, and isn't listed for attention", async () => {
  const known = { error: "duplicate_phone", duplicateOf: "p1" };
  server.answers["POST /patients"] = refuse(409, known);
  server.answers["PATCH /patients/p1"] = refuse(403);
  expect(await addPatientDurable(db, newPatient)).toMatchObject({ duplicate: true });
  await expect(db.updatePatient("p1", {})).rejects.toThrow("→ 403");
  expect([await queueListAll(scope), await listAttention()]).toEqual([[], []]);
});

test("another tab leaves a write to its own page, and sends it before newer ones when that page is closed", async () => {
  const tab = await openTab();
  const asked = vi.fn();
  tab.window.fetch = async (url, init) => {
    if (init?.method === "PATCH") {
      asked();
      return new Promise(() => {});
    }
    return answer({
      method: init?.method ?? "GET",
      url: String(url),
      headers: new Headers(),
      init,
      before: 0,
    });
  };
  const source = new URL("../../clinic-data/clinic-data.ts", import.meta.url).href;
  const there = (await tab.window.eval(`import(${JSON.stringify(source)})`)).getClinicData();
  await there.getSession();
  void there.updatePatient("p1", { fullName: "old" });
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());

  await drain();
  const newer = db.updatePatient("p1", { fullName: "new" });
  await vi.waitFor(async () => expect(await queueListAll(scope)).toHaveLength(2));
  expect(writes()).toEqual([]);
  tab.close();
  await newer;
  await vi.waitFor(() =>
    expect(writes().map(bodyOf)).toMatchObject([{ fullName: "old" }, { fullName: "new" }]),
  );
});

test("the page warns before it is closed only while a write that lies in no queue has no answer", async () => {
  const answerNow = slowly("PATCH /reservations/r1");
  const save = db.updateReservation("r1", { name: "Ali" });
  await vi.waitFor(() => expect(mayLeavePage()).toBe(false));
  expect(await deviceStore.waiting()).toBe(1);
  const isSent = deviceStore.drain();
  answerNow();
  await Promise.all([save, isSent]);
  expect([await deviceStore.waiting(), mayLeavePage()]).toEqual([0, true]);
});

function fillDevice(): () => void {
  const isFull = () => {
    throw new DOMException("full", "QuotaExceededError");
  };
  const spies = (["add", "put"] as const).map((way) =>
    vi.spyOn(IDBObjectStore.prototype, way).mockImplementation(isFull),
  );
  return () => {
    for (const spy of spies) spy.mockRestore();
  };
}

test("on a full device a new patient is sent once, and later writes for them still reach the clinic", async () => {
  cutNetwork();
  const made = await addPatientDurable(db, newPatient);
  const openId = made.duplicate ? "" : made.patient.id;
  server.answers["POST /patients"] = () => Response.json({ id: "p77" });
  const makeRoom = fillDevice();
  expect(await restoreNetwork()).toBe(true);
  expect([await deviceStore.waiting(), getSyncSnapshot().queued]).toEqual([0, 0]);
  expect(await queueListAll(scope)).toHaveLength(1);
  await db.updatePatient(openId, { fullName: "Ali Hasan" });
  await drain();
  expect(writes().map(pathOf)).toEqual(["POST /patients", "PATCH /patients/p77"]);

  makeRoom();
  await drain();
  expect(await queueListAll(scope)).toEqual([]);
  deviceStore.forgetPage();
  await db.updatePatient(openId, {});
  expect(writes().map(pathOf).at(-1)).toBe("PATCH /patients/p77");
});

test("an answer that comes after a sign-out touches nothing that is made after the next sign-in", async () => {
  const answerNow = slowly("PATCH /patients/p1");
  const save = db.updatePatient("p1", {});
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  await deviceStore.wipe();
  answerNow();
  await save;
  signIn("sara");
  await db.getSession();
  server.answers["PATCH /patients/p2"] = noAnswer;
  await db.updatePatient("p2", {});
  await restoreNetwork();
  expect([await deviceStore.waiting(), getSyncSnapshot().queued]).toEqual([1, 1]);
});

/** The browser opens no database until the returned function is called. */
function closeStore(): () => void {
  const open = vi.spyOn(IDBFactory.prototype, "open").mockImplementation(() => {
    throw new DOMException("blocked", "SecurityError");
  });
  closeConnection();
  return () => {
    open.mockRestore();
    closeConnection();
  };
}

test("while the device's store is away, a change doesn't overtake an older one that lies in it", async () => {
  cutNetwork();
  await db.updatePatient("p1", { fullName: "old" });
  joinNetwork();
  const openStore = closeStore();
  expect(await deviceStore.waiting()).toBeNull();
  await expect(db.updatePatient("p1", { fullName: "new" })).rejects.toMatchObject({
    name: "QueueWriteFailedError",
  });
  expect(await addPatientDurable(db, newPatient)).toMatchObject({ duplicate: false });
  expect(writes().map(pathOf)).toEqual(["POST /patients"]);

  openStore();
  await db.updatePatient("p1", { fullName: "new" });
  expect(writes().map(bodyOf).slice(1)).toMatchObject([{ fullName: "old" }, { fullName: "new" }]);
  closeStore();
  await db.updatePatient("p1", { fullName: "newest" });
  expect(writes()).toHaveLength(4);
});
