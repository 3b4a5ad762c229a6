// Says above the buttons of a form or question that the change failed.
import { useCallback, useState } from "react";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./filters.module.css";

/** Its `tell` says what has failed: in the form, or in a toast when the person has closed it meanwhile. */
export function useProblem() {
  const { showFailure } = useStaff();
  const isHere = useIsHere();
  const [problem, setProblem] = useState<string | null>(null);
  const tell = useCallback(
    (text: string | null) => (text && !isHere.current ? showFailure(text) : setProblem(text)),
    [isHere, showFailure],
  );
  return { problem, tell };
}

/** Scrolls to the buttons when the alert has pushed them out of view. */
const showButtons = (alert: HTMLElement | null) => alert?.parentElement?.scrollIntoView({ block: "nearest" });

export const NotSaved = ({ text }: { text: string }) => (
  <p ref={showButtons} role="alert" className={styles.problem}>
    {text}
  </p>
);
