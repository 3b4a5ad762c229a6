// A patient's files, the marks drawn on them, progress series, and what the patient sees of them.
import type {
  MarkShape,
  MediaAnnotation,
  MediaItem,
  ProgressAlbum,
  ProgressImage,
  StorageUsage,
} from "../../records/media.ts";
import type { Id } from "../../records/session.ts";
import { type ClientRef, noBody, orNull, plain } from "./method.ts";

/**
 * The patient is among the fields because `recordMedia` posts to an address without one. Captions
 * and sharing are not: `updateMedia` sets them later.
 */
export type NewMedia = Pick<
  MediaItem,
  "key" | "patientId" | "type" | "lane" | "status" | "videoMode" | "bytes" | "posterUrl" | "contentType"
> & { previewUrl?: string | null };

/**
 * Which of a patient's files are in the progress series, and which of them the patient sees there. Copies that a device has
 * kept from earlier don't tell the latter.
 */
export type ProgressSeriesStatus = { promotedMediaIds: Id[]; shownMediaIds?: Id[] };

/** What the patient's portal shows of the images. */
export type PatientImagePreview = {
  /**
   * The marks are bare shapes here, not `MediaAnnotation` records, so this list isn't the place to
   * get ids for changing or archiving a mark.
   */
  gallery: { id: Id; r2Url: string; caption: string; captionAr: string; annotations: MarkShape[] }[];
  /**
   * Each album brings its images along, which otherwise takes `getProgressAlbums` and then
   * `getProgressImages` for each album.
   */
  albums: (ProgressAlbum & { images: ProgressImage[] })[];
};

/**
 * The texts that may be given when an image joins the series and edited later. Sharing isn't among
 * them; it has its own method, `setImageShared`, at the same address as the edits.
 */
type ImageTexts = Pick<ProgressImage, "stageLabel" | "stageLabelAr" | "caption" | "captionAr">;
/**
 * There is no `ok: false` to test for: a refusal makes the call fail.
 */
type Done = { ok: true };

/**
 * Files, marks, albums and progress images each have ids of their own, but all are typed `Id`, so
 * the compiler won't notice a mix-up. `addProgressSeriesImage` takes a file's id and returns a
 * progress image; sharing, editing or removing that image needs the id of the image, not of the
 * file.
 */
export const mediaMethods = {
  getMedia: plain<[patientId: Id], MediaItem[]>("GET", "/patients/{id}/media"),
  addMedia: plain<[patientId: Id, sourceUrl: string, mediaType: MediaItem["type"]], MediaItem>(
    "POST",
    "/patients/{id}/media",
    { body: (_patientId, sourceUrl, mediaType) => ({ sourceUrl, mediaType }) },
  ),
  updateMedia: plain<
    [id: Id, changes: Partial<Pick<MediaItem, "caption" | "captionAr" | "sharedToPatient">>],
    MediaItem
  >("PATCH", "/media/{id}"),
  reorderMedia: plain<[patientId: Id, orderedIds: Id[]], Done>("POST", "/patients/{id}/media/reorder", {
    // An array counts as an object, so without this it would be sent bare. ["b", "a"] goes out as
    // {"orderedIds":["b","a"]}.
    body: (_patientId, orderedIds) => ({ orderedIds }),
  }),
  removeMedia: noBody<[id: Id]>("DELETE", "/media/{id}"),
  /** To be called after the file itself is stored. */
  recordMedia: plain<[fields: NewMedia & ClientRef], MediaItem>("POST", "/media"),
  getMediaRecord: plain<[id: Id], MediaItem>("GET", "/media/{id}"),
  getStorageUsage: plain<[], StorageUsage>("GET", "/storage-usage"),

  getMediaAnnotations: plain<[mediaId: Id], MediaAnnotation[]>("GET", "/media/{id}/annotations"),
  addMediaAnnotations: plain<[mediaId: Id, shapes: readonly MarkShape[], ref?: ClientRef], MediaAnnotation[]>(
    "POST",
    "/media/{id}/annotations",
    { body: (_mediaId, shapes, ref) => ({ shapes, ...ref }) },
  ),
  setMediaAnnotationShared: orNull<[id: Id, shared: boolean], MediaAnnotation>(
    "PATCH",
    "/media-annotations/{id}",
    { body: (_id, shared) => ({ sharedToPatient: Boolean(shared) }) },
  ),
  archiveMediaAnnotation: noBody<[id: Id]>("DELETE", "/media-annotations/{id}"),

  getProgressAlbums: plain<[patientId: Id], ProgressAlbum[]>("GET", "/patients/{id}/albums"),
  getProgressImages: plain<[albumId: Id], ProgressImage[]>("GET", "/albums/{id}/images"),
  setImageShared: orNull<[id: Id, shared: boolean], ProgressImage>("PATCH", "/progress-images/{id}", {
    // `Boolean` keeps the key in the request: an undefined value would vanish from the JSON, and
    // the change with it.
    body: (_id, shared) => ({ sharedToPatient: Boolean(shared) }),
  }),
  updateProgressImage: orNull<[id: Id, changes?: Partial<ImageTexts>], ProgressImage>(
    "PATCH",
    "/progress-images/{id}",
    { body: (_id, changes = {}) => changes },
  ),
  reorderProgressImages: plain<[albumId: Id, orderedIds: Id[]], Done>("POST", "/albums/{id}/reorder", {
    // These are ids of progress images, unlike in `reorderMedia`, which takes those of files.
    body: (_albumId, orderedIds) => ({ orderedIds }),
  }),
  getProgressSeriesStatus: plain<[patientId: Id], ProgressSeriesStatus>(
    "GET",
    "/progress-images?patientId={id}",
  ),
  addProgressSeriesImage: plain<[mediaId: Id, patientId: Id, texts?: Partial<ImageTexts>], ProgressImage>(
    "POST",
    "/progress-images",
    {
      // Neither id is in the path, so both go here. The file comes before the patient, the reverse
      // of `addMedia`; swapped ids would still compile.
      body: (mediaId, patientId, texts) => ({ mediaId, patientId, ...texts }),
      // The new image comes wrapped in an object; whatever else the answer holds is dropped.
      pick: ({ image }) => image,
    },
  ),
  removeProgressImage: noBody<[id: Id]>("DELETE", "/progress-images/{id}"),
  getPatientImagePreview: plain<[patientId: Id], PatientImagePreview>(
    "GET",
    "/progress-images/preview?patientId={id}",
  ),
};
