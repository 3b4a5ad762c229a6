// Every form that makes a record saves through this. When an answer gets lost, nobody knows whether the record was made.
// So the form has a reference: however often somebody presses Save, the clinic makes one record for one filled-in form.
import { useEffect, useState } from "react";
import { changesOf } from "../data/is-same.ts";
import { isPendingId } from "../data/offline/read-policy.ts";
import { OnlyHereError } from "../data/offline/reads/catch-up.ts";
import type { Id } from "../data/records/session.ts";
import { newClientRef } from "../data/requests/client-ref.ts";
import { isRetryable, statusOf } from "../data/requests/request-errors.ts";
import type { Lang } from "../shell/boot/language.ts";

const COPY = {
  en: {
    unclear: "The clinic hasn’t confirmed this. Check the connection and try again: it is saved only once.",
    older: "This is saved, but perhaps without your last changes. Please check the saved record.",
  },
  ar: {
    unclear: "لم يتأكّد الحفظ — تحقّق من الاتصال وأعد المحاولة، ولن يُحفظ مرتين.",
    older: "تم الحفظ، لكن ربما من دون تعديلاتك الأخيرة. راجع السجلّ المحفوظ.",
  },
};

/** The record was made by an earlier attempt, and what was changed in the form since then could not be added. */
export class SavedOlderError extends Error {
  override readonly name = "SavedOlderError";
}

/** What to tell somebody whose form could not be saved. `refused` is for when certainly nothing was saved. */
export function whyNotSaved(error: unknown, lang: Lang, refused: string): string {
  if (error instanceof SavedOlderError) return COPY[lang].older;
  const isUnclear = isRetryable(statusOf(error)) && !(error instanceof OnlyHereError);
  return isUnclear ? COPY[lang].unclear : refused;
}

export type FormReference = ReturnType<typeof newFormReference>;

const newForm = () => ({
  clientRef: newClientRef(),
  /** What was sent without a clear answer. Any of it may have become the record. */
  unclear: [] as object[],
});

/** For what isn't a component. Components call `useFormReference`. */
export function newFormReference() {
  let form = newForm();
  /** The form was emptied, or its record was found in a list: what is saved next is another one. */
  const end = () => {
    form = newForm();
  };

  /**
   * `create` gets the fields with the reference, and returns the new record, or null when it made none.
   *
   * Somebody may change the fields after an unclear answer, and save again. If the first attempt had made the record, the
   * server answers with it as it was first sent. Then `change` sends what is different. Where there is no such call, or
   * it fails, this throws a `SavedOlderError`.
   */
  async function save<Fields extends object, Saved extends { id: Id }>(
    fields: Fields,
    create: (fields: Fields & { clientRef: string }) => Promise<Saved | null>,
    change?: (id: Id, changes: Partial<NoInfer<Fields>>) => Promise<object | null>,
  ): Promise<Saved | null> {
    const { clientRef, unclear } = form;
    try {
      let saved = await create({ ...fields, clientRef });
      if (!saved) return null;
      const changed: Partial<Fields> = {};
      for (const earlier of unclear) Object.assign(changed, changesOf(earlier, fields));
      // A record that waits on this device shows what was typed, whatever the server has.
      const missing = isPendingId(saved.id) ? changed : changesOf(saved, changed);
      if (hasAny(missing)) {
        const now = await change?.(saved.id, missing).catch(() => null);
        if (!now || hasAny(changesOf(now, missing))) throw new SavedOlderError();
        saved = { ...saved, ...now };
      }
      end();
      return saved;
    } catch (error) {
      if (isRetryable(statusOf(error))) unclear.push(fields);
      throw error;
    }
  }

  return { save, end };
}

const hasAny = (fields: object) => Object.keys(fields).length > 0;

/** `isEmpty`: nothing is filled in, so what comes next is another record. `kept`: of the same form, shown again. */
export function useFormReference(isEmpty = false, kept?: FormReference): FormReference {
  const [reference] = useState(() => kept ?? newFormReference());
  useEffect(() => {
    if (isEmpty) reference.end();
  }, [isEmpty, reference]);
  return reference;
}
