// Changes of a list's rows that the server has not answered yet. They are kept apart from the server's rows and laid over
// them, so that a refused change takes back only itself.
export type PendingChange<Row> = {
  id: string;
  /** Null removes the row. */
  patch: Partial<Row> | null;
  isSaved: boolean;
};

/** In the order in which they were made. */
export type PendingChanges<Row> = readonly PendingChange<Row>[];

/** Rows that no change concerns stay the same objects. */
export const layOver = <Row extends { id: string }>(rows: Row[], changes: PendingChanges<Row>): Row[] =>
  changes.reduce<Row[]>(
    (now, { id, patch }) =>
      patch
        ? now.map((row) => (row.id === id ? { ...row, ...patch } : row))
        : now.filter((row) => row.id !== id),
    rows,
  );

/** With the answer to one of the changes, or without it after a refusal. */
export function answered<Row>(
  changes: PendingChanges<Row>,
  change: PendingChange<Row>,
  answer: Partial<Row> | null,
): PendingChanges<Row> {
  if (!answer) return changes.filter((other) => other !== change);
  const patch = change.patch && { ...change.patch, ...answer };
  return changes.map((other) => (other === change ? { ...other, patch, isSaved: true } : other));
}

/**
 * Which saved changes now belong to the server's rows. Each waits for older ones of its row, which would otherwise
 * overwrite it.
 */
export function settled<Row>(changes: PendingChanges<Row>): {
  done: PendingChanges<Row>;
  waiting: PendingChanges<Row>;
} {
  const held = new Set<string>();
  const done: PendingChange<Row>[] = [];
  const waiting = changes.filter((change) => {
    if (!change.isSaved || held.has(change.id)) return held.add(change.id);
    done.push(change);
    return false;
  });
  return { done, waiting };
}
