// A keyword of a saved filter, with a button to remove it.
import { Icon } from "../../../kit/Icon.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./FilterForm.module.css";

type KeywordChipProps = { word: string; onRemove: () => void };

/**
 * The `bdi` keeps an Arabic word from disturbing an English page, and the reverse. A press that
 * `isSecondPress` recognises removes nothing, so a double click can't also take the chip that
 * moves into this place.
 */
export function KeywordChip({ word, onRemove }: KeywordChipProps) {
  const { t } = useStaff();
  return (
    <li className={styles.keyword}>
      <bdi>{word}</bdi>
      <button
        type="button"
        aria-label={`${t.pfKeywordRemove}: ${word}`}
        onClick={(event) => isSecondPress(event) || onRemove()}
      >
        <Icon name="cross" />
      </button>
    </li>
  );
}
