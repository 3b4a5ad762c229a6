// What somebody writes to patients, and how it is sent: each patient gets it once, also after a lost answer. Closed by a
// slip, the dialog shows again what was typed, but not for whom: the next notice is mostly for somebody else.
import { useRef, useState } from "react";
import type { PatientNotice } from "../../../data/api/clinic/alerts.ts";
import { isSame } from "../../../data/is-same.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { newClientRef } from "../../../data/requests/client-ref.ts";
import { isRetryable, statusOf } from "../../../data/requests/request-errors.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { newWords } from "../../../data/tables/new-words.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { isWritten, useDraft } from "../../workspace/drafts.tsx";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: {
    nobody: "Nobody got this alert: it only reaches patients who use the patient app.",
    rest: "The first alert had been sent. Only what you have written since is still here.",
    // The name is the `to` stored with an unclear notice, so for one that went to everybody it is
    // the dictionary's word for all patients.
    elsewhere: (name: string) => `The first alert, to ${name}, may have been sent too.`,
  },
  ar: {
    nobody: "لم يصل التنبيه إلى أحد، فهو يصل فقط إلى من يستخدم تطبيق المريض.",
    rest: "التنبيه الأول كان قد أُرسل، وبقي هنا ما كتبته بعده فقط.",
    elsewhere: (name: string) => `ربما أُرسل أيضاً التنبيه الأول، وكان إلى ${name}.`,
  },
};

/**
 * The part of a notice that is compared with an earlier attempt. Who it goes to is not in it, as
 * that is the key in `unclear`.
 */
type Texts = Pick<PatientNotice, "kind" | "body" | "bodyAr">;
type Draft = Texts & { target: "one" | "all" };

const AT_FIRST: Draft = { kind: "note", target: "one", body: "", bodyAr: "" };

/** Sent, but without an answer so far. */
type Unclear = { clientRef: string; texts: Texts; to: string };

/**
 * Keeps the notice being written and sends it. `send` checks the input, looks up whether an
 * earlier attempt for the same reader is still unclear, and then either asks what became of that
 * one or sends with its reference. `finish` runs once a notice is known to have reached somebody.
 */
export function useNotice(onClose: () => void) {
  const { db, lang, isAr, t, showToast, showFailure } = useStaff();
  // Whether something counts as written depends on the two texts alone; a changed kind or target
  // does not count.
  const [draft, setDraft] = useDraft("notice", AT_FIRST, ({ body, bodyAr }) => isWritten(body + bodyAr));
  const [patient, setPatient] = useState<Patient | null>(null);
  /** By patient, or "all". What is sent to them next has the same reference, so that only one of the two arrives. */
  const [unclear, setUnclear] = useDraft<Record<string, Unclear>>("notice: unclear", {});
  // A notice to everybody takes two presses: the first arms, the second sends. Changing the target
  // disarms it.
  const [isArmed, arm] = useState(false);
  /** Why it wasn't sent. It stands above the button, where a toast would cover the question. */
  const [fault, say] = useState("");
  const isHere = useIsHere();
  const frame = useRef<HTMLDivElement>(null);
  const { busy, run } = useOneWrite();
  // Once the dialog is gone, `fault` has no place to show, so the message goes to `showFailure`
  // instead.
  const fail = (text: string) => (isHere.current ? say(text) : showFailure(text));

  function change(changes: Partial<Draft>): void {
    const next = { ...draft, ...changes };
    if ("target" in changes) arm(false);
    // `send` takes its key from the patient, so one left over here would turn a notice to all into
    // a notice to that patient.
    if (next.target === "all") setPatient(null);
    // With both texts empty the earlier attempts are forgotten: what is typed next is a new notice
    // and gets a new reference.
    if (!next.body.trim() && !next.bodyAr.trim()) setUnclear({});
    say("");
    setDraft(next);
  }

  function choose(next: Patient | null): void {
    say("");
    setPatient(next);
  }

  function askFor(field: string, text: string): void {
    say(text);
    frame.current?.querySelector<HTMLElement>(field)?.focus();
  }

  async function send(): Promise<void> {
    if (busy) return;
    say("");
    const { kind, target } = draft;
    const texts = { kind, body: draft.body.trim(), bodyAr: draft.bodyAr.trim() };
    if (!texts.body && !texts.bodyAr) return askFor("textarea", t.notifyNoBody);
    if (target === "one" && !patient) return askFor("[role=combobox]", t.notifyPick);
    if (target === "all" && !isArmed) return arm(true);
    const reader = patient?.id ?? "all";
    // With p1 and p2 both unclear and p1 chosen, `first` is p1's attempt and `others` holds p2's.
    const { [reader]: first, ...others } = unclear;
    const to = patient ? inLanguage(patient.fullName, patient.fullNameAr, isAr) : t.notifyTargetAll;
    const notice = { texts, to, clientRef: first?.clientRef ?? newClientRef() };
    await run(async () => {
      try {
        // With changed texts, the same reference alone can't tell which version arrived, so the
        // clinic is asked first. Null means that the first one wasn't sent, or that there is no
        // need to ask, and leads to sending.
        let reached = first && !isSame(first.texts, texts) ? await findNotice(first.clientRef) : null;
        if (first && reached !== null) {
          // The first version did arrive. What `newWords` returns stays in the draft, to be sent
          // as a notice of its own; if it returns nothing for both texts, the first one counts as
          // this notice.
          const body = newWords(texts.body, first.texts.body);
          const bodyAr = newWords(texts.bodyAr, first.texts.bodyAr);
          if (body || bodyAr) {
            setUnclear(others);
            setDraft((now) => ({ ...now, body, bodyAr }));
            return fail(COPY[lang].rest);
          }
        } else {
          // Stored before the request: if the answer is lost, the reference must already be there
          // for the next attempt.
          setUnclear({ ...others, [reader]: notice });
          const readers = patient ? { patientIds: [patient.id] } : { all: true as const };
          reached = await db.notifyPatients({ ...texts, ...readers, clientRef: notice.clientRef });
        }
        if (reached === null) {
          // Not sent, so the entry from this attempt is taken back and the state before it
          // returns.
          setUnclear(unclear);
          return fail(t.notifyFailed);
        }
        if (reached === 0) {
          setUnclear(others);
          return fail(COPY[lang].nobody);
        }
        finish(reached, Object.values(others)[0]);
      } catch (error) {
        // After an error that can't be retried, the new entry is dropped. After a retryable one it
        // stays, as the notice may have arrived.
        if (!isRetryable(statusOf(error))) setUnclear(unclear);
        fail(whyNotSaved(error, lang, t.notifyFailed));
      }
    });
  }

  function finish(reached: number, elsewhere: Unclear | undefined): void {
    setUnclear({});
    // Compares by identity: `draft` is the one that was sent. If somebody typed while the request
    // ran, `now` is another object and is kept.
    setDraft((now) => (now === draft ? AT_FIRST : now));
    if (elsewhere) showFailure(COPY[lang].elsewhere(elsewhere.to));
    else showToast(reached === 1 ? t.notifySentOne : t.notifySentMany(reached));
    if (isHere.current) onClose();
  }

  /** How many patients it has reached; null when it wasn't sent. */
  const findNotice = (clientRef: string): Promise<number | null> =>
    db.findNotice(clientRef).catch((error) => {
      // A 400 is taken as the answer that no such notice exists. Other errors go on to `send`,
      // which then sends nothing.
      if (statusOf(error) === 400) return null;
      throw error;
    });

  return { frame, draft, patient, change, choose, fault, isArmed, busy, send };
}
