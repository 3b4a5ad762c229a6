// Brings one picked file into the clinic: asks for an address, sends the bytes there, and records the file. What an
// earlier attempt has done is noted in `done`, so that a lost answer leads to no second file or record.
import { uploadRefusal } from "../../../../../data/api/clinic/sign-upload.ts";
import type { ClinicData } from "../../../../../data/clinic-data/clinic-data.ts";
import { withinLimit } from "../../../../../data/offline/writes/answer-limit.ts";
import type { MediaItem, UploadTarget } from "../../../../../data/records/media.ts";
import { putFile } from "../../../../../data/requests/put-file.ts";
import { statusOf } from "../../../../../data/requests/request-errors.ts";
import {
  canonicalExtForContentType,
  extAgreesWithContentType,
  formatForContentType,
} from "../../../../../data/tables/media-formats.ts";
import { resolveForLane } from "../../../../../shell/files/classify-upload.ts";
import type { Upload } from "./uploads.ts";

/** So often a file may get lost on its way while the clinic answers everything else. */
const LOST_AT_MOST = 4;

/**
 * The clinic answers, and the file never arrives. A proxy that finds it too large may hang up, and installed apps can't read a
 * proxy's refusal. On a weak line it looks the same.
 */
export class NeverArrives extends Error {}

export async function storeFile(db: ClinicData, upload: Upload, signOut: AbortSignal): Promise<MediaItem> {
  const { patientId, file, lane, done, progress } = upload;
  const { kind, blob, contentType, ext } = await contentOf(upload);
  const record = async (target: UploadTarget) =>
    inTime(
      db.recordMedia({
        key: target.key,
        patientId,
        type: kind,
        lane,
        bytes: blob.size,
        ...(await filmFields(upload)),
        contentType: target.contentType,
        clientRef: done.clientRef,
      }),
    );

  const isOld = done.target !== undefined;
  if (done.target) {
    try {
      // If only an answer got lost, a large film needn't be sent again.
      return await record(done.target);
    } catch (error) {
      // The clinic records no file that it doesn't have.
      if (statusOf(error) !== 400) throw error;
    }
    done.losses += 1;
    if (done.losses === LOST_AT_MOST) {
      done.losses = 0;
      throw new NeverArrives();
    }
  }
  done.target ??= await inTime(
    db.signUpload({ filename: file.name, contentType, patientId, lane, bytes: blob.size, ext }),
  );
  // A file that was moved or changed since it was picked would look like a lost connection.
  await blob.slice(0, 1).arrayBuffer();
  progress.write(0);
  try {
    const show = (part: number) => progress.write(Math.min(99, Math.round(part * 100)));
    await putFile(done.target, blob, show, signOut);
  } catch (error) {
    if (!isOld || statusOf(error) !== 403) throw refusalOfBytes(error, contentType);
    // The address of an earlier attempt has run out.
    done.target = undefined;
    return storeFile(db, upload, signOut);
  }
  progress.write(100);
  return record(done.target);
}

/** The clinic has agreed to the file's size before, so it is a proxy in front of it that takes only smaller ones. */
const refusalOfBytes = (error: unknown, contentType: string) =>
  statusOf(error) === 413 ? error : uploadRefusal(error, contentType);

/** Some answers never come, such as those to a session that is over. Other uploads would wait for their turn for ever. */
export const inTime = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
  withinLimit(answer, "no answer in time → 408");

/** What is sent, and as what it is stored. */
async function contentOf({ file, lane, classified, done }: Upload) {
  const { kind, reEncode, ...wanted } = resolveForLane(classified, lane);
  const blob = (reEncode && (await done.preview)?.small) || file;
  if (blob === file) return { kind, blob, contentType: classified.contentType, ext: classified.ext };
  // A browser that can't write the wanted type hands back another one.
  const contentType = formatForContentType(blob.type)?.contentTypes[0] ?? wanted.contentType;
  const isFitting = extAgreesWithContentType(contentType, wanted.ext);
  const ext = isFitting ? wanted.ext : (canonicalExtForContentType(contentType) ?? wanted.ext);
  return { kind, blob, contentType, ext };
}

async function filmFields({ classified, video, done }: Upload) {
  if (classified.kind !== "video") return { status: "ready", videoMode: null, posterUrl: null } as const;
  const posterUrl = (await done.preview)?.posterUrl ?? null;
  const { mode, quality, split } = video;
  return mode === "optimize"
    ? ({ status: "processing", videoMode: { mode, quality, split }, posterUrl } as const)
    : ({ status: "ready", videoMode: { mode }, posterUrl } as const);
}
