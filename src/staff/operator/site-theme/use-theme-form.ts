// What the operator changes of a clinic's site: the palette, a colour of its own, and the link in the footer. Until they touch
// a field it shows what the clinic has, also when that changes.
import { useState } from "react";
import { getClinics, setSiteTheme, type ThemeChange } from "../../../data/api/operator.ts";
import type { ClinicSummary, SiteTheme } from "../../../data/records/operator.ts";
import type { BrandGrade, Palette } from "../../../data/records/portal.ts";
import { codeOf } from "../../../data/requests/request-errors.ts";
import { isCreditLink } from "../../../data/tables/site-link.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { isHexColour } from "../../../site-theme/colours.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useConsoleTexts } from "../use-console-texts.ts";

type Change = Omit<ThemeChange, "clinicId">;
/** Back to the colours of the palette. */
const RESET: Change = { palette: null, grade: null };

type Edits = { palette?: Palette; seed?: string; link?: string };

/** The colours that the form shows for this clinic, and sends. */
function coloursOf({ palette, brandGrade }: ClinicSummary, edits: Edits) {
  // An archive that an owner has made up may bring anything.
  const stored = typeof brandGrade?.seed === "string" ? brandGrade.seed : "";
  const seedText = edits.seed ?? stored;
  const seed = seedText.trim();
  const hasStoredSeed = seed.toLowerCase() === stored.toLowerCase();
  /** The colours of the lab belong to the stored seed, and stay with it. */
  const grade: BrandGrade | null = hasStoredSeed ? brandGrade : seed ? { seed } : null;
  const chosen = edits.palette ?? palette ?? "emerald";
  return { palette: chosen, seedText, seed, grade, isUnchanged: chosen === palette && hasStoredSeed };
}

/** `onChange` gets the theme that the clinic has now. */
export function useThemeForm(clinic: ClinicSummary, onChange: (theme: SiteTheme) => void) {
  const { showToast, showFailure } = useStaff();
  const t = useConsoleTexts();
  const { busy, run } = useOneWrite();
  const [edits, setEdits] = useState<Edits>({});
  const edit = (change: Edits) => setEdits((last) => ({ ...last, ...change }));

  const { palette, seedText, seed, grade, isUnchanged } = coloursOf(clinic, edits);
  const linkText = edits.link ?? clinic.korvaleUrl ?? "";
  const link = linkText.trim();
  const isSeedValid = seed === "" || isHexColour(seed);
  const isLinkValid = link === "" || isCreditLink(link);

  /** What nobody has edited here stays as the clinic has it by now: it may have been changed in another window. */
  async function readColours() {
    const clinics = await getClinics();
    const { palette, grade } = coloursOf(clinics.find(({ id }) => id === clinic.id) ?? clinic, edits);
    return { palette, grade };
  }

  /** Answers whether the clinic has the theme. `sent` are the edits in it, which are then no longer unsaved. */
  async function save(change: Change | Promise<Change>, sent: Edits): Promise<boolean> {
    try {
      const theme = await setSiteTheme({ clinicId: clinic.id, ...(await change) });
      // What was typed meanwhile stays.
      setEdits((last) =>
        Object.fromEntries(Object.entries(last).filter(([name, text]) => sent[name as keyof Edits] !== text)),
      );
      const { palette, brandGrade, korvaleUrl } = theme;
      onChange({ palette, brandGrade, korvaleUrl });
      showToast(t.saToastThemeDone);
      return true;
    } catch (error) {
      const isInvalid = change !== RESET && codeOf(error) === "invalid";
      showFailure(isInvalid ? t.saToastThemeInvalid : t.saToastThemeFailed);
      return false;
    }
  }

  async function apply(): Promise<boolean> {
    const korvaleUrl = edits.link === undefined ? {} : { korvaleUrl: link || null };
    return save(
      readColours().then((colours) => ({ ...colours, ...korvaleUrl })),
      edits,
    );
  }

  const { link: _, ...ofColours } = edits;
  const reset = () => save(RESET, ofColours);
  return {
    ...{ palette, seedText, linkText, isSeedValid, isLinkValid, grade, edit, busy },
    canApply: !busy && isSeedValid && isLinkValid && (!isUnchanged || edits.link !== undefined),
    apply: () => run(apply),
    reset: () => run(reset),
    resetFromLab: reset,
    applyFromLab: (lab: BrandGrade) =>
      save(
        readColours().then(({ palette }) => ({ palette, grade: lab })),
        ofColours,
      ),
  };
}
