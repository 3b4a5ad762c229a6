// Every form that makes a record saves through this. When an answer gets lost, nobody knows whether the record was made.
// So the form has a reference: however often somebody presses Save, the clinic makes one record for one filled-in form.
//
//   const reference = useFormReference(text === "");
//   const { save } = useGuardedWrite();
//   const isSaved = await save(() => reference.save({ body: text }, create, change));
//   if (isSaved) setText(""); // otherwise the form keeps what was typed
import { useEffect, useState } from "react";
import { changesOf, changesSince } from "../../data/is-same.ts";
import { isPendingId } from "../../data/offline/read-policy.ts";
import { OnlyHereError } from "../../data/offline/reads/catch-up.ts";
import { getSyncSnapshot } from "../../data/offline/sync-status.ts";
import type { Id } from "../../data/records/session.ts";
import { isApiNetworkError } from "../../data/requests/api-fetch.ts";
import { newClientRef } from "../../data/requests/client-ref.ts";
import { codeOf, isGone, isRetryable, isUnsent, statusOf } from "../../data/requests/request-errors.ts";
import { withinTime } from "../../data/requests/within-time.ts";
import { withSeen } from "../../data/seen.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import type { Lang } from "../../shell/boot/language.ts";
import { useStaff } from "./staff-context.tsx";
import { wordsOfRefusal } from "./words-of-refusal.ts";

const COPY = {
  en: {
    offline:
      "This can’t be saved without a connection. Try again once you are connected: it is saved only once.",
    unsent: "Not recorded, not queued. Try again when the connection is back.",
    unclear: "The clinic hasn’t confirmed this. Check the connection and try again: it is saved only once.",
    broken:
      "The clinic hasn’t confirmed this. Its server has a problem. Try again in a moment: it is saved only once.",
    full: "The server’s disk is full. Tell whoever runs it, then try again: it is saved only once.",
    left: "The clinic hasn’t confirmed your last entry. Check whether it is there before you enter it again.",
    gone: "Not saved — this is no longer there.",
    changed: "An earlier attempt had saved this already. It now has your last changes.",
    older: "This is saved, but perhaps without your last changes. Please check what was saved.",
    elsewhere: (name: string) =>
      `Your first attempt may be in the file of ${name || "another patient"}. Please check there.`,
  },
  ar: {
    offline: "لا يمكن حفظ هذا من دون اتصال. أعد المحاولة عندما يعود الاتصال، ولن يُحفظ مرتين.",
    unsent: "لم يُسجَّل ولن يُرسَل لاحقاً. أعد المحاولة عند عودة الاتصال.",
    unclear: "لم يتأكّد الحفظ — تحقّق من الاتصال وأعد المحاولة، ولن يُحفظ مرتين.",
    broken: "لم يتأكّد الحفظ بسبب خلل في خادم العيادة. أعد المحاولة بعد قليل، ولن يُحفظ مرتين.",
    full: "قرص الخادم ممتلئ. أبلغ المسؤول عنه ثم أعد المحاولة، ولن يُحفظ مرتين.",
    left: "لم يتأكّد حفظ ما أدخلته. تحقّق من وجوده قبل أن تُدخله مرة أخرى.",
    gone: "لم يُحفظ — لم يعد هذا موجوداً.",
    changed: "كان هذا محفوظاً من محاولة سابقة، وأُضيفت إليه تعديلاتك الأخيرة.",
    older: "تم الحفظ، لكن ربما دون تعديلاتك الأخيرة. راجع ما حُفظ.",
    elsewhere: (name: string) => `ربما حُفظ ما أدخلته أولاً في ملف ${name || "مريض آخر"}. راجع ذلك الملف.`,
  },
};

/** How long the message waits for a patient's name. */
const NAME_MS = 3000;

/** No clear answer came, and the form was closed meanwhile. Filled in again, it would make another record. */
class LeftFormError extends Error {}

const isUnclear = (error: unknown) =>
  isRetryable(statusOf(error)) && !isUnsent(error) && !(error instanceof OnlyHereError);

/**
 * What to tell somebody whose form could not be saved. `refused` is for when certainly nothing was saved, and the clinic
 * has no words of its own for people.
 */
export function whyNotSaved(error: unknown, lang: Lang, refused: string): string {
  if (error instanceof LeftFormError) return COPY[lang].left;
  if (isUnsent(error)) return wordsOfRefusal(error, lang) ?? COPY[lang].unsent;
  // Without a network the frame of the page says that changes wait to be sent. This one doesn't.
  const isOffline = getSyncSnapshot().connectivity === "offline";
  if (isOffline && isWithoutAnswer(error)) return COPY[lang].offline;
  if (codeOf(error) === "disk_full") return COPY[lang].full;
  if (isUnclear(error)) return COPY[lang][(statusOf(error) ?? 0) >= 500 ? "broken" : "unclear"];
  return wordsOfRefusal(error, lang) ?? (isGone(error) ? COPY[lang].gone : refused);
}

/** The device's store wraps the network's failure when it could not keep the write either. */
const isWithoutAnswer = (error: unknown) =>
  isApiNetworkError(error) || (error instanceof Error && isApiNetworkError(error.cause));

export type FormReference = ReturnType<typeof newFormReference>;

type Attempt = {
  clientRef: string;
  fields: { patientId?: unknown };
  /** It has no clear answer, or none yet, so it may have become a record. */
  isUnclear: boolean;
};

/** What was meant for one patient must never become, or change, something of another's. */
const isForAnother = (one: Attempt["fields"], other: Attempt["fields"]) =>
  Boolean(one.patientId) && one.patientId !== other.patientId;

/** Components call `useFormReference`. */
export function newFormReference() {
  /** What was sent since the last record was made. */
  let attempts: Attempt[] = [];
  const reference = {
    isLeft: false,
    /** Says what became of changes that were made after an unclear answer. */
    tell: (_outcome: "changed" | "older") => {},
    /** Says that this patient may have what was then saved for another one. */
    tellElsewhere: (_patientId: Id) => {},
    /** Whether this record may be the one that an earlier attempt has made, to which no clear answer came. */
    mayHaveMade: (record: object) =>
      attempts.some(({ isUnclear, fields }) => isUnclear && !hasAny(changesOf(record, fields))),
    /** What is saved next is another record. */
    end: () => {
      attempts = [];
    },
    save,
  };

  /**
   * `create` gets the fields with the reference, and returns the new record, or null when it made none.
   *
   * Somebody may change the fields and save again, after an unclear answer or, in a form that was left and opened again,
   * before any. If the first attempt made the record, the server answers with it as it was first sent. Then `change`
   * sends what is different, with `seen`: a colleague may have found the record by now.
   *
   * For another patient it is another record, whatever became of the first one.
   */
  async function save<Fields extends object, Saved extends { id: Id }>(
    fields: Fields,
    create: (fields: Fields & { clientRef: string }) => Promise<Saved | null>,
    change?: (id: Id, changes: Partial<NoInfer<Fields>>) => Promise<object | null>,
  ): Promise<Saved | null> {
    const others = attempts.filter((one) => isForAnother(one.fields, fields));
    // One that was begun without a patient may have become another one's since.
    const taken = others.map((one) => one.clientRef);
    const earlier = attempts.filter((one) => !taken.includes(one.clientRef));
    const elsewhere = others.find((one) => one.isUnclear);
    const before = earlier.filter((one) => one.isUnclear).map((one) => one.fields);
    const attempt = { clientRef: earlier[0]?.clientRef ?? newClientRef(), fields, isUnclear: true };
    attempts.push(attempt);
    try {
      let saved = await create({ ...fields, clientRef: attempt.clientRef });
      if (!saved) {
        attempt.isUnclear = false;
        return null;
      }
      const changed = changesSince(before, fields);
      // A record that waits on this device shows what was typed, whatever the server has.
      const missing = isPendingId(saved.id) ? changed : changesOf(saved, changed);
      if (hasAny(missing)) {
        const now = await change?.(saved.id, withSeen(missing, before)).catch((error) => {
          if (isUnclear(error)) throw error;
          return null;
        });
        reference.tell(now && !hasAny(changesOf(now, missing)) ? "changed" : "older");
        saved = { ...saved, ...now };
      }
      if (elsewhere) reference.tellElsewhere(elsewhere.fields.patientId as Id);
      reference.end();
      return saved;
    } catch (error) {
      attempt.isUnclear = isUnclear(error);
      const isLost = attempt.isUnclear && reference.isLeft;
      throw isLost ? new LeftFormError("no answer", { cause: error }) : error;
    }
  }

  return reference;
}

const hasAny = (fields: object) => Object.keys(fields).length > 0;

/**
 * `isEmpty`: nothing is filled in, so what comes next is another record. `kept`: of the same form, shown again. Without
 * it, a form that is closed and opened makes another record too.
 */
export function useFormReference(isEmpty: boolean, kept?: FormReference): FormReference {
  const { db, lang, showFailure } = useStaff();
  const [own] = useState(newFormReference);
  const reference = kept ?? own;
  useEffect(() => {
    reference.tell = (outcome) => showFailure(COPY[lang][outcome]);
    reference.tellElsewhere = async (patientId) => {
      const patient = await withinTime(db.getPatient(patientId), NAME_MS).catch(() => null);
      showFailure(COPY[lang].elsewhere(inLanguage(patient?.fullName, patient?.fullNameAr, lang === "ar")));
    };
  }, [reference, db, lang, showFailure]);
  useEffect(() => {
    reference.isLeft = false;
    return () => {
      reference.isLeft = true;
    };
  }, [reference]);
  useEffect(() => {
    if (isEmpty) reference.end();
  }, [isEmpty, reference]);
  return reference;
}
