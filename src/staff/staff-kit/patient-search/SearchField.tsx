// The search for a name or a phone number. React doesn't hold its text, so that a key press renders nothing.

import { type RefObject, useEffect, useRef } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { useKeyboardOpen } from "../../../kit/keyboard/use-keyboard-open.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import styles from "./SearchField.module.css";
import type { SearchKey } from "./use-search-keys.ts";

const PAUSE_MS = 250;

type SearchFieldProps = {
  field: RefObject<HTMLInputElement | null>;
  initial: string;
  /** Also its placeholder. */
  label: string;
  /** By which the screen's field is found. */
  mark: `data-${string}`;
  /** Called after a pause in typing, and at once for an empty field, Enter or the down arrow. */
  onSearch: (text: string) => void;
  /** Called with Enter and the down arrow, and with null when the person types on. */
  onKey?: (key: SearchKey | null) => void;
};

export function SearchField({ field, initial, label, mark, onSearch, onKey }: SearchFieldProps) {
  const isKeyboardOpen = useKeyboardOpen();
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(pause.current), []);

  const searchAfter = (ms: number, typed: string) => {
    clearTimeout(pause.current);
    if (!typed.trim()) onSearch("");
    else if (ms === 0) onSearch(typed);
    else pause.current = setTimeout(onSearch, ms, typed);
  };

  return (
    <div className={styles.box}>
      <span className={styles.glass} aria-hidden="true">
        <Icon name="search" />
      </span>
      <input
        ref={field}
        type="search"
        defaultValue={initial}
        data-field=""
        {...{ [mark]: "" }}
        placeholder={label}
        aria-label={label}
        enterKeyHint="search"
        autoComplete="off"
        autoCorrect="off"
        spellCheck={false}
        onChange={(event) => {
          onKey?.(null);
          searchAfter(PAUSE_MS, event.target.value);
        }}
        onKeyDown={(event) => {
          const { key, nativeEvent, currentTarget } = event;
          if ((key !== "Enter" && key !== "ArrowDown") || nativeEvent.isComposing) return;
          event.preventDefault(); // the cursor would move
          searchAfter(0, currentTarget.value);
          onKey?.(key);
          // A phone's keyboard covers the hits.
          if (isKeyboardOpen) currentTarget.blur();
        }}
        {...AUTO_DIR}
      />
    </div>
  );
}
