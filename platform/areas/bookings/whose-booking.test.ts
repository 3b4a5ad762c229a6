import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putColleague, putService } from "../../records-fixture.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";

const FOR_YUSUF = "لابني يوسف، ٧ سنوات، عنده خراج";

/** Ahmed has signed in to his portal, and the clinic offers a visit there. */
async function openForAhmed(settings = {}) {
  const clinic = openClinic(settings);
  const { platform } = clinic;
  const ahmed = putPortalPatient(platform, { fullName: "Ahmed Hassan", fullNameAr: "أحمد حسن", sex: "male" });
  const [serviceId, teamId] = [putService(platform), putColleague(platform)];
  const portal = await signIn(clinic);
  const reception = clinic.as("reception");
  const wish = { op: "create", serviceId, teamId, dateKey: "2025-03-10", time: "10:00", note: FOR_YUSUF };
  const book = async (wanted = {}): Promise<string> =>
    (await portal("POST", "/api/portal/booking", { ...wish, ...wanted })).body.id;
  const read = async (id: string) => (await reception("GET", `/api/staff/reservations?id=${id}`)).body;
  const act = async (id: string, step: string, body?: object) =>
    (await reception("POST", `/api/staff/reservations/${id}/${step}`, body)).body;
  const change = async (id: string, changes: object) =>
    (await reception("PATCH", `/api/staff/reservations/${id}`, changes)).body;
  const upcoming = async () =>
    (await portal("GET", "/api/portal/upcoming")).body.map((visit: { id: string }) => visit.id);
  const visitsOf = async (patientId: string) =>
    (await reception("GET", `/api/staff/patients/${patientId}/visits`)).body;
  return { ...clinic, ahmed, portal, reception, book, read, act, change, upcoming, visitsOf };
}

test("a child who was booked in his father's portal gets his own file, and one press still records the arrival", async () => {
  const { ahmed, book, act, change, upcoming, visitsOf } = await openForAhmed();
  const id = await book();
  expect(await act(id, "arrive")).toMatchObject({
    reservation: { status: "arrived", patientId: null, perhapsOf: ahmed, name: "Ahmed Hassan" },
    patient: null,
    visit: null,
  });
  expect([await visitsOf(ahmed), await upcoming()]).toEqual([[], [id]]);
  expect(await change(id, { name: "يوسف أحمد", isSamePatient: false })).toMatchObject({
    ...{ patientId: null, perhapsOf: null, name: "يوسف أحمد" },
  });
  const { patient } = await act(id, "link-chart", { isNew: true });
  expect(patient.fullName).toBe("يوسف أحمد");
  expect(await visitsOf(patient.id)).toHaveLength(1);
  expect([await visitsOf(ahmed), await upcoming()]).toEqual([[], [id]]);
});
