// What of an archive has already arrived. The destination keeps it, so that an interrupted transfer goes on where it was.
import type { ArchiveMember } from "./manifest.ts";
import type { ArchiveSink } from "./transfer-parts.ts";

type MemberState = {
  size: number;
  /** The indexes of the units that have arrived. */
  units: number[];
  /** The destination has confirmed the member's end. Without that, its units are checked again before they count. */
  isFinal?: boolean;
  /** The source had it no longer, or only damaged. The next run tries it again. */
  isLost?: boolean;
};

const hasEnded = (state: MemberState | null | undefined): boolean => Boolean(state?.isFinal || state?.isLost);

/**
 * The state names every member, and an archive may have tens of thousands. Written after each of them, it would be more
 * than the archive itself. So it waits at least this long, and at least so many times as long as the last write took: on a
 * slow line too, nearly all the time is left for the archive. What a crash takes away meanwhile is only moved again.
 */
const WRITE_EVERY_MS = 1000;
const TIMES_AS_LONG = 20;

/** After a cancel nothing is written any more. */
export async function openResumeState(sink: ArchiveSink, jobId: string, isCancelled: () => boolean) {
  const { members, ...found } = readStored(await sink.readState(), jobId);
  let { isComplete } = found;
  let hasNews = false;
  let nextWriteAt = 0;
  let writing = Promise.resolve();

  const stateOf = ({ name, size }: ArchiveMember): MemberState | null => {
    const state = members[name];
    return state?.size === size && Array.isArray(state.units) ? state : null;
  };

  async function writeNow(): Promise<void> {
    if (!hasNews || isCancelled()) return;
    hasNews = false;
    const updatedAt = Date.now();
    // Until it has ended, the other lanes go on without waiting for a write of their own.
    nextWriteAt = Number.POSITIVE_INFINITY;
    try {
      await sink.writeState(JSON.stringify({ version: 1, jobId, updatedAt, isComplete, members }));
    } catch (error) {
      hasNews = true;
      throw error;
    } finally {
      const now = Date.now();
      nextWriteAt = now + Math.max(WRITE_EVERY_MS, TIMES_AS_LONG * (now - updatedAt));
    }
  }

  /** One after another, so that an older state never replaces a newer one. One that failed doesn't stop the next. */
  function write(): Promise<void> {
    writing = writing.catch(() => {}).then(writeNow);
    return writing;
  }

  async function note({ name }: ArchiveMember, state: MemberState): Promise<void> {
    members[name] = state;
    hasNews = true;
    if (Date.now() >= nextWriteAt) await write();
  }

  return {
    write,
    isComplete: () => isComplete,
    /** It is stored with the next write. */
    setComplete(next: boolean): void {
      hasNews ||= next !== isComplete;
      isComplete = next;
    },
    /** Whether an earlier run had come to the member's end. */
    hasEnded: (member: ArchiveMember): boolean => hasEnded(stateOf(member)),
    isFinal: (member: ArchiveMember): boolean => stateOf(member)?.isFinal === true,
    unitsOf: (member: ArchiveMember): Set<number> => new Set(stateOf(member)?.units),
    record: (member: ArchiveMember, units: Set<number>, isFinal = false): Promise<void> =>
      note(member, { size: member.size, units: [...units].sort((a, b) => a - b), isFinal }),
    recordLost: (member: ArchiveMember): Promise<void> =>
      note(member, { size: member.size, units: [], isLost: true }),
  };
}

/** Whether the whole archive is there. Of one that an earlier version has stored, nobody knows it for certain. */
export const mayBeComplete = (text: string | null, jobId: string): boolean =>
  readStored(text, jobId).isComplete;

type Members = Record<string, MemberState | undefined>;

/** Whatever can't be used counts as nothing. The archive is then moved from its start. */
function readStored(text: string | null, jobId: string): { members: Members; isComplete: boolean } {
  try {
    const { version, members, isComplete, ...state } = JSON.parse(text ?? "");
    if (version === 1 && state.jobId === jobId && members && typeof members === "object") {
      return { members, isComplete: isComplete ?? hasAllEnded(members) };
    }
  } catch {
    // Nobody can read it.
  }
  return { members: {}, isComplete: false };
}

/** As in a complete archive. Without the manifest nobody knows what else belongs to it. */
function hasAllEnded(members: Members): boolean {
  const known = Object.values(members);
  return known.length > 0 && known.every(hasEnded);
}
