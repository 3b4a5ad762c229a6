// The colours of the chosen clinic's public site, and where the credit in its footer leads.
import { useId, useState } from "react";
import type { ClinicSummary, SiteTheme } from "../../../data/records/operator.ts";
import { siteTokens } from "../../../site-theme/site-tokens.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ColourLab } from "../colour-lab/ColourLab.tsx";
import screen from "../SuperadminConsole.module.css";
import { useConsoleTexts } from "../use-console-texts.ts";
import { PALETTE_CHOICES } from "./palettes.ts";
import { SeedColourPicker } from "./SeedColourPicker.tsx";
import styles from "./ThemeSection.module.css";
import { useThemeForm } from "./use-theme-form.ts";

/**
 * Both languages need the same keys, as `lang` picks one entry and the fields read from it
 * directly. Each hint has the scheme once, at its end: the markup cuts it out with `replace` and
 * writes it again after the text, in an element with its own direction. In a hint that had the
 * scheme halfway, it would move to the end of the sentence.
 */
const COPY = {
  en: {
    link: "Korvale link",
    linkHint:
      "Shown in this clinic’s public site footer. Leave it blank to fall back to the default link. Must start with https://",
  },
  ar: {
    link: "رابط «بدعم من كورفال»",
    linkHint: "يظهر في تذييل موقع العيادة. اتركه فارغاً للرجوع إلى الرابط الافتراضي. يجب أن يبدأ بـ https://",
  },
};

/** With which the hint under the link ends. */
const SCHEME = "https://";

/** The squares of the preview, with the part of the site's colours that each of them shows. */
const SHOWN = {
  brand: "--site-brand",
  brandHover: "--site-brand-hover",
  brandDeep: "--site-brand-deep",
  shine: "--site-shine",
  shine2: "--site-shine-2",
  goldInk: "--site-gold-ink",
};

/**
 * `clinic` is what is stored, and `onChange` gets the theme that the answer to a write brought.
 * The caller has to put that theme into `clinic`: after a write the form drops the edits it sent
 * and shows `clinic` again, so otherwise the old colours would come back.
 */
type ThemeSectionProps = { clinic: ClinicSummary; onChange: (theme: SiteTheme) => void };

/**
 * The text field and the picker edit the same seed, so each follows the other. Edits live in the
 * form hook without the id of a clinic. The section therefore has to be mounted anew for another
 * clinic, or the edits made for the first would show, and be sent, for the second.
 */
export function ThemeSection({ clinic, onChange }: ThemeSectionProps) {
  const { lang } = useStaff();
  const t = useConsoleTexts();
  // Holds the edits laid over the stored theme. The palette buttons, both fields and the picker
  // change it through `theme.edit`, which merges: choosing a palette keeps a seed that is already
  // typed.
  const theme = useThemeForm(clinic, onChange);
  // The lab is mounted only while this is true, so it starts afresh at each opening. It gets the
  // palette chosen in the form but the stored colours, not a seed that is typed and not yet
  // applied.
  const [isLabOpen, setLabOpen] = useState(false);
  // Start of the ids of both hints, which `aria-describedby` of their fields names. The fields
  // themselves have fixed ids for their labels, so a page can hold one such section at a time.
  const hintId = useId();
  // Worked out at each render from the edited values, so the preview follows the typing before
  // anything is sent. The seed goes in trimmed but unchecked: a half-typed "#8a1" arrives here as
  // a seed too. The brand colour among the tokens is also where the picker stands while the seed
  // is empty or no colour.
  const tokens = siteTokens(theme.palette, theme.grade);
  // Asks the stored theme, not the form: typing a seed neither enables the reset nor changes the
  // status text, only a stored one does. A stored seed that is no text counts as well, so such a
  // clinic can still be reset.
  const isCustom = Boolean(clinic.brandGrade?.seed);
  // While a write runs, the picker and the apply and reset buttons are disabled, but the fields
  // and palettes stay open. That loses nothing, because the form drops an edit after the write
  // only if it still equals what was sent.
  return (
    <section className={screen.part} data-sa-theme="">
      <header>
        <h3>{t.saThemeTitle}</h3>
        <p className={form.hint}>{t.saThemeLede}</p>
      </header>

      <div className={styles.fields}>
        <div className={styles.field}>
          <span className={styles.label}>{t.saThemeBase}</span>
          {/* biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own */}
          <div role="group" aria-label={t.saThemeBase} className={styles.palettes}>
            {PALETTE_CHOICES.map(({ key, name, shell, cta, accent }) => (
              <button
                key={key}
                type="button"
                aria-label={t[name]}
                aria-pressed={key === theme.palette}
                onClick={() => theme.edit({ palette: key })}
                data-sa-theme-palette={key}
              >
                <span
                  className="colour-sample"
                  style={{
                    backgroundImage: `linear-gradient(140deg, ${shell} 0%, ${cta} 118%)`,
                    borderColor: key === theme.palette ? accent : "transparent",
                  }}
                />
                {t[name]}
              </button>
            ))}
          </div>
        </div>

        <div className={styles.field}>
          <label htmlFor="sa-theme-seed">{t.saThemeCustom}</label>
          <div className={styles.seed}>
            <span
              className="colour-sample"
              style={{ background: theme.isSeedValid ? theme.seedText.trim() : undefined }}
            />
            <input
              id="sa-theme-seed"
              dir="ltr"
              autoComplete="off"
              spellCheck={false}
              value={theme.seedText}
              placeholder={t.saThemeCustomPh}
              aria-invalid={!theme.isSeedValid}
              aria-describedby={`${hintId}-seed`}
              onChange={(event) => theme.edit({ seed: event.target.value })}
              data-field=""
              data-sa-theme-seed=""
            />
          </div>
          <p id={`${hintId}-seed`} className={form.hint}>
            {t.saThemeCustomHint}
          </p>
        </div>
        <div className={styles.picker}>
          <SeedColourPicker
            value={theme.seedText}
            onChange={(seed) => theme.edit({ seed })}
            fallbackHex={tokens["--site-brand"] ?? ""}
            disabled={theme.busy}
            labels={{
              hint: t.saThemePickerHint,
              square: t.saThemePickerSquare,
              hue: t.saThemePickerHue,
              ...{ r: t.saThemePickerR, g: t.saThemePickerG, b: t.saThemePickerB },
              ...{ h: t.saThemePickerH, s: t.saThemePickerS, l: t.saThemePickerL },
            }}
          />
        </div>

        <div className={styles.field}>
          <label htmlFor="sa-theme-korvale">{COPY[lang].link}</label>
          <input
            id="sa-theme-korvale"
            type="url"
            inputMode="url"
            dir="ltr"
            autoComplete="off"
            value={theme.linkText}
            placeholder="https://example.com"
            aria-invalid={!theme.isLinkValid}
            aria-describedby={`${hintId}-link`}
            onChange={(event) => theme.edit({ link: event.target.value })}
            data-field=""
            data-sa-theme-korvale=""
          />
          <p id={`${hintId}-link`} className={form.hint}>
            {COPY[lang].linkHint.replace(SCHEME, "")}
            {/* In Arabic text its slashes would come first. */}
            <bdi dir="ltr">{SCHEME}</bdi>
          </p>
        </div>

        <div className={styles.field}>
          <span className={styles.label}>{t.saThemePreview}</span>
          <div className={styles.preview} dir="ltr" data-sa-theme-preview="">
            {Object.entries(SHOWN).map(([name, token]) => (
              <span key={name} className="colour-sample" title={name} style={{ background: tokens[token] }} />
            ))}
          </div>
        </div>
      </div>

      <div className={form.buttons}>
        <button
          type="button"
          data-btn="solid"
          disabled={!theme.canApply}
          onClick={theme.apply}
          data-sa-theme-apply=""
        >
          {theme.busy ? "…" : t.saThemeApply}
        </button>
        <button
          type="button"
          data-btn="back"
          disabled={theme.busy || !isCustom}
          onClick={theme.reset}
          data-sa-theme-reset=""
        >
          {t.saThemeReset}
        </button>
        <button type="button" data-btn="back" onClick={() => setLabOpen(true)} data-sa-theme-lab="">
          {t.saThemeLab}
        </button>
        <span role="status" className={form.hint}>
          {isCustom ? t.saThemeCurrentCustom : t.saThemeCurrentBase}
        </span>
      </div>

      {isLabOpen && (
        <ColourLab
          palette={theme.palette}
          stored={clinic.brandGrade}
          onClose={() => setLabOpen(false)}
          onApply={theme.applyFromLab}
          onReset={theme.resetFromLab}
        />
      )}
    </section>
  );
}
