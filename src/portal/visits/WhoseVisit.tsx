// Tells apart the visits that somebody has booked for their family: whose it is, once the clinic has written that, and what they
// wrote when they booked it.
import { asWritten } from "../../kit/text-language.ts";
import { ppType } from "../look/style-tokens.ts";
import type { VisitRow } from "./visit-rows.ts";
import styles from "./WhoseVisit.module.css";

const COPY = {
  en: { whose: "For:", quote: (words: string) => `“${words}”` },
  ar: { whose: "باسم:", quote: (words: string) => `«${words}»` },
};

type WhoseVisitProps = { isAr: boolean; visit: Partial<Pick<VisitRow, "whose" | "note">> };

export function WhoseVisit({ isAr, visit: { whose, note } }: WhoseVisitProps) {
  const { whose: label, quote } = COPY[isAr ? "ar" : "en"];
  return (
    <>
      {whose && (
        <p style={ppType.small} data-portal-whose="">
          {label}{" "}
          <b>
            <bdi {...asWritten(whose)}>{whose}</bdi>
          </b>
        </p>
      )}
      {note && (
        <p className={styles.note} style={ppType.small} {...asWritten(note)} data-portal-note="">
          {quote(note)}
        </p>
      )}
    </>
  );
}
