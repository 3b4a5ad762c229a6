// Makes a patient's film smaller, when staff ask for that as they upload it.
import type { VideoQuality } from "../../../../src/data/records/media.ts";

export type FilmTask = {
  /** Path of the film as it came. */
  source: string;
  /** The new files have this path and "-1", "-2" and so on. */
  target: string;
  quality: VideoQuality;
  /** Into sections of one minute. */
  isSplit: boolean;
};

/**
 * Answers the paths of the new files in their order, already flushed to the disk, or null when the film stays as it was
 * filmed. Rejects only when `signal` ends it.
 */
export async function makeSmallerFilm(_task: FilmTask, signal: AbortSignal): Promise<string[] | null> {
  signal.throwIfAborted();
  return null;
}
