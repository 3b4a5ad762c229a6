// Which files a patient sees: the shared photos and reports, with the shared marks only. The portal shows them, and the
// staff can look first, also at what is hidden.
import type { SharedAlbum, SharedImage, SharedReport, Visible } from "../../../src/data/records/portal.ts";
import { dayKeyInTz } from "../../../src/data/tables/clinic-days.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { Area } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { patientRecords } from "../patients/patients.ts";
import { seenByPatient } from "../staff/sharing.ts";
import { staffRoutes } from "../staff/staff-access.ts";
import { shapesOn } from "./media-marks.ts";
import {
  fileAddress,
  filesOf,
  isSeenByPatient,
  mediaRecords,
  sendMedia,
  type Viewer,
} from "./media-records.ts";
import { albumsOf, seriesImages } from "./progress.ts";

export const sharedMedia: Area = {
  name: "shared-media",
  routes(app, platform) {
    staffRoutes(app, platform).get("/api/staff/progress-images/preview", (call) => {
      const { id } = patientRecords.own(call, call.query.get("patientId"));
      const series = seriesFor(call, id, "staff").map((album) => ({
        ...album,
        images: album.images.filter((image) => image.sharedToPatient),
      }));
      return {
        gallery: seenByPatient(photosFor(call, id, "staff")).map(
          ({ id, r2Url, caption, captionAr, annotations = [] }) => ({
            id,
            r2Url,
            caption,
            captionAr,
            annotations,
          }),
        ),
        albums: series.filter(({ images }) => images.length > 0),
      };
    });
  },
};

/** The caller is the patient, or staff of the same clinic. */
type Asking = Call<{ clinicId: string }>;

type Album<Image> = SharedAlbum & { images: Image[] };

/** The album of the patient's photos. It stands beside the albums of the progress series. */
const gallery = { id: "media", title: "Gallery", titleAr: "المعرض" };

/** The albums that have something for the patient to see, the gallery first. */
export const sharedAlbums = (call: Asking, patientId: string, viewer: Viewer): Album<SharedImage>[] =>
  albumsFor(call, patientId, viewer)
    .map((album) => ({ ...album, images: seenByPatient(album.images) }))
    .filter(({ images }) => images.length > 0);

/** The same albums with all their images, also those that are hidden from the patient. */
export function albumsFor(call: Asking, patientId: string, viewer: Viewer): Album<SharedImage & Visible>[] {
  const series = seriesFor(call, patientId, viewer).map(({ id, title, titleAr, images }) => ({
    id,
    title,
    titleAr,
    images: images.map(({ albumId: _a, sortOrder: _o, sharedToPatient: visible, ...image }) => ({
      ...image,
      visible,
    })),
  }));
  return [{ ...gallery, images: photosFor(call, patientId, viewer) }, ...series];
}

function photosFor({ platform, who }: Asking, patientId: string, viewer: Viewer): (SharedImage & Visible)[] {
  const zone = clinicZone(platform, who.clinicId);
  const photos = filesOf(platform, patientId).filter(({ type }) => type === "image");
  return photos.map(({ id, createdAt, caption, captionAr, sharedToPatient }) => ({
    id,
    r2Url: fileAddress(viewer, id),
    capturedOn: dayKeyInTz(createdAt, zone),
    stageLabel: "",
    stageLabelAr: "",
    caption,
    captionAr,
    annotations: shapesOn(platform, id, "shared"),
    visible: sharedToPatient,
  }));
}

const seriesFor = ({ platform }: Asking, patientId: string, viewer: Viewer) =>
  albumsOf(platform, patientId).map((album) => ({
    ...album,
    images: seriesImages(platform, album.id, viewer, "shared"),
  }));

/** Also those that are hidden from the patient. Videos can't be shown to patients. */
export function reportsFor(
  { platform }: Asking,
  patientId: string,
  viewer: Viewer,
): (SharedReport & Visible)[] {
  const reports = filesOf(platform, patientId).filter(({ type }) => type !== "image" && type !== "video");
  return reports.map(({ id, type, contentType, caption, captionAr, createdAt, bytes, sharedToPatient }) => ({
    id,
    type,
    contentType,
    caption,
    captionAr,
    createdAt,
    bytes,
    url: fileAddress(viewer, id),
    visible: sharedToPatient,
  }));
}

/** Sends a file that the patient may see; 404 for any other. */
export function sendSharedFile(call: Asking, patientId: string, mediaId: string): Response {
  const file = mediaRecords.own(call, mediaId);
  if (file.patientId !== patientId || !isSeenByPatient(call.platform, file.id)) throw notFound();
  return sendMedia(call, file);
}
