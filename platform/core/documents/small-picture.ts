// Makes a picture small enough for a document, and of a kind that PDF and Word files can show: they know no WebP.
import { besideOthers } from "../side-thread.ts";
import type { Size } from "./picture-size.ts";

export type Picture = Size & { bytes: Uint8Array };

export type PictureTask = {
  picture: Uint8Array;
  /** The longer side, in pixels. */
  longest: number;
  /** Only a PNG can have clear parts. */
  type: "png" | "jpg";
  /** Puts white behind clear parts. */
  isOnWhite?: boolean;
};

/** After a large picture a thread holds half a gigabyte. */
const REST_MS = 5000;
/** A large photo takes a second. */
const LIMIT_MS = 5000;

const threadOf = besideOthers<PictureTask, Picture | null>(new URL("./picture-thread.ts", import.meta.url), {
  restMs: REST_MS,
  warmUp: { picture: new Uint8Array(), longest: 1, type: "png" },
});

/** Null for a picture that can't be read, and for one that takes too long. */
export const smallPicture = (clinicId: string, task: PictureTask): Promise<Picture | null> =>
  threadOf(clinicId)(task, LIMIT_MS).catch(() => null);
