// A patient's files, the marks drawn on them, and progress series.
import type { DayKey, Id, Iso } from "./session.ts";

/** Of an image: a photo, or a radiograph or scan. */
export const MEDIA_LANES = ["general", "diagnostic"] as const;
export type MediaLane = (typeof MEDIA_LANES)[number];

/** The qualities to which the clinic can reduce a video. */
export const VIDEO_QUALITIES = ["720p", "480p"] as const;
export type VideoQuality = (typeof VIDEO_QUALITIES)[number];

export type MediaItem = {
  id: Id;
  patientId: Id;
  type: "image" | "video" | "pdf" | "diagnostic" | "attachment";
  lane: MediaLane | null;
  status: "ready" | "processing";
  bytes: number;
  /** Where it is stored. Only what is below "clinic/" can be shared with the patient. */
  key: string;
  contentType: string | null;
  caption: string;
  captionAr: string;
  /** Of an image the picture, of a video its poster; of a pdf, diagnostic or attachment the file itself. */
  thumbnailUrl: string | null;
  /** A frame of a video. */
  posterUrl: string | null;
  videoMode: { mode: "full" } | { mode: "optimize"; quality: VideoQuality; split: boolean } | null;
  /** The parts of a video that was split. */
  segments: { part: number; key: string }[] | null;
  sharedToPatient: boolean;
  createdAt: Iso;
};

export type UploadTarget = {
  url: string;
  key: string;
  lane: string | null;
  /** To be sent with the file. */
  contentType: string;
  /** Only when this is true is the file stored. */
  live?: boolean | null;
};

export type StorageUsage = { usedBytes: number; quotaBytes: number };

export const MARK_KINDS = ["freehand", "arrow", "ellipse", "text"] as const;
export const MARK_INKS = ["cta", "danger", "ok", "ink"] as const;

/** In characters. */
export const LONGEST_MARK = 300;
/** As many as can be saved at once. */
export const MAX_NEW_MARKS = 40;

/** Every position is a fraction, 0 to 1, of the image's natural width or height. */
export type MarkShape = {
  kind: (typeof MARK_KINDS)[number];
  color: (typeof MARK_INKS)[number];
  /** The width of the stroke: a fraction of the image's natural width. */
  w: number;
  pts?: [number, number][];
  from?: [number, number];
  to?: [number, number];
  cx?: number;
  cy?: number;
  rx?: number;
  ry?: number;
  x?: number;
  y?: number;
  text?: string;
  size?: number;
};

export type MediaAnnotation = {
  id: Id;
  mediaId: Id;
  shape: MarkShape;
  sharedToPatient: boolean;
  createdAt: Iso;
};

export type ProgressAlbum = { id: Id; patientId: Id; title: string; titleAr: string };

export type ProgressImage = {
  id: Id;
  albumId: Id;
  r2Url: string;
  capturedOn: DayKey;
  stageLabel: string;
  stageLabelAr: string;
  caption: string;
  captionAr: string;
  sortOrder: number;
  sharedToPatient: boolean;
  annotations?: MarkShape[] | null;
};
