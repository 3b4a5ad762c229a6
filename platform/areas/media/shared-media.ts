// Which files a patient sees: the shared photos and reports, with the shared marks only. The portal shows them, and the
// staff can look first.
import type { SharedAlbum, SharedImage, SharedReport } from "../../../src/data/records/portal.ts";
import { dayKeyInTz } from "../../../src/data/tables/clinic-days.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { Area } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { patientRecords } from "../patients/patients.ts";
import { staffRoutes } from "../staff/staff-access.ts";
import { shapesOn } from "./media-marks.ts";
import { fileAddress, filesOf, mediaRecords, sendMedia, type Viewer } from "./media-records.ts";
import { albumsOf, isShownInSeries, seriesImages } from "./progress.ts";

export const sharedMedia: Area = {
  name: "shared-media",
  routes(app, platform) {
    staffRoutes(app, platform).get("/api/staff/progress-images/preview", (call) => {
      const { id } = patientRecords.own(call, call.query.get("patientId"));
      return {
        gallery: sharedPhotos(call, id, "staff").map(({ id, r2Url, caption, annotations = [] }) => ({
          id,
          r2Url,
          caption,
          annotations,
        })),
        albums: sharedSeries(call, id, "staff"),
      };
    });
  },
};

/** The caller is the patient, or staff of the same clinic. */
type Asking = Call<{ clinicId: string }>;

/** The album of the patient's shared photos. It stands beside the albums of the progress series. */
const gallery = { id: "media", title: "Gallery", titleAr: "المعرض" };

/** The albums that have something for the patient to see, the gallery first. */
export function sharedAlbums(
  call: Asking,
  patientId: string,
  viewer: Viewer,
): (SharedAlbum & { images: SharedImage[] })[] {
  const photos = sharedPhotos(call, patientId, viewer);
  const series = sharedSeries(call, patientId, viewer).map(({ id, title, titleAr, images }) => ({
    id,
    title,
    titleAr,
    images: images.map(({ albumId: _a, sortOrder: _o, sharedToPatient: _s, ...image }) => image),
  }));
  return photos.length > 0 ? [{ ...gallery, images: photos }, ...series] : series;
}

function sharedPhotos({ platform, who }: Asking, patientId: string, viewer: Viewer): SharedImage[] {
  const zone = clinicZone(platform, who.clinicId);
  const photos = filesOf(platform, patientId).filter((file) => file.sharedToPatient && file.type === "image");
  return photos.map(({ id, createdAt, caption, captionAr }) => ({
    id,
    r2Url: fileAddress(viewer, id),
    capturedOn: dayKeyInTz(createdAt, zone),
    stageLabel: "",
    stageLabelAr: "",
    caption,
    captionAr,
    annotations: shapesOn(platform, id, "shared"),
  }));
}

function sharedSeries({ platform }: Asking, patientId: string, viewer: Viewer) {
  const series = albumsOf(platform, patientId).map((album) => ({
    ...album,
    images: seriesImages(platform, album.id, viewer, "shared").filter((image) => image.sharedToPatient),
  }));
  return series.filter(({ images }) => images.length > 0);
}

export function sharedReports({ platform }: Asking, patientId: string, viewer: Viewer): SharedReport[] {
  const reports = filesOf(platform, patientId).filter(
    (file) => file.sharedToPatient && file.type !== "image",
  );
  return reports.map(({ id, type, contentType, caption, captionAr, createdAt, bytes }) => ({
    id,
    type,
    contentType,
    caption,
    captionAr,
    createdAt,
    bytes,
    url: fileAddress(viewer, id),
  }));
}

/** Sends a file that the patient may see; 404 for any other. */
export function sendSharedFile(call: Asking, patientId: string, mediaId: string): Response {
  const file = mediaRecords.own(call, mediaId);
  const isShown = file.sharedToPatient || isShownInSeries(call.platform, file.id);
  if (file.patientId !== patientId || !isShown) throw notFound();
  return sendMedia(call, file);
}
