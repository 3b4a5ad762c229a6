/*
 * Puts a copy of a patient and a waiting write on the device, then drops the copies in one of two
 * ways. Afterwards the patient must be unknown, while the session can still be read and the write
 * reaches the clinic once.
 */
import { expect, test } from "vitest";
import { getClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { markArrivedDurable } from "../../../data/clinic-data/durable-writes.ts";
import {
  cutNetwork,
  joinNetwork,
  openPage,
  pathOf,
  refuse,
  restoreNetwork,
  server,
  writes,
} from "../../../data/offline/clinic-fixture.ts";
import { signIn } from "../../../data/offline/device/device-fixture.ts";
import { readClinicAnew } from "./read-clinic-anew.ts";

const db = getClinicData();

test.each([
  ["the owner's device", readClinicAnew],
  [
    "the device of a colleague, who has to sign in again,",
    async () => {
      joinNetwork();
      // The network is back for the sign-in, and this answer keeps the waiting write from being
      // taken already then.
      server.answers["POST /reservations/b1/arrive"] = refuse(503);
      signIn("sara");
      await db.getSession();
      cutNetwork();
      server.answers = {};
      server.log.length = 0;
    },
  ],
])("after a restore %s has no copies from before, but still all writes that wait", async (_, restore) => {
  await openPage();
  server.answers["GET /patients/p1"] = () => Response.json({ id: "p1", fullName: "Sara" });
  expect(await db.getPatient("p1")).toMatchObject({ fullName: "Sara" });
  cutNetwork();
  await markArrivedDurable(db, "b1");
  // The network is cut, so this answer is the device's copy: there is something to lose.
  expect(await db.getPatient("p1")).toMatchObject({ fullName: "Sara" });

  await restore();
  await expect(db.getPatient("p1")).rejects.toThrow(/unknown, not empty/);
  expect(await db.getSession()).toMatchObject({ clinic: { id: "c1" } });
  expect(await restoreNetwork()).toBe(true);
  expect(writes().map(pathOf)).toEqual(["POST /reservations/b1/arrive"]);
});
