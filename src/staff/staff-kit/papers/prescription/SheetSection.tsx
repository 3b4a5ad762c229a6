// The pieces of which a prescription or report is made: a section with its heading, and a text that can be edited.
import type { ReactNode } from "react";
import type { Marks } from "../../../../kit/marks.ts";
import { PaperText } from "../frame/PaperText.tsx";
import styles from "./SheetSection.module.css";
import { type RxRole, rxText } from "./type-scale.ts";
import type { PaperTexts } from "./use-paper-texts.ts";

/** What all pieces of the sheet need. */
export type SheetProps = { texts: PaperTexts; scale: number };

/** Marks what isn't printed while nothing is written there. */
export const unlessBlank = (text: string): Marks =>
  text.trim() ? {} : { "data-rx-optional": "1", "data-print-hide": "" };

type SheetSectionProps = { title: string; sign?: string; scale: number; children: ReactNode } & Marks;

export const SheetSection = ({ title, sign, scale, children, ...marks }: SheetSectionProps) => (
  <section className={styles.section} {...marks}>
    <h2 className={styles.heading} {...rxText("sec", scale, title)}>
      {sign && (
        <span className={styles.sign} aria-hidden="true">
          {sign}
        </span>
      )}
      {title}
    </h2>
    {children}
  </section>
);

type CaptionProps = { scale: number; children: string } & Marks;

/** The small words above a text. */
export const Caption = ({ scale, children, ...marks }: CaptionProps) => (
  <p {...rxText("label", scale, children)} {...marks}>
    {children}
  </p>
);

type SheetTextProps = SheetProps & {
  /** Of the text. */
  name: string;
  role?: RxRole;
  placeholder?: string;
  label?: string;
  className?: string;
};

export function SheetText({ texts, scale, name, role = "body", ...rest }: SheetTextProps) {
  return (
    <PaperText
      value={texts.textOf(name)}
      onChange={(text) => texts.type(name, text)}
      data-rx-edit="1"
      {...rxText(role, scale)}
      {...rest}
    />
  );
}

/** A section with nothing but a text, which isn't printed without one. */
export const TextSection = ({ title, ...text }: SheetTextProps & { title: string }) => (
  <SheetSection title={title} scale={text.scale} {...unlessBlank(text.texts.textOf(text.name))}>
    <SheetText {...text} />
  </SheetSection>
);
