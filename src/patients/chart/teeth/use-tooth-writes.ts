// All that the tooth chart writes. A note that is being typed is kept until it is stored, and goes along with whatever
// else is saved of its tooth: so a note and the status pressed right after it are one write.
import { useEffect, useMemo, useRef, useState } from "react";
import type { ToothChanges } from "../../../data/api/clinic/chart.ts";
import type { ToothRecord } from "../../../data/records/chart.ts";
import { statusOf } from "../../../data/requests/request-errors.ts";
import { TOOTH_NOTE_MAX_LEN } from "../../../data/tables/teeth.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import type { Marks } from "./tooth-rows.ts";

export type ToothWrites = ReturnType<typeof useToothWrites>;

type State = {
  /** By tooth: notes that are not stored yet. */
  typed: Readonly<Record<string, string>>;
  /** Teeth of which a press is being saved. */
  saving: readonly string[];
  /** Teeth whose last change was not saved. */
  refused: readonly string[];
  /** The tooth whose change was saved last. */
  saved: string | null;
};

const UNTOUCHED: State = { typed: {}, saving: [], refused: [], saved: null };

/** `nameOf` is what people call the tooth. */
export function useToothWrites(nameOf: (tooth: string) => string) {
  const { patientId, records } = useChart();
  const { db, t, showFailure } = useStaff();
  const isHere = useIsHere();
  const { teeth } = records;
  const marks = useMemo(() => byTooth(teeth.last ?? []), [teeth.last]);
  /** For writes that begin or end after a newer render. */
  const chart = useRef({ patientId, teeth, marks });
  chart.current = { patientId, teeth, marks };

  const [state, setState] = useState(UNTOUCHED);
  const latest = useRef(state);
  function update(change: Partial<State>): void {
    latest.current = { ...latest.current, ...change };
    setState(latest.current);
  }

  /** Whoever types on after a refusal has seen it. */
  function type(tooth: string, text: string): void {
    const { typed, refused } = latest.current;
    update({ typed: { ...typed, [tooth]: text }, refused: without(refused, tooth) });
  }

  function dropTyped(tooth: string): void {
    const { [tooth]: _stored, ...typed } = latest.current.typed;
    update({ typed });
  }

  function show(change: (teeth: ToothRecord[]) => ToothRecord[]): void {
    chart.current.marks = byTooth(change([...chart.current.marks.values()]));
    chart.current.teeth.change(change);
  }

  async function put(tooth: string, change: ToothChanges): Promise<void> {
    const { patientId, marks } = chart.current;
    const mark = marks.get(tooth);
    const status = change.status ?? mark?.status;
    if (!status) throw new Error("A tooth needs a status first");
    const text = latest.current.typed[tooth];
    const note = (text ?? mark?.note ?? "").slice(0, TOOTH_NOTE_MAX_LEN);
    const record = await db.putTooth(patientId, tooth, { ...change, status, note });
    show((teeth) =>
      [...teeth.filter((other) => other.tooth !== tooth), record].sort((one, other) =>
        one.tooth.localeCompare(other.tooth),
      ),
    );
    // Somebody may have typed on meanwhile.
    if (latest.current.typed[tooth] === text) dropTyped(tooth);
  }

  async function remove(tooth: string): Promise<void> {
    try {
      await db.clearTooth(chart.current.patientId, tooth);
    } catch (error) {
      if (statusOf(error) !== 404) throw error; // a colleague was faster
    }
    show((teeth) => teeth.filter((other) => other.tooth !== tooth));
    dropTyped(tooth);
  }

  async function attempt(tooth: string, write: () => Promise<void>): Promise<void> {
    try {
      await write();
      update({ refused: without(latest.current.refused, tooth), saved: tooth });
    } catch {
      update({ refused: [...without(latest.current.refused, tooth), tooth], saved: null });
      if (isHere.current) return;
      const text = latest.current.typed[tooth];
      showFailure(`${t.toothAria} ${nameOf(tooth)}: ${t.staffSaveFailed}${text ? ` — «${text}»` : ""}`);
    }
  }

  const running = useRef(new Map<string, Promise<unknown>>());
  /** The writes of one tooth go one after another, each with the tooth as it is by then. None of them may reject. */
  function inTurn<Result>(tooth: string, write: () => Promise<Result>): Promise<Result> {
    const turn = (running.current.get(tooth) ?? Promise.resolve()).then(write);
    running.current.set(tooth, turn);
    return turn;
  }

  /** Saves what was typed into the note. After a refusal that waits until somebody types or presses again. */
  function finishNote(tooth: string): void {
    const isUnsaved = () => {
      const { typed, refused } = latest.current;
      const mark = chart.current.marks.get(tooth);
      return mark && tooth in typed && typed[tooth] !== mark.note && !refused.includes(tooth);
    };
    if (!isUnsaved()) return;
    void inTurn(tooth, async () => {
      if (isUnsaved()) await attempt(tooth, () => put(tooth, {}));
    });
  }

  /** Further presses on the same tooth do nothing until this is saved. */
  async function press(tooth: string, write: () => Promise<void>): Promise<void> {
    const { saving, refused } = latest.current;
    if (saving.includes(tooth)) return;
    update({ saving: [...saving, tooth], refused: without(refused, tooth) });
    await inTurn(tooth, () => attempt(tooth, write));
    update({ saving: without(latest.current.saving, tooth) });
  }

  /** One after another. Returns the teeth that were not saved. */
  async function changeAll(list: readonly string[], change: ToothChanges): Promise<string[]> {
    const failed: string[] = [];
    for (const tooth of list) {
      await inTurn(tooth, () => put(tooth, change).catch(() => failed.push(tooth)));
    }
    return failed;
  }

  /** Whoever folds the section or leaves the chart has finished their notes too. */
  const leave = useRef(() => {});
  leave.current = () => {
    latest.current.refused = [];
    for (const tooth of Object.keys(latest.current.typed)) finishNote(tooth);
  };
  useEffect(() => () => leave.current(), []);

  return {
    marks: marks as Marks,
    noteOf: (tooth: string): string => state.typed[tooth] ?? marks.get(tooth)?.note ?? "",
    type,
    finishNote,
    change: (tooth: string, change: ToothChanges) => void press(tooth, () => put(tooth, change)),
    clear: (tooth: string) => void press(tooth, () => remove(tooth)),
    changeAll,
    isSaving: (tooth: string) => state.saving.includes(tooth),
    refused: state.refused,
    saved: state.saved,
    forgetSaved: () => update({ saved: null }),
  };
}

const byTooth = (teeth: ToothRecord[]) => new Map(teeth.map((record) => [record.tooth, record]));
const without = (list: readonly string[], tooth: string) => list.filter((other) => other !== tooth);
