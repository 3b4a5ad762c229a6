// In which numbering the clinic reads its teeth. Everybody sees it, and the server lets only the owner change it.
import { useState } from "react";
import { statusOf } from "../../../data/requests/request-errors.ts";
import { TOOTH_NUMBERINGS, type ToothNumbering } from "../../../data/tables/tooth-numberings.ts";
import { ChoiceButtons } from "../../../kit/fields/ChoiceButtons.tsx";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { NotLoaded } from "../parts/NotLoaded.tsx";
import notes from "../parts/notes.module.css";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";

const COPY = {
  en: {
    unavailable: "This setting could not be read.",
    ownerOnly: "Only the clinic owner may change this.",
  },
  ar: { unavailable: "تعذّرت قراءة الإعداد.", ownerOnly: "هذا الإعداد لمالك العيادة." },
};

/**
 * Shows one of three states: loading, not readable, or the choices. A refusal can stand below
 * them.
 */
export function ToothNumberingCard() {
  const { db, lang, t, showToast } = useStaff();
  const copy = COPY[lang];
  const numbering = useClinicRead("getToothNumbering");
  const { busy, save } = useGuardedWrite();
  // Keeps the wanted numbering beside the reason, so that the drawing can compare it with the
  // present one.
  const [refusal, setRefusal] = useState<{ wanted: ToothNumbering; why: string } | null>(null);
  // Undefined, for no value, and null, for an unknown numbering, become one case, which shows the
  // message with the retry.
  const current = numbering.value ?? null;

  async function choose(wanted: ToothNumbering): Promise<void> {
    setRefusal(null);
    const isSaved = await save(
      async () => {
        const stored = await db.setToothNumbering(wanted);
        // An answer of null names no numbering, but the write didn't fail, so the wanted one is
        // taken as the present one.
        numbering.change(() => stored ?? wanted);
      },
      (error) => {
        // A 403 is a definite no, so nothing is read again. After other failures the write may
        // still have arrived.
        const isOwners = statusOf(error) === 403;
        setRefusal({ wanted, why: isOwners ? copy.ownerOnly : t.staffSaveFailed });
        // Perhaps it was stored after all. Once the clinic says so, the refusal is no longer shown.
        if (!isOwners) void numbering.reload();
        return null;
      },
    );
    // Only a save that succeeded is announced here; failures are told by the alert.
    if (isSaved) showToast(t.toothSaved);
  }

  // The alert needs a refusal whose wanted numbering differs from the present one. Say Palmer was
  // stored but the answer was lost: the alert may appear, the reload brings "palmer", both are
  // equal, and it goes.
  return (
    <SettingsBlock title={t.toothNumbering} hint={t.toothNumberingHint} data-settings-tooth-numbering="">
      {numbering.isLoading && <p>…</p>}
      {!numbering.isLoading && !current && (
        <NotLoaded text={copy.unavailable} onRetry={numbering.retry} data-tooth-numbering-unavailable="" />
      )}
      {current && (
        <ChoiceButtons
          label={t.toothNumbering}
          choices={TOOTH_NUMBERINGS.map((row) => ({ id: row.id, label: row[lang] }))}
          chosen={current}
          disabled={busy}
          onChoose={(system) => void choose(system)}
          mark="data-tooth-numbering-opt"
        />
      )}
      {refusal && refusal.wanted !== current && (
        <p role="alert" className={notes.fault} data-tooth-numbering-refusal="">
          {refusal.why}
        </p>
      )}
    </SettingsBlock>
  );
}
