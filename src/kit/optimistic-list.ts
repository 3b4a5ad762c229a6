// A list that shows a change before the server has answered. What the server has told and what was asked of it since
// are kept apart: a refused change takes back what it changed itself, and nothing else.
import { newestAnswer } from "./newest-answer.ts";

type Change<Row> = {
  id: string;
  /** Null takes the row out. */
  patch: Partial<Row> | null;
  isSaved: boolean;
};

export function optimisticList<Row extends { id: string }>(onShow: (rows: Row[]) => void) {
  let known: Row[] = [];
  /** In the order in which they were asked for. */
  let changes: Change<Row>[] = [];
  let shown: Row[] = [];
  let saved = 0;
  const askForNewest = newestAnswer();

  function show(): void {
    shown = changes.reduce(changed, known);
    onShow(shown);
  }

  /** A saved change becomes known, but never before an older one of the same row, which would then cover it. */
  function settle(): void {
    const waiting = new Set<string>();
    changes = changes.filter((change) => {
      if (!change.isSaved || waiting.has(change.id)) return waiting.add(change.id);
      known = changed(known, change);
      return false;
    });
    show();
  }

  function setRows(next: Row[] | ((known: Row[]) => Row[])): void {
    known = typeof next === "function" ? next(known) : next;
    show();
  }

  return {
    /** As they are shown now, also for a function that was made before. */
    rows: (): Row[] => shown,

    /** What the server has told. Changes that are under way stay on top of it. */
    setRows,

    /**
     * Reads the list; false when a newer answer counts. An answer from before a change that was saved meanwhile is asked
     * for again. `join` is for an answer that tells only a part of the list.
     */
    async load(
      question: string,
      read: () => Promise<Row[]>,
      join = (_known: Row[], told: Row[]): Row[] => told,
    ): Promise<boolean> {
      for (;;) {
        const before = saved;
        const answer = await askForNewest(question, read);
        if (!answer) return false;
        if (saved !== before) continue;
        setRows((known) => join(known, answer.value));
        return true;
      }
    },

    /**
     * Shows the change and sends it. `send` gives what the server made of the row, or null when it refused; then, and
     * when it fails, the change is taken back. Answers what `send` gave.
     */
    async change(
      id: string,
      patch: Partial<Row> | null,
      send: () => Promise<Partial<Row> | null>,
    ): Promise<Partial<Row> | null> {
      const change: Change<Row> = { id, patch, isSaved: false };
      changes = [...changes, change];
      show();
      let answer: Partial<Row> | null = null;
      try {
        answer = await send();
      } finally {
        if (answer) {
          saved += 1;
          change.isSaved = true;
          change.patch &&= { ...change.patch, ...answer };
        } else {
          changes = changes.filter((other) => other !== change);
        }
        settle();
      }
      return answer;
    },
  };
}

function changed<Row extends { id: string }>(rows: Row[], { id, patch }: Change<Row>): Row[] {
  if (!patch) return rows.filter((row) => row.id !== id);
  return rows.map((row) => (row.id === id ? { ...row, ...patch } : row));
}
