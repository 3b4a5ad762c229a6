// Texts that are edited where they stand, one at a time. What was typed into one is kept for it while another is open.
import { useEffect } from "react";
import { changesSince, isSame } from "../../data/is-same.ts";
import { isPendingId } from "../../data/offline/read-policy.ts";
import { watchServerId } from "../../data/offline/server-id.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { type FormReference, newFormReference, useFormReference } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";

export const UNDO = { en: "Undo", ar: "تراجع" };

export type Edit<Fields> = {
  fields: Fields;
  /** What the record said when somebody began. */
  from: Fields;
  /** What was sent without success. The record may say that by now. */
  attempts: Fields[];
  /** For a new record. */
  reference: FormReference;
  /** The key that it was started with. It stays when a new record gets its id while somebody types on. */
  startedAs: string;
};

type Edits<Fields> = { open: string | null; begun: Record<string, Edit<Fields>> };

/** `part` names the draft. */
export function useEdits<Fields extends object>(part: string) {
  const { t, lang, showToast } = useStaff();
  const [{ open, begun }, setEdits] = useDraft<Edits<Fields>>(part, { open: null, begun: {} });
  const current = open === null ? undefined : begun[open];
  const write = useGuardedWrite(open ?? "");
  const { busy } = write;
  useFormReference(!isChanged(current), current?.reference);

  // A record that was added without a network gets its id while somebody edits it. While it is being written, the edit
  // keeps its key, under which `saved` closes it.
  useEffect(() => {
    if (open === null || busy || !isPendingId(open)) return;
    return watchServerId(open, (id) => setEdits((now) => renamed(now, open, id)));
  }, [open, busy, setEdits]);

  const forget = (key: string) => setEdits((now) => closed(now, key));

  const save: typeof write.save = async (...given) => {
    const isSaved = await write.save(...given);
    if (!isSaved && open !== null && current) setEdits((now) => withAttempt(now, open, current.fields));
    return isSaved;
  };

  /** Closes the open one. What was typed into it is there again when it is started again. */
  function leave(): void {
    if (open === null) return;
    if (isChanged(current)) {
      setEdits((now) => ({ ...now, open: null }));
      if (!busy) showToast(t.editDiscarded);
    } else forget(open);
  }

  return {
    /** Null when none is open. */
    open: open !== null && current ? { key: open, ...current } : null,
    /** Writes the open one, as `useGuardedWrite` does. Another one can be written meanwhile. */
    save,
    /** The open one is being written. */
    busy,
    start(key: string, from: Fields): void {
      if (open !== key) leave();
      setEdits(({ begun }) => ({ open: key, begun: { ...begun, [key]: begun[key] ?? newEdit(key, from) } }));
    },
    leave,
    type(changes: Partial<Fields>): void {
      setEdits((now) => {
        const edit = now.open === null ? undefined : now.begun[now.open];
        if (now.open === null || !edit) return now;
        const fields = { ...edit.fields, ...changes };
        return { ...now, begun: { ...now.begun, [now.open]: { ...edit, fields } } };
      });
    },
    /** For a record that is gone. */
    forget,
    /** What was typed can be brought back for a moment. */
    cancel(key: string): void {
      const edit = begun[key];
      forget(key);
      if (!edit || !isChanged(edit)) return;
      const run = () => setEdits((now) => ({ open: key, begun: { ...now.begun, [key]: edit } }));
      showToast(t.editDiscarded, { label: UNDO[lang], run });
    },
    /**
     * `stored` is what the record says now. The edit closes if it says the same. Otherwise somebody has typed on, or a
     * colleague's text was kept, and it stays open; that of a new record under `newKey`.
     */
    saved(key: string, stored: Fields, newKey = key): void {
      setEdits((now) => {
        const edit = now.begun[key];
        if (!edit || isSame(edit.fields, stored)) return closed(now, key);
        const next = { ...newEdit(edit.startedAs, stored), fields: edit.fields };
        return renamed({ ...now, begun: { ...now.begun, [key]: next } }, key, newKey);
      });
    },
  };
}

const isChanged = (edit?: Edit<object>) => edit !== undefined && !isSame(edit.fields, edit.from);

/** What has to be sent. The rest stays as it is, also what a colleague has changed meanwhile. */
export const changedIn = <Fields extends object>(edit: Edit<Fields>): Partial<Fields> =>
  changesSince(knownIn(edit), edit.fields);

/** For `withSeen`: what the person knows of the record. */
export const knownIn = <Fields>({ from, attempts }: Edit<Fields>): Fields[] => [from, ...attempts];

const newEdit = <Fields>(key: string, from: Fields): Edit<Fields> => ({
  fields: from,
  from,
  attempts: [],
  reference: newFormReference(),
  startedAs: key,
});

const closed = <Fields>({ open, begun }: Edits<Fields>, key: string): Edits<Fields> => ({
  open: open === key ? null : open,
  begun: without(begun, key),
});

function withAttempt<Fields>({ open, begun }: Edits<Fields>, key: string, sent: Fields): Edits<Fields> {
  const edit = begun[key];
  return { open, begun: edit ? { ...begun, [key]: { ...edit, attempts: [...edit.attempts, sent] } } : begun };
}

function renamed<Fields>({ open, begun }: Edits<Fields>, key: string, newKey: string): Edits<Fields> {
  const { [key]: edit, ...others } = begun;
  return { open: open === key ? newKey : open, begun: edit ? { ...others, [newKey]: edit } : begun };
}

function without<Value>(record: Record<string, Value>, key: string): Record<string, Value> {
  const { [key]: _left, ...others } = record;
  return others;
}
