// A staff page without screens: `bench/device-store.ts` opens it and calls its measurements. Each measures the clinic's
// data source as a screen uses it, and the floor beside it.

import { getClinicData } from "../../src/data/clinic-data/clinic-data.ts";
import { cachePut } from "../../src/data/offline/device/stored-cache.ts";
import { workingScope } from "../../src/data/offline/scope.ts";
import { getSyncSnapshot } from "../../src/data/offline/sync-status.ts";
import { drainNow } from "../../src/data/offline/writes/drain.ts";
import { getBackendClient } from "../../src/data/requests/hosted-client.ts";
import "../../src/shell/auth/auth-boot.ts";
import type { Measured } from "../rows.ts";
import { openSealedStore } from "./sealed-store.ts";

const PATIENTS = 5000;
const READS = 10;
const WRITES = 500;

/**
 * patientList and quickWrites leave this false, so each measurement needs a freshly loaded page,
 * as onDevice opens one.
 */
let hasNetwork = true;
// Only what navigator.onLine says changes. This sends no online or offline event, and bare
// requests still get through.
Object.defineProperty(navigator, "onLine", { get: () => hasNetwork });

const data = getClinicData();

const measurements = {
  /** Reads the whole list once without a network. */
  async patientList(): Promise<Measured> {
    const some = await data.listPatients();
    // Repeats the server's rows under new ids: if it has 12, patient 12 becomes a copy of row 0.
    const patients = Array.from({ length: PATIENTS }, (_, at) => ({
      ...some[at % some.length],
      id: crypto.randomUUID(),
    }));
    // The group and key have to be those under which listPatients looks without a network.
    await keep("listPatients", "listPatients|", patients);
    const floor = await openSealedStore();
    const place = await floor.put(patients);

    hasNetwork = false;
    // Both sides read once before the clock starts, so that the mean leaves out what only a first
    // read costs.
    await floor.get(place);
    const { length } = await data.listPatients();
    // A wrong length means that the list did not come from the copy that keep stored.
    if (length !== PATIENTS) throw new Error(`the device's copy has ${length} patients`);
    const mean: Measured = { floor: 0, measured: 0 };
    // The two take turns, and each read adds a tenth of its time to the mean.
    for (let read = 0; read < READS; read += 1) {
      mean.floor += (await timeOf(() => floor.get(place))) / READS;
      mean.measured += (await timeOf(() => data.listPatients())) / READS;
    }
    return mean;
  },

  /** Ticks alerts off without a network. */
  async quickWrites(): Promise<Measured> {
    const alerts = await data.getNotifications();
    await keep("getNotifications", "getNotifications", alerts);
    // With 7 alerts, write 7 goes to alert 0 again, with false where write 0 had true.
    const tick = (at: number) => [alerts[at % alerts.length]?.id ?? "", at % 2 === 0] as const;
    const floor = await openSealedStore();

    hasNetwork = false;
    // The first write to the new store stays out of the floor's time.
    await floor.put(tick(0));
    return {
      floor: await timeOf(() => oneByOne((at) => floor.put(tick(at)))),
      measured: await timeOf(() => oneByOne((at) => data.markNotificationDone(...tick(at)))),
    };
  },

  /** Sends notes that were written without a network. */
  async replay(): Promise<Measured> {
    const [patient] = await data.listPatients();
    const patientId = patient?.id ?? "";
    const textOf = (at: number) => `اتصل المريض وأكد موعده ${at}`;

    const floor = await timeOf(() =>
      oneByOne(async (at) => {
        const answer = await fetch(`/api/staff/patients/${patientId}/annotations`, {
          method: "POST",
          headers: { "content-type": "application/json" },
          body: JSON.stringify({ body: textOf(at), clientRef: crypto.randomUUID() }),
        });
        if (!answer.ok) throw new Error(`a bare request is answered ${answer.status}`);
        await answer.json();
      }),
    );

    hasNetwork = false;
    await oneByOne((at) => data.addAnnotation(patientId, textOf(at)));
    // All notes must be waiting before the clock starts. With fewer, the time would cover less
    // work than the floor's 500 requests.
    const { queued } = getSyncSnapshot();
    if (queued !== WRITES) throw new Error(`${queued} writes wait instead of ${WRITES}`);
    hasNetwork = true;
    let isAllSent = false;
    // timeOf answers only the time, so what drainNow answers is kept in a variable outside.
    const measured = await timeOf(async () => {
      isAllSent = await drainNow();
    });
    if (!isAllSent) throw new Error("some writes still wait");
    return { floor, measured };
  },
};

export type DevicePage = {
  measure(name: keyof typeof measurements, email: string, password: string): Promise<Measured>;
};

Object.assign(globalThis, {
  async measure(name, email, password) {
    const { error } = await getBackendClient().signInWithPassword(email, password);
    if (error) throw new Error(error.message);
    // keep throws without a working scope, so signing in and reading the session come before the
    // measurement.
    await data.getSession();
    return measurements[name]();
  },
} satisfies DevicePage);

/** Waits until the value is on the device. The data source's own copies get there some time after the answer. */
async function keep(group: string, key: string, value: unknown): Promise<void> {
  const scope = workingScope();
  if (!scope) throw new Error("the device keeps nothing for whom the server has not named");
  await cachePut(scope, group, key, value);
}

async function oneByOne(write: (at: number) => Promise<unknown>): Promise<void> {
  // Each write waits for the one before, so a measured time is that of 500 in a row.
  for (let at = 0; at < WRITES; at += 1) await write(at);
}

async function timeOf(run: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await run();
  return performance.now() - start;
}
