/*
 * Tests a patient's progress series through the staff routes of a test clinic. Each test calls
 * openSeries, puts files straight into the store and then works as reception would: it adds
 * photos, changes them and reads the album back. Some answers are kept and compared with later
 * ones, so the steps inside a test depend on their order. Refusals are checked by status, with
 * other seats stepping in where the right to share or the clinic matters.
 */
import { expect, test } from "vitest";
import type { ProgressImage } from "../../../src/data/records/media.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient, putPhoto } from "../../records-fixture.ts";

/**
 * The helpers are bound to one patient. `add` hands on just the image from the answer, so tests of
 * a refusal call `reception` themselves to see the status. `images` reads the first album and
 * therefore throws while the patient has none.
 */
function openSeries() {
  const clinic = openClinic();
  const { platform, as } = clinic;
  const patientId = putPatient(platform);
  const reception = as("reception");
  const add = async (mediaId: string, more: object = {}): Promise<ProgressImage> =>
    (await reception("POST", "/api/staff/progress-images", { mediaId, patientId, ...more })).body.image;
  const albums = async () => (await reception("GET", `/api/staff/patients/${patientId}/albums`)).body;
  const images = async (): Promise<ProgressImage[]> =>
    (await reception("GET", `/api/staff/albums/${(await albums())[0].id}/images`)).body;
  const photo = (row = {}) => putPhoto(platform, patientId, row);
  return { ...clinic, patientId, reception, add, albums, images, photo };
}

test("a photo is added to the series once, at the end and hidden, with the file's date at the clinic", async () => {
  const { reception, patientId, add, albums, images, photo } = openSeries();
  // Reading the albums creates none; the first photo added does.
  expect(await albums()).toEqual([]);
  // Past midnight in Baghdad.
  const late = photo({ createdAt: "2025-03-08T21:30:00.000Z" });
  const first = await add(late, { stageLabel: "Start" });
  const [album, ...others] = await albums();
  expect(album).toEqual({
    id: first.albumId,
    patientId,
    title: "Progress series",
    titleAr: "سلسلة المتابعة",
  });
  // 21:30 UTC on the 8th is 00:30 on the 9th in Baghdad, hence `capturedOn`. toEqual passes over
  // keys that are undefined, so a photo without marks may have `annotations` undefined, but an
  // empty list would fail here.
  expect(first).toEqual({
    id: first.id,
    albumId: album.id,
    r2Url: `/api/staff/media/${late}/file`,
    capturedOn: "2025-03-09",
    ...{ stageLabel: "Start", stageLabelAr: "", caption: "", captionAr: "" },
    sortOrder: 1,
    sharedToPatient: false,
  });
  const second = await add(photo());
  // Adding the same file again answers the image it already has, and the next line proves that
  // neither a third image nor a second album came of it.
  expect(await add(late)).toEqual(first);
  expect([others, await albums(), await images()]).toEqual([[], [album], [first, second]]);
  const status = await reception("GET", `/api/staff/progress-images?patientId=${patientId}`);
  expect(status.body).toEqual({ promotedMediaIds: [late, expect.any(String)], shownMediaIds: [] });
});

test("a photo's caption goes along into the series, also when it is written later, unless the image has its own", async () => {
  const { reception, add, images, photo } = openSeries();
  const [smile, plain, other] = [
    photo({ caption: "Smile", captionAr: "ابتسامة" }),
    photo(),
    photo({ caption: "Smile", captionAr: "ابتسامة" }),
  ];
  expect(await add(smile)).toMatchObject({ caption: "Smile", captionAr: "ابتسامة" });
  await add(plain);
  await add(other, { caption: "Side view" });
  // The album saves while somebody types, so for a moment the file's caption may be that of the image.
  for (const caption of ["Side view", "Side view from the left"]) {
    // After the first round the third file has the same caption as its image. The image must still
    // count as having its own, or it would follow the file to "Side view from the left" in the
    // second round.
    for (const id of [smile, plain, other]) await reception("PATCH", `/api/staff/media/${id}`, { caption });
  }
  // The two languages fall back separately: the third image keeps its own `caption` and still
  // takes `captionAr` from its file.
  expect((await images()).map(({ caption, captionAr }) => [caption, captionAr])).toEqual([
    ["Side view from the left", "ابتسامة"],
    ["Side view from the left", ""],
    ["Side view", "ابتسامة"],
  ]);
});

test("an image of the series is labelled, moved and taken out, and its file stays", async () => {
  const { reception, patientId, add, images, photo } = openSeries();
  const [file, other] = [photo(), photo()];
  const first = await add(file);
  const second = await add(other);
  const path = `/api/staff/progress-images/${first.id}`;
  // A change without fields is allowed and answers the image as it is.
  expect((await reception("PATCH", path, {})).body).toEqual(first);
  const labelled = (await reception("PATCH", path, { stageLabel: "Braces" })).body;
  expect(labelled).toEqual({ ...first, stageLabel: "Braces" });

  // Both ids are named, so the two images trade places 1 and 2.
  await reception("POST", `/api/staff/albums/${first.albumId}/reorder`, {
    orderedIds: [second.id, first.id],
  });
  expect(await images()).toEqual([
    { ...second, sortOrder: 1 },
    { ...labelled, sortOrder: 2 },
  ]);

  // Removal works differently in each direction: taking out an image leaves its file, while
  // removing a file also hides its image.
  await reception("DELETE", path);
  // When the file is removed, its image leaves the series.
  await reception("DELETE", `/api/staff/media/${other}`);
  expect(await images()).toEqual([]);
  expect((await reception("PATCH", `/api/staff/progress-images/${second.id}`, {})).status).toBe(404);
  const files = (await reception("GET", `/api/staff/patients/${patientId}/media`)).body;
  expect(files.map(({ id }: { id: string }) => id)).toEqual([file]);
});

test("the series accepts only photos of its own patient, and only dentists can show them", async () => {
  const { as, platform, patientId, reception, add, photo } = openSeries();
  const foreign = putPhoto(platform, putPatient(platform));
  // The foreign photo belongs to another patient and the pdf is no photo, so each fails one half
  // of the same condition in addImage.
  for (const mediaId of [foreign, photo({ type: "pdf" })]) {
    const answer = await reception("POST", "/api/staff/progress-images", { mediaId, patientId });
    expect(answer.status).toBe(400);
  }
  const path = `/api/staff/progress-images/${(await add(photo())).id}`;
  const share = { sharedToPatient: true };
  expect((await reception("PATCH", path, share)).status).toBe(403);
  expect((await as("dentist")("PATCH", path, share)).body.sharedToPatient).toBe(true);
  const status = await reception("GET", `/api/staff/progress-images?patientId=${patientId}`);
  // The series holds a single image, so once it is shared both lists name the same file.
  expect(status.body.shownMediaIds).toEqual(status.body.promotedMediaIds);
  expect((await as("secondOwner")("PATCH", path, {})).status).toBe(404);
});
