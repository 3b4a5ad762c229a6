// For texts that are saved while somebody types: written one after another, so that an older text never arrives last.

/** Resolves to null when a newer write of the same thing has been asked for meanwhile. Only that one's outcome counts. */
type WriteNewest = <Answer>(
  thing: string,
  write: () => Promise<Answer>,
) => Promise<{ answer: Answer } | null>;

export function createNewestWriter(): WriteNewest {
  /** What is being written now, and who waits for the next turn. */
  const running = new Map<string, { next: ((isNewest: boolean) => void) | null }>();

  return async (thing, write) => {
    const before = running.get(thing);
    if (before) {
      const isNewest = await new Promise<boolean>((resolve) => {
        before.next?.(false);
        before.next = resolve;
      });
      if (!isNewest) return null;
    }
    const turn: { next: ((isNewest: boolean) => void) | null } = { next: null };
    running.set(thing, turn);
    try {
      const answer = await write();
      return turn.next ? null : { answer };
    } catch (error) {
      if (turn.next) return null;
      throw error;
    } finally {
      if (turn.next) turn.next(true);
      else running.delete(thing);
    }
  };
}
