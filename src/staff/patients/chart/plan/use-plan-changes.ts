// What staff do to a treatment plan: write its steps, and move it on by one stage.
import { useState } from "react";
import type { PlanStep } from "../../../../data/records/patients.ts";
import { statusOf } from "../../../../data/requests/request-errors.ts";
import { withSeen } from "../../../../data/seen.ts";
import { firstToDo, stageAfter } from "../../../../data/tables/plan-stages.ts";
import { changedIn, type Edit, knownIn, useEdits } from "../../../staff-kit/sections/use-edits.ts";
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
    moved: "A colleague had moved the plan on already. This is how it stands now.",
  },
  ar: {
    saved: "تم الحفظ",
    exists: "الخطوة موجودة مسبقًا",
    notSaved: "تعذّر الحفظ — أعد المحاولة",
    advanced: "تقدّمت الخطة",
    nothing: "لا شيء للتقديم",
    notAdvanced: "تعذّر التقديم — أعد المحاولة",
    moved: "سبقك أحد زملائك إلى تقديم الخطة. هذا وضعها الآن.",
  },
};

export type StepText = Pick<PlanStep, "title" | "notes">;
export type PlanChanges = ReturnType<typeof usePlanChanges>;

const STAGE_TAKEN = 409;

export function usePlanChanges() {
  const { db, lang, showToast } = useStaff();
  const { patientId, records } = useChart();
  const { planSteps, notes } = records;
  const { busy, save } = useGuardedWrite();
  /** By the id of the step, so that the text stays with its step when the plan moves on. A new step has its stage. */
  const edits = useEdits<StepText>("plan steps", ["notes"]);
  /** The step from which the plan moves on, as the person saw it when they were asked. */
  const [asked, setAsked] = useState<{ from?: PlanStep } | null>(null);
  // One answer to the question moves the plan once, however often it has to be sent.
  const advancing = useFormReference(!asked);
  const copy = COPY[lang];

  function show(change: (steps: PlanStep[]) => PlanStep[], told: string): void {
    planSteps.change(change);
    void notes.reload();
    showToast(told);
  }

  /** Reads the plan again: a colleague may have changed it, or the clinic has this change and only its answer is lost. */
  const tell = (refused: string) => (error: unknown) => {
    void planSteps.reload();
    return whyNotSaved(error, lang, refused);
  };
  const tellNew = (error: unknown) => {
    const why = tell(copy.notSaved)(error);
    return statusOf(error) === STAGE_TAKEN ? copy.exists : why;
  };

  return {
    busy,
    edits,
    isAsking: asked !== null,
    askToAdvance(): void {
      setAsked({ from: firstToDo((planSteps.last ?? []).filter(({ archivedAt }) => !archivedAt)) });
    },
    stopAsking: () => setAsked(null),

    /** Sends only what was changed here: a colleague may have changed the rest meanwhile. */
    async saveStep(id: string, edit: Edit<StepText>): Promise<void> {
      const changes = changedIn({ ...edit, fields: trimmed(edit.fields) });
      const write = async () => {
        const saved = await db.updatePlanStep(id, withSeen(changes, knownIn(edit)));
        show((steps) => steps.map((step) => (step.id === id ? saved : step)), copy.saved);
      };
      const isSaved = Object.keys(changes).length === 0 || (await edits.save(write, tell(copy.notSaved)));
      if (isSaved) edits.saved(id, edit.fields);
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
      }, tellNew);
    },

    async advance(): Promise<void> {
      // If a colleague has advanced the plan too, it doesn't move by two stages.
      const { from } = asked ?? {};
      const move = async (request: { clientRef: string }) => {
        const live = await db.advancePlanSteps(patientId, { ...request, from: from?.id });
        return live && { id: patientId, live };
      };
      await save(async () => {
        const moved = await advancing.save({}, move);
        setAsked(null);
        if (moved) {
          const past = (steps: PlanStep[]) => steps.filter(({ archivedAt }) => archivedAt);
          const wanted = from && stageAfter(from.stage);
          const isThere = moved.live.some(({ id, stage }) => id === from?.id && stage === wanted);
          return show((steps) => [...past(steps), ...moved.live], isThere ? copy.advanced : copy.moved);
        }
        void planSteps.reload();
        showToast(copy.nothing);
      }, tell(copy.notAdvanced));
    },
  };
}

/** As the clinic keeps it. */
const trimmed = ({ title, notes }: StepText): StepText => ({ title: title.trim(), notes });
