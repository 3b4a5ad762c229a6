// Over the first message of a conversation: leads to older ones that are not here yet, or says that there are none.
import { useRef } from "react";
import styles from "./OlderMessages.module.css";

export type Older = {
  /** "whole": the conversation has no older messages. */
  state: "more" | "loading" | "failed" | "whole";
  read: () => void;
  /** What it says in each state. "more" and "again" are the buttons that read. */
  texts: Record<Older["state"] | "again", string>;
};

export function OlderMessages({ state, read, texts }: Older) {
  const line = useRef<HTMLDivElement>(null);
  const ask = () => {
    // The button is gone while they load.
    line.current?.focus({ preventScroll: true });
    read();
  };
  return (
    <div ref={line} tabIndex={-1} className={styles.older} data-conv-older={state}>
      <p role="status">{state !== "more" && texts[state]}</p>
      {(state === "more" || state === "failed") && (
        <button type="button" data-btn="back" onClick={ask}>
          {state === "more" ? texts.more : texts.again}
        </button>
      )}
    </div>
  );
}
