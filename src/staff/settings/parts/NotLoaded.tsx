// Stands in place of what could not be read, so that nobody takes it for empty.
import type { Marks } from "../../../kit/marks.ts";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./notes.module.css";

type NotLoadedProps = Marks & { text: string; onRetry: () => void };

export function NotLoaded({ text, onRetry, ...marks }: NotLoadedProps) {
  const { billCatalogReload } = useSettingsTexts();
  return (
    <div className={styles.notLoaded} role="alert" {...marks}>
      {text}
      <button type="button" data-btn="back" onClick={onRetry}>
        {billCatalogReload}
      </button>
    </div>
  );
}
