/*
 * Exercises the marks on pictures through the staff's web addresses: drawing, listing, deleting
 * and showing them to the patient. A test starts with openPhoto, which opens a clinic with one
 * patient and one photo. Its helpers draw as reception and read back as a dentist, so what one
 * person stores is checked through another's eyes. Only the test of the size limit also writes
 * straight into the store, to get rows that are larger than drawing would take.
 */
import { expect, test } from "vitest";
import type { MarkShape, MediaAnnotation } from "../../../src/data/records/media.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient, putPhoto } from "../../records-fixture.ts";
import { clinics } from "../../seed/people.ts";

/**
 * Neither 0.30000000000000004 nor 1 / 3 is a round decimal, so a server that rounded the points
 * would fail the comparisons below.
 */
const arrow = { kind: "arrow", color: "cta", w: 0.006, from: [0.1, 0.30000000000000004], to: [1 / 3, 0.5] };
/**
 * The place lies on both ends of the allowed range, 0 and 1, and the spaces around the text must
 * survive.
 */
const label = { kind: "text", color: "ink", w: 0.003, x: 0, y: 1, text: " تسوّس ", size: 0.025 };

function openPhoto() {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  const mediaId = putPhoto(platform, patientId);
  const photo = `/api/staff/media/${mediaId}`;
  const path = `${photo}/annotations`;
  // The status is not checked here: after a refusal this answers the refusal's body instead of
  // marks.
  const draw = async (shapes: unknown, more: object = {}): Promise<MediaAnnotation[]> =>
    (await as("reception")("POST", path, { shapes, ...more })).body;
  const shapes = async (): Promise<MarkShape[]> =>
    (await as("dentist")("GET", path)).body.map(({ shape }: MediaAnnotation) => shape);
  return { as, platform, patientId, mediaId, photo, path, draw, shapes };
}

test("marks are stored as they were drawn, in their order, and once for each batch", async () => {
  const { as, draw, shapes } = openPhoto();
  const [first, second] = await draw([arrow, label], { clientRef: "once" });
  // addMarks reads the clock once for the batch, so both marks share a time and only their row
  // order keeps them apart.
  expect(first).toMatchObject({ shape: arrow, sharedToPatient: false, createdAt: second?.createdAt });
  expect(await draw([arrow, label], { clientRef: "once" })).toEqual([first, second]);
  // Without a clientRef the batch counts as new and is added after the others.
  await draw([{ ...arrow, color: "ok" }]);
  expect(await shapes()).toEqual([arrow, label, { ...arrow, color: "ok" }]);
  await as("reception")("DELETE", `/api/staff/media-annotations/${first?.id}`);
  expect(await shapes()).toEqual([label, { ...arrow, color: "ok" }]);
});

test("a batch with anything that can't be drawn is refused", async () => {
  const { as, path, shapes } = openPhoto();
  const dentist = as("dentist");
  const stroke = {
    kind: "freehand",
    color: "ok",
    w: 0.003,
    pts: [
      [0, 0],
      [0.5, 1],
    ],
  };
  const circle = { kind: "ellipse", color: "danger", w: 0.012, cx: 0.5, cy: 0.5, rx: 0.1, ry: 0.2 };
  // The first four are wrong as a whole. The others follow a good arrow, so one bad mark must
  // refuse the good one too.
  for (const wrong of [
    [],
    Array(41).fill(arrow),
    ["arrow"],
    undefined,
    ...[
      { ...arrow, kind: "star" },
      { ...arrow, color: "red" },
      { ...arrow, w: undefined },
      { ...arrow, to: [0.5] },
      { ...arrow, to: [0.5, 1.1] },
      { ...stroke, pts: [[0, 0]] },
      { ...stroke, pts: "0,0 1,1" },
      { ...circle, rx: null },
      { ...circle, cy: -0.1 },
      { ...label, text: "x".repeat(301) },
      { ...label, size: "large" },
      { ...arrow, more: "x".repeat(100_000) },
    ].map((mark) => [arrow, mark]),
  ]) {
    // The wrong value stands on both sides so that a failure shows which one was let through.
    expect([wrong, (await dentist("POST", path, { shapes: wrong })).status]).toEqual([wrong, 400]);
  }
  expect(await shapes()).toEqual([]);
  // The unchanged stroke and circle are accepted, so the refusals above come from the one field
  // that was altered.
  expect((await dentist("POST", path, { shapes: [stroke, circle] })).status).toBe(200);
});

test("a picture takes no more marks than a server can open at once, and shows no more of those from before", async () => {
  const { as, platform, path, mediaId, draw, shapes } = openPhoto();
  // Skips addMarks with its checks, which is how the picture can get past 10 MiB.
  const put = (id: string, mebibytes: number) => {
    const shape = { ...arrow, more: "x".repeat(mebibytes * 2 ** 20) };
    const createdAt = platform.clock.iso();
    platform.store.insert("mediaMarks", { id, mediaId, clinicId: clinics.nakhla.id, createdAt, shape });
  };
  const large = expect.objectContaining(arrow);
  put("first", 9);
  await draw([label]);
  // 9 and 2 MiB make 11, over the limit of 10. The running sum passes it at this mark, so the list
  // ends before it.
  put("from before", 2);
  expect(await shapes()).toEqual([large, label]);
  const refused = await as("reception")("POST", path, { shapes: [arrow] });
  expect(refused).toMatchObject({ status: 409, body: { messageEn: expect.stringContaining("too many") } });
  await as("reception")("DELETE", "/api/staff/media-annotations/first");
  await draw([arrow]);
  // There is one arrow, not two: addMarks inserts before it measures, so its refusal must also
  // undo the insert. The 2 MiB mark is back, because the sum is small again without the first.
  expect(await shapes()).toEqual([label, large, arrow]);
});

test("dentists can show marks to the patient, on images that the patient sees", async () => {
  const { as, photo, path, draw } = openPhoto();
  const [mark] = await draw([arrow]);
  const share = (person: "dentist" | "reception" | "secondOwner", sharedToPatient: boolean) =>
    as(person)("PATCH", `/api/staff/media-annotations/${mark?.id}`, { sharedToPatient });
  // The photo itself is still hidden, and a mark can't be seen without its picture.
  expect((await share("dentist", true)).status).toBe(409);
  await as("dentist")("PATCH", photo, { sharedToPatient: true });
  expect((await share("reception", true)).status).toBe(403);
  expect((await share("secondOwner", true)).status).toBe(404);
  expect((await share("dentist", true)).body).toEqual({ ...mark, sharedToPatient: true });
  // Marks can be hidden again at any time, even on a hidden photo.
  await as("dentist")("PATCH", photo, { sharedToPatient: false });
  expect((await share("dentist", false)).body).toEqual(mark);
  expect((await as("secondOwner")("GET", path)).status).toBe(404);
});

test("marks can be shown on a photo that the patient sees in their progress series only", async () => {
  const { as, patientId, mediaId, draw } = openPhoto();
  const dentist = as("dentist");
  const [mark] = await draw([arrow]);
  const show = async (path: string) =>
    (await dentist("PATCH", `/api/staff/${path}`, { sharedToPatient: true })).status;
  const { image } = (await dentist("POST", "/api/staff/progress-images", { mediaId, patientId })).body;
  // Being in a series is not enough: the entry in the series must be shared as well. The photo's
  // own flag stays off throughout.
  expect(await show(`media-annotations/${mark?.id}`)).toBe(409);
  expect(await show(`progress-images/${image.id}`)).toBe(200);
  expect(await show(`media-annotations/${mark?.id}`)).toBe(200);
});
