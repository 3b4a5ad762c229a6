/*
 * Checks what a patient gets to see of their files, and that the preview for staff agrees with it.
 * Each test builds the same mix of shared and hidden files with openShared. The preview is asked
 * over its route, while sharedAlbums and sendSharedFile are called directly with a hand-made call.
 * The last test takes sharing away step by step, so its order matters.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import type { Call } from "../../core/route.ts";
import { putPatient, putPhoto } from "../../records-fixture.ts";
import { clinics } from "../../seed/people.ts";
import { sendSharedFile, sharedAlbums } from "./shared-media.ts";

const mark = { kind: "ellipse", color: "ok", w: 0.003, cx: 0.5, cy: 0.5, rx: 0.1, ry: 0.1 };

/** A shared photo and a hidden one, each with a shared mark. Both are in the series, which shows only the second. */
async function openShared() {
  const { platform, as } = openClinic();
  const patientId = putPatient(platform);
  const dentist = as("dentist");
  const photo = putPhoto(platform, patientId, { sharedToPatient: true, caption: "Smile" });
  const hidden = putPhoto(platform, patientId);
  // A shared report is no photo: it can be read as a file but appears in neither the gallery nor
  // an album. The pdf after it stays hidden.
  const report = putPhoto(platform, patientId, { type: "pdf", sharedToPatient: true });
  putPhoto(platform, patientId, { type: "pdf" });
  // Two marks are stored but just the first is shared, so a list that shows both fails the tests.
  const shapes = [mark, { ...mark, color: "danger" }];
  const [shown] = (await dentist("POST", `/api/staff/media/${photo}/annotations`, { shapes })).body;
  await dentist("PATCH", `/api/staff/media-annotations/${shown.id}`, { sharedToPatient: true });
  const inSeries = async (mediaId: string) =>
    (await dentist("POST", "/api/staff/progress-images", { mediaId, patientId })).body.image;
  // Sharing a file and sharing its image in the series are separate. This photo is shared as a
  // file while its image stays hidden; with the next one it is the other way round.
  await inSeries(photo);
  const { id: seriesImage, albumId } = await inSeries(hidden);
  await dentist("PATCH", `/api/staff/progress-images/${seriesImage}`, { sharedToPatient: true });
  // Holds just what the tested functions need, and the cast hides the rest. Code that starts to
  // read another field of the call finds undefined here.
  const call = { platform, who: { clinicId: clinics.nakhla.id }, headers: new Headers() } as Call<{
    clinicId: string;
  }>;
  return { platform, dentist, call, patientId, photo, hidden, report, seriesImage, albumId };
}

test("staff can see what the patient sees: shared images with shared marks", async () => {
  const { dentist, patientId, photo, hidden, seriesImage, albumId } = await openShared();
  const path = `/api/staff/progress-images/preview?patientId=${patientId}`;
  // toMatchObject allows further keys but compares the length of lists, so a second photo, album
  // or image would fail.
  expect((await dentist("GET", path)).body).toMatchObject({
    gallery: [
      {
        id: photo,
        r2Url: `/api/staff/media/${photo}/file`,
        caption: "Smile",
        captionAr: "",
        annotations: [mark],
      },
    ],
    albums: [{ id: albumId, images: [{ id: seriesImage, r2Url: `/api/staff/media/${hidden}/file` }] }],
  });
});

test("the patient gets the same, at addresses of the portal", async () => {
  const { call, patientId, photo, hidden, seriesImage, albumId } = await openShared();
  const photoTexts = { stageLabel: "", stageLabelAr: "", caption: "", captionAr: "" };
  const shown = { capturedOn: "2025-03-09", ...photoTexts };
  // toEqual is strict about keys with a value: `albumId`, `sortOrder` and the flags for sharing
  // must not reach the patient. The hidden photo has no marks, so its `annotations` may be
  // undefined.
  expect(sharedAlbums(call, patientId, "portal")).toEqual([
    {
      ...{ id: "media", title: "Gallery", titleAr: "المعرض" },
      images: [
        {
          ...shown,
          id: photo,
          r2Url: `/api/portal/media/${photo}/file`,
          caption: "Smile",
          annotations: [mark],
        },
      ],
    },
    {
      ...{ id: albumId, title: "Progress series", titleAr: "سلسلة المتابعة" },
      images: [{ ...shown, id: seriesImage, r2Url: `/api/portal/media/${hidden}/file` }],
    },
  ]);
});

test("the patient can read those files and no others", async () => {
  const { platform, dentist, call, patientId, photo, hidden, report, seriesImage } = await openShared();
  // sendSharedFile throws at once instead of returning a promise. The async wrapper turns that
  // into a rejection, which `rejects` needs.
  const read = async (mediaId: string, reader = patientId) => sendSharedFile(call, reader, mediaId).text();
  // The three are readable for different reasons: photo and report are shared themselves, the
  // hidden file through its image in the series.
  for (const seen of [photo, hidden, report]) expect(await read(seen)).toBe("picture");
  await expect(read(photo, putPatient(platform))).rejects.toThrow("404");
  await expect(read(putPhoto(platform, patientId))).rejects.toThrow("404");
  // The shared image was the one reason why this file could be read, so the file is closed with
  // it.
  await dentist("DELETE", `/api/staff/progress-images/${seriesImage}`);
  await expect(read(hidden)).rejects.toThrow("404");
  await dentist("DELETE", `/api/staff/media/${photo}`);
  await expect(read(photo)).rejects.toThrow("404");
});
