// All that the tooth chart writes. A typed note is a draft until it is stored, and goes along with whatever else is saved
// of its tooth: so a note and the status pressed right after it are one write. Only what somebody has changed is sent.
// The clinic keeps the rest, also a colleague's note that wasn't on this screen.
import { useEffect, useMemo, useRef, useState } from "react";
import type { ToothChanges } from "../../../../data/api/clinic/chart.ts";
import { inTurn } from "../../../../data/offline/writes/in-turn.ts";
import type { ToothRecord } from "../../../../data/records/chart.ts";
import { noteWork } from "../../../../data/requests/api-fetch.ts";
import { isGone } from "../../../../data/requests/request-errors.ts";
import { useIsHere } from "../../../../kit/use-is-here.ts";
import { useOnHidden } from "../../../../kit/use-on-hidden.ts";
import { useOneWrite } from "../../../../kit/use-one-write.ts";
import { useDraft } from "../../../workspace/drafts.tsx";
import { whyNotSaved } from "../../../workspace/form-reference.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import type { ToothMarks } from "./tooth-rows.ts";

export type ToothWrites = ReturnType<typeof useToothWrites>;

/** A tooth's note that somebody is typing, and the notes that they know: the one they found, and those they have sent. */
type NoteDraft = { text: string; seen: readonly string[] };

type Unsaved = {
  /** By tooth. */
  notes: Readonly<Record<string, NoteDraft>>;
  /** Why a tooth's last change was not saved, by tooth. */
  refused: Readonly<Record<string, string>>;
};

const NOTHING: Unsaved = { notes: {}, refused: {} };

/** `nameOf` is what people call the tooth. */
export function useToothWrites(nameOf: (tooth: string) => string) {
  const { patientId, records } = useChart();
  const { db, t, lang, showFailure } = useStaff();
  const isHere = useIsHere();
  const { teeth } = records;
  const marks: ToothMarks = useMemo(() => byTooth(teeth.last ?? []), [teeth.last]);
  /** For writes that begin or end after a newer render. */
  const chart = useRef({ patientId, teeth, marks });
  chart.current = { patientId, teeth, marks };

  const [unsaved, setUnsaved, unsavedNow] = useDraft(
    "teeth",
    NOTHING,
    ({ notes }) => !Object.values(notes).every(isSaved),
  );
  const { isBusy: isSaving, run } = useOneWrite();
  /** The tooth whose change was saved last. */
  const [saved, setSaved] = useState<string | null>(null);

  const setRefused = (tooth: string, why: string) =>
    setUnsaved(({ notes, refused }) => ({ notes, refused: { ...without(refused, tooth), [tooth]: why } }));

  const forgetRefusal = (tooth: string) =>
    setUnsaved(({ notes, refused }) => ({ notes, refused: without(refused, tooth) }));

  /** Whoever types on after a refusal has seen it. */
  function type(tooth: string, text: string): void {
    const { notes, refused } = unsavedNow();
    setNote(tooth, { text, seen: notes[tooth]?.seen ?? [storedNote(tooth)] });
    if (tooth in refused) forgetRefusal(tooth);
  }

  const storedNote = (tooth: string): string => chart.current.marks.get(tooth)?.note ?? "";

  const setNote = (tooth: string, draft: NoteDraft) =>
    setUnsaved(({ notes, refused }) => ({ notes: { ...notes, [tooth]: draft }, refused }));

  /** The tooth is saved, with the draft `sent`. Somebody may have typed on meanwhile. */
  function settle(tooth: string, sent: NoteDraft | undefined): void {
    setUnsaved(({ notes, refused }) => ({
      notes: notes[tooth]?.text === sent?.text ? without(notes, tooth) : notes,
      refused: without(refused, tooth),
    }));
  }

  function show(change: (teeth: ToothRecord[]) => ToothRecord[]): void {
    chart.current.marks = byTooth(change([...chart.current.marks.values()]));
    chart.current.teeth.change(change);
  }

  async function put(tooth: string, change: ToothChanges): Promise<void> {
    const { patientId, marks } = chart.current;
    const mark = marks.get(tooth);
    if (!mark && !change.status) throw new Error("A tooth needs a status first");
    const sent = unsavedNow().notes[tooth];
    if (sent) setNote(tooth, { text: sent.text, seen: [...sent.seen, sent.text] });
    const note = sent && { note: sent.text, seen: { note: [...sent.seen] } };
    const record = await db.putTooth(patientId, tooth, { ...change, ...note });
    show((teeth) =>
      [...teeth.filter((other) => other.tooth !== tooth), record].sort((one, other) =>
        one.tooth.localeCompare(other.tooth),
      ),
    );
    settle(tooth, sent);
  }

  async function remove(tooth: string): Promise<void> {
    const draft = unsavedNow().notes[tooth];
    try {
      await db.clearTooth(chart.current.patientId, tooth);
    } catch (error) {
      if (!isGone(error)) throw error; // a colleague was faster
    }
    show((teeth) => teeth.filter((other) => other.tooth !== tooth));
    settle(tooth, draft);
  }

  async function attempt(tooth: string, write: () => Promise<void>): Promise<void> {
    try {
      await write();
      setSaved(tooth);
    } catch (error) {
      const why = whyNotSaved(error, lang, t.staffSaveFailed);
      setRefused(tooth, why);
      setSaved(null);
      if (!isHere.current) showFailure(`${t.toothAria} ${nameOf(tooth)}: ${why}`);
    }
  }

  /** The writes of one tooth go one after another, each with the tooth as it is by then. */
  const inTurnOf = <Result>(tooth: string, write: () => Promise<Result>): Promise<Result> =>
    inTurn(`tooth ${chart.current.patientId} ${tooth}`, write);

  /** Saves what was typed into the note, if the tooth has a mark. After a refusal only when somebody asks for it. */
  function finishNote(tooth: string, isAsked = false): void {
    void inTurnOf(tooth, async () => {
      const { notes, refused } = unsavedNow();
      const draft = notes[tooth];
      if (!chart.current.marks.has(tooth) || !draft || (tooth in refused && !isAsked)) return;
      if (isSaved(draft)) settle(tooth, draft);
      else await attempt(tooth, () => put(tooth, {}));
    });
  }

  function finishNotes(): void {
    for (const tooth of Object.keys(unsavedNow().notes)) finishNote(tooth);
  }

  /** Further presses on the same tooth do nothing until this is saved. */
  function press(tooth: string, write: () => Promise<void>): void {
    void run(async () => {
      forgetRefusal(tooth);
      await inTurnOf(tooth, () => attempt(tooth, write));
    }, tooth);
  }

  /** One after another. Returns the teeth that were not saved. A sign-out waits for the last one. */
  function changeAll(list: readonly string[], change: ToothChanges): Promise<string[]> {
    const saveAll = async () => {
      const failed: string[] = [];
      for (const tooth of list) {
        await inTurnOf(tooth, () => put(tooth, change).catch(() => failed.push(tooth)));
      }
      return failed;
    };
    return noteWork(saveAll());
  }

  useOnHidden(finishNotes);

  /** Whoever folds the section or leaves the chart has finished their notes too. */
  const leave = useRef(() => {});
  leave.current = () => {
    setUnsaved(({ notes }) => ({ notes, refused: {} }));
    finishNotes();
  };
  useEffect(() => () => leave.current(), []);

  /** There is a note, but it can't be saved before the tooth has a status. Somebody whose status was refused has chosen one. */
  const needsStatus = (tooth: string): boolean =>
    !marks.has(tooth) &&
    !isSaving(tooth) &&
    !(tooth in unsaved.refused) &&
    Boolean(unsaved.notes[tooth]?.text.trim());

  return {
    marks,
    noteOf: (tooth: string): string => unsaved.notes[tooth]?.text ?? storedNote(tooth),
    needsStatus,
    type,
    finishNote,
    change: (tooth: string, change: ToothChanges) => press(tooth, () => put(tooth, change)),
    clear: (tooth: string) => press(tooth, () => remove(tooth)),
    changeAll,
    isSaving,
    whyRefused: (tooth: string) => unsaved.refused[tooth],
    /** Teeth of which something will not be saved by itself. */
    unsaved: [
      ...new Set([...Object.keys(unsaved.refused), ...Object.keys(unsaved.notes).filter(needsStatus)]),
    ],
    saved,
    forgetSaved: () => setSaved(null),
  };
}

/** The clinic has this note, as far as this page knows. */
const isSaved = ({ text, seen }: NoteDraft): boolean => seen.every((known) => known === text);

const byTooth = (teeth: readonly ToothRecord[]) => new Map(teeth.map((record) => [record.tooth, record]));

function without<Item>(items: Readonly<Record<string, Item>>, tooth: string): Readonly<Record<string, Item>> {
  const { [tooth]: _, ...others } = items;
  return others;
}
