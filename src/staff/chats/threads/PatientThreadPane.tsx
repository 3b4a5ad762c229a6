// One patient's questions and the clinic's answers. Receptionists can only read them. The clinic's list has only the newest,
// and shows until the patient's own list is here.
import { useMemo } from "react";
import { withinLimit } from "../../../data/offline/writes/answer-limit.ts";
import type { PatientQuery } from "../../../data/records/messages.ts";
import type { Id } from "../../../data/records/session.ts";
import badge from "../../staff-kit/sections/badge.module.css";
import { useDraftsOf } from "../../workspace/drafts.tsx";
import { useClinicRead, useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { ON_THEIR_WAY, patientName } from "../patient-name.ts";
import { conversationOf } from "../threads.ts";
import type { Chats } from "../use-chats.ts";
import { dateAndClock } from "./message-time.ts";
import { Thread } from "./Thread.tsx";

const COPY = { en: { sent: "Reply sent" }, ar: { sent: "تم إرسال الرد" } };

/**
 * Joins two sources into one conversation and leaves showing and sending to `Thread`. The
 * functions passed to it say how an answer is made, written, read again and added to the clinic's
 * list.
 */
export function PatientThreadPane({ patientId, chats }: { patientId: Id; chats: Chats }) {
  const { db, lang, isAr, t, role, showToast } = useStaff();
  const zone = useClinicZone();
  const { queries } = chats;
  const { value: own, failure, retry } = useClinicRead("getPatientQueries", patientId);
  // Until `own` is here, only this patient's messages in the clinic's list show. Afterwards the
  // two are merged by id: with 1 and 2 in `own`, and 2 and 3 in `queries`, the result is 1, 2, 3.
  const messages = useMemo(() => conversationOf(patientId, own ?? [], queries), [patientId, own, queries]);
  // Whoever answers must know whom, before the clinic's other patients are read.
  const { value: file } = useClinicReadWhen(chats.patients === ON_THEIR_WAY, "getPatient", patientId);
  // The single file stands in for the whole list as soon as it is read. Without it the list is
  // passed on as the same array, because `patientName` recognises `ON_THEIR_WAY` by identity and
  // then shows "…" instead of "—".
  const patients = file ? [file] : chats.patients;
  const name = patientName(patients, patientId, isAr);
  const patient = patients.find(({ id }) => id === patientId);
  useDraftsOf(patient);

  // The state of the older messages follows `own` first, so a conversation that has been read
  // counts as whole whatever `failure` says. When sending, the message's temporary id becomes
  // `clientRef`, and the last message seen becomes `upTo`.
  return (
    <Thread<PatientQuery>
      pane="patient"
      title={name}
      patient={patient}
      detail={own && <span className={badge.count}>{messages.length}</span>}
      messages={messages}
      older={{ state: own ? "whole" : failure === undefined ? "loading" : "failed", read: retry }}
      lookOf={({ authorRole, createdAt }) => ({
        isMine: authorRole !== "patient",
        by: authorRole === "patient" ? name : t.chatClinicSide,
        time: dateAndClock(lang, createdAt, zone),
      })}
      readOnly={role === "receptionist" && t.chatReplyDocOnly}
      composer={{
        placeholder: t.chatReplyPh,
        sendLabel: t.chatReply,
        sendMark: { "data-chats-reply": "" },
        // The patient may have asked more, or another dentist has answered already.
        onFocus: chats.readNews,
      }}
      isOneByOne
      make={(written) => ({ ...written, patientId, authorRole: "clinician", status: "answered" })}
      write={({ id: clientRef, body, replyTo }, { seenId: upTo }) =>
        withinLimit(
          db.answerQuery(patientId, body, replyTo, { clientRef, upTo }),
          "the answer takes too long",
        )
      }
      read={() => db.getPatientQueries(patientId)}
      onSaved={(answer, { seenId }) => {
        // Gets the same `seenId` that went to the clinic as `upTo`, so both are told of the same
        // point in the conversation.
        chats.addAnswer(answer, seenId);
        showToast(COPY[lang].sent);
      }}
    />
  );
}
