// A list that shows changes before the server has answered. The server's rows and the changes under way are kept apart,
// so that a refused change takes back only itself.
import { newestAnswer } from "./newest-answer.ts";

type Change<Row> = {
  id: string;
  /** Null removes the row. */
  patch: Partial<Row> | null;
  isSaved: boolean;
};

export function optimisticList<Row extends { id: string }>(onShow: (rows: Row[]) => void) {
  let known: Row[] = [];
  /** In the order in which they were made. */
  let changes: Change<Row>[] = [];
  let shown: Row[] = [];
  let saved = 0;
  const askForNewest = newestAnswer();

  function show(): void {
    shown = changes.reduce(changed, known);
    onShow(shown);
  }

  /** Adds saved changes to the known rows. Each waits for older ones of its row, which would otherwise overwrite it. */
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
    /** The rows as they are shown now. */
    rows: (): Row[] => shown,

    /** Takes the server's rows. Changes under way stay visible on top of them. */
    setRows,

    /**
     * Reads the list; false when a newer answer is there already. It reads again when a change was saved meanwhile,
     * because the answer may be from before. `join` adds an answer that holds only a part of the list.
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
     * Shows the change and sends it. `send` returns the row as the server saved it, or null when it refused. After a
     * refusal or a failure the change is taken back. Returns what `send` returned.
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
