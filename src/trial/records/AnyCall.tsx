// Calls any method of the data sources with any arguments, so that every record can be read and written.
import { useId, useState } from "react";
import { readBookingMode, writeBookingMode } from "../../data/api/booking-mode.ts";
import { getPatientPortalData } from "../../data/api/portal/portal-data.ts";
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import {
  createInvoicePayment,
  deleteInvoicePayment,
  fetchClinicInvoices,
} from "../../data/clinic-data/invoices.ts";
import type { FormReference } from "../../staff/workspace/form-reference.ts";
import { Form } from "./Form.tsx";
import { useRecordsPage } from "./page-context.ts";
import styles from "./records.module.css";
import { SaveAnswer } from "./SaveAnswer.tsx";

/**
 * Offers the methods of the chosen data source in a list, calls the picked one with arguments
 * typed as JSON, and prints what it returns. Methods whose names suggest that they make a record
 * go through the form's reference, which supplies a `clientRef` to send along; the others are
 * called directly. A failure is not handled here: it rejects the promise that `run` returns to the
 * form.
 */
const COPY = {
  en: {
    title: "Any call",
    source: "Data source",
    staff: "Staff",
    billing: "Billing and booking mode",
    portal: "Patients’ portal",
    method: "Method",
    arguments: "Arguments, as a JSON list",
    run: "Run",
    answer: "Answer",
  },
  ar: {
    title: "أي عملية",
    source: "مصدر البيانات",
    staff: "الموظفون",
    billing: "الفواتير وطريقة الحجز",
    portal: "بوابة المرضى",
    method: "العملية",
    arguments: "المدخلات، كقائمة JSON",
    run: "تنفيذ",
    answer: "النتيجة",
  },
};

/**
 * Each source is a function, so it is asked for only when the component renders with it selected,
 * not when the module loads.
 */
const SOURCES = {
  staff: getClinicData,
  billing: () => ({
    fetchClinicInvoices,
    createInvoicePayment,
    deleteInvoicePayment,
    readBookingMode,
    writeBookingMode,
  }),
  portal: getPatientPortalData,
};
type Source = keyof typeof SOURCES;

/** By its name, because nothing else tells. */
const MAKES_RECORD = /^(add|answer|create|record|report|request)[A-Z]/;

/** The reference lies with the record's fields. Methods that take the fields one by one have a fourth argument for it. */
function withReference(args: unknown[], clientRef: string): unknown[] {
  // `typeof` also says "object" for null and for arrays, so both are ruled out by hand.
  const isFields = (arg: unknown) => typeof arg === "object" && arg !== null && !Array.isArray(arg);
  const place = args.findIndex(isFields);
  // Works on a copy, so the list given to `reference.save` stays as typed. `["7", {"a": 1}]` has
  // its fields at place 1 and becomes `["7", {"a": 1, clientRef}]`. `["7", "x", "y"]` has none, so
  // a new object with only the reference becomes the fourth argument.
  return Object.assign([...args], { [place < 0 ? 3 : place]: { ...(args[place] as object), clientRef } });
}

export function AnyCall() {
  const { lang } = useRecordsPage();
  const [source, setSource] = useState<Source>("staff");
  const [answer, setAnswer] = useState<{ method: string; json?: string } | null>(null);
  const id = useId();
  const methods = SOURCES[source]() as Record<string, (...args: unknown[]) => unknown>;
  const t = COPY[lang];

  async function run({ method = "", given = "" }: Record<string, string>, reference: FormReference) {
    // Clears the last answer first, so that it does not stay on the page as if it belonged to a
    // call that fails.
    setAnswer(null);
    const parsed: unknown = JSON.parse(given || "[]");
    // A single value may be typed without its brackets: `{"id": 1}` is passed as the only
    // argument. A list is always spread, so an argument that is itself a list needs a second pair.
    const args = Array.isArray(parsed) ? parsed : [parsed];
    // Being async, it turns an error that a method throws at once into a rejection, like any other
    // failure.
    const call = async (args: unknown[]) => methods[method]?.(...args);
    // A capital must follow the verb: `createInvoicePayment` matches, `deleteInvoicePayment` does
    // not.
    const value = MAKES_RECORD.test(method)
      ? await reference.save(
          { method, args },
          async ({ clientRef }) => call(withReference(args, clientRef)) as never,
        )
      : await call(args);
    // `JSON.stringify` gives undefined for a method that returns nothing. The page then prints
    // that word and offers nothing to save.
    setAnswer({ method, json: JSON.stringify(value, null, 2) });
  }
  return (
    <section className={styles.card}>
      <h2>{t.title}</h2>
      <Form action={t.run} keeps send={run}>
        <div className={styles.field}>
          <label htmlFor={`${id}source`}>{t.source}</label>
          <select
            id={`${id}source`}
            value={source}
            onChange={({ target }) => setSource(target.value as Source)}
          >
            {(Object.keys(SOURCES) as Source[]).map((name) => (
              <option key={name} value={name}>
                {t[name]}
              </option>
            ))}
          </select>
        </div>
        <div className={styles.field}>
          <label htmlFor={`${id}method`}>{t.method}</label>
          <select id={`${id}method`} name="method" dir="ltr">
            {Object.keys(methods)
              .sort()
              .map((name) => (
                <option key={name}>{name}</option>
              ))}
          </select>
        </div>
        <div className={styles.field}>
          <label htmlFor={`${id}given`}>{t.arguments}</label>
          <textarea id={`${id}given`} name="given" dir="ltr" rows={4} defaultValue="[]" />
        </div>
      </Form>
      {answer && (
        <section className={styles.panel} aria-label={t.answer}>
          <h3>{t.answer}</h3>
          <pre dir="ltr" role="status">
            {answer.json ?? "undefined"}
          </pre>
          {answer.json && <SaveAnswer json={answer.json} name={answer.method} />}
        </section>
      )}
    </section>
  );
}
