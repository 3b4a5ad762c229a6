/*
 * Puts shared and unshared files in one patient's record and asks for them over HTTP as that
 * patient, as a second patient and without a cookie.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putPhoto } from "../../records-fixture.ts";
import { putPortalPatient, signIn } from "./patient-fixture.ts";

test("a patient can open the photos and reports that are shared with them, and nobody else can", async () => {
  const clinic = openClinic();
  const { platform } = clinic;
  const patientId = putPortalPatient(platform);
  putPortalPatient(platform, { username: "noor1" });
  // Both have sessions, so what separates them below is whose files they ask for, not whether they
  // are signed in.
  const [sara, noor] = [await signIn(clinic), await signIn(clinic, "noor1")];
  expect((await sara("GET", "/api/portal/albums")).body).toEqual([]);

  const photo = putPhoto(platform, patientId, { sharedToPatient: true });
  const report = putPhoto(platform, patientId, { sharedToPatient: true, type: "pdf" });
  const hidden = putPhoto(platform, patientId);
  expect((await sara("GET", "/api/portal/albums")).body).toEqual([
    { id: "media", title: "Gallery", titleAr: "المعرض" },
  ]);
  const images = (await sara("GET", "/api/portal/albums/media/images")).body;
  const reports = (await sara("GET", "/api/portal/media/reports")).body;
  expect([images, reports]).toMatchObject([[{ id: photo }], [{ id: report, type: "pdf", bytes: 7 }]]);

  // The addresses come out of the lists, so a list that names a wrong one fails here. The added
  // query must not change which file is sent. A stranger gets 401, a signed-in patient without the
  // file 404.
  for (const address of [images[0].r2Url, `${reports[0].url}?retry=1`]) {
    expect((await sara("GET", address)).body).toBe("picture");
    expect((await noor("GET", address)).status).toBe(404);
    expect((await clinic.ask("GET", address)).status).toBe(401);
  }
  // This photo is Sara's own, so it is the missing share that hides it.
  expect((await sara("GET", images[0].r2Url.replace(photo, hidden))).status).toBe(404);
  // Nothing is shared with Noor, so her list of albums is empty and even the id "media" is not
  // found.
  expect((await noor("GET", "/api/portal/albums/media/images")).status).toBe(404);
});
