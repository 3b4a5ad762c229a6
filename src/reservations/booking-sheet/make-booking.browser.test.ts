import { expect, test } from "vitest";
import type { NewReservation, ReservationChanges } from "../../data/api/clinic/bookings.ts";
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import { newFormReference } from "../../workspace/form-reference.ts";
import { makeBooking } from "./make-booking.ts";

const wanted = {
  ...{ patientId: "p1", name: "Sara", nameAr: "", mobilePhone: "07701234567", sex: "female" as const },
  ...{ chiefComplaint: "", slotStart: "2026-03-09T07:00:00.000Z", slotMinutes: 30, rebookedFromId: null },
  ...{ assignedClinicianId: "d1", shared: false, visitIntent: "follow_up" as const },
};

/** Keeps its bookings as the platform does: one for each `clientRef`, and one kind of change for each request. */
function fakeClinic() {
  const book = new Map<string, Reservation>();
  const clinic = { isDeaf: false, changes: [] as ReservationChanges[], live: () => live() };
  const live = () => [...book.values()].filter(({ status }) => status === "booked");
  const db = {
    async addReservation({ clientRef = "", ...fields }: NewReservation) {
      const made = book.get(clientRef) ?? { ...fields, id: `b${book.size + 1}`, status: "booked" };
      book.set(clientRef, made as Reservation);
      if (clinic.isDeaf) throw new TypeError("the answer was lost");
      return made as Reservation;
    },
    async updateReservation(id: string, changes: ReservationChanges) {
      clinic.changes.push(changes);
      const [clientRef, before] = [...book].find(([, booking]) => booking.id === id) ?? [];
      const changed = { ...before, ...changes } as Reservation;
      book.set(clientRef ?? "", changed);
      return changed;
    },
  } as Partial<ClinicData> as ClinicData;
  return { clinic, db };
}

test.each([
  ["nothing", {}, []],
  ["the time", { slotStart: "2026-03-09T08:00:00.000Z" }, [["slotStart"]]],
  [
    "the dentist and the phone",
    { assignedClinicianId: "d2", mobilePhone: "0780" },
    [
      ["assignedClinicianId", "shared"],
      ["name", "mobilePhone"],
    ],
  ],
  ["the length", { slotMinutes: 60 }, [["status"]]],
  ["the patient", { patientId: "p2", name: "Noor" }, [["status"]]],
])(
  "after lost answers and a change of %s there is one booking, as it was wanted last",
  async (_, more, sent) => {
    const { clinic, db } = fakeClinic();
    const reference = newFormReference();
    clinic.isDeaf = true;
    await expect(makeBooking(db, reference, wanted, "30 min")).rejects.toThrow();
    await expect(makeBooking(db, reference, wanted, "30 min")).rejects.toThrow();
    clinic.isDeaf = false;
    const booked = await makeBooking(db, reference, { ...wanted, ...more }, "٣٠ د");
    expect(clinic.live()).toEqual([booked]);
    expect(booked).toMatchObject({ ...wanted, ...more });
    expect(clinic.changes.map((changes) => Object.keys(changes))).toEqual(sent);

    // What is booked next is another visit.
    await makeBooking(db, reference, wanted, "30 min");
    expect(clinic.live()).toHaveLength(2);
  },
);

test("a booking that a colleague has canceled meanwhile is made anew", async () => {
  const { clinic, db } = fakeClinic();
  const reference = newFormReference();
  clinic.isDeaf = true;
  await expect(makeBooking(db, reference, wanted, "30 min")).rejects.toThrow();
  clinic.isDeaf = false;
  await db.updateReservation("b1", { status: "canceled" });
  expect(await makeBooking(db, reference, wanted, "30 min")).toMatchObject({ id: "b2", status: "booked" });
});
