// The card above a paper: choices such as its size, then the buttons to print and to close.

import { type ReactNode, type Ref, useRef, useState } from "react";
import { Icon } from "../../../../kit/Icon.tsx";
import type { Marks } from "../../../../kit/marks.ts";
import "../../sections/tap44.css";
import { isAllSaved } from "./all-saved.ts";
import { canPrint, NoPrinter } from "./NoPrinter.tsx";
import styles from "./PaperActions.module.css";
import { whenDrawn } from "./when-drawn.ts";

type PaperActionsProps = {
  title: ReactNode;
  /** Rows of choices and hints. */
  children?: ReactNode;
  print: {
    label: string;
    /** False while something on the paper is still being read. */
    isReady: boolean;
    /**
     * Ends what is being edited on the paper, with `flushSync`. When it answers false, something isn't saved, and nothing is
     * printed. It is called at the press and right before printing, because people may type meanwhile.
     */
    finish?: () => boolean;
    /** Asks the clinic what people must know before they print. When it answers false, nothing is printed. */
    prepare?: () => Promise<boolean>;
    /** Of `usePaperReading`: colleagues may have changed what is on the paper since it was opened. */
    readAgain: () => Promise<void>;
    /** Like `prepare`, for what has come onto the paper by then. */
    confirm?: () => Promise<boolean>;
  } & Marks;
  close: { label: string; onClose: () => void } & Marks;
  /** Buttons before the one that prints. */
  more?: ReactNode;
};

export function PaperActions({ title, children, print, close, more }: PaperActionsProps) {
  const [isPrinting, setPrinting] = useState(false);
  const card = useRef<HTMLDivElement>(null);
  const { label, isReady, finish, prepare, readAgain, confirm, ...printMarks } = print;
  const latest = useRef({ isReady, finish });
  latest.current = { isReady, finish };
  const { label: closeLabel, onClose, ...closeMarks } = close;

  const isFinished = () => latest.current.finish?.() ?? true;

  async function isUpToDate(): Promise<boolean> {
    if (!isFinished() || (await prepare?.()) === false || !(await isAllSaved())) return false;
    await readAgain();
    await whenDrawn();
    return (await confirm?.()) !== false;
  }

  async function printPaper(): Promise<void> {
    setPrinting(true);
    const isComplete = await isUpToDate();
    setPrinting(false);
    // If somebody has closed the paper meanwhile, the page would print the screen under it.
    if (!card.current || !isComplete) return;
    if (latest.current.isReady && isFinished()) window.print();
  }

  return (
    <div ref={card} className={styles.card}>
      <h2 className={styles.title}>
        <bdi>{title}</bdi>
      </h2>
      {children}
      <NoPrinter />
      <div className={styles.buttons}>
        {more}
        <button
          type="button"
          data-btn="solid"
          disabled={!canPrint() || !isReady || isPrinting}
          aria-busy={isPrinting}
          onClick={() => void printPaper()}
          {...printMarks}
        >
          <Icon name="print" /> {label}
        </button>
        <button type="button" data-btn="back" onClick={onClose} {...closeMarks}>
          <Icon name="cross" /> {closeLabel}
        </button>
      </div>
    </div>
  );
}

/** A row of the card: a caption, and small buttons. */
export const PaperChoices = ({ label, children }: { label?: string; children: ReactNode }) => (
  <div className={styles.choices}>
    {label && <span className={styles.caption}>{label}</span>}
    {children}
  </div>
);

type PaperChoiceProps = {
  ref?: Ref<HTMLButtonElement>;
  /** Absent for a button that does something at once instead of staying pressed in. */
  isOn?: boolean;
  onPress: () => void;
  disabled?: boolean;
  "aria-busy"?: boolean;
  children: ReactNode;
} & Marks;

export const PaperChoice = ({ isOn, onPress, children, ...rest }: PaperChoiceProps) => (
  <button
    type="button"
    className={styles.choice}
    aria-pressed={isOn}
    onClick={onPress}
    data-tap44=""
    {...rest}
  >
    {children}
  </button>
);

export const PaperHint = ({ children, ...marks }: { children: ReactNode } & Marks) => (
  <p className={styles.hint} {...marks}>
    {children}
  </p>
);
