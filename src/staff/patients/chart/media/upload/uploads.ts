// The files that somebody adds to patients' albums, from the picked file to its record. The list lives outside of React:
// picked files wait and uploads go on while the panel is closed or another patient is open. It belongs to one person at one
// clinic, and a sign-out ends it. `add` takes the picked files, `run` uploads one of them, and `goOnLater` repeats what broke
// off.

import type { ClinicData } from "../../../../../data/clinic-data/clinic-data.ts";
import { onBackOnline } from "../../../../../data/offline/back-online.ts";
import { noteLongWork } from "../../../../../data/offline/writes/unkept-writes.ts";
import { watchLosses } from "../../../../../data/page-losses.ts";
import { recall, remember, untilForgotten } from "../../../../../data/page-memory.ts";
import type { MediaItem, MediaLane, UploadTarget, VideoQuality } from "../../../../../data/records/media.ts";
import type { Id } from "../../../../../data/records/session.ts";
import { ApiNetworkError, isApiNetworkError } from "../../../../../data/requests/api-fetch.ts";
import { newClientRef } from "../../../../../data/requests/client-ref.ts";
import { signedInPerson } from "../../../../../data/requests/held-session.ts";
import { statusOf } from "../../../../../data/requests/request-errors.ts";
import { forgetRunningReads } from "../../../../../data/requests/shared-reads.ts";
import { createTurns } from "../../../../../data/turns.ts";
import { withItem } from "../../../../../data/with-item.ts";
import { createStore, type Store } from "../../../../../kit/store.ts";
import { everyWhileVisible } from "../../../../../kit/use-visible-interval.ts";
import {
  classifyUpload,
  guessDiagnostic,
  type UploadClassification,
} from "../../../../../shell/files/classify-upload.ts";
import { compressImage, videoPoster } from "../../../../../shell/files/prepare-upload.ts";
import { changeAnswersTo, keyOfRead } from "../../../../workspace/reads/use-read.ts";
import { notifyMediaChanged } from "../media-changed.ts";
import { inTime, storeFile } from "./store-file.ts";

export type Upload = {
  id: string;
  /** The patient for whom it was picked, whoever is open when it arrives. */
  patientId: Id;
  /** Says whose file that is, in the language of the moment. */
  findPlace: () => string | undefined;
  file: File;
  classified: UploadClassification;
  state: "choosing" | "uploading" | "processing" | "ready" | "error";
  /** Of an image only. */
  lane: MediaLane | null;
  destination: "gallery" | "series";
  video: VideoChoice;
  /** What the card shows: a small version of the image, or the address of a film's first frame. */
  picture: Blob | string | null;
  /** In percent. It changes so often that only its card listens. */
  progress: Store<number>;
  /** Why it stopped; null for a file that was refused when it was picked. */
  failure: unknown;
  /** Known as soon as the clinic has the file. */
  record: MediaItem | null;
  done: Done;
};

type VideoChoice = { mode: "full" | "optimize"; quality: VideoQuality; split: boolean };
export type Choices = Partial<Pick<Upload, "lane" | "destination" | "video">>;

/** The steps that are done, so that a retry goes on after them and nothing is stored twice. */
type Done = {
  clientRef: string;
  preview?: Promise<{ small: Blob | null; posterUrl: string | null }>;
  target?: UploadTarget;
  /** Ends what counts as unsent work. */
  settle?: () => void;
  /** How often the file got lost on its way. */
  losses: number;
  /** How often it broke off, and when it goes on by itself, in the time of `performance.now()`. */
  breaks: number;
  goesOnAt: number;
};

/** The clinic could not be reached, or is in trouble. Such an upload goes on by itself. */
export const isCutOff = ({ state, failure }: Upload): boolean => state === "error" && willPass(failure);

/** It is neither uploaded nor on its way: somebody has to press for it. */
export const isLeft = (upload: Upload): boolean =>
  upload.state === "choosing" || (upload.state === "error" && !isRefused(upload) && !isCutOff(upload));

const willPass = (failure: unknown): boolean =>
  isApiNetworkError(failure) || [408, 429, 500, 502, 503, 504].includes(statusOf(failure) ?? 0);

const KEY = "media-uploads";
const READY_MS = 1500;
const GO_ON_MS = 2000;
const GO_ON_AT_MOST_MS = 120_000;

/** Pictures need much memory while they are made smaller: twenty at once would end a phone's browser. */
const oneByOne = createTurns(1);
/** The rest of the app needs connections too. */
const aFewAtOnce = createTurns(3);

export type Uploads = ReturnType<typeof createUploads>;

/** The list of whoever is signed in, for `useKept`. */
export function uploadsOf(db: ClinicData): Uploads {
  const kept = recall<Uploads>(KEY, Number.POSITIVE_INFINITY);
  if (kept) return kept;
  const uploads = createUploads(db, untilForgotten());
  remember(KEY, uploads);
  return uploads;
}

function createUploads(db: ClinicData, signOut: AbortSignal) {
  const list = createStore<readonly Upload[]>([]);
  /** The patients of whom a picture is stored, but could not be added to the progress series, and why. */
  const outsideSeries = createStore<ReadonlyMap<Id, unknown>>(new Map());
  /** The films about which a question is on its way. */
  const asked = new Set<string>();
  let stopGoingOn: (() => void) | null = null;
  const person = signedInPerson();
  /** False while their session has run out. They may sign in again, and their uploads wait for that. */
  const isSignedIn = () => signedInPerson() === person;

  const find = (id: string) => list.read().find((upload) => upload.id === id);

  const change = (id: string, fields: Partial<Upload>) =>
    list.write(list.read().map((upload) => (upload.id === id ? { ...upload, ...fields } : upload)));

  const drop = (isDropped: (upload: Upload) => boolean) => {
    const kept = list.read().filter((upload) => !isDropped(upload));
    if (kept.length < list.read().length) list.write(kept);
  };

  async function add(whose: Pick<Upload, "patientId" | "findPlace">, files: readonly File[]): Promise<void> {
    const picked: Upload[] = [];
    for (const file of files) picked.push(newUpload(whose, file, await classifyUpload(file)));
    if (signOut.aborted) return;
    list.write([...list.read(), ...picked]);
    for (const upload of picked) {
      if (upload.state === "choosing") upload.done.preview = preview(upload);
    }
  }

  function preview({ id, file, classified: { kind } }: Upload) {
    const made = oneByOne(
      () => Boolean(find(id)),
      async () => {
        const small = kind === "image" ? (await compressImage(file)).blob : null;
        const posterUrl = kind === "video" ? await videoPoster(file) : null;
        change(id, { picture: small ?? posterUrl });
        return { small, posterUrl };
      },
    );
    // Nobody waits for it when the card was removed.
    made.catch(() => {});
    return made;
  }

  /** Begins an upload, or goes on with one that has failed. */
  function start(id: string): void {
    const upload = find(id);
    if (upload?.state !== "choosing" && upload?.state !== "error") return;
    change(id, { state: "uploading", failure: null });
    if (!upload.done.settle) {
      // Until it has arrived, closing the page or signing out would lose it.
      noteLongWork(new Promise<void>((settle) => Object.assign(upload.done, { settle })));
    }
    void run(upload);
  }

  async function run(upload: Upload): Promise<void> {
    const { id, patientId, classified, destination, done } = upload;
    try {
      const record = upload.record ?? (await store(upload));
      if (signOut.aborted) return;
      change(id, { record });
      show(record);
      if (record.status === "processing") {
        change(id, { state: "processing" });
        return settle(upload);
      }
      if (classified.kind === "image" && destination === "series") await addToSeries(patientId, record.id);
      finish(id);
      settle(upload);
    } catch (failure) {
      done.breaks += 1;
      done.goesOnAt = performance.now() + Math.min(GO_ON_MS * 2 ** (done.breaks - 1), GO_ON_AT_MOST_MS);
      change(id, { state: "error", failure });
      const failed = find(id);
      if (!failed) return;
      if (isCutOff(failed)) return goOnLater();
      settle(failed);
      uploads.onFailure(failed);
    }
  }

  const store = (upload: Upload): Promise<MediaItem> =>
    aFewAtOnce(
      () => Boolean(find(upload.id)),
      async () => {
        if (!isSignedIn()) throw new ApiNetworkError("upload", false, "the session is over");
        return storeFile(db, upload, signOut);
      },
    );

  function settle({ done }: Upload): void {
    done.settle?.();
    done.settle = undefined;
  }

  async function addToSeries(patientId: Id, mediaId: Id): Promise<void> {
    try {
      await inTime(db.addProgressSeriesImage(mediaId, patientId));
    } catch (error) {
      if (willPass(error)) throw error;
      tellOfSeries(patientId, error);
    }
  }

  function tellOfSeries(patientId: Id, error: unknown): void {
    const others = [...outsideSeries.read()].filter(([id]) => id !== patientId);
    outsideSeries.write(new Map(error ? [...others, [patientId, error]] : others));
  }

  /** The card gives way to the stored item, which is in the album by then. */
  function finish(id: string): void {
    const upload = find(id);
    if (!upload) return;
    change(id, { state: "ready" });
    notifyMediaChanged(upload.patientId);
    setTimeout(() => drop((other) => other.id === id), READY_MS);
  }

  /** Asks whether a film is ready. A question that is lost or refused is asked again with a later look. */
  async function look({ id, record }: Upload): Promise<void> {
    if (!record || asked.has(id)) return;
    asked.add(id);
    try {
      const now = await inTime(db.getMediaRecord(record.id));
      if (now.status !== "ready" || find(id)?.state !== "processing") return;
      change(id, { record: now });
      show(now);
      finish(id);
    } catch (error) {
      // A colleague has removed it.
      if (statusOf(error) === 404) return remove(id);
      // The next question would join one that was lost.
      forgetRunningReads();
    } finally {
      asked.delete(id);
    }
  }

  function remove(id: string): void {
    const upload = find(id);
    if (!upload) return;
    drop((other) => other.id === id);
    settle(upload);
    // The clinic may have the file already, if only the answer was lost.
    if (upload.done.target) notifyMediaChanged(upload.patientId);
  }

  /** What broke off is tried again after longer and longer pauses, and as soon as the server is back. */
  function goOnLater(): void {
    if (stopGoingOn) return;
    const goOn = (isDue: (upload: Upload) => boolean) => {
      const cutOff = list.read().filter(isCutOff);
      if (cutOff.length === 0) return stopGoingOn?.();
      if (!navigator.onLine || !isSignedIn()) return;
      for (const upload of cutOff) if (isDue(upload)) start(upload.id);
    };
    const ends = [
      everyWhileVisible(() => goOn(({ done }) => done.goesOnAt <= performance.now()), GO_ON_MS),
      onBackOnline(() => goOn(() => true)),
    ];
    stopGoingOn = () => {
      for (const end of ends) end();
      stopGoingOn = null;
    };
  }

  // A photo that was taken just now may exist nowhere else.
  const endWatch = watchLosses(() =>
    list
      .read()
      .filter(isLeft)
      .map(({ findPlace }) => ({ what: "file", where: findPlace() })),
  );

  signOut.addEventListener("abort", () => {
    endWatch();
    stopGoingOn?.();
    list.read().forEach(settle);
    list.write([]);
  });

  const uploads = {
    list,
    outsideSeries,
    add,
    start,
    look,
    remove,
    choose: (id: string, choices: Choices): void => change(id, choices),
    closeSeriesNotice: (patientId: Id): void => tellOfSeries(patientId, null),
    /** Of this patient, what somebody has to press for. */
    leftOf: (patientId: Id): Upload[] =>
      list.read().filter((upload) => upload.patientId === patientId && isLeft(upload)),
    /** Files of other patients that no album takes are forgotten. */
    dropRefusedOfOthers: (patientId: Id): void =>
      drop((upload) => upload.patientId !== patientId && isRefused(upload)),
    /** Told of every upload that failed and doesn't go on by itself. */
    onFailure: (_upload: Upload): void => {},
  };
  return uploads;
}

const isRefused = ({ classified }: Upload): boolean => classified.refusal !== null;

function newUpload(
  whose: Pick<Upload, "patientId" | "findPlace">,
  file: File,
  classified: UploadClassification,
): Upload {
  const lane = guessDiagnostic(file.name) ? "diagnostic" : "general";
  return {
    id: `c_${Math.random().toString(36).slice(2, 9).padEnd(7, "0")}`,
    ...whose,
    file,
    classified,
    state: classified.refusal ? "error" : "choosing",
    lane: classified.kind === "image" ? lane : null,
    destination: "gallery",
    video: { mode: "full", quality: "720p", split: false },
    picture: null,
    progress: createStore(0),
    failure: null,
    record: null,
    done: { clientRef: newClientRef(), losses: 0, breaks: 0, goesOnAt: 0 },
  };
}

/** Puts it into the album wherever that is shown. */
function show(record: MediaItem): void {
  changeAnswersTo<MediaItem[]>(keyOfRead("getMedia", record.patientId), (items) => withItem(items, record));
}
