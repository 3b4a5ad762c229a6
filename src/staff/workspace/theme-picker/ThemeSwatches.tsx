// The staff themes to choose from, in the first-run picker and in the settings.
import type { Ref } from "react";
import { APP_THEME_CHOICES } from "../../../shell/boot/staff-themes.ts";
import type { StaffThemeId } from "../../../shell/boot/theme-mode.ts";
import type { StaffTexts } from "../dictionary/en.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./ThemeSwatches.module.css";

const LABELS: Record<StaffThemeId, keyof StaffTexts & `pal${string}`> = {
  sapphire: "palSapphire",
  navy: "palNavy",
  onyx: "palOnyx",
  graphite: "palGraphite",
  plum: "palPlum",
  emerald: "palEmerald",
};

type ThemeSwatchesProps = {
  selected: StaffThemeId;
  /** Gets the selected one's button. */
  selectedRef?: Ref<HTMLButtonElement>;
  /** Not called for the one that is selected already. */
  onPick: (theme: StaffThemeId) => void;
  /** The attribute by which the buttons are found. Its value is the theme's id. */
  mark: "data-fr-swatch" | "data-theme-swatch";
};

export function ThemeSwatches({ selected, selectedRef, onPick, mark }: ThemeSwatchesProps) {
  const { t } = useStaff();
  return (
    <div className={styles.swatches}>
      {APP_THEME_CHOICES.map(({ key, accent, swatch }) => (
        <button
          key={key}
          ref={key === selected ? selectedRef : undefined}
          type="button"
          aria-label={t[LABELS[key]]}
          aria-pressed={key === selected}
          style={key === selected ? { borderColor: accent } : undefined}
          onClick={() => key !== selected && onPick(key)}
          {...{ [mark]: key }}
        >
          <span className={`${styles.colours} colour-sample`} style={{ background: swatch }}>
            <span style={{ background: accent }} />
          </span>
          {t[LABELS[key]]}
        </button>
      ))}
    </div>
  );
}
