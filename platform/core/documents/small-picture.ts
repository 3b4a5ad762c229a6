// Makes a picture small enough for a document, and of a kind that PDF and Word files can show: they know no WebP.

import { besideServer } from "../side-thread.ts";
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

const doBeside = besideServer<PictureTask, Picture | null>(new URL("./picture-thread.ts", import.meta.url));

/** Null for a picture that can't be read, and for one that takes too long. */
export const smallPicture = (task: PictureTask): Promise<Picture | null> => doBeside(task).catch(() => null);
