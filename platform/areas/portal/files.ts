// The photos and reports that the clinic shares with a patient.
import type { SharedAlbum } from "../../../src/data/records/portal.ts";
import type { Area } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import { reportsFor, sendSharedFile, sharedAlbums } from "../media/shared-media.ts";
import { seenByPatient } from "../staff/sharing.ts";
import { portalRoutes } from "./patient-access.ts";

/**
 * The patient comes from the session in `call.who`, not from the address. An id in the path is
 * therefore looked up among that patient's files.
 */
export const portalFiles: Area = {
  name: "portal-files",
  routes(app, platform) {
    const patient = portalRoutes(app, platform);
    // The list leaves out the images, which have a route of their own.
    patient.get("/api/portal/albums", (call): SharedAlbum[] =>
      sharedAlbums(call, call.who.patientId, "portal").map(({ images: _, ...album }) => album),
    );
    // The album is searched for in the patient's own shared albums, so an unknown id and somebody
    // else's both answer 404.
    patient.get("/api/portal/albums/:id/images", (call) => {
      const albums = sharedAlbums(call, call.who.patientId, "portal");
      const album = albums.find(({ id }) => id === call.path.id);
      if (!album) throw notFound();
      return album.images;
    });
    patient.get("/api/portal/media/reports", (call) =>
      seenByPatient(reportsFor(call, call.who.patientId, "portal")),
    );
    // Both ids are handed over: the file's id alone would not tell whether this patient may have
    // it.
    patient.get("/api/portal/media/:id/file", (call) =>
      sendSharedFile(call, call.who.patientId, call.path.id),
    );
  },
};
