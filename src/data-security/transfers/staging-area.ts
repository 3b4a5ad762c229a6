// Where an import writes: a staging area on the platform, from which a restore then takes the archive.
import { staffFetch } from "../../data/requests/staff-fetch.ts";
import { untilAborted } from "../archive/aborted.ts";
import { messageOf } from "../archive/move-archive.ts";
import type { ArchiveSink } from "../archive/transfer-parts.ts";
import type { ImportFolder } from "./import-folder.ts";

const PATH = "/api/staff/import/v4-stage";

/** The platform has refused for good, so sending the same again is no use. */
export class TerminalStageError extends Error {
  override name = "TerminalStageError";
}

function failure(what: string, status: number): Error {
  const isFinal = status >= 400 && status < 500 && status !== 408 && status !== 429;
  return new (isFinal ? TerminalStageError : Error)(`${what}: HTTP ${status}`);
}

const post = (body: Record<string, unknown>) =>
  staffFetch(PATH, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify(body),
  });

export type ImportStage = {
  stageId: string;
  /** The size of the pieces that the platform wants. */
  chunkBytes: number;
};

export async function openImportStage(): Promise<ImportStage> {
  const answer = await post({ op: "open" });
  const stage: Partial<ImportStage> | null = answer.ok ? await answer.json().catch(() => null) : null;
  if (typeof stage?.stageId !== "string" || typeof stage.chunkBytes !== "number") {
    throw failure("could not open a staging area", answer.status);
  }
  return { stageId: stage.stageId, chunkBytes: stage.chunkBytes };
}

/** `fault` says why the piece has to be sent again. It's empty when the piece arrived intact. */
type SentPiece = { length: number; sha256: string; fault: string };

/** A piece that didn't arrive intact fails no write. The check of its unit then fails, and the unit is sent again. */
export function createStagingSink(stageId: string, source: Pick<ImportFolder, "head" | "hash">): ArchiveSink {
  /** By member and offset. */
  const sentPieces = new Map<string, Map<number, SentPiece>>();

  async function tell(op: string, more: Record<string, unknown> = {}): Promise<Response> {
    const answer = await post({ op, stageId, ...more });
    if (!answer.ok) throw failure(`stage ${op}`, answer.status);
    return answer;
  }

  /** Resolves with the digest of what the platform has received. */
  async function put(member: string, offset: number, bytes: Uint8Array, signal: AbortSignal) {
    const headers = {
      "content-type": "application/octet-stream",
      "x-stage-id": stageId,
      "x-stage-member": member,
      "x-stage-offset": String(offset),
    };
    const body = bytes as Uint8Array<ArrayBuffer>;
    // When the session is lost, the request never settles, and the run could not end.
    const request = staffFetch(PATH, { method: "PUT", headers, body, signal });
    const answer = await untilAborted(request, signal);
    const stored = answer.ok ? await answer.json().catch(() => null) : null;
    if (typeof stored?.sha256 !== "string") {
      throw failure(`stage chunk ${member}@${offset}`, answer.status);
    }
    return stored.sha256 as string;
  }

  return {
    async begin() {},

    async writeAt(member, offset, bytes, signal) {
      const pieces = sentPieces.get(member) ?? new Map<number, SentPiece>();
      sentPieces.set(member, pieces);
      const piece = { length: bytes.length, sha256: "", fault: "" };
      try {
        piece.sha256 = await put(member, offset, bytes, signal);
      } catch (error) {
        if (error instanceof TerminalStageError || signal.aborted) throw error;
        piece.fault = `upload-failed:${messageOf(error)}`;
      }
      if (!piece.fault && piece.sha256 !== (await source.hash(member, offset, piece.length))) {
        piece.fault = "transport-mismatch";
      }
      pieces.set(offset, piece);
    },

    async hashRange(member, offset, length) {
      const pieces = [...(sentPieces.get(member) ?? [])].filter(
        ([at]) => at >= offset && at < offset + length,
      );
      for (const [at, { fault }] of pieces) if (fault) return `not-uploaded:${fault}@${at}`;
      // Most files are one piece, and need not be read again for the check.
      const whole = pieces.find(([, piece]) => piece.length === length);
      return whole?.[1].sha256 ?? source.hash(member, offset, length);
    },

    async finalize(member) {
      const size = await source.head(member);
      if (size === null) throw new Error(`cannot finalize ${member}: it is not on disk`);
      await tell("finish", { member, size });
    },

    async readState() {
      const { json } = await (await tell("state-read")).json();
      return json ?? null;
    },
    async writeState(json) {
      await tell("state-write", { json });
    },

    async purge() {
      const answer = await post({ op: "abort", stageId });
      // 404: there is nothing left to throw away.
      if (!answer.ok && answer.status !== 404) throw failure("stage abort", answer.status);
    },
  };
}
