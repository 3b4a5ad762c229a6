// Films that staff upload with "Optimize" become smaller here, one at a time, while requests are answered as always. Until then
// their records say "processing", which is all that a start or a restore needs to begin with them again.
import { betweenArchives } from "../../core/own-thread.ts";
import type { Platform } from "../../core/platform.ts";
import type { ReceivedFile } from "../../core/request-body.ts";
import { findUpload, giveUpFile, keepReceived } from "../../core/uploads.ts";
import { makeSmallerFilm } from "./films/smaller-film.ts";
import type { StoredMedia } from "./media-records.ts";

type Film = Pick<StoredMedia, "id" | "key" | "uploadKey" | "bytes" | "videoMode"> & {
  clinicId: string;
  timesBegun: number;
};

/** A film that was begun so often stays as it was filmed: it may be what makes the platform crash. */
const MOST_TIMES = 2;

const atWork = new WeakSet<Platform>();

/** The clinic that had the last one. Clinics take turns, because the films of one may take days. */
const lastTurn = new WeakMap<Platform, string>();

/** Begins with the films that wait, once the present transaction is stored. */
export function makeFilmsSmaller(platform: Platform): void {
  platform.store.afterwards(() => {
    if (!atWork.has(platform) && !platform.closing.aborted) void makeAll(platform);
  });
}

async function makeAll(platform: Platform): Promise<void> {
  atWork.add(platform);
  try {
    for (let film = nextFilm(platform); film; film = nextFilm(platform)) {
      lastTurn.set(platform, film.clinicId);
      const made = await makeOne(platform, film);
      if (platform.closing.aborted) return;
      finish(platform, film, made);
      // The next film doesn't wait for that: a large archive takes an hour.
      if (made.length > 0) betweenArchives(() => removeOld(platform, film)).catch(console.error);
    }
  } catch (error) {
    // With no room left even for records, the next minute begins anew.
    console.error(error);
  } finally {
    atWork.delete(platform);
  }
}

/** Of the next clinic in the order of their ids; after the last one the first has its turn again. */
const nextFilm = (platform: Platform): Film | undefined =>
  platform.store.get<Film>(
    `select id, clinicId, key, uploadKey, bytes, videoMode, timesBegun from media
     where status = 'processing' and archivedAt is null order by clinicId <= ?, clinicId, createdAt limit 1`,
    lastTurn.get(platform) ?? "",
  );

/** Answers the new files; none for a film that stays as it was filmed, as all do on a platform in memory. */
async function makeOne({ store, files, closing }: Platform, film: Film): Promise<ReceivedFile[]> {
  const { id, uploadKey, bytes, videoMode, timesBegun } = film;
  const source = files.pathOf(uploadKey);
  const hasRoom = bytes <= files.roomForFiles();
  if (!source || !hasRoom || videoMode?.mode !== "optimize" || timesBegun >= MOST_TIMES) return [];
  store.update("media", id, { timesBegun: timesBegun + 1 });
  const forgetThisTime = () => {
    try {
      store.update("media", id, { timesBegun });
    } catch (error) {
      // With no room left for records, the platform must still close in order.
      console.error(error);
    }
  };
  closing.addEventListener("abort", forgetThisTime);
  try {
    const { quality, split: isSplit } = videoMode;
    const paths = await makeSmallerFilm({ source, target: files.newPath(), quality, isSplit }, closing);
    const made: ReceivedFile[] = [];
    for (const path of paths ?? []) made.push(await files.takeIn(path));
    return made;
  } catch (error) {
    if (!closing.aborted) console.error(error);
    return [];
  } finally {
    closing.removeEventListener("abort", forgetThisTime);
  }
}

function finish(platform: Platform, film: Film, made: ReceivedFile[]): void {
  const { store, files } = platform;
  try {
    store.transaction(() => {
      if (isStillWaiting(platform, film)) store.update("media", film.id, changesBy(platform, film, made));
    });
  } finally {
    // One that is the film's now has been moved. If that has failed, the next start does it.
    for (const { key } of made) if (!findUpload(platform, key)) files.removeUnfinished(key);
  }
}

/** Deletes the film as it came, unless a restore has brought back a record that names it. */
function removeOld(platform: Platform, { uploadKey }: Film): void {
  if (platform.closing.aborted) return;
  if (findUpload(platform, uploadKey)?.awaitsRecord) platform.files.remove(uploadKey);
}

/** Staff may have removed it meanwhile, or a restore may have brought back the record of another time. */
const isStillWaiting = ({ store }: Platform, { id, uploadKey }: Film): boolean =>
  store.get(
    "select 1 from media where id = ? and uploadKey = ? and status = 'processing' and archivedAt is null",
    ...[id, uploadKey],
  ) !== undefined;

/** The film's key still begins as its sender knows it: they may record it again because the answer was lost. */
function changesBy(platform: Platform, film: Film, made: ReceivedFile[]): Partial<StoredMedia> {
  const { clinicId, key, uploadKey, videoMode } = film;
  const isSplit = videoMode?.mode === "optimize" && videoMode.split;
  const status = "ready";
  const contentType = "video/mp4";
  const newKeys = made.map((file) =>
    keepReceived(platform, { clinicId, purpose: "film", contentType }, file),
  );
  const [first] = newKeys;
  if (!first) return { status, segments: isSplit ? [{ part: 1, key }] : null };
  giveUpFile(platform, uploadKey);
  return {
    status,
    contentType,
    uploadKey: first,
    key: `${key.slice(0, key.lastIndexOf("."))}.mp4`,
    bytes: made.reduce((sum, { bytes }) => sum + bytes, 0),
    segments: isSplit ? newKeys.map((key, index) => ({ part: index + 1, key: `clinic/${key}.mp4` })) : null,
  };
}
