// Photos, X-rays and a document in the patients' files. They are drawings: `scripts/draw-demo-files.ts` makes them.
import { readFileSync } from "node:fs";
import type { MarkShape, MediaItem, ProgressImage } from "../../src/data/records/media.ts";
import { dayKeyInTz } from "../../src/data/tables/clinic-days.ts";
import { clinicZone } from "../core/clinic-time.ts";
import { keepFile } from "../core/uploads.ts";
import type { ClinicWriter } from "./clinic-writer.ts";
import { idsOf } from "./ids.ts";
import { demoPatients } from "./patients.ts";

/**
 * The numbers are given by hand and don't follow the order of the list: the X-ray report is fifth
 * but has number 8. Keep them when you move an entry.
 */
const id = idsOf("0008");

/**
 * Both captions are required but may be empty, as for two photos of sara. The fields picked from
 * MediaItem go into the media row unchanged.
 */
type DemoFile = Pick<MediaItem, "id" | "patientId" | "caption" | "captionAr"> & {
  /** In the folder `files`. */
  name: string;
  ago: number;
  lane?: "diagnostic";
  isShared?: true;
  /**
   * These are stored as not shared with the patient.
   */
  marks?: MarkShape[];
  /** Those that the patient sees too. */
  sharedMarks?: MarkShape[];
  /** Its label in the progress series. */
  stage?: Pick<ProgressImage, "stageLabel" | "stageLabelAr">;
};

const { sara, ahmed, fatima, mustafa } = demoPatients;

/**
 * `satisfies` checks each entry but keeps the exact keys, so other code can name
 * demoFiles.saraBefore and a misspelt name doesn't compile.
 */
export const demoFiles = {
  saraBefore: {
    id: id(1),
    patientId: sara.id,
    name: "smile-1.jpg",
    ago: 405,
    caption: "First visit",
    captionAr: "أول زيارة",
    isShared: true,
    sharedMarks: [
      { kind: "ellipse", color: "danger", w: 0.008, cx: 0.64, cy: 0.42, rx: 0.08, ry: 0.19 },
      { kind: "text", color: "cta", w: 0.006, x: 0.74, y: 0.17, text: "تزاحم", size: 0.07 },
    ],
    stage: { stageLabel: "Before", stageLabelAr: "قبل" },
  },
  saraAfterHalfAYear: {
    id: id(2),
    patientId: sara.id,
    name: "smile-2.jpg",
    ago: 241,
    caption: "",
    captionAr: "",
    stage: { stageLabel: "6 months", stageLabelAr: "٦ أشهر" },
  },
  saraAfterAYear: {
    id: id(3),
    patientId: sara.id,
    name: "smile-3.jpg",
    ago: 91,
    caption: "",
    captionAr: "",
    stage: { stageLabel: "11 months", stageLabelAr: "١١ شهراً" },
  },
  saraNow: {
    id: id(4),
    patientId: sara.id,
    name: "smile-4.jpg",
    ago: 31,
    caption: "Almost there",
    captionAr: "وصلنا للنهاية",
    isShared: true,
    stage: { stageLabel: "Now", stageLabelAr: "الآن" },
  },
  saraXrayReport: {
    id: id(8),
    patientId: sara.id,
    name: "xray-report.pdf",
    ago: 400,
    caption: "Report on the X-rays before the braces",
    captionAr: "تقرير الأشعة قبل التقويم",
    isShared: true,
  },
  mustafaPanorama: {
    id: id(5),
    patientId: mustafa.id,
    name: "panorama.jpg",
    ago: 19,
    lane: "diagnostic",
    caption: "Panorama",
    captionAr: "أشعة بانوراما",
    marks: [
      { kind: "ellipse", color: "danger", w: 0.006, cx: 0.07, cy: 0.5, rx: 0.07, ry: 0.13 },
      { kind: "arrow", color: "cta", w: 0.006, from: [0.25, 0.85], to: [0.12, 0.63] },
      { kind: "text", color: "cta", w: 0.006, x: 0.32, y: 0.93, text: "48 منطمر", size: 0.05 },
    ],
  },
  fatimaRootFilling: {
    id: id(6),
    patientId: fatima.id,
    name: "root-filling.jpg",
    ago: 330,
    lane: "diagnostic",
    caption: "16 after the root filling",
    captionAr: "السن 16 بعد حشو الجذور",
    isShared: true,
  },
  ahmedEstimate: {
    id: id(7),
    patientId: ahmed.id,
    name: "estimate.pdf",
    ago: 212,
    caption: "Estimate for the bridge",
    captionAr: "تقدير كلفة الجسر",
    isShared: true,
  },
} satisfies Record<string, DemoFile>;

/**
 * In the order written above, which decides the place of each file.
 */
const files: DemoFile[] = Object.values(demoFiles);

export function seedPatientFiles(writer: ClinicWriter): void {
  // The one album, made before the files because the progress images need its id. It belongs to
  // sara, so a `stage` on the file of another patient would end up in her series.
  const albumId = writer.add("albums", {
    patientId: sara.id,
    title: "Progress series",
    titleAr: "سلسلة المتابعة",
    createdAt: writer.on(-405, "18:00"),
  });
  for (const [index, file] of files.entries()) {
    // addFile takes its time from platform.clock, so it has to run inside writer.at to be dated
    // `ago` days back. Places start at 1.
    writer.at(writer.on(-file.ago, "18:00"), () => addFile(writer, file, index + 1, albumId));
  }
}

function addFile(
  { platform, clinicId, add }: ClinicWriter,
  file: DemoFile,
  place: number,
  albumId: string,
): void {
  // Whatever isn't taken out here stays in `media` and lands in the media row: the id, the
  // patient, the captions and `lane`. A new field of DemoFile that is no column has to be named
  // here, as `ago` is.
  const {
    name,
    ago: _,
    isShared: sharedToPatient = false,
    marks = [],
    sharedMarks = [],
    stage,
    ...media
  } = file;
  // Resolved against this module, so the working directory doesn't matter. A missing drawing
  // throws and stops the seeding.
  const bytes = readFileSync(new URL(`files/${name}`, import.meta.url));
  const isPdf = name.endsWith(".pdf");
  const contentType = isPdf ? "application/pdf" : "image/jpeg";
  // The bytes are kept first, because the row below needs the upload key twice, in `key` and in
  // `uploadKey`.
  const uploadKey = keepFile(platform, { clinicId, purpose: "demonstration", contentType }, bytes);
  const createdAt = platform.clock.iso();
  add("media", {
    ...media,
    type: isPdf ? "pdf" : "image",
    status: "ready",
    bytes: bytes.length,
    key: `clinic/${uploadKey}.${isPdf ? "pdf" : "jpg"}`,
    uploadKey,
    contentType,
    sharedToPatient,
    sortOrder: place,
    createdAt,
  });
  for (const shape of [...marks, ...sharedMarks]) {
    // `includes` compares by identity, and the spread keeps the same objects. An equal-looking
    // shape in `marks` therefore stays unshared.
    add("mediaMarks", { mediaId: file.id, shape, sharedToPatient: sharedMarks.includes(shape), createdAt });
  }
  // Just the four photos of sara have a stage. A step that is meant for all files has to go above
  // this line.
  if (!stage) return;
  // The day is reckoned in the zone of the clinic, since the UTC date of the same moment can be a
  // different one.
  add("progressImages", {
    ...stage,
    albumId,
    mediaId: file.id,
    capturedOn: dayKeyInTz(createdAt, clinicZone(platform, clinicId)),
    caption: file.caption,
    captionAr: file.captionAr,
    sortOrder: place,
    sharedToPatient: true,
  });
}
