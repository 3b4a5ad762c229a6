// What a report has beyond a prescription: the history, the examinations and the visits.

import { useState } from "react";
import type { Baseline } from "../../../../data/records/patients.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { PaperChoice, PaperChoices } from "../frame/PaperActions.tsx";
import styles from "./ReportSections.module.css";
import { Caption, type SheetProps, SheetSection, SheetText } from "./SheetSection.tsx";
import type { ReportSection } from "./seeds.ts";

const COPY = { en: { history: "History & examination" }, ar: { history: "السجل والفحص" } };

/** By the name of the text on the paper, the field of the history sheet. */
export const HISTORY_TEXTS = {
  "base:chief": "chiefComplaint",
  "base:pi": "presentIllness",
  "base:pmh": "pastMedicalSurgical",
  "base:sr": "systemsReview",
  "base:mgmt": "management",
} as const satisfies Record<string, keyof Baseline>;

type HistoryText = keyof typeof HISTORY_TEXTS;

/**
 * Besides its own two props it takes those of a sheet, which are passed on unchanged to every
 * `SheetText`.
 */
type ReportSectionsProps = SheetProps & { baseline: Baseline; sections: ReportSection[] };

export function ReportSections({ baseline, sections, ...sheet }: ReportSectionsProps) {
  const { t, lang } = useStaff();
  // The texts left out of the paper, not those on it. Starting empty puts every text of the
  // history on the paper until somebody takes it off.
  const [left, setLeft] = useState<HistoryText[]>([]);
  const labels: Record<HistoryText, string> = {
    "base:chief": t.vd_chief,
    "base:pi": t.n_pi,
    "base:pmh": t.n_pmh,
    "base:sr": t.n_sr,
    "base:mgmt": t.management,
  };
  // Keeps the order of `HISTORY_TEXTS`. A text that is missing or only spaces gets neither a
  // choice nor a caption, and with none left the whole section is dropped.
  const history = (Object.keys(HISTORY_TEXTS) as HistoryText[]).filter((name) =>
    baseline[HISTORY_TEXTS[name]]?.trim(),
  );
  // Pressing "base:pi" turns [] into ["base:pi"], and pressing it again gives [] back. The order
  // in which names are added doesn't matter, since the paper follows `history`.
  const toggle = (name: HistoryText) =>
    setLeft((now) => (now.includes(name) ? now.filter((other) => other !== name) : [...now, name]));
  // With every text left out, the history section stays on the screen, because its buttons are the
  // only way to bring a text back. It is then marked `data-print-hide` as a whole, so that its
  // title isn't printed over nothing. The buttons carry that mark at all times. The other sections
  // have no such choice and are drawn as they come.
  return (
    <>
      {history.length > 0 && (
        <SheetSection
          title={COPY[lang].history}
          scale={sheet.scale}
          data-rx-report-sec="history"
          data-print-hide={history.every((name) => left.includes(name)) ? "" : undefined}
        >
          <div data-rx-actions="" data-print-hide="">
            <PaperChoices>
              {history.map((name) => (
                <PaperChoice key={name} isOn={!left.includes(name)} onPress={() => toggle(name)}>
                  {!left.includes(name) && <Icon name="tick" />} {labels[name]}
                </PaperChoice>
              ))}
            </PaperChoices>
          </div>
          {history
            .filter((name) => !left.includes(name))
            .map((name) => (
              <div key={name}>
                <Caption scale={sheet.scale}>{labels[name]}</Caption>
                <SheetText {...sheet} name={name} label={labels[name]} />
              </div>
            ))}
        </SheetSection>
      )}
      {sections.map(({ id, label, texts }) => (
        <SheetSection key={id} title={label} scale={sheet.scale} data-rx-report-sec={id}>
          {texts.map(({ name, label }) => (
            <SheetText key={name} {...sheet} name={name} label={label} className={styles.text} />
          ))}
        </SheetSection>
      ))}
    </>
  );
}
