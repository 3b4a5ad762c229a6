// One run of a transfer: first the manifest, then several members at once. Every piece is asked for again when it doesn't
// arrive, and every unit is moved again when the destination holds something else than it should. While the network is away,
// the run waits for it. A file of the clinic that the source has lost is left out: all others are worth as much without it.
import type { ArchiveManifest } from "../../../data/records/administration.ts";
import { Aborted, abortableWait, isAbort, untilAborted } from "./aborted.ts";
import {
  type ArchiveMember,
  type ArchiveUnit,
  checkManifestSize,
  isClinicFile,
  MANIFEST,
  parseArchiveManifest,
  planArchiveMembers,
} from "./manifest.ts";
import { openResumeState } from "./resume-state.ts";
import {
  type ArchiveFetcher,
  type ArchiveSink,
  OutOfReach,
  type TransferProgress,
} from "./transfer-parts.ts";

export type MoveOptions = {
  /** The export that made the archive. */
  jobId: string;
  fetcher: ArchiveFetcher;
  sink: ArchiveSink;
  /** The size of a piece, the most that is asked for at once. */
  chunkBytes: number;
  /** So many members are moved at once. */
  parallelism: number;
  /** For each piece to arrive, and for each unit to be right. */
  maxAttempts: number;
  /** The first wait between attempts. Each further one is twice as long. */
  backoffMs: number;
};

type Count =
  "bytesDone" | "bytesTotal" | "membersDone" | "membersTotal" | "lostFiles" | "retries" | "refusals";

/** The source answers, but has this member no longer, or only damaged. */
export class LostMember extends Error {}

export type Run = {
  /** Stops the run. */
  abort: AbortController;
  isCancelled: boolean;
  tell(changes: Partial<TransferProgress>): void;
  count(what: Count, more: number): void;
  /** Whether the destination had the whole archive before the run. Told before anything is written there. */
  foundComplete(isComplete: boolean): void;
  /** Whether the destination has the whole archive from now on. */
  tellComplete(isComplete: boolean): void;
  /** What has been moved so far. */
  manifest: ArchiveManifest | null;
  members: string[];
};

type Piece = Pick<ArchiveUnit, "offset" | "bytes">;
type CheckedPiece = Piece & Pick<ArchiveUnit, "sha256">;

const LONGEST_WAIT_MS = 8000;
/** Errors of a server that is being started anew look like a short trouble with the connection. */
const RESTART_MS = 60_000;

export async function moveArchive(options: MoveOptions, run: Run): Promise<void> {
  const { jobId, chunkBytes, parallelism, maxAttempts, backoffMs } = options;
  const fetcher = patient(options.fetcher);
  const sink = patient(options.sink);
  const { tell, count } = run;
  const { signal } = run.abort;
  const active = new Set<string>();
  /** When the server began to answer with errors only. */
  let brokenSince: number | null = null;

  const state = await openResumeState(sink, jobId, () => run.isCancelled);
  run.tellComplete(state.isComplete());
  const members = await moveManifest();
  try {
    await eachInLanes(members, parallelism, moveMember);
    state.setComplete(true);
  } finally {
    await state.write();
  }
  run.tellComplete(true);

  /** It is written only once it is here and can be used, so that a folder with a complete archive keeps its manifest. */
  async function moveManifest(): Promise<ArchiveMember[]> {
    const size = await untilAborted(fetcher.head(MANIFEST), signal);
    if (size === null) {
      throw new Error(`this archive has no ${MANIFEST} — it is not a v4 archive, or it has expired`);
    }
    checkManifestSize(size);
    tell({ phase: "running" });

    const content = new Uint8Array(size);
    for (const piece of piecesOf({ offset: 0, bytes: size }, chunkBytes)) {
      content.set(await fetchPiece(MANIFEST, piece), piece.offset);
    }
    const manifest = parseArchiveManifest(content);
    if (manifest.jobId !== jobId) throw new Error(`manifest names job ${manifest.jobId}, expected ${jobId}`);
    const planned = planArchiveMembers(manifest);
    run.manifest = manifest;

    const isComplete = planned.every((member) => member.units.length === 0 || state.hasEnded(member));
    run.foundComplete(isComplete);
    noteComplete(isComplete);
    const whole = { index: 0, offset: 0, bytes: size, sha256: await digest(content) };
    // Begun anew, it would be missing if somebody cancels now.
    if (!isComplete || !(await isIntact(MANIFEST, [whole]))) {
      await destination().begin(MANIFEST, size);
      await moveUnit(MANIFEST, whole, content);
      await destination().finalize(MANIFEST);
    }
    run.members.push(MANIFEST);

    const arrived = planned.flatMap((member) => {
      const recorded = state.unitsOf(member);
      return member.units.filter(({ index }) => recorded.has(index));
    });
    tell({
      bytesDone: size + arrived.reduce((sum, unit) => sum + unit.bytes, 0),
      bytesTotal: size + planned.reduce((sum, member) => sum + member.size, 0),
      lostFiles: manifest.objects.filter(({ status }) => status !== "stored").length,
      membersDone: 1,
      membersTotal: planned.length + 1,
    });
    return planned;
  }

  function noteComplete(isComplete: boolean): void {
    state.setComplete(isComplete);
    run.tellComplete(isComplete);
  }

  async function moveMember(member: ArchiveMember): Promise<void> {
    try {
      await moveUnits(member);
    } catch (error) {
      // Without its records an archive is worth nothing.
      if (!(error instanceof LostMember && isClinicFile(member.name))) throw error;
      await state.recordLost(member);
      count("lostFiles", 1);
      count("bytesTotal", -member.size);
      count("membersTotal", -1);
      return;
    }
    run.members.push(member.name);
    count("membersDone", 1);
  }

  async function moveUnits(member: ArchiveMember): Promise<void> {
    const { name, size, units } = member;
    if (units.length > 0 && !(await isStillComplete(member))) {
      await destination().begin(name, size);
      const done = await checkAgain(member, state.unitsOf(member));
      for (const unit of units) {
        if (done.has(unit.index)) continue;
        await moveUnit(name, unit);
        done.add(unit.index);
        await state.record(member, done);
      }
      await destination().finalize(name);
      await state.record(member, done, true);
    }
  }

  /** Since an earlier run has ended the member, somebody may have changed, moved or deleted it. */
  async function isStillComplete(member: ArchiveMember): Promise<boolean> {
    if (!state.isFinal(member)) return false;
    if (await isIntact(member.name, member.units)) return true;
    if (signal.aborted) throw new Aborted();
    noteComplete(false);
    // It is begun anew now. If that is interrupted, it must not count as ended.
    await state.record(member, state.unitsOf(member));
    await state.write();
    return false;
  }

  /**
   * The destination may have begun a member anew whose end was not recorded, and a power cut may have taken what it had
   * not saved yet. Units without a digest can't be checked any more, so they are moved again.
   */
  async function checkAgain({ name, units }: ArchiveMember, recorded: Set<number>): Promise<Set<number>> {
    const intact = new Set<number>();
    for (const unit of units) {
      if (!recorded.has(unit.index)) continue;
      if (unit.sha256 !== null && !(await findFault(name, [unit]))) intact.add(unit.index);
      else count("bytesDone", -unit.bytes);
    }
    return intact;
  }

  /** `content`: the whole member, when it has been fetched already. */
  async function moveUnit(member: string, unit: ArchiveUnit, content?: Uint8Array): Promise<void> {
    active.add(member);
    tell({ active: [...active] });
    try {
      await moveUntilIntact(member, unit, content);
    } finally {
      active.delete(member);
      tell({ active: [...active] });
    }
  }

  async function moveUntilIntact(member: string, unit: ArchiveUnit, content?: Uint8Array): Promise<void> {
    for (let attempt = 1; ; attempt++) {
      const isSuspect = attempt === maxAttempts || (attempt > 1 && isClinicFile(member));
      const received: CheckedPiece[] = [];
      for (const piece of piecesOf(unit, chunkBytes)) {
        const end = piece.offset + piece.bytes;
        const bytes = content ? content.subarray(piece.offset, end) : await fetchPiece(member, piece);
        await destination().writeAt(member, piece.offset, bytes, signal);
        count("bytesDone", piece.bytes);
        if (unit.sha256 === null || isSuspect) received.push({ ...piece, sha256: await digest(bytes) });
      }
      const fault = await findFault(member, unit.sha256 === null ? received : [unit]);
      if (!fault) return;
      count("refusals", 1);
      count("bytesDone", -unit.bytes);
      const [expected, got] = fault.map((text) => String(text).slice(0, 12));
      const failure = `${member}: content check failed (expected ${expected}…, got ${got}…)`;
      // It was stored as it came, so it is the source that has something else.
      if (isSuspect && !(await findFault(member, received))) throw new LostMember(failure);
      if (attempt === maxAttempts) throw new Error(failure);
      await waitAfter(attempt);
    }
  }

  async function fetchPiece(member: string, { offset, bytes }: Piece): Promise<Uint8Array> {
    for (let attempt = 1; ; attempt++) {
      if (signal.aborted) throw new Aborted();
      // Otherwise it is the whole source that can't be read, such as a disk that was unplugged.
      const isOnlyThis = attempt === maxAttempts && isClinicFile(member) && (await hasManifest());
      try {
        const request = fetcher.getRange(member, offset, offset + bytes - 1, signal);
        const content = await untilAborted(request, signal);
        if (content.length === bytes) return content;
        throw new Error(`short range: wanted ${bytes} got ${content.length}`);
      } catch (error) {
        if (signal.aborted || isAbort(error)) throw new Aborted();
        count("retries", 1);
        const failure = `${member} @${offset}: ${messageOf(error)}`;
        if (isOnlyThis || (await isGone(member, offset + bytes))) {
          // What has come of a file so far.
          if (isClinicFile(member)) count("bytesDone", -offset);
          throw new LostMember(failure);
        }
        if (attempt === maxAttempts) throw new Error(failure);
      }
      await waitAfter(attempt);
    }
  }

  function hasManifest(): Promise<boolean> {
    const firstByte = untilAborted(fetcher.getRange(MANIFEST, 0, 0, signal), signal);
    return firstByte.then(
      ({ length }) => length === 1,
      () => false,
    );
  }

  /** Whether the source lacks a member, or its end, while it still has the manifest. There is no use in waiting. */
  async function isGone(member: string, end: number): Promise<boolean> {
    const sizeOf = (name: string) => untilAborted(fetcher.head(name), signal);
    try {
      return (await sizeOf(MANIFEST)) !== null && ((await sizeOf(member)) ?? 0) < end;
    } catch {
      return false;
    }
  }

  /** The same source or destination, whose calls wait until they are answered. */
  function patient<Part extends ArchiveFetcher | ArchiveSink>(part: Part): Part {
    const calls = Object.entries(part).map(([name, call]) => [
      name,
      (...given: unknown[]) => untilAnswered(() => call(...given)),
    ]);
    return Object.fromEntries(calls);
  }

  /** Nobody needs to sit beside the computer while the network is away, which may be for hours. */
  async function untilAnswered<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    for (let attempt = 1; ; attempt++) {
      try {
        const answer = await ask();
        brokenSince = null;
        if (attempt > 1) tell({ missing: null });
        return answer;
      } catch (error) {
        if (!(error instanceof OutOfReach)) throw error;
        brokenSince = error.missing === "server" ? (brokenSince ?? Date.now()) : null;
      }
      const isBroken = brokenSince !== null && Date.now() - brokenSince > RESTART_MS;
      // A short trouble isn't worth a word.
      if (attempt > 1) tell({ missing: isBroken ? "server" : "connection" });
      await waitAfter(attempt);
    }
  }

  /** The expected and the found digest of the first piece that the destination doesn't hold as it should. */
  async function findFault(
    member: string,
    pieces: CheckedPiece[],
  ): Promise<[expected: string | null, found: string] | null> {
    for (const { offset, bytes, sha256 } of pieces) {
      const found = await destination().hashRange(member, offset, bytes);
      if (found !== sha256) return [sha256, found];
    }
    return null;
  }

  function isIntact(member: string, pieces: CheckedPiece[]): Promise<boolean> {
    return findFault(member, pieces).then(
      (fault) => fault === null,
      () => false,
    );
  }

  /** A run that shall stop asks nothing more of it, however late an earlier call returns. */
  function destination(): ArchiveSink {
    if (signal.aborted) throw new Aborted();
    return sink;
  }

  function waitAfter(attempt: number): Promise<void> {
    return abortableWait(Math.min(LONGEST_WAIT_MS, backoffMs * 2 ** (attempt - 1)), signal);
  }
}

export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));

export function* piecesOf({ offset, bytes }: Piece, chunkBytes: number): Generator<Piece> {
  const end = offset + bytes;
  for (let first = offset; first < end; first += chunkBytes) {
    yield { offset: first, bytes: Math.min(chunkBytes, end - first) };
  }
}

export async function digest(bytes: Uint8Array): Promise<string> {
  const hash = await crypto.subtle.digest("SHA-256", bytes as Uint8Array<ArrayBuffer>);
  return Array.from(new Uint8Array(hash), (byte) => byte.toString(16).padStart(2, "0")).join("");
}

/** After a failure nothing new is begun, but what is under way is finished. Then the first failure is thrown. */
export async function eachInLanes<Item>(
  items: Item[],
  lanes: number,
  work: (item: Item) => Promise<void>,
): Promise<void> {
  const waiting = items.values();
  const failures: unknown[] = [];
  const lane = async () => {
    for (const item of waiting) {
      await work(item).catch((error) => failures.push(error));
      if (failures.length > 0) return;
    }
  };
  await Promise.all(Array.from({ length: lanes }, lane));
  if (failures.length > 0) throw failures[0];
}
