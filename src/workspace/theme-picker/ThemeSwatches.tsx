// The staff themes to choose from, in the first-run picker and in the settings.
import type { StaffThemeId } from "../../shell/boot/theme-mode.ts";
import { APP_THEME_CHOICES } from "../../shell/boot/theme-tokens.ts";
import type { StaffTexts } from "../dictionary/en.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./ThemeSwatches.module.css";

/**
 * The type demands an entry for every theme id, so a new theme doesn't compile until it has a
 * label here. It also admits only keys of the staff texts that begin with "pal".
 */
const LABELS: Record<StaffThemeId, keyof StaffTexts & `pal${string}`> = {
  sapphire: "palSapphire",
  navy: "palNavy",
  onyx: "palOnyx",
  graphite: "palGraphite",
  plum: "palPlum",
  emerald: "palEmerald",
};

type ThemeSwatchesProps = { selected: StaffThemeId; onPick: (theme: StaffThemeId) => void };

/**
 * Keeps no choice of its own: a press only hands the key to onPick, and the mark moves once the
 * parent passes a new `selected`. Without a border colour in `style`, the style sheet decides.
 */
export function ThemeSwatches({ selected, onPick }: ThemeSwatchesProps) {
  const { t } = useStaff();
  return (
    <div className={styles.swatches}>
      {APP_THEME_CHOICES.map(({ key, accent, swatch }) => (
        <button
          key={key}
          type="button"
          aria-label={t[LABELS[key]]}
          aria-pressed={key === selected}
          style={key === selected ? { borderColor: accent } : undefined}
          onClick={() => onPick(key)}
          data-fr-swatch={key}
        >
          <span className={styles.colours} style={{ background: swatch }}>
            <span style={{ background: accent }} />
          </span>
          {t[LABELS[key]]}
        </button>
      ))}
    </div>
  );
}
