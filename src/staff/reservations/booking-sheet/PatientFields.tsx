// For whom the visit is: somebody with a file, or the name and phone of somebody new.

import { useId } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { PatientChoice } from "../../staff-kit/patient-picker/PatientChoice.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ButtonChoice } from "../ButtonChoice.tsx";
import styles from "./QuickAddSheet.module.css";
import type { QuickAdd } from "./use-quick-add.ts";

/**
 * `patientId` in the form decides which half is shown: with an id the chosen patient, with null
 * the fields for a new one. The complaint belongs to the visit and is asked in both cases.
 */
export function PatientFields({ quickAdd }: { quickAdd: QuickAdd }) {
  const { t } = useStaff();
  const { isPhone } = usePhoneTier();
  const { form, change, link } = quickAdd;
  const id = useId();
  const { patientId } = form;
  const isLinked = patientId !== null;
  // The chosen patient is put together from the form, with its names under the keys that the
  // picker takes. Dropping the choice passes on only `patientId: null`; the name and phone are not
  // part of that change. `onlyHere` takes the place of the note that the file is linked, so the
  // two are never shown together.
  return (
    <section className={styles.part}>
      <PatientChoice
        chosen={isLinked ? { ...form, id: patientId, fullName: form.name, fullNameAr: form.nameAr } : null}
        onPick={link}
        onDrop={() => change({ patientId: null })}
        label={t.returningSearch}
        dropLabel={t.rbUnlink}
        attr="data-quick"
        optionRole="quick-returning"
        // On a phone the keyboard would cover the times.
        isFirst={!isPhone}
      >
        {quickAdd.onlyHere ? (
          <p role="alert" className={styles.onlyHere}>
            {quickAdd.onlyHere}
          </p>
        ) : (
          <p className={styles.linked} data-role="quick-linked">
            <Icon name="tick" /> {t.autoLinked}
          </p>
        )}
      </PatientChoice>
      {!isLinked && <NewPatient quickAdd={quickAdd} />}
      <div className={styles.field}>
        <label htmlFor={id}>{t.n_cc}</label>
        <input
          {...AUTO_DIR}
          id={id}
          data-field=""
          data-role="quick-cc"
          placeholder={t.n_cc_ph}
          value={form.chiefComplaint}
          onChange={(event) => change({ chiefComplaint: event.target.value })}
        />
      </div>
    </section>
  );
}

/**
 * `fault.at` is compared with the same words that the inputs have as `data-role`, so a change to
 * one needs the other. The words of the fault are shown in the sheet's foot; here the field is
 * only marked. In Arabic the name field shows `nameAr` if there is one, otherwise `name`. Typing
 * writes `name` and empties `nameAr`; if that stayed filled, the field would go on showing it and
 * the typed letters would not appear.
 */
function NewPatient({ quickAdd: { form, change, fault } }: { quickAdd: QuickAdd }) {
  const { isAr, t } = useStaff();
  // One id for both fields, told apart by the endings `name` and `phone`, ties each label to its
  // input.
  const id = useId();
  return (
    <>
      <div className={styles.field}>
        <label htmlFor={`${id}name`}>
          {t.fullName} <span aria-hidden="true">*</span>
        </label>
        <input
          {...AUTO_DIR}
          id={`${id}name`}
          data-field=""
          data-role="quick-name"
          autoComplete="off"
          placeholder={t.fullNamePh}
          aria-invalid={fault?.at === "quick-name"}
          value={(isAr && form.nameAr) || form.name}
          // The name in the other language was the one of before.
          onChange={(event) => change({ name: event.target.value, nameAr: "" })}
        />
      </div>
      <div className={styles.pair}>
        <div className={styles.field}>
          <label htmlFor={`${id}phone`}>
            {t.mobile} <span aria-hidden="true">*</span>
          </label>
          <input
            id={`${id}phone`}
            type="tel"
            data-field=""
            data-role="quick-phone"
            className={styles.phone}
            autoComplete="off"
            placeholder="+964…"
            aria-invalid={fault?.at === "quick-phone"}
            value={form.mobilePhone}
            onChange={(event) => change({ mobilePhone: event.target.value })}
          />
        </div>
        <ButtonChoice
          label={t.sex}
          words={{ female: t.female, male: t.male }}
          value={form.sex}
          onChange={(sex) => change({ sex })}
          mark="data-quick-sex"
        />
      </div>
    </>
  );
}
