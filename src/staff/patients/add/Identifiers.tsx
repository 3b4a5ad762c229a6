// Who the new patient is.
import { useId } from "react";
import { SEXES } from "../../../data/records/patients.ts";
import { numbersInOrder } from "../../../kit/numbers-in-order.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./Identifiers.module.css";
import type { ChangeFields, PatientFields } from "./patient-fields.ts";
import { phoneRefusalMessage } from "./phone-refusal.ts";

/**
 * Looked up by `lang`, unlike the labels from `t`. It shows as long as `fields.sex` is empty, when
 * none of the sex buttons is pressed either.
 */
const SEX_UNSET = { en: "Required — we do not guess.", ar: "مطلوب — لا نخمّن الجنس." };

type IdentifiersProps = { fields: PatientFields; onChange: ChangeFields };

/**
 * Keeps no copy of the fields. Each control sends a patch with just its own key, and the form
 * merges it. The patch has to stay that narrow: the form removes a duplicate notice as soon as a
 * patch holds `fullName` or `mobilePhone`, so passing on the whole record would remove it on a
 * change of sex too.
 */
export function Identifiers({ fields, onChange }: IdentifiersProps) {
  const { t, lang, isAr } = useStaff();
  // Prefix that ties labels to inputs. The phone's refusal has a fixed id instead, and its
  // `aria-describedby` must spell the same one.
  const id = useId();
  // Worked out on each render from the text as it stands, so the message follows the typing:
  // "0770" is refused as too short, and adding " 123 4567" clears it. Null means there is nothing
  // to refuse. Whether Save is enabled is decided in the form, by `faultOf`.
  const refusal = phoneRefusalMessage(fields.mobilePhone, isAr);
  // The name must remain the first input, because a fresh form begins typing in the first one it
  // finds. The sex buttons need `type="button"`, or a press would submit the form.
  return (
    <section className={styles.card} aria-labelledby={`${id}title`}>
      <h2 id={`${id}title`} className={styles.title}>
        <span className={styles.badge}>1</span>
        {t.identifiers}
      </h2>
      <div className={styles.grid} data-add-identifiers="">
        <div className={styles.field}>
          <label htmlFor={`${id}name`}>
            {t.fullName}{" "}
            <span className={styles.required} aria-hidden="true">
              *
            </span>
          </label>
          <input
            {...AUTO_DIR}
            id={`${id}name`}
            name="fullName"
            data-field=""
            required
            placeholder={t.fullNamePh}
            value={fields.fullName}
            onChange={(event) => onChange({ fullName: event.target.value })}
          />
        </div>
        <div className={styles.field}>
          <label htmlFor={`${id}phone`}>{t.mobile}</label>
          <input
            id={`${id}phone`}
            name="mobilePhone"
            type="tel"
            className={styles.phone}
            data-field=""
            data-add-phone=""
            placeholder="+964 7XX XXX XXXX"
            value={fields.mobilePhone}
            onChange={(event) => onChange({ mobilePhone: event.target.value })}
            aria-invalid={refusal !== null}
            aria-describedby={refusal ? "add-phone-refusal" : undefined}
          />
          {refusal && (
            <p id="add-phone-refusal" data-add-phone-refusal="" role="status" className={styles.refusal}>
              {numbersInOrder(refusal)}
            </p>
          )}
        </div>
        <fieldset className={styles.field}>
          <legend>{t.sex}</legend>
          <div className={styles.sexes}>
            {SEXES.map((sex) => (
              <button
                key={sex}
                type="button"
                name="sex"
                data-add-sex={sex}
                aria-pressed={fields.sex === sex}
                onClick={() => onChange({ sex })}
              >
                {t[sex]}
              </button>
            ))}
          </div>
          {!fields.sex && (
            <p data-add-sex-unset="" className={styles.note}>
              {SEX_UNSET[lang]}
            </p>
          )}
        </fieldset>
        <div className={styles.field}>
          <label htmlFor={`${id}category`}>
            {t.category} <span className={styles.note}>· {t.optional}</span>
          </label>
          <input
            {...AUTO_DIR}
            id={`${id}category`}
            name="dentalConditionCategory"
            data-field=""
            placeholder={t.categoryPh}
            value={fields.dentalConditionCategory}
            onChange={(event) => onChange({ dentalConditionCategory: event.target.value })}
          />
        </div>
      </div>
    </section>
  );
}
