// What the patient is allergic to, on the paper. Whoever dispenses the medicines reads it too.

import { allergyStateOf, isPenicillinRisk } from "../../../../../data/tables/allergies.ts";
import { Icon } from "../../../../../kit/Icon.tsx";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { rxText, rxTypeStyle } from "../type-scale.ts";
import { InlineEditableText } from "./InlineEditableText.tsx";
import styles from "./RxAllergies.module.css";

const COPY = {
  en: {
    caption: "Drug allergy",
    penicillin:
      "WARNING: a prescribed drug is in the penicillin family — cross-allergy risk. Review before dispensing.",
  },
  ar: {
    caption: "الحساسية الدوائية",
    penicillin: "تحذير: أحد الأدوية الموصوفة من عائلة البنسلين — خطر حساسية متصالبة. راجع قبل الصرف.",
  },
};

type RxAllergiesProps = {
  /** On the patient's file; undefined until that is read. */
  stored: string | undefined;
  /** The file may say something else by now. */
  isOld: boolean;
  /** From when they are, for whoever dispenses the medicines too. Empty when the clinic has just told them. */
  age?: string;
  /** On the paper. */
  text: string;
  onChange: (text: string) => void;
  /** Names of the medicines on the paper, and the text of further ones. */
  prescribed: string[];
  /** Names of those that were left off it. Staff are warned of them too, but not who reads the paper. */
  alsoTaken: string[];
  /** Of the paper's texts. */
  scale: number;
};

export function RxAllergies({
  stored,
  isOld,
  age,
  text,
  onChange,
  prescribed,
  alsoTaken,
  scale,
}: RxAllergiesProps) {
  const { t, lang, isAr } = useStaff();
  const { caption, penicillin } = COPY[lang];
  const state = allergyStateOf(text);
  const isOtherScript = /\p{Script=Arabic}/u.test(text) !== isAr;
  // An unread allergy must not look like one that nobody has recorded.
  if (stored === undefined) return null;
  // What is on the file counts until it is corrected there, whatever the paper says.
  const isRisk = (medicines: string[]) => isPenicillinRisk([stored, text], medicines);
  return (
    <section
      className={styles.banner}
      style={rxTypeStyle("allergyText", scale)}
      aria-label={caption}
      data-rx-t="allergy"
      data-allergy-state={state}
      data-print-whole=""
    >
      <span {...rxText("allergyLabel", scale, caption)}>{caption}</span>
      {/* Beside one of several it would seem to mean only that one. */}
      {text.includes("\n") ? <br /> : " "}
      <InlineEditableText value={text} onChange={onChange} label={t.allergyEditPh} />
      {state === "nkda" && isOtherScript && ` · ${t.rxAllergyNkdaTag}`}
      {state === "unrecorded" && ` ${t.rxAllergyNotRecorded}`}
      {isOld && <p data-print-hide="">{t.allergyOld}</p>}
      {age && <p data-rx-allergies-of="">{age}</p>}
      {isRisk([...prescribed, ...alsoTaken]) && (
        <p
          className={styles.warning}
          role="alert"
          data-rx-penicillin=""
          data-print-hide={isRisk(prescribed) ? undefined : ""}
        >
          <Icon name="warning" /> {penicillin}
        </p>
      )}
    </section>
  );
}
