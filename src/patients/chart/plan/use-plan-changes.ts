// What staff do to a treatment plan: write its steps, and move it on by one stage.
import { useState } from "react";
import { isSame } from "../../../data/is-same.ts";
import { keepBoth } from "../../../data/keep-both.ts";
import type { PlanStep } from "../../../data/records/patients.ts";
import { noteWork } from "../../../data/requests/api-fetch.ts";
import { statusOf } from "../../../data/requests/request-errors.ts";
import { changedIn, type Edit, useEdits } from "../../../staff-kit/sections/use-edits.ts";
import { useFormReference, whyNotSaved } from "../../../workspace/form-reference.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { useChart } from "../chart-context.tsx";

const COPY = {
  en: {
    saved: "Saved",
    exists: "Step already exists",
    notSaved: "Couldn’t save — try again",
    advanced: "Plan advanced",
    nothing: "Nothing to advance",
    notAdvanced: "Couldn’t advance — try again",
    moved: "The plan has changed meanwhile. Check it before you advance it.",
  },
  ar: {
    saved: "تم الحفظ",
    exists: "الخطوة موجودة مسبقًا",
    notSaved: "تعذّر الحفظ — أعد المحاولة",
    advanced: "تقدّمت الخطة",
    nothing: "لا شيء للتقديم",
    notAdvanced: "تعذّر التقديم — أعد المحاولة",
    moved: "تغيّرت الخطة بعد أن فتحتها. راجعها قبل تقديمها.",
  },
};

export type StepText = Pick<PlanStep, "title" | "notes">;
export type PlanChanges = ReturnType<typeof usePlanChanges>;

const CONFLICT = 409;

export function usePlanChanges() {
  const { db, lang, showToast, showFailure } = useStaff();
  const { patientId, records } = useChart();
  const { planSteps, notes } = records;
  const { busy, save } = useGuardedWrite();
  /** By the id of the step, so that the text stays with its step when the plan moves on. A new step has its stage. */
  const edits = useEdits<StepText>("plan steps");
  const [isAsking, setAsking] = useState(false);
  // One answer to the question moves the plan once, however often it has to be sent.
  const advancing = useFormReference(!isAsking);
  const copy = COPY[lang];

  function show(change: (steps: PlanStep[]) => PlanStep[], told: string): void {
    planSteps.change(change);
    void notes.reload();
    showToast(told);
  }

  /** Reads the plan again: a colleague may have changed it, or the clinic has this change and only its answer is lost. */
  const tell = (refused: string) => (error: unknown) => {
    void planSteps.reload();
    return statusOf(error) === CONFLICT ? copy.exists : whyNotSaved(error, lang, refused);
  };

  return {
    busy,
    edits,
    isAsking,
    setAsking,

    /** Sends only what was changed here: a colleague may have changed the rest meanwhile. */
    async saveStep(id: string, edit: Edit<StepText>): Promise<void> {
      const { fields, from, attempts } = edit;
      const changes = changedIn({ ...edit, fields: trimmed(fields) });
      const readAndWrite = async () => {
        const steps = await db.getPlanSteps(patientId).catch(() => []);
        const stored = steps.find((step) => step.id === id);
        const both = stored ? keepBoth(changes, [from, ...attempts], stored, ["notes"]) : changes;
        const saved = await db.updatePlanStep(id, both);
        show((steps) => steps.map((step) => (step.id === id ? saved : step)), copy.saved);
      };
      // Counts as unsent from the start: reading may take long, and the browser asks before the page is closed.
      const isSaved =
        Object.keys(changes).length === 0 ||
        (await edits.save(() => noteWork(readAndWrite()), tell(copy.notSaved)));
      if (isSaved) edits.saved(id, fields);
    },

    async addStep(stage: PlanStep["stage"], { fields, reference }: Edit<StepText>): Promise<void> {
      await edits.save(async () => {
        const saved = await reference.save(
          { stage, ...trimmed(fields) },
          (step) => db.addPlanStep(patientId, step),
          (id, changes) => db.updatePlanStep(id, changes),
        );
        if (!saved) return;
        edits.saved(stage, fields, saved.id);
        show((steps) => [...steps.filter(({ id }) => id !== saved.id), saved], copy.saved);
      }, tell(copy.notSaved));
    },

    async advance(): Promise<void> {
      const move = async (request: { clientRef: string }) => {
        const live = await db.advancePlanSteps(patientId, request);
        return live && { id: patientId, live };
      };
      await save(async () => {
        // If a colleague has just advanced the plan too, it would move by two stages.
        const steps = await db.getPlanSteps(patientId);
        if (!isSame(placesIn(steps), placesIn(planSteps.last ?? []))) {
          setAsking(false);
          planSteps.change(() => steps);
          return showFailure(copy.moved);
        }
        const moved = await advancing.save({}, move);
        setAsking(false);
        if (moved) {
          const past = (steps: PlanStep[]) => steps.filter(({ archivedAt }) => archivedAt);
          return show((steps) => [...past(steps), ...moved.live], copy.advanced);
        }
        void planSteps.reload();
        showToast(copy.nothing);
      }, tell(copy.notAdvanced));
    },
  };
}

/** Which step is at which stage. */
const placesIn = (steps: PlanStep[]) =>
  Object.fromEntries(steps.flatMap(({ id, stage, archivedAt }) => (archivedAt ? [] : [[stage, id]])));

/** As the clinic keeps it. */
const trimmed = ({ title, notes }: StepText): StepText => ({ title: title.trim(), notes });
