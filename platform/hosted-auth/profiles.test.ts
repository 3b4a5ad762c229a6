/*
 * Takes one service through three states: no seats at all, then two seats in one clinic, then an
 * open switch that puts sara in another person's seat. The same token asks after each step, so the
 * answers change only because the rows in the store do. Each step builds on the rows before it, so
 * they can't be reordered.
 */
import { expect, test } from "vitest";
import { startService } from "./service-fixture.ts";

test("a person's own seat, the assumed one, and how many switches were closed", async () => {
  const { platform, ask, sara } = startService();
  const { store, clock } = platform;
  const { access_token: token } = await sara();
  const own = async (userId: string) =>
    (await ask("GET", `/hosted-auth/staff-profiles?user_id=${userId}&archived=false`, undefined, token)).body;
  const effective = async () =>
    (await ask("POST", "/hosted-auth/rpc/effective_staff_profile", undefined, token)).body;
  const exit = async () => (await ask("POST", "/hosted-auth/rpc/superadmin_exit", undefined, token)).body;

  expect([await own("sara"), await effective()]).toEqual([[], []]);

  store.exec(`
    insert into clinics (id, name, nameAr, initial, initialAr, city, cityAr)
    values ('clinic', 'Clinic', 'عيادة', 'C', 'ع', 'Basra', 'البصرة');
    insert into seats (id, clinicId, userId, role, fullName, seatOrder)
    values ('seat of sara', 'clinic', 'sara', 'clinician', 'Sara', 1),
           ('seat of secure', 'clinic', 'secure', 'receptionist', 'Salim', 2);
  `);
  expect(await own("sara")).toEqual([{ id: "seat of sara" }]);
  // The seat of secure exists by now. The list is empty because the user id isn't that of the
  // token.
  expect(await own("secure")).toEqual([]);
  expect(await effective()).toEqual([{ id: "seat of sara", role: "clinician" }]);

  store.run(
    `insert into operatorSwitches (id, userId, clinicId, role, seatId, seatName, startedAt, expiresAt)
     values ('switch', 'sara', 'clinic', 'receptionist', 'seat of secure', 'Salim', ?, ?)`,
    clock.iso(),
    new Date(clock.now() + 60_000).toISOString(),
  );
  expect(await own("sara")).toEqual([{ id: "seat of sara" }]);
  expect(await effective()).toEqual([{ id: "seat of secure", role: "receptionist" }]);
  // The two calls are awaited in order: the first closes the open switch, the second finds none
  // left.
  expect([await exit(), await exit()]).toEqual([{ closed: 1 }, { closed: 0 }]);
});
