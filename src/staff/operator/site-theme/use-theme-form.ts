// What the operator changes of a clinic's site: the palette, a colour of its own, and the link in the footer. Until they touch
// a field it shows what the clinic has, also when that changes.
import { useState } from "react";
import { setSiteTheme, type ThemeChange } from "../../../data/api/operator.ts";
import type { ClinicSummary, SiteTheme } from "../../../data/records/operator.ts";
import type { BrandGrade, Palette } from "../../../data/records/portal.ts";
import { codeOf } from "../../../data/requests/request-errors.ts";
import { isCreditLink } from "../../../data/tables/site-link.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { isHexColour } from "../../../site-theme/colours.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useConsoleTexts } from "../use-console-texts.ts";

type Edits = { palette?: Palette; seed?: string; link?: string };

/** `onChange` gets the theme that the clinic has now. */
export function useThemeForm(clinic: ClinicSummary, onChange: (theme: SiteTheme) => void) {
  const { showToast, showFailure } = useStaff();
  const t = useConsoleTexts();
  const { busy, run } = useOneWrite();
  const [edits, setEdits] = useState<Edits>({});
  const edit = (change: Edits) => setEdits((last) => ({ ...last, ...change }));

  const stored = clinic.brandGrade?.seed ?? "";
  const palette = edits.palette ?? clinic.palette ?? "emerald";
  const seedText = edits.seed ?? stored;
  const linkText = edits.link ?? clinic.korvaleUrl ?? "";
  const seed = seedText.trim();
  const link = linkText.trim();
  const isSeedValid = seed === "" || isHexColour(seed);
  const isLinkValid = link === "" || isCreditLink(link);
  const hasStoredSeed = seed.toLowerCase() === stored.toLowerCase();
  /** The colours of the lab belong to the stored seed, and stay with it. */
  const grade: BrandGrade | null = hasStoredSeed ? clinic.brandGrade : seed ? { seed } : null;
  const isUnchanged = palette === clinic.palette && hasStoredSeed;

  /** Answers whether the clinic has the theme. `sent` are the edits in it, which are then no longer unsaved. */
  async function save(change: Omit<ThemeChange, "clinicId">, sent: Edits): Promise<boolean> {
    try {
      const { palette, brandGrade, korvaleUrl } = await setSiteTheme({ clinicId: clinic.id, ...change });
      // What was typed meanwhile stays.
      setEdits((last) =>
        Object.fromEntries(Object.entries(last).filter(([name, text]) => sent[name as keyof Edits] !== text)),
      );
      onChange({ palette, brandGrade, korvaleUrl });
      showToast(t.saToastThemeDone);
      return true;
    } catch (error) {
      const isInvalid = change.grade !== null && codeOf(error) === "invalid";
      showFailure(isInvalid ? t.saToastThemeInvalid : t.saToastThemeFailed);
      return false;
    }
  }

  const { link: _, ...colours } = edits;
  return {
    ...{ palette, seedText, linkText, isSeedValid, isLinkValid, grade, edit, busy },
    hasSeed: seed !== "",
    canApply: !busy && isSeedValid && isLinkValid && (!isUnchanged || edits.link !== undefined),
    apply: () =>
      run(() =>
        save({ palette, grade, ...(edits.link !== undefined && { korvaleUrl: link || null }) }, edits),
      ),
    /** Back to the colours of the palette. */
    reset: () => run(() => save({ palette: null, grade: null }, colours)),
    resetFromLab: () => save({ palette: null, grade: null }, colours),
    applyFromLab: (lab: BrandGrade) => save({ palette, grade: lab }, colours),
  };
}
