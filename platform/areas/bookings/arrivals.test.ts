import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putBooking, putPatient } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";

const path = (id: string, step: string) => `/api/staff/reservations/${id}/${step}`;

test("an arrival finds the patient's oldest file, opens one visit and tells the dentist, however often it is sent", async () => {
  const { platform, as } = openClinic();
  putPatient(platform, { createdAt: "2024-06-01T08:00:00.000Z" });
  const patientId = putPatient(platform, { createdAt: "2024-05-01T08:00:00.000Z" });
  const id = putBooking(platform, { chiefComplaint: "Pain", channel: "website" });
  const [reception, dentist] = [as("reception"), as("dentist")];

  const arrived = (await reception("POST", path(id, "arrive"))).body;
  expect(arrived).toMatchObject({
    reservation: { id, status: "arrived", patientId, confirmedAt: expect.any(String) },
    patient: { id: patientId, firstArrivedAt: expect.any(String) },
    visit: {
      patientId,
      clinicianId: seats.dentist.id,
      visitType: "new_category",
      chiefComplaint: "Pain",
      notes: "",
    },
  });
  expect((await dentist("POST", path(id, "arrive"))).body).toEqual(arrived);
  expect((await reception("GET", `/api/staff/patients/${patientId}/visits`)).body).toEqual([arrived.visit]);
  expect((await dentist("GET", "/api/staff/notifications")).body).toMatchObject([
    {
      type: "arrived",
      body: "سارة علي · Sara Ali · وصل · arrived",
      ref: id,
      urgent: true,
      audience: "direct",
    },
  ]);
});

test("the visit of a patient whose dentist has left is the owner's", async () => {
  const { platform, as } = openClinic();
  putPatient(platform);
  platform.store.update("seats", seats.dentist.id, { archivedAt: platform.clock.iso() });
  const arrived = await as("reception")("POST", path(putBooking(platform), "arrive"));
  expect(arrived.body.visit.clinicianId).toBe(seats.owner.id);
});

test("an arrival opens a file only when phone and name agree in the same script, and in doubt none", async () => {
  const { platform, as } = openClinic();
  const put = (fullName: string, fullNameAr: string, phone = "9647701234567") =>
    putPatient(platform, { fullName, fullNameAr, phoneKey: phone });
  const mother = put("Sara Ali", "سارة علي");
  const son = put("عبد الله حسن", "");
  put("Noor Hadi", "");
  put("Noor Karim", "");
  put("فاطمة", "");
  put("فاطمة حسن", "");
  put("علي حسن", "", "9647705550000");
  const reception = as("reception");
  for (const [name, file] of [
    ["سارة", mother],
    ["Sara Ali Hussein", mother],
    ["عبدالله", son],
    ["عبدالله حسن جاسم", son],
    // Her granddaughter, and somebody whose name only begins alike.
    ["سارة حسن", undefined],
    ["Sarah Ali", undefined],
    // The other script, two whose names begin so, a girl who is called like her grandmother, and another phone.
    ["Abdullah Hasan", undefined],
    ["Noor", undefined],
    ["فاطمة حسن", undefined],
    ["علي حسن", undefined],
  ] as const) {
    const id = putBooking(platform, { name, nameAr: "" });
    const { patient, visit } = (await reception("POST", path(id, "arrive"))).body;
    expect([name, patient?.id, visit?.patientId]).toEqual([name, file, file]);
  }
});

test("staff choose among the files with the booking's phone, and taking the arrival back takes their choice back", async () => {
  const { platform, as } = openClinic();
  const mother = putPatient(platform);
  const daughter = putPatient(platform, { fullName: "زينب حسن", fullNameAr: "" });
  const stranger = putPatient(platform, { phoneKey: "9647705550000" });
  const reception = as("reception");
  const id = putBooking(platform, { name: "Zainab", nameAr: "" });
  const link = (patientId?: string) => reception("POST", path(id, "link-chart"), { patientId });
  const book = async () => (await reception("GET", "/api/staff/reservations")).body[0];

  await reception("POST", path(id, "arrive"));
  expect([(await link(stranger)).status, (await link("nobody")).status]).toEqual([400, 404]);
  const chosen = { status: 200, body: { patient: { id: daughter, fullName: "زينب حسن" } } };
  expect([await link(daughter), await link(daughter)]).toMatchObject([chosen, chosen]);
  const visits = async (patient: string) =>
    (await reception("GET", `/api/staff/patients/${patient}/visits`)).body.length;
  expect([await visits(daughter), await visits(mother)]).toEqual([1, 0]);
  // A colleague chose another one a moment later.
  expect(await link(mother)).toMatchObject({ status: 409, body: { reason: "has_other_file" } });

  await reception("POST", path(id, "unarrive"));
  expect([(await book()).patientId, await visits(daughter)]).toEqual([null, 0]);
  // Chosen before the arrival, to print a prescription, it may be the wrong one too.
  await link(mother);
  await reception("POST", path(id, "arrive"));
  expect(await visits(mother)).toBe(1);
  await reception("POST", path(id, "unarrive"));
  expect([(await book()).patientId, await visits(mother)]).toEqual([null, 0]);
});

test.each([
  ["the book", (id: string) => ["PATCH", `/api/staff/reservations/${id}`]],
  ["the review of web bookings", (id: string) => ["POST", path(id, "contact")]],
] as const)(
  "in %s, a booking that gets another person's name lets go of the first one's file",
  async (_way, edit) => {
    const { platform, as } = openClinic();
    const reception = as("reception");
    const sara = putPatient(platform);
    const rename = async (id: string, name: string, more = {}) => {
      const [method, to] = edit(id) as [string, string];
      return (await reception(method, to, { name, ...more })).body.patientId;
    };
    const id = putBooking(platform, { patientId: sara });
    // Only more of her name, and another phone of hers.
    expect(await rename(id, "Sara Ali Hussein", { mobilePhone: "07805550000" })).toBe(sara);
    expect(await rename(id, "Huda", { mobilePhone: "07701234567" })).toBeNull();
    expect((await reception("POST", path(id, "arrive"))).body).toMatchObject({ patient: null, visit: null });
    const { patient } = (await reception("POST", path(id, "link-chart"))).body;
    expect(patient).toMatchObject({ fullName: "Huda" });
    expect((await reception("GET", `/api/staff/patients/${sara}/visits`)).body).toEqual([]);
    // Now she has a file, and this phone.
    const next = putBooking(platform, { patientId: sara });
    expect(await rename(next, "Huda")).toBeNull();
    expect((await reception("POST", path(next, "arrive"))).body).toMatchObject({
      patient: { id: patient.id },
    });
  },
);

test.each(["unarrive", "cancel"])(
  "a visit stays in its file when the name is corrected, until the arrival is taken back: %s",
  async (way) => {
    const { platform, as } = openClinic();
    const reception = as("reception");
    const sara = putPatient(platform);
    const huda = putPatient(platform, { fullName: "هدى", fullNameAr: "" });
    const id = putBooking(platform, { patientId: sara });
    const booking = `/api/staff/reservations/${id}`;
    await reception("POST", path(id, "arrive"));
    expect((await reception("PATCH", booking, { name: "Huda" })).body.patientId).toBe(sara);
    if (way === "cancel") {
      expect((await reception("PATCH", booking, { status: "canceled" })).body.patientId).toBeNull();
      return;
    }
    await reception("POST", path(id, "unarrive"));
    expect((await reception("POST", path(id, "arrive"))).body).toMatchObject({ patient: null, visit: null });
    expect((await reception("POST", path(id, "link-chart"), { patientId: huda })).status).toBe(200);
  },
);

test("an arrival that was taken back stays so when a device sends it once more", async () => {
  const { platform, as } = openClinic();
  const patientId = putPatient(platform);
  const id = putBooking(platform, { patientId });
  const [phone, desk] = [as("reception"), as("owner")];
  const arrival = { clientRef: "a1" };
  await phone("POST", path(id, "arrive"), arrival);
  await desk("POST", path(id, "unarrive"));
  expect(await phone("POST", path(id, "arrive"), arrival)).toMatchObject({
    status: 200,
    body: { reservation: { id, status: "booked" }, patient: { id: patientId }, visit: null },
  });
  // They do arrive later.
  expect((await desk("POST", path(id, "arrive"), { clientRef: "a2" })).body).toMatchObject({
    reservation: { status: "arrived" },
    visit: { patientId },
  });
});

test("the visit belongs to the booking's dentist, else to the dentist who received the patient, else to the owner", async () => {
  const { platform, as } = openClinic();
  putPatient(platform);
  for (const [assignedClinicianId, person, clinician] of [
    [seats.dentist.id, "secure", seats.dentist],
    [null, "secure", seats.secure],
    [null, "reception", seats.owner],
  ] as const) {
    const id = putBooking(platform, { assignedClinicianId, shared: !assignedClinicianId });
    expect((await as(person)("POST", path(id, "arrive"))).body.visit.clinicianId).toBe(clinician.id);
  }
});

test("an arrival without a patient file opens no visit, and a booking that is not expected can't arrive", async () => {
  const { platform, as } = openClinic();
  putPatient(platform, { phoneKey: null });
  const reception = as("reception");
  const unknown = putBooking(platform, { mobilePhone: "", phoneKey: null });
  expect((await reception("POST", path(unknown, "arrive"))).body).toMatchObject({
    reservation: { status: "arrived", patientId: null },
    patient: null,
    visit: null,
  });
  expect((await reception("POST", path(unknown, "unarrive"))).body).toEqual({
    status: "booked",
    archivedVisits: 0,
  });
  for (const status of ["requested", "canceled", "no_show"]) {
    const id = putBooking(platform, { status });
    expect((await reception("POST", path(id, "arrive"))).status).toBe(409);
    expect(await reception("POST", path(id, "unarrive"))).toMatchObject({
      status: 409,
      body: { reason: "not_arrived" },
    });
  }
  expect((await as("secondOwner")("POST", path(unknown, "arrive"))).status).toBe(404);
});

test.each(["unarrive", "cancel"])(
  "%s: undoing an arrival removes its visit, its alert and the date of the first arrival",
  async (way) => {
    const { platform, as } = openClinic();
    const patientId = putPatient(platform);
    const id = putBooking(platform, { patientId, chiefComplaint: "Pain" });
    const [reception, dentist] = [as("reception"), as("dentist")];
    await reception("POST", path(id, "arrive"));

    if (way === "unarrive") {
      expect((await reception("POST", path(id, "unarrive"))).body).toEqual({
        status: "booked",
        archivedVisits: 1,
      });
      expect((await reception("POST", path(id, "unarrive"))).body).toEqual({ status: "booked", noop: true });
    } else {
      const canceled = await reception("PATCH", `/api/staff/reservations/${id}`, { status: "canceled" });
      expect(canceled.body).toMatchObject({ status: "canceled", patientId });
    }
    expect((await reception("GET", `/api/staff/patients/${patientId}/visits`)).body).toEqual([]);
    expect((await reception("GET", `/api/staff/patients/${patientId}`)).body.firstArrivedAt).toBeNull();
    const alerts = (await dentist("GET", "/api/staff/notifications")).body;
    expect(alerts.filter((alert: { type: string }) => alert.type === "arrived")).toEqual([]);
  },
);

test("undoing an arrival keeps a first arrival that another booking gave or that staff entered", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const patientId = putPatient(platform);
  const file = `/api/staff/patients/${patientId}`;
  const firstArrival = async () => (await reception("GET", file)).body.firstArrivedAt;
  const [wrong, right] = [1, 2].map(() => putBooking(platform, { patientId })) as [string, string];

  await reception("POST", path(wrong, "arrive"));
  platform.clock.advance(60_000);
  const { visit } = (await reception("POST", path(right, "arrive"))).body;
  expect(await firstArrival()).not.toBe(visit.visitDate);
  await reception("POST", path(wrong, "unarrive"));
  expect(await firstArrival()).toBe(visit.visitDate);

  const firstArrivedAt = "2024-05-01T06:00:00.000Z";
  await reception("PATCH", file, { firstArrivedAt });
  await reception("POST", path(right, "unarrive"));
  expect(await firstArrival()).toBe(firstArrivedAt);
});

test("an arrival can't be undone once its visit has content, and the answer gives the first reason", async () => {
  const { platform, as } = openClinic();
  const { store } = platform;
  // The patient has been here before, and got a prescription then.
  const patientId = putPatient(platform, { firstArrivedAt: "2024-05-01T08:00:00.000Z" });
  const prescribe = (createdAt: string) =>
    store.insert("regimens", {
      id: crypto.randomUUID(),
      clinicId: clinics.nakhla.id,
      patientId,
      drugName: "Ibuprofen",
      createdAt,
      updatedAt: createdAt,
    });
  prescribe("2025-03-09T07:00:00.000Z");
  const id = putBooking(platform, { patientId, chiefComplaint: "Pain" });
  const reception = as("reception");
  const visitId = (await reception("POST", path(id, "arrive"))).body.visit.id;
  const hangs = { id: "1", clinicId: clinics.nakhla.id, visitId, createdAt: "" };

  // From the last reason to the first, since each hides those after it.
  const steps: [string, () => void][] = [
    ["clinical_notes", () => store.update("visits", visitId, { notes: "Upper left" })],
    ["visit_closed", () => store.update("reservations", id, { status: "completed" })],
    ["invoice_no", () => store.update("visits", visitId, { invoiceNo: 7 })],
    ["rx", () => prescribe(platform.clock.iso())],
    ["mx_items", () => store.insert("mxItems", { ...hangs, kind: "drug", name: "", cost: 1 })],
    [
      "payments",
      () => {
        const { createdAt: _, ...payment } = {
          ...hangs,
          patientId,
          kind: "payment",
          amountIqd: 1,
          method: "cash",
        };
        const rest = { methodNote: "", payer: "", recipient: "", paidAtISO: "", createdAtISO: "" };
        store.insert("payments", { ...payment, ...rest });
      },
    ],
  ];
  for (const [blockedBy, happen] of steps) {
    happen();
    expect(await reception("POST", path(id, "unarrive"))).toMatchObject({
      status: 409,
      body: { reason: "visit_has_data", blockedBy },
    });
  }
  expect((await reception("GET", `/api/staff/patients/${patientId}/visits`)).body).toHaveLength(1);
});

test("a file is made from the booking of somebody who is here already, and their visit is opened once", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const id = putBooking(platform, { chiefComplaint: "Pain" });
  await reception("POST", path(id, "arrive"));
  const { patient } = (await reception("POST", path(id, "link-chart"))).body;
  expect(patient).toEqual({ id: expect.any(String), fullName: "Sara Ali" });
  expect((await reception("POST", path(id, "link-chart"))).body).toEqual({ patient });
  const file = `/api/staff/patients/${patient.id}`;
  expect((await reception("GET", file)).body).toMatchObject({
    mobilePhone: "07701234567",
    firstArrivedAt: expect.any(String),
  });
  expect((await reception("GET", `${file}/baseline`)).body).toMatchObject({ chiefComplaint: "Pain" });
  expect((await reception("GET", `${file}/visits`)).body).toHaveLength(1);

  // Not here yet: the file is linked, and the visit comes with the arrival.
  const next = putBooking(platform, { slotStart: "2025-03-10T08:00:00.000Z" });
  expect((await reception("POST", path(next, "link-chart"))).body).toEqual({ patient });
  expect((await reception("GET", `${file}/visits`)).body).toHaveLength(1);

  const unknown = putBooking(platform, { mobilePhone: "", phoneKey: null });
  expect((await reception("POST", path(unknown, "link-chart"))).status).toBe(409);
});
