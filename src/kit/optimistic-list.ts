// A list that shows changes before the server has answered. The server's rows and the changes under way are kept apart,
// so that a refused change takes back only itself.
import { newestAnswer } from "./newest-answer.ts";
import { answered, layOver, type PendingChange, type PendingChanges, settled } from "./pending-changes.ts";

export function optimisticList<Row extends { id: string }>(onShow: (rows: Row[]) => void) {
  let known: Row[] = [];
  let changes: PendingChanges<Row> = [];
  let shown: Row[] = [];
  let saved = 0;
  const askForNewest = newestAnswer();

  function show(): void {
    shown = layOver(known, changes);
    onShow(shown);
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
      const change: PendingChange<Row> = { id, patch, isSaved: false };
      changes = [...changes, change];
      show();
      let answer: Partial<Row> | null = null;
      try {
        answer = await send();
      } finally {
        if (answer) saved += 1;
        const { done, waiting } = settled(answered(changes, change, answer));
        changes = waiting;
        setRows((rows) => layOver(rows, done));
      }
      return answer;
    },
  };
}
