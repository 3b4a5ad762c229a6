// Texts that are edited where they stand, one at a time. What was typed into one is kept for it while another is open.
import { useEffect, useRef } from "react";
import { changesSince, isSame } from "../../../data/is-same.ts";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import { watchServerId } from "../../../data/offline/server-id.ts";
import { changedMeanwhile } from "../../../data/seen.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { type FormReference, newFormReference, useFormReference } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { UNDO } from "../../workspace/undo.ts";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { overtakenBy } from "./overtaken.ts";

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

/** `part` names the draft. `bothStay`: the texts of which the clinic keeps a colleague's too. */
export function useEdits<Fields extends object>(part: string, bothStay: readonly (keyof Fields)[] = []) {
  const { t, lang, showToast } = useStaff();
  const [{ open, begun }, setEdits, read] = useDraft<Edits<Fields>>(part, { open: null, begun: {} }, isTyped);
  const current = open === null ? undefined : begun[open];
  const write = useGuardedWrite(open ?? "");
  const { busy } = write;
  /** What is being written, by key. `busy` comes too late for what follows a save at once. */
  const sending = useRef(new Map<string, Fields>());
  useFormReference(!isChanged(current), current?.reference);

  // Also the others stay forms of their own: whoever opens one again and saves it makes no second record.
  useEffect(() => {
    for (const { reference } of Object.values(begun)) reference.isLeft = false;
  });

  // A record that was added without a network gets its id while somebody edits it. While it is being written, the edit
  // keeps its key, under which `saved` closes it.
  useEffect(() => {
    if (open === null || busy || !isPendingId(open)) return;
    return watchServerId(open, (id) => setEdits((now) => renamed(now, open, id)));
  }, [open, busy, setEdits]);

  const forget = (key: string) => setEdits((now) => closed(now, key));

  const save: typeof write.save = async (change, tell) => {
    let isOvertaken = false;
    const isSaved = await write.save(async () => {
      if (open !== null && current) sending.current.set(open, current.fields);
      try {
        await change();
      } catch (error) {
        const stored = changedMeanwhile<object>(error);
        if (!stored || open === null || !current) throw error;
        isOvertaken = true;
        const over = (edit: Edit<Fields>) => overtakenBy(stored, changedIn(edit), knownIn(edit), bothStay);
        // Somebody may have typed on.
        setEdits((now) => {
          const {
            known: [from, ...attempts],
            fields,
          } = over(now.begun[open] ?? current);
          return renewed(now, open, { from, attempts, fields });
        });
        throw over(current).error;
      } finally {
        if (open !== null) sending.current.delete(open);
      }
    }, tell);
    if (!isSaved && !isOvertaken && open !== null && current) {
      setEdits((now) => renewed(now, open, { attempts: [...current.attempts, current.fields] }));
    }
    return isSaved;
  };

  const isSent = () => open !== null && isSame(sending.current.get(open), current?.fields);

  /** Closes the open one. What was typed into it is there again when it is started again. */
  function leave(): void {
    // It may have been forgotten since the last render.
    const { open, begun } = read();
    if (open === null) return;
    if (isChanged(begun[open])) {
      setEdits((now) => ({ ...now, open: null }));
      if (!isSent()) showToast(t.editDiscarded);
    } else forget(open);
  }

  return {
    /** Null when none is open. */
    open: open !== null && current ? { key: open, ...current } : null,
    /** Also once the screen has been left. */
    isOpen: (key: string) => read().open === key,
    /** The others that were begun and aren't saved, by key. */
    left: open === null ? begun : without(begun, open),
    /** Writes the open one, as `useGuardedWrite` does. Another one can be written meanwhile. */
    save,
    /** The open one is being written. */
    busy,
    /** It is being written as it stands: nobody has typed on. */
    isSent,
    start(key: string, from: Fields): void {
      if (read().open !== key) leave();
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

/** Of a draft that was kept: whether something is typed in it. A form that only stands open is nothing to find again. */
export const isTyped = (draft: unknown): boolean =>
  Object.values((draft as Partial<Edits<object>>).begun ?? {}).some(isChanged);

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

function renewed<Fields>({ open, begun }: Edits<Fields>, key: string, parts: Partial<Edit<Fields>>) {
  const edit = begun[key];
  return { open, begun: edit ? { ...begun, [key]: { ...edit, ...parts } } : begun };
}

function renamed<Fields>({ open, begun }: Edits<Fields>, key: string, newKey: string): Edits<Fields> {
  const { [key]: edit, ...others } = begun;
  return { open: open === key ? newKey : open, begun: edit ? { ...others, [newKey]: edit } : begun };
}

function without<Value>(record: Record<string, Value>, key: string): Record<string, Value> {
  const { [key]: _left, ...others } = record;
  return others;
}
