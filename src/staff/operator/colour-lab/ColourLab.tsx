// The dialog in which the operator shapes a clinic's colours: ready-made characters, a wheel and sliders, beside a small site
// and a report on how well its texts can be read.
import { type CSSProperties, useMemo, useState } from "react";
import { isSame } from "../../../data/is-same.ts";
import type { BrandGrade, Palette } from "../../../data/records/portal.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import {
  THEME_LAB_DEFAULTS,
  type ThemeLabAxis,
  type ThemeLabParams,
} from "../../../site-theme/lab-colours.ts";
import {
  labContrastReport,
  paramsFromHex,
  THEME_LAB_AXIS_META,
  THEME_LAB_PRESETS,
} from "../../../site-theme/lab-controls.ts";
import { deriveLabSeed } from "../../../site-theme/lab-palette.ts";
import { siteTokens } from "../../../site-theme/site-tokens.ts";
import { useWarnWhileOpen } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./ColourLab.module.css";
import { HueWheel } from "./HueWheel.tsx";
import { LabAxisSlider } from "./LabAxisSlider.tsx";
import { SitePreview } from "./SitePreview.tsx";

/**
 * Both languages need the same keys, since the lab picks one of them whole. The `pv` texts go on
 * to the miniature site, which uses the `pvNav` words as React keys, so they must differ within a
 * language.
 */
export const COLOUR_LAB_COPY = {
  en: {
    title: "Colour lab",
    sub: "Choose your clinic’s character — the text stays readable whatever you do.",
    close: "Close",
    preview: "Live preview",
    previewNote: "A miniature of the clinic site — not the site itself.",
    legibility: "Legibility check",
    legibilityHint: "Real numbers, measured from the colours you picked just now.",
    presets: "Ready-made characters",
    presetsHint: "Tap one, then nudge anything you like.",
    fine: "Fine tuning",
    hueWheelLabel: "Hue wheel",
    apply: "Apply to the clinic",
    applying: "Applying…",
    applied: "Applied to the clinic",
    reset: "Back to the base palette",
    failed: "Could not save — try again.",
    pvNav: ["Home", "Doctors", "Services", "Results"],
    pvHeadline: "Your smile deserves calm care",
    pvSub: "A specialist team · flexible times · follow-up after treatment",
    pvCta: "Book a visit",
    pvCardTitle: "Cosmetic dentistry",
    pvCardMeta: "From the first visit",
    pvFooter: "A sample clinic · Baghdad",
  },
  ar: {
    title: "مختبر الألوان",
    sub: "اختر طابع عيادتك — واللون يبقى واضحًا للقراءة مهما فعلت.",
    close: "إغلاق",
    preview: "معاينة حيّة",
    previewNote: "هذه معاينة مصغّرة لموقع العيادة — ليست الموقع نفسه.",
    legibility: "قياس الوضوح",
    legibilityHint: "أرقام حقيقية مقيسة من الألوان التي اخترتها الآن.",
    presets: "طوابع جاهزة",
    presetsHint: "اضغط طابعًا ثم عدّل ما تشاء.",
    fine: "ضبط دقيق",
    hueWheelLabel: "عجلة الصبغة",
    apply: "تطبيق على العيادة",
    applying: "يُطبَّق…",
    applied: "مُطبَّق على العيادة",
    reset: "العودة إلى اللوحة الأساسية",
    failed: "تعذّر الحفظ — حاول مرة أخرى.",
    pvNav: ["الرئيسية", "الأطباء", "الخدمات", "النتائج"],
    pvHeadline: "ابتسامتك تستحق عناية هادئة",
    pvSub: "فريق متخصّص · مواعيد مرنة · متابعة بعد العلاج",
    pvCta: "احجز موعدًا",
    pvCardTitle: "تجميل الأسنان",
    pvCardMeta: "من أول زيارة",
    pvFooter: "عيادة نموذجية · بغداد",
  },
};

/**
 * After a successful write the owner has to pass the new `stored`: the "Applied" label and the
 * warning about unsaved work are worked out from it, not from the answer of the write.
 */
type ColourLabProps = {
  /** As the operator has it chosen now. */
  palette: Palette;
  /** The clinic's own colours; null when it has those of its palette. */
  stored: BrandGrade | null;
  /**
   * The lab keeps no open state of its own; this goes straight to the layer.
   */
  onClose: () => void;
  /** Both answer whether the clinic has it now. */
  onApply: (grade: Required<BrandGrade>) => Promise<boolean>;
  onReset: () => Promise<boolean>;
};

/**
 * Where the controls start: at the stored lab parameters, else at those worked out from a bare
 * seed, else at the defaults. A clinic with only the seed #0B7A52 starts at hue 161 and richness
 * 39.
 */
const firstParams = (stored: BrandGrade | null): ThemeLabParams =>
  stored?.lab ?? (stored?.seed ? paramsFromHex(stored.seed) : THEME_LAB_DEFAULTS);

export function ColourLab({ palette, stored, onClose, onApply, onReset }: ColourLabProps) {
  const { lang, isAr } = useStaff();
  const t = COLOUR_LAB_COPY[lang];
  // Read once, when the lab opens. A later `stored` does not move the controls, so the operator's
  // work outlasts a write.
  const [params, setParams] = useState(() => firstParams(stored));
  // Compared with what the lab would open at now, not with what it opened at. Once an applied
  // grade comes back as `stored`, the two are the same and the warning ends.
  useWarnWhileOpen(!isSame(params, firstParams(stored)));
  // The id of the character pressed last, as long as nothing has been moved since. It starts at
  // null even if the stored colours equal those of a character.
  const [preset, setPreset] = useState<string | null>(null);
  // One value for both writes, because either of them disables both buttons.
  const [busy, setBusy] = useState<"apply" | "reset" | null>(null);
  const [hasFailed, setFailed] = useState(false);
  // The seed of the present parameters. It colours the fine-tuning section, goes into the preview
  // and is what gets stored, so all three agree.
  const { brand } = useMemo(() => deriveLabSeed(params), [params]);
  const report = useMemo(() => labContrastReport(params), [params]);
  // Given in the same form as the grade that `onApply` gets, so the preview shows what would be
  // stored. The palette counts here too, unlike in the report.
  const tokens = useMemo(() => siteTokens(palette, { seed: brand, lab: params }), [palette, brand, params]);

  // Every change of the parameters comes through here. Without a second argument it takes the mark
  // off the character: pressing one marks it, and moving the richness afterwards leaves none
  // marked. A message about a failed write goes away as well, as it was about earlier colours.
  function change(next: ThemeLabParams, ofPreset: string | null = null): void {
    setParams(next);
    setPreset(ofPreset);
    setFailed(false);
  }
  // Sets one axis and leaves the others as they are in this render.
  const setAxis = (axis: ThemeLabAxis) => (value: number) => change({ ...params, [axis]: value });

  // Runs either write. The parameters stay untouched, whatever comes of it.
  async function run(what: "apply" | "reset", write: () => Promise<boolean>): Promise<void> {
    setBusy(what);
    setFailed(false);
    // A rejection counts as the answer false. Because it is caught here, the line below is reached
    // after a failure too; otherwise the buttons would stay disabled.
    setFailed(!(await write().catch(() => false)));
    setBusy(null);
  }

  // The seed needs no comparison, as it follows from the parameters. With a bare seed or nothing
  // stored, `lab` is undefined and never the same. After a failed reset the label goes back to
  // "Apply", even though the stored parameters still match.
  const isApplied = !hasFailed && isSame(stored?.lab, params);
  const slider = (axis: Exclude<ThemeLabAxis, "hue">) => (
    <LabAxisSlider axis={axis} params={params} isAr={isAr} onChange={setAxis(axis)} />
  );
  // The paragraph with the status role is there even when empty, so that screen readers already
  // watch it when the failure text arrives.
  const foot = (
    <div className={styles.foot}>
      <button
        type="button"
        data-btn="solid"
        disabled={busy !== null}
        onClick={() => run("apply", () => onApply({ seed: brand, lab: params }))}
        data-cl-apply="1"
      >
        {busy === "apply" ? t.applying : isApplied ? t.applied : t.apply}
      </button>
      <button
        type="button"
        data-btn="back"
        disabled={busy !== null}
        onClick={() => run("reset", onReset)}
        data-cl-reset="1"
      >
        {t.reset}
      </button>
      <p role="status" className={styles.status}>
        {hasFailed && t.failed}
      </p>
    </div>
  );

  // In the list of characters, `params` is the character's own and hides the state of the same
  // name; a press therefore replaces all axes at once. Ratios are set from left to right, so that
  // "4.50:1" keeps its order within Arabic text.
  return (
    <Layer kind="dialog" onClose={onClose} className={styles.lab} data-colour-lab="1">
      <LayerFrame
        title={t.title}
        lede={t.sub}
        close={{ "aria-label": t.close, "data-cl-close": "1" }}
        foot={foot}
        className={styles.body}
      >
        <div className={styles.shown}>
          <section>
            <Heading title={t.preview} hint={t.previewNote} />
            <SitePreview tokens={tokens} t={t} />
          </section>
          <section>
            <Heading title={t.legibility} hint={t.legibilityHint} />
            <ul className={styles.report} data-cl-aa="1">
              {report.map(({ id, labelAr, labelEn, ratio, pass }) => (
                <li key={id} data-cl-aa-row={id} data-pass={pass ? "1" : "0"}>
                  {isAr ? labelAr : labelEn} <b dir="ltr">{ratio.toFixed(2)}:1</b>
                </li>
              ))}
            </ul>
          </section>
        </div>
        <div className={styles.controls}>
          <section>
            <Heading title={t.presets} hint={t.presetsHint} />
            <div className={styles.presets}>
              {PRESETS.map(({ id, nameAr, nameEn, descAr, descEn, params, dots }) => (
                <button
                  key={id}
                  type="button"
                  data-btn="card"
                  aria-pressed={id === preset}
                  onClick={() => change(params, id)}
                  data-cl-preset={id}
                >
                  <span className={styles.dots}>
                    {dots.map((colour) => (
                      <i key={colour} className="colour-sample" style={{ background: colour }} />
                    ))}
                  </span>
                  <b>{isAr ? nameAr : nameEn}</b>
                  <span>{isAr ? descAr : descEn}</span>
                </button>
              ))}
            </div>
          </section>
          <section style={{ "--brand": brand } as CSSProperties}>
            <Heading
              title={t.fine}
              hint={isAr ? THEME_LAB_AXIS_META.hue.hintAr : THEME_LAB_AXIS_META.hue.hintEn}
            />
            <div className={styles.colour}>
              <HueWheel label={t.hueWheelLabel} hue={params.hue} onChange={setAxis("hue")} />
              <div className={styles.sliders}>
                {slider("richness")}
                {slider("depth")}
              </div>
            </div>
            <div className={styles.sliders}>
              {slider("warmth")}
              {slider("contrast")}
              {slider("finish")}
            </div>
          </section>
        </div>
      </LayerFrame>
    </Layer>
  );
}

/**
 * Worked out once, when the module loads, since the characters do not change. It may stand below
 * the component, which reads it only when it renders.
 */
const PRESETS = THEME_LAB_PRESETS.map((preset) => {
  const { brand, brandDeep, canvas } = deriveLabSeed(preset.params);
  // The colours also serve as React keys, so the three of one character should differ.
  return { ...preset, dots: [brand, brandDeep, canvas] };
});

const Heading = ({ title, hint }: { title: string; hint: string }) => (
  <header className={styles.heading}>
    <h3>{title}</h3>
    <p>{hint}</p>
  </header>
);
