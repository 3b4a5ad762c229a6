// A text of which the first lines show. When there is more, a button shows the rest.
import { useLayoutEffect, useRef, useState } from "react";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./ClampedText.module.css";

type ClampedTextProps = {
  name: string;
  text: string;
  /** Left out for a text that always shows whole. */
  lines?: number;
  isExpanded: boolean;
  onExpand: () => void;
};

export function ClampedText({ name, text, lines, isExpanded, onExpand }: ClampedTextProps) {
  const { t } = useStaff();
  const value = useRef<HTMLParagraphElement>(null);
  const [isCut, setCut] = useState(false);
  const isClamped = lines !== undefined && !isExpanded;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another text may need more lines at the same size
  useLayoutEffect(() => {
    const shown = value.current;
    if (!shown || !isClamped) return;
    // Letters may reach some pixels below their line, such as digits from another font. A text that is cut has a whole line more.
    const halfLine = 0.5 / lines;
    const measure = () => setCut(shown.scrollHeight > shown.clientHeight * (1 + halfLine));
    measure();
    const watch = new ResizeObserver(measure);
    watch.observe(shown);
    return () => watch.disconnect();
  }, [isClamped, lines, text]);

  return (
    <div className={styles.clamped}>
      <p
        ref={value}
        className={styles.value}
        style={isClamped ? { WebkitLineClamp: lines } : undefined}
        data-clamped={isClamped || undefined}
        data-bl-value={name}
        {...AUTO_DIR}
      >
        {text}
      </p>
      {lines !== undefined && (isCut || isExpanded) && (
        <button
          type="button"
          className={styles.more}
          data-bl-more={name}
          data-tap44=""
          aria-expanded={isExpanded}
          onClick={onExpand}
        >
          {isExpanded ? t.blLess : t.blMore}
        </button>
      )}
    </div>
  );
}
