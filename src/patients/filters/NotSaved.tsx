// Says above the buttons of a form or question that the change failed, and scrolls if it has pushed them out of view.
import styles from "./filters.module.css";

const showButtons = (alert: HTMLElement | null) => alert?.parentElement?.scrollIntoView({ block: "nearest" });

export const NotSaved = ({ text }: { text: string }) => (
  <p ref={showButtons} role="alert" className={styles.problem}>
    {text}
  </p>
);
