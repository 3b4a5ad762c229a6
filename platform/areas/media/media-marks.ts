// Marks that the staff draw on images.
import {
  LONGEST_MARK,
  MARK_INKS,
  MARK_KINDS,
  MAX_NEW_MARKS,
  type MarkShape,
  type MediaAnnotation,
} from "../../../src/data/records/media.ts";
import {
  anyObject,
  finiteNumber,
  flag,
  keptWhole,
  listOf,
  oneOf,
  type Reader,
  readChange,
  readFields,
  text,
} from "../../core/fields.ts";
import { MEBIBYTE } from "../../core/file-kinds.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { refuseSharing } from "../staff/sharing.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { isSeenByPatient, mediaRecords } from "./media-records.ts";

const marks = new Records<MediaAnnotation>("mediaMarks", {
  id: true,
  mediaId: true,
  shape: true,
  sharedToPatient: true,
  createdAt: true,
});

export const mediaMarks: Area = {
  name: "media-marks",
  tables: `
    create table if not exists mediaMarks (
      id text primary key, clinicId text not null references clinics (id), mediaId text not null references media (id),
      batchId text, shape json not null, sharedToPatient boolean not null default false,
      createdAt text not null, archivedAt text
    );
    create index if not exists marksOfMedia on mediaMarks (mediaId);
    create index if not exists marksOfBatch on mediaMarks (batchId);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/media/:id/annotations", (call) =>
      marksOn(platform, mediaRecords.own(call, call.path.id).id),
    );
    staff.create("/api/staff/media/:id/annotations", {
      kind: "marks",
      make: addMarks,
      read: (_call, batchId) => marks.list(platform, "where batchId = ? order by rowid", batchId),
    });
    staff.patch("/api/staff/media-annotations/:id", shareMark);
    staff.delete("/api/staff/media-annotations/:id", (call) => marks.archive(call, call.path.id));
  },
};

/** On one image. With more of them, opening it would take up the whole server's memory. */
const MAX_MARKS_BYTES = 10 * MEBIBYTE;

/** Each mark's id, with the bytes of all marks up to it. Besides its shape, each has some 200 for ids, time and names. */
const SIZES = `
  select id, sum(200 + octet_length(shape)) over (order by createdAt, rowid) as bytes
  from mediaMarks where mediaId = ? and archivedAt is null`;

/** In the order in which they were drawn, so that later ones lie on top. */
const marksOn = (platform: Platform, mediaId: string): MediaAnnotation[] =>
  marks.list(
    platform,
    `where id in (select id from (${SIZES}) where bytes <= ?) order by createdAt, rowid`,
    mediaId,
    MAX_MARKS_BYTES,
  );

/** The shapes drawn on the image, for the staff or for its patient; undefined when there are none. */
export function shapesOn(
  platform: Platform,
  mediaId: string,
  which: "all" | "shared",
): MarkShape[] | undefined {
  const seen = marksOn(platform, mediaId).filter((mark) => which === "all" || mark.sharedToPatient);
  return seen.length > 0 ? seen.map(({ shape }) => shape) : undefined;
}

/** Of the image's width or height. */
const fraction = finiteNumber(0, 1);
const point = listOf(fraction, 2, 2);

/** What each kind of mark can't be drawn without. */
const fieldsOf = {
  freehand: { pts: listOf(point, 2) },
  arrow: { from: point, to: point },
  ellipse: { cx: fraction, cy: fraction, rx: fraction, ry: fraction },
  text: { x: fraction, y: fraction, text: text(LONGEST_MARK), size: fraction },
};

const shape: Reader<MarkShape> = keptWhole((value) => {
  const drawn = anyObject(value);
  const kind = oneOf(...MARK_KINDS)(drawn.kind);
  readFields(drawn, { color: oneOf(...MARK_INKS), w: fraction, ...fieldsOf[kind] });
  return drawn as MarkShape;
});

/** Answers the id of the batch. */
function addMarks(call: Call<Staff, "/api/staff/media/:id/annotations">): string {
  const mediaId = mediaRecords.own(call, call.path.id).id;
  const { shapes } = readFields(call.body, { shapes: listOf(shape, 1, MAX_NEW_MARKS) });
  const batch = { mediaId, batchId: crypto.randomUUID(), createdAt: call.platform.clock.iso() };
  for (const shape of shapes) marks.add(call, { ...batch, shape });
  const { bytes = 0 } =
    call.platform.store.get<{ bytes: number }>(`select max(bytes) as bytes from (${SIZES})`, mediaId) ?? {};
  if (bytes > MAX_MARKS_BYTES) {
    throw new Refusal(409, "too_many_marks", {
      messageAr: "لم تُحفظ العلامات، فعلى هذه الصورة علامات كثيرة. احذف بعضها أولاً.",
      messageEn: "These marks were not saved: the picture has too many. Delete some first.",
    });
  }
  return batch.batchId;
}

function shareMark(call: Call<Staff, "/api/staff/media-annotations/:id">): MediaAnnotation {
  const mark = marks.own(call, call.path.id);
  const { sharedToPatient } = readChange(call, { sharedToPatient: flag });
  refuseSharing(call.who, mark.sharedToPatient, sharedToPatient);
  if (sharedToPatient && !isSeenByPatient(call.platform, mark.mediaId)) {
    throw new Refusal(409, "image_not_shared");
  }
  return marks.change(call, mark.id, { sharedToPatient });
}
