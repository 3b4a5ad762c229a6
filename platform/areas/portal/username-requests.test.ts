import { expect, test } from "vitest";
import { clinics, seats } from "../../seed/people.ts";
import { openClinic } from "../../test-clinic.ts";
import { putPatient } from "../../test-records.ts";

const path = "/api/staff/username-requests";

function openWithRequest() {
  const clinic = openClinic();
  const { platform } = clinic;
  const request = {
    id: crypto.randomUUID(),
    status: "open",
    phone: "0770 123 4567",
    patientId: putPatient(platform),
    createdAt: platform.clock.iso(),
  };
  platform.store.insert("usernameRequests", { ...request, clinicId: clinics.nakhla.id });
  return { ...clinic, request };
}

test("the desk reads the requests and resolves them; what a colleague has resolved stays theirs", async () => {
  const { as, platform, request } = openWithRequest();
  const resolved = { ...request, status: "resolved" };
  expect((await as("reception")("GET", path)).body).toEqual([request]);
  for (const person of ["reception", "owner"] as const) {
    const answer = await as(person)("POST", `${path}/${request.id}/resolve`);
    expect(answer).toMatchObject({ status: 200, body: resolved });
  }
  expect((await as("owner")("GET", path)).body).toEqual([resolved]);
  const by = platform.store.all("select resolvedBy from usernameRequests");
  expect(by).toEqual([{ resolvedBy: seats.reception.id }]);
});

test("dentists and other clinics neither read nor resolve them", async () => {
  const { as, request } = openWithRequest();
  expect((await as("dentist")("GET", path)).status).toBe(403);
  expect((await as("dentist")("POST", `${path}/${request.id}/resolve`)).status).toBe(403);
  expect((await as("secondOwner")("GET", path)).body).toEqual([]);
  expect((await as("secondOwner")("POST", `${path}/${request.id}/resolve`)).status).toBe(404);
});
