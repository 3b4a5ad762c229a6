// Tries a colour theme on the whole app, then keeps it or goes back.
import { useEffect, useEffectEvent, useState } from "react";
import { deviceStorage } from "../../../data/device-storage.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { isStaffThemeId, type StaffThemeId } from "../../../shell/boot/theme-mode.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ThemeSwatches } from "../../workspace/theme-picker/ThemeSwatches.tsx";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./ThemePaletteCard.module.css";

/** Another tab may have saved a theme meanwhile. Where storage is blocked, the one that was shown before counts. */
function savedTheme(shownBefore: StaffThemeId): StaffThemeId {
  // An entry that is missing or names no known theme also falls back to `shownBefore`, so the
  // caller gets a valid id either way.
  const stored = deviceStorage.read("dc_palette");
  return isStaffThemeId(stored) ? stored : shownBefore;
}

export function ThemePaletteCard() {
  const { palette, setPalette, showToast } = useStaff();
  const t = useSettingsTexts();
  /** Null while nothing is tried. */
  const [shownBefore, setShownBefore] = useState<StaffThemeId | null>(null);
  const isTrying = shownBefore !== null;
  const swatch = useFocusBack(isTrying);

  function preview(theme: StaffThemeId) {
    // During a trial `palette` is already the tried theme, so `shownBefore` has to come first.
    // With storage blocked, trying B and then C from A still gives A as the saved one.
    const saved = savedTheme(shownBefore ?? palette);
    setPalette(theme, false);
    // Picking the saved theme again ends the trial, and the two buttons go away.
    setShownBefore(theme === saved ? null : saved);
  }
  function goBack() {
    // Storage is read again here, so a theme saved elsewhere during the trial wins over the
    // remembered one.
    if (shownBefore) setPalette(savedTheme(shownBefore), false);
    setShownBefore(null);
  }
  function save() {
    // The theme is on screen already. Only this call passes true, while trying and going back pass
    // false.
    setPalette(palette, true);
    setShownBefore(null);
    showToast(t.thSaved);
  }

  // As an effect event it sees the latest state. A plain closure in the effect below would keep
  // the first render's, in which nothing is tried.
  const leave = useEffectEvent(() => {
    if (!isTrying) return;
    goBack();
    showToast(t.thRevertedHint);
  });
  useEffect(() => () => leave(), []);

  return (
    <SettingsBlock title={t.theme} data-settings-theme="">
      <ThemeSwatches selected={palette} selectedRef={swatch} onPick={preview} mark="data-theme-swatch" />
      {isTrying && (
        <div className={styles.actions} data-theme-actions="">
          <p role="status">{t.thPreviewHint}</p>
          <button type="button" data-btn="back" data-theme-cancel="" onClick={goBack}>
            {t.thCancel}
          </button>
          <button type="button" data-btn="solid" data-theme-save="" onClick={save}>
            {t.thSave}
          </button>
        </div>
      )}
    </SettingsBlock>
  );
}
