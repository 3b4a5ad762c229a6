// The foot of a prescription: the place to sign, and when the patient comes again.
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./SheetFoot.module.css";
import { Caption, type SheetProps, SheetText, unlessBlank } from "./SheetSection.tsx";
import { rxText } from "./type-scale.ts";

const COPY = {
  en: { signature: "Signature / Stamp", nextVisit: "Next visit", printed: "Printed" },
  ar: { signature: "التوقيع / الختم", nextVisit: "الموعد القادم", printed: "طُبع" },
};

/**
 * Just texts and scale are left in `sheet`, which goes whole into SheetText. The doctor's name is
 * only read here: it is the text "doctor" that Masthead edits, so with the same texts a name typed
 * in the head also stands under the signature.
 */
export function SheetFoot({ today, ...sheet }: SheetProps & { today: string }) {
  const { lang } = useStaff();
  const copy = COPY[lang];
  const { texts, scale } = sheet;
  // A doctor's name of nothing but spaces trims to an empty string and becomes the dash. The marks
  // for a blank visit sit on the div around caption and text, so both stay off the print together.
  return (
    <footer className={styles.foot} data-rx-t="foot">
      <div className={styles.signature}>
        <Caption scale={scale}>{copy.signature}</Caption>
        <div className={styles.gap} data-rx-signgap="" />
        <p className={styles.name} {...rxText("foot", scale)}>
          {texts.textOf("doctor").trim() || "—"}
        </p>
      </div>
      <div className={styles.next} {...unlessBlank(texts.textOf("nextVisit"))}>
        <Caption scale={scale}>{copy.nextVisit}</Caption>
        <SheetText {...sheet} name="nextVisit" role="foot" placeholder="—" label={copy.nextVisit} />
      </div>
      <p className={styles.printed} {...rxText("micro", scale)}>
        {copy.printed} <bdi dir="ltr">{today}</bdi>
      </p>
    </footer>
  );
}
