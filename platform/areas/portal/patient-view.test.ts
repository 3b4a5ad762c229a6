/*
 * Checks the page on which staff see a patient's portal through the patient's eyes. `openFile`
 * fills one record through the staff routes and the fixtures, and answers the ids together with a
 * `view` that reads the page anew on every call. The tests then hide things, break a table or ask
 * as someone else, and compare the page with the portal itself. Hidden entries stay on the staff's
 * page with `visible` false, while the portal drops them.
 */
import { expect, test, vi } from "vitest";
import type { PatientView } from "../../../src/data/records/portal.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putBooking, putPhoto } from "../../records-fixture.ts";
import { putPortalPatient, signIn } from "./patient-fixture.ts";

/**
 * Sent as a shape and expected back unchanged among the annotations.
 */
const mark = { kind: "ellipse", color: "ok", w: 0.003, cx: 0.5, cy: 0.5, rx: 0.1, ry: 0.1 };

/** One of everything that a patient can see, all of it shown. The photo is in the progress series, too. */
async function openFile() {
  const clinic = openClinic();
  const { platform } = clinic;
  const patientId = putPortalPatient(platform);
  const dentist = clinic.as("dentist");
  // Answers the body without looking at the status, so a refused request shows up later, as a
  // missing id or entry.
  const add = async (path: string, body: object) => (await dentist("POST", `/api/staff/${path}`, body)).body;
  const text = { title: "Ice", titleAr: "ثلج", body: "Ten minutes", bodyAr: "عشر دقائق" };
  const advice = await add("advice", { patientId, kind: "post_op", ...text, shareToPatient: true });
  const line = { patientId, drugName: "Amoxicillin", instructions: "With water", shareToPatient: true };
  const medicine = await add("regimens", line);
  const photo = putPhoto(platform, patientId, { sharedToPatient: true, captionAr: "الابتسامة" });
  const report = putPhoto(platform, patientId, { type: "pdf", sharedToPatient: true, caption: "Bridge" });
  // Two marks are drawn, and the next line shares only the first. The red one stays with the
  // staff, which is why the view expects `[mark]` and not both.
  const [shown] = await add(`media/${photo}/annotations`, { shapes: [mark, { ...mark, color: "danger" }] });
  await dentist("PATCH", `/api/staff/media-annotations/${shown.id}`, { sharedToPatient: true });
  // The same photo enters the progress series as an entry with its own id and its own share flag.
  // Sharing or hiding the photo in one place does not stand for the other.
  const { image } = await add("progress-images", { mediaId: photo, patientId });
  // The label is put before the photo's caption in the view: "قبل" and "الابتسامة" become "قبل ·
  // الابتسامة".
  const inSeries = { sharedToPatient: true, stageLabelAr: "قبل" };
  await dentist("PATCH", `/api/staff/progress-images/${image.id}`, inSeries);
  await add(`patients/${patientId}/plan-steps`, { stage: "current", title: "Braces" });
  putBooking(platform, { patientId, chiefComplaint: "Pain" });
  // A visit that was called off is still listed among the upcoming ones, with a kind that says so.
  const calledOff = { status: "canceled", calledOff: true };
  putBooking(platform, { patientId, slotStart: "2025-03-12T08:00:00.000Z", ...calledOff });

  const address = `/api/staff/patients/${patientId}/patient-view`;
  const view = async (): Promise<PatientView> => (await dentist("GET", address)).body;
  return { clinic, dentist, address, view, advice, medicine, photo, report, image };
}

test("staff see what the patient sees, at addresses for staff and with the marks that are shown", async () => {
  const { view, advice, medicine, photo, report, image } = await openFile();
  // The sections are taken out so that the rest can be compared exactly, while the sections are
  // only matched on the fields that matter.
  const { sections, ...rest } = await view();
  // The gallery counts 2 for one photo: once in the media album and once in the progress series.
  expect(rest).toEqual({
    canEdit: true,
    partial: false,
    partialSections: [],
    counts: { advice: 1, regimens: 1, gallery: 2, reports: 1 },
  });
  // Both gallery entries lead to this one file, at the staff's address and not the portal's, since
  // a staff member has no patient session.
  const src = `/api/staff/media/${photo}/file`;
  // Extra fields are allowed here, but the lists must have exactly these lengths, so an additional
  // visit or photo would fail.
  expect(sections).toMatchObject({
    upcoming: [
      {
        dateKey: "2025-03-09",
        time: "11:00",
        status: "booked",
        title: "First visit",
        titleAr: "الزيارة الأولى",
      },
      { dateKey: "2025-03-12", status: "canceled", kind: "called_off" },
    ],
    plan: { planEn: "Braces", planAr: "Braces" },
    advice: [{ id: advice.id, title: "Ice", titleAr: "ثلج", body: "Ten minutes", bodyAr: "عشر دقائق" }],
    regimens: [{ id: medicine.id, instructionsEn: "With water", status: "active", visible: true }],
    gallery: [
      { id: photo, albumId: "media", src, captionAr: "الابتسامة", annotations: [mark], visible: true },
      {
        id: image.id,
        albumId: image.albumId,
        src,
        captionAr: "قبل · الابتسامة",
        annotations: [mark],
        visible: true,
      },
    ],
    reports: [{ id: report, type: "pdf", caption: "Bridge", visible: true }],
  });
});

test("what a dentist hides is gone from the portal, and staff still find it", async () => {
  const { clinic, dentist, view, advice, medicine, photo, report, image } = await openFile();
  const patient = await signIn(clinic);
  // Answers the number of entries in the order of `paths`. The albums are counted, not their
  // photos: at first there are 2, the media album and the progress series.
  const seen = async () => {
    const paths = ["advice", "regimens", "albums", "media/reports"];
    const answers = paths.map(async (path) => (await patient("GET", `/api/portal/${path}`)).body.length);
    return Promise.all(answers);
  };
  expect(await seen()).toEqual([1, 1, 2, 1]);
  const hide = async (path: string, flag: object) =>
    expect((await dentist("PATCH", `/api/staff/${path}`, flag)).status).toBe(200);
  await hide(`advice/${advice.id}`, { shareToPatient: false });
  // The medicine is hidden by its status while its share flag stays on: `visible` is true only for
  // a shared medicine that is also active.
  await hide(`regimens/${medicine.id}`, { status: "stopped" });
  await hide(`media/${photo}`, { sharedToPatient: false });
  await hide(`media/${report}`, { sharedToPatient: false });
  // The photo's own flag is already off, but the series has a separate one, and each has to be
  // turned off for both albums to go.
  await hide(`progress-images/${image.id}`, { sharedToPatient: false });

  expect(await seen()).toEqual([0, 0, 0, 0]);
  const { counts, sections } = await view();
  // The counts cover what the patient sees, so they are 0 although the sections still hold the
  // entries.
  expect(counts).toEqual({ advice: 0, regimens: 0, gallery: 0, reports: 0 });
  // The visits and the plan are left out because the check below needs lists whose entries carry
  // `visible`. The plan is an object, not a list.
  const { upcoming: _, plan: _p, ...hidden } = sections;
  // Five entries remain: one advice, one medicine, two in the gallery and one report.
  expect(Object.values(hidden).flatMap((items) => items.map(({ visible }) => visible))).toEqual(
    Array(5).fill(false),
  );
});

test("a section that can't be read is named, and the others are there", async () => {
  const { clinic, view } = await openFile();
  // Keeps the expected error out of the test's output and records it for the check below.
  const told = vi.spyOn(console, "error").mockImplementation(() => {});
  // Without its table the query for advice throws, while the other sections don't need it.
  clinic.platform.store.exec("alter table advice rename to mislaid");
  const { partial, partialSections, sections } = await view();
  // The section is an empty list, just as for a patient without advice. Only `partialSections`
  // tells the two apart.
  expect([partial, partialSections, sections.advice]).toEqual([true, ["advice"], []]);
  expect(sections.regimens).toHaveLength(1);
  // One failed section is logged once. The spy is then removed, so later tests write to the real
  // console.
  expect(told).toHaveBeenCalledOnce();
  told.mockRestore();
});

test("the desk may look but not change, and another clinic sees nothing", async () => {
  const { clinic, address } = await openFile();
  // The reception gets the page, and `canEdit` tells it that hiding and sharing are not for the
  // desk.
  expect((await clinic.as("reception")("GET", address)).body.canEdit).toBe(false);
  expect((await clinic.as("owner")("GET", address)).body.canEdit).toBe(true);
  // The owner of another clinic gets 404, not 403, so the answer doesn't tell that the patient
  // exists.
  expect((await clinic.as("secondOwner")("GET", address)).status).toBe(404);
});
