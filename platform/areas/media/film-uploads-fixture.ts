// For tests: a clinic on a disk whose staff upload films. The test mocks `films/smaller-film.ts` and says what becomes of them.
import { existsSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, parse } from "node:path";
import { expect, onTestFinished, vi } from "vitest";
import type { MediaItem } from "../../../src/data/records/media.ts";
import { type Ask, openClinic } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";
import { makeSmallerFilm } from "./films/smaller-film.ts";

/** As a phone films it. */
export const FILM = `\x1a\x45\xdf\xa3${"a long film ".repeat(20)}`;
const webm = { bytes: Uint8Array.from(FILM, (char) => char.charCodeAt(0)), contentType: "video/webm" };

/** For `vi.waitFor`. Many tests run at once, and whoever makes a film smaller lets them go first. */
export const SOON = { timeout: 50_000 };

export const maker = vi.mocked(makeSmallerFilm);

/** Every film becomes these files from now on. */
export const makeFilmsInto = (...contents: string[]): void => {
  maker.mockImplementation(async ({ target }) =>
    contents.map((content, index) => {
      const path = `${target}-${index + 1}`;
      writeFileSync(path, content, { flush: true });
      return path;
    }),
  );
};

/** The maker is at work until the answer is called, or the platform ends it. */
export function holdMaker(): () => void {
  const { promise, resolve } = Promise.withResolvers<void>();
  const make = maker.getMockImplementation();
  maker.mockImplementation(async (task, signal) => {
    const ended = new Promise<never>((_, reject) => {
      signal.addEventListener("abort", () => reject(signal.reason));
    });
    await Promise.race([promise, ended]);
    return make?.(task, signal) ?? null;
  });
  return resolve;
}

export function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-films-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

export function openFilms(dataFolder = newFolder()) {
  const clinic = openClinic({ dataFolder });
  onTestFinished(clinic.close);
  // Each time anew, because tests let days go by.
  const reception: Ask = (...request) => clinic.as("reception")(...request);
  const ask = async (method: string, path: string, body?: object) => {
    const answer = await reception(method, path, body);
    expect([path, answer.status]).toEqual([path, 200]);
    return answer.body;
  };
  /** Uploads a film and records it. */
  const addFilm = async (
    patientId = putPatient(clinic.platform),
    split = true,
    { bytes, contentType } = webm,
  ) => {
    const wanted = { contentType, patientId, bytes: bytes.length };
    const { key, url } = await ask("POST", "/api/staff/media/sign-upload", wanted);
    const send = () => clinic.ask("PUT", url, bytes, { "content-type": contentType });
    expect((await send()).status).toBe(200);
    const videoMode = { mode: "optimize", quality: "720p", split };
    const record = (): Promise<MediaItem> => ask("POST", "/api/staff/media", { key, patientId, videoMode });
    return { film: await record(), record, send };
  };
  const read = ({ id }: MediaItem): Promise<MediaItem> => ask("GET", `/api/staff/media/${id}`);
  const readWhenReady = (film: MediaItem) =>
    vi.waitFor(async () => {
      const now = await read(film);
      expect(now.status).toBe("ready");
      return now;
    }, SOON);
  /** The film's sections, as somebody who asks for them gets them. */
  const partsOf = async ({ id, segments }: MediaItem): Promise<string[]> => {
    const file = `/api/staff/media/${id}/file`;
    const parts = segments?.map(({ part }) => `${file}?part=${part}`) ?? [file];
    return Promise.all(parts.map(async (part) => (await reception("GET", part)).body));
  };
  const usedBytes = async (): Promise<number> => (await ask("GET", "/api/staff/storage-usage")).usedBytes;
  /** How many files lie in this folder. */
  const filesIn = (name: "files" | "unfinished") => readdirSync(join(dataFolder, name)).length;
  /** Whether the file that came from the phone is still there. */
  const isOnDisk = ({ key }: MediaItem) => existsSync(join(dataFolder, "files", parse(key).name));
  return {
    ...{ ...clinic, dataFolder, reception, addFilm },
    ...{ read, readWhenReady, partsOf, usedBytes, filesIn, isOnDisk },
  };
}
