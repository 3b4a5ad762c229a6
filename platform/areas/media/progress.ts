// Series of dated photos that show how a treatment progresses. Their images are files of the patient.
import type { ProgressAlbum, ProgressImage } from "../../../src/data/records/media.ts";
import { dayKeyInTz } from "../../../src/data/tables/clinic-days.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import { flag, listOf, readFields, readGiven, text } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { badRequest } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { patientRecords } from "../patients/patients.ts";
import { refuseSharing } from "../staff/sharing.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { shapesOn } from "./media-marks.ts";
import { fileAddress, mediaRecords, type Viewer } from "./media-records.ts";
import { changeOrder, nextPlace } from "./places.ts";

/**
 * `createdAt` and `archivedAt` are columns too but no part of the record; albumsOf uses them just
 * in its SQL.
 */
const albums = new Records<ProgressAlbum>("albums", {
  id: true,
  patientId: true,
  title: true,
  titleAr: true,
});

/**
 * What is stored is the id of the file. Its address depends on who is looking and its marks can
 * change, so asImage works out both at each reading and drops `mediaId` from the answer.
 */
type StoredImage = Omit<ProgressImage, "r2Url" | "annotations"> & { mediaId: string };

/**
 * `caption` and `captionAr` are the image's own texts here. Empty means that asImage shows those
 * of the file.
 */
const images = new Records<StoredImage>("progressImages", {
  id: true,
  albumId: true,
  mediaId: true,
  capturedOn: true,
  stageLabel: true,
  stageLabelAr: true,
  caption: true,
  captionAr: true,
  sortOrder: true,
  sharedToPatient: true,
});

/**
 * The index on `mediaId` is not unique on purpose: an image that was taken out stays as an
 * archived row, and its file may then be added again as a new row. `create table if not exists`
 * leaves an existing table as it is, so a column added here does not reach a database that already
 * has the table.
 */
export const progress: Area = {
  name: "progress",
  tables: `
    create table if not exists albums (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), title text not null, titleAr text not null,
      createdAt text not null, archivedAt text
    );
    create index if not exists albumsOfPatient on albums (patientId);
    create table if not exists progressImages (
      id text primary key, clinicId text not null references clinics (id), albumId text not null references albums (id),
      mediaId text not null references media (id), capturedOn text not null,
      stageLabel text not null default '', stageLabelAr text not null default '',
      caption text not null default '', captionAr text not null default '', sortOrder integer not null,
      sharedToPatient boolean not null default false, archivedAt text
    );
    create index if not exists imagesOfAlbum on progressImages (albumId, sortOrder);
    create index if not exists imagesOfMedia on progressImages (mediaId);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // albumsOf filters by patient alone, so `own` must first settle that the caller may use this
    // patient.
    staff.get("/api/staff/patients/:id/albums", (call) =>
      albumsOf(platform, patientRecords.own(call, call.path.id).id),
    );
    staff.get("/api/staff/albums/:id/images", (call) =>
      seriesImages(platform, albums.own(call, call.path.id).id, "staff", "all"),
    );
    // The list may be partial. With live images a, b, c and `orderedIds` c, a the result is c, b,
    // a: b keeps its place. Since changeOrder gets the live images of this album, ids from other
    // albums have no effect.
    staff.post("/api/staff/albums/:id/reorder", (call) => {
      const { id } = albums.own(call, call.path.id);
      const { orderedIds } = readFields(call.body, { orderedIds: listOf(text()) });
      return changeOrder(platform, "progressImages", liveImages(platform, id), orderedIds);
    });
    // Both lists hold ids of files, not of images. A file whose image was taken out is in neither.
    staff.get("/api/staff/progress-images", (call) => {
      const { id } = patientRecords.own(call, call.query.get("patientId"));
      const inSeries = albumsOf(platform, id).flatMap((album) => liveImages(platform, album.id));
      const shown = inSeries.filter(({ sharedToPatient }) => sharedToPatient);
      return {
        promotedMediaIds: inSeries.map(({ mediaId }) => mediaId),
        shownMediaIds: shown.map(({ mediaId }) => mediaId),
      };
    });
    // addImage yields just an id and `read` builds the answer from it, so a file that was in the
    // series already is answered in the same form as a new one.
    staff.create("/api/staff/progress-images", {
      kind: "progress image",
      make: addImage,
      read: (call, id) => ({ image: asImage(platform, images.made(call, id), "staff", "all") }),
    });
    staff.patch("/api/staff/progress-images/:id", changeImage);
    staff.delete("/api/staff/progress-images/:id", (call) => images.archive(call, call.path.id));
  },
};

/**
 * The order matters beyond display, because addImage puts new images into the first album. `rowid`
 * decides between albums with the same `createdAt`.
 */
export const albumsOf = (platform: Platform, patientId: string): ProgressAlbum[] =>
  albums.list(platform, "where patientId = ? and archivedAt is null order by createdAt, rowid", patientId);

/** In the order that the staff chose, new ones last. */
export const seriesImages = (platform: Platform, albumId: string, viewer: Viewer, marks: "all" | "shared") =>
  liveImages(platform, albumId).map((image) => asImage(platform, image, viewer, marks));

/** Without a caption of its own it has its file's, which people often write when the photo is in the series already. */
function asImage(
  platform: Platform,
  { mediaId, ...image }: StoredImage,
  viewer: Viewer,
  marks: "all" | "shared",
) {
  // The query does not ask whether the file is archived; callers have dealt with that before,
  // through liveImages or `mediaRecords.own`. If no row is found, the captions become empty.
  const [file] = mediaRecords.list(platform, "where id = ?", mediaId);
  // The fallback is worked out on reading and not stored, so later changes to the file show up
  // here. Own "" with file "Smile" gives "Smile"; own "Side view" stays. Emptying an image's
  // caption brings back the file's.
  const caption = image.caption || (file?.caption ?? "");
  const captionAr = image.captionAr || (file?.captionAr ?? "");
  const r2Url = fileAddress(viewer, mediaId);
  return { ...image, caption, captionAr, r2Url, annotations: shapesOn(platform, mediaId, marks) };
}

/** Leaves out images whose file was removed. */
const liveImages = (platform: Platform, albumId: string): StoredImage[] =>
  images.list(
    platform,
    `join media on media.id = mediaId and media.archivedAt is null
     where albumId = ? and progressImages.archivedAt is null order by progressImages.sortOrder`,
    albumId,
  );

/**
 * Used for adding and for changing. `sharedToPatient` is missing on purpose: addImage does not
 * store it, and a new image starts hidden by the default of the column.
 */
const texts = { stageLabel: text(), stageLabelAr: text(), caption: text(), captionAr: text() };

/** Answers the id of the new image, or of the one that the file already has. */
function addImage(call: Call<Staff>): string {
  const { platform, who, body } = call;
  const patientId = patientRecords.own(call, body.patientId).id;
  const file = mediaRecords.own(call, body.mediaId);
  // `own` alone is not enough, since the file may belong to a different patient whom the caller
  // may also see.
  if (file.patientId !== patientId || file.type !== "image") throw badRequest("mediaId");
  const present = albumsOf(platform, patientId);
  // Looks through all live albums of the patient, not just the one that a new image would go to.
  const inSeries = present.flatMap(({ id }) => liveImages(platform, id));
  const same = inSeries.find(({ mediaId }) => mediaId === file.id);
  if (same) return same.id;
  // The oldest album takes the image; one is created when the patient has none.
  const albumId = present[0]?.id ?? addAlbum(call, patientId);
  // `capturedOn` is fixed now, as the day on which the file was created in the clinic's time zone.
  // nextPlace counts archived rows as well: with places 1, 2 and an archived 3 the new image gets
  // 4. Gaps do no harm, as only the order counts, and the new image still comes last.
  return images.add(call, {
    ...readGiven(body, texts),
    albumId,
    mediaId: file.id,
    capturedOn: dayKeyInTz(file.createdAt, clinicZone(platform, who.clinicId)),
    sortOrder: nextPlace(platform, "progressImages", "albumId", albumId),
  });
}

/**
 * `createdAt` is required by the table and decides which album comes first in albumsOf.
 */
const addAlbum = (call: Call<Staff>, patientId: string): string =>
  albums.add(call, {
    patientId,
    title: "Progress series",
    titleAr: "سلسلة المتابعة",
    createdAt: call.platform.clock.iso(),
  });

function changeImage(call: Call<Staff, "/api/staff/progress-images/:id">): ProgressImage {
  const image = images.own(call, call.path.id);
  // Refuses when the file was removed: then the image has left the series.
  mediaRecords.own(call, image.mediaId);
  const changes = readGiven(call.body, { ...texts, sharedToPatient: flag });
  // Compares the stored value with the wanted one and must run before the change is written: a
  // refusal then leaves the texts of the same request unsaved too.
  refuseSharing(call.who, image.sharedToPatient, changes.sharedToPatient);
  return asImage(call.platform, images.change(call, image.id, changes), "staff", "all");
}
