// Where an import writes: a staging area on the platform, from which a restore then takes the archive.
import { readAnswerOrNull } from "../../../data/requests/api-fetch.ts";
import { untilAborted } from "../archive/aborted.ts";
import { type ArchiveSink, OutOfReach } from "../archive/transfer-parts.ts";
import { askPlatform } from "./ask-platform.ts";
import type { ImportFolder } from "./import-folder.ts";

const PATH = "/api/staff/import/v4-stage";

const failure = (what: string, status: number) => new Error(`${what}: HTTP ${status}`);

const post = <Answer>(
  body: Record<string, unknown>,
  read: (response: Response) => Answer | Promise<Answer>,
): Promise<Answer> => {
  const headers = { "content-type": "application/json" };
  return askPlatform(PATH, { method: "POST", headers, body: JSON.stringify(body) }, read);
};

export type ImportStage = {
  stageId: string;
  /** The size of the pieces that the platform wants. */
  chunkBytes: number;
};

export const openImportStage = (): Promise<ImportStage> =>
  post({ op: "open" }, async (answer) => {
    const stage = await readAnswerOrNull<Partial<ImportStage>>(answer, PATH);
    if (typeof stage?.stageId !== "string" || typeof stage.chunkBytes !== "number") {
      throw failure("could not open a staging area", answer.status);
    }
    return { stageId: stage.stageId, chunkBytes: stage.chunkBytes };
  });

/** So often a piece may get lost while the platform answers other requests. On a weak line that happens a few times. */
const LOST_AT_MOST = 10;

/** The end of the error of a piece that gets lost each time. */
export const NEVER_ARRIVES = "never arrives, although the platform answers";

const isPlatformThere = () => askPlatform("/api/staff/session", {}, () => true).catch(() => false);

/** `sha256` is that of what the platform has received. */
type SentPiece = { length: number; sha256: string; isIntact: boolean };

/** A piece that didn't arrive intact fails no write. The check of its unit then fails, and the unit is sent again. */
export function createStagingSink(stageId: string, source: Pick<ImportFolder, "hash">): ArchiveSink {
  const sizes = new Map<string, number>();
  /** By member and offset. */
  const sentPieces = new Map<string, Map<number, SentPiece>>();

  /** How often each piece got lost while the platform answered other requests. */
  const losses = new Map<string, number>();

  /**
   * A proxy that finds a piece too large may hang up, and the desktop app can't read a proxy's refusal. It looks like a lost
   * connection, for which the run would wait for ever.
   */
  async function failed(piece: string, error: unknown): Promise<never> {
    const isLost = error instanceof OutOfReach && error.missing === "connection";
    if (!isLost || !(await isPlatformThere())) throw error;
    const times = (losses.get(piece) ?? 0) + 1;
    losses.set(piece, times);
    if (times < LOST_AT_MOST) throw error;
    losses.delete(piece);
    throw new Error(`${piece} ${NEVER_ARRIVES}`);
  }

  async function tell(op: string, more: Record<string, unknown>): Promise<void> {
    await post({ op, stageId, ...more }, ({ ok, status }) => {
      if (!ok) throw failure(`stage ${op}`, status);
    });
  }

  /** Resolves with the digest of what the platform has received; empty when it didn't say. */
  function put(member: string, offset: number, bytes: Uint8Array, signal: AbortSignal): Promise<string> {
    const headers = {
      "content-type": "application/octet-stream",
      "x-stage-id": stageId,
      "x-stage-member": member,
      "x-stage-offset": String(offset),
    };
    const body = bytes as Uint8Array<ArrayBuffer>;
    const piece = `stage chunk ${member}@${offset}`;
    const request = askPlatform(PATH, { method: "PUT", headers, body, signal }, async (answer) => {
      if (!answer.ok) throw failure(piece, answer.status);
      const stored = await readAnswerOrNull<{ sha256?: string }>(answer, PATH);
      return stored?.sha256 ?? "";
    });
    // When the session is lost, the request never settles, and the run could not end.
    return untilAborted(
      request.catch((error) => failed(piece, error)),
      signal,
    );
  }

  return {
    async begin(member, size) {
      sizes.set(member, size);
    },

    async writeAt(member, offset, bytes, signal) {
      const pieces = sentPieces.get(member) ?? new Map<number, SentPiece>();
      sentPieces.set(member, pieces);
      const { length } = bytes;
      const sha256 = await put(member, offset, bytes, signal);
      pieces.set(offset, {
        length,
        sha256,
        isIntact: sha256 === (await source.hash(member, offset, length)),
      });
    },

    async hashRange(member, offset, length) {
      const pieces = [...(sentPieces.get(member) ?? [])].filter(
        ([at]) => at >= offset && at < offset + length,
      );
      for (const [at, { isIntact }] of pieces) if (!isIntact) return `not-uploaded@${at}`;
      // Most files are one piece, and need not be read again for the check.
      const whole = pieces.find(([, piece]) => piece.length === length);
      return whole?.[1].sha256 ?? source.hash(member, offset, length);
    },

    /** On the disk, the file may have grown since: what belongs to the archive has been sent. */
    finalize: (member) => tell("finish", { member, size: sizes.get(member) }),

    readState: () =>
      post({ op: "state-read", stageId }, async (answer) => {
        if (!answer.ok) throw failure("stage state-read", answer.status);
        const { json } = await answer.json();
        return json ?? null;
      }),
    writeState: (json) => tell("state-write", { json }),

    purge: () =>
      post({ op: "abort", stageId }, ({ ok, status }) => {
        // 404: there is nothing left to throw away.
        if (!ok && status !== 404) throw failure("stage abort", status);
      }),
  };
}
