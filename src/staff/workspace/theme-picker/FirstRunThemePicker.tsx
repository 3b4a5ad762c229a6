// Asks once on each device which colours the app should have. Each choice shows at once in the whole workspace.

import { useId, useState } from "react";
import { deviceStorage } from "../../../data/device-storage.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { DEFAULT_STAFF_THEME } from "../../../shell/boot/theme-mode.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./FirstRunThemePicker.module.css";
import { ThemeSwatches } from "./ThemeSwatches.tsx";

const SEEN_KEY = "dc_theme_seen";

/**
 * A chosen palette or an earlier answer is each enough to stay quiet.
 */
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
  // Passed as a function, so the storage is read only at mount. Writing to it later neither closes
  // nor reopens the dialog.
  const [isOpen, setOpen] = useState(isFirstRun);
  const titleId = useId();
  if (!isOpen) return null;

  // Both ways out end here, so skipping counts as an answer too and the question isn't asked
  // again.
  function close() {
    deviceStorage.write(SEEN_KEY, "1");
    setOpen(false);
  }
  function confirm() {
    // The swatches pass false for a preview. Only this call passes true, with the palette that is
    // showing at that moment.
    setPalette(palette, true);
    close();
  }
  // Also runs when the layer asks to be closed, as on Escape. It takes back a preview: onyx goes
  // back to the default theme, while with the default showing there is nothing to take back and
  // `setPalette` isn't called.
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

const PaletteSymbol = () => <Icon name="palette" />;
