// Asks once on each device which colours the app should have. Each choice shows at once in the whole workspace.
import { useId, useState } from "react";
import { deviceStorage } from "../../../data/device-storage.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { DEFAULT_STAFF_THEME } from "../../../shell/boot/theme-mode.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./FirstRunThemePicker.module.css";
import { ThemeSwatches } from "./ThemeSwatches.tsx";

const SEEN_KEY = "dc_theme_seen";

function isFirstRun(): boolean {
  try {
    return !localStorage.getItem("dc_palette") && !localStorage.getItem(SEEN_KEY);
  } catch {
    // Without storage it would ask at every start.
    return false;
  }
}

export function FirstRunThemePicker() {
  const { t, palette, setPalette } = useStaff();
  const [isOpen, setOpen] = useState(isFirstRun);
  const titleId = useId();
  if (!isOpen) return null;

  function close() {
    deviceStorage.write(SEEN_KEY, "1");
    setOpen(false);
  }
  function confirm() {
    setPalette(palette, true);
    close();
  }
  function skip() {
    if (palette !== DEFAULT_STAFF_THEME) setPalette(DEFAULT_STAFF_THEME, false);
    close();
  }
  return (
    <Layer kind="dialog" aria-labelledby={titleId} onClose={skip} className={styles.card}>
      <div className={styles.content} data-first-run-theme="">
        <PaletteSymbol />
        <h2 id={titleId}>{t.thPickTitle}</h2>
        <p>{t.thPickNote}</p>
        <ThemeSwatches
          selected={palette}
          onPick={(theme) => setPalette(theme, false)}
          mark="data-fr-swatch"
        />
        <button type="button" data-btn="solid" data-fr-confirm="" data-first-focus="" onClick={confirm}>
          {t.thPickConfirm}
        </button>
        <button type="button" data-btn="back" data-fr-skip="" onClick={skip}>
          {t.thPickSkip}
        </button>
      </div>
    </Layer>
  );
}

const PaletteSymbol = () => (
  <svg viewBox="0 0 24 24" aria-hidden="true">
    <path d="M12 3a9 9 0 1 0 0 18c1.4 0 2-.9 2-1.8 0-1.3-1-1.6-1-2.7 0-.9.7-1.5 1.6-1.5H17a4 4 0 0 0 4-4c0-4.4-4-8-9-8Z" />
    <path d="M7.5 12h.01M9.5 7.8h.01M14.5 7.8h.01" />
  </svg>
);
