// Staff alerts and highlights, staff messages and patients' questions.
import type { HighlightCard, Notification } from "../../records/alerts.ts";
import type { CommsMessage, NoticeKind, PatientQuery } from "../../records/messages.ts";
import type { Id, Iso } from "../../records/session.ts";
import { allPages, type ClientRef, noBody, orNull, plain, queryOf, wholeList } from "./method.ts";

/** Newest first. */
export type NotificationPage = { items: Notification[]; nextCursor: string | null };

export type NewMessage = Pick<CommsMessage, "body"> &
  Partial<Omit<CommsMessage, "id" | "clinicId" | "fromId" | "body" | "bodyAr" | "resolved" | "createdAt">> &
  ClientRef;

/** `upTo`: the newest message that the writer has seen, "" for none. Later questions stay open; without it, none does. */
type AnswerRequest = ClientRef & { upTo?: Id | "" };

/** In one language at least. For one patient or some, or for `all` who are active. */
export type PatientNotice = { kind: NoticeKind; body: string; bodyAr: string } & (
  | { patientIds: Id[] }
  | { all: true }
) &
  ClientRef;

export const alertMethods = {
  getNotifications: plain<[], Notification[]>("GET", "/notifications"),
  markNotificationRead: noBody<[id: Id]>("PATCH", "/notifications/{id}"),
  markNotificationDone: noBody<[id: Id, done: boolean]>("PATCH", "/notifications/{id}", {
    body: (_id, done) => ({ done }),
  }),
  markNotificationPinned: noBody<[id: Id, pinned: boolean]>("PATCH", "/notifications/{id}", {
    body: (_id, pinned) => ({ pinned }),
  }),
  /** Moves the alert to the archive. */
  clearNotification: orNull<[id: Id], Notification>("POST", "/notifications/{id}/clear"),
  /** From the newest when the cursor is empty. */
  listNotificationsPage: plain<[cursor: string], NotificationPage>("GET", "/notifications?cursor={cursor}"),
  listNotificationArchive: plain<[cursor?: string], NotificationPage>(
    "GET",
    (cursor) => `/notifications${queryOf({ state: "archived", cursor })}`,
  ),

  /** The caller's own, and those that colleagues share. */
  getHighlights: plain<[], HighlightCard[]>("GET", "/highlights"),
  /** Only by the clinician whose card it is. */
  setHighlightVisibility: plain<[id: Id, visibility: HighlightCard["visibility"]], HighlightCard>(
    "PATCH",
    "/highlights/{id}",
    { body: (_id, visibility) => ({ visibility }) },
  ),
  dismissHighlight: orNull<[id: Id], HighlightCard>("POST", "/highlights/{id}/dismiss"),

  /** Those of the last 12 months, newest first. */
  getComms: plain<[], CommsMessage[]>("GET", "/comms"),
  /** Those of the 12 months before. An empty answer says that there are no earlier ones. */
  getOlderComms: plain<[before: Iso], CommsMessage[]>("GET", (before) => `/comms${queryOf({ before })}`),
  addComms: plain<[message: NewMessage], CommsMessage>("POST", "/comms"),
  /** Marks an open message as resolved, and a resolved one as open. */
  resolveComms: plain<[id: Id, request?: ClientRef], CommsMessage>("PATCH", "/comms/{id}"),

  getPatientQueries: allPages<[patientId: Id], PatientQuery>("GET", "/patients/{id}/queries"),
  /** Those of the last 12 months, open questions, and each patient's newest message. */
  getAllPatientQueries: wholeList<[], PatientQuery>("GET", "/queries"),
  getOpenQueryCount: plain<[patientId: Id], number>("GET", "/patients/{id}/queries?count=open", {
    pick: ({ count }) => count,
  }),
  answerQuery: plain<
    [patientId: Id, body: string, replyTo?: Id | null, request?: AnswerRequest],
    PatientQuery
  >("POST", "/patients/{id}/queries/answer", {
    body: (_patientId, body, replyTo = null, request = {}) => ({ body, replyTo, ...request }),
  }),
  /** Only for dentists, as the answer is. */
  setQueryStatus: orNull<[id: Id, status: PatientQuery["status"]], PatientQuery>("PATCH", "/queries/{id}", {
    body: (_id, status) => ({ status }),
  }),

  /** How many patients it reached: those who use the patient app. Null when the clinic sent nothing. */
  notifyPatients: plain<[notice: PatientNotice], number | null>("POST", "/notify-patients", {
    pick: (answer) => (answer?.ok === true ? (answer.sent ?? 0) : null),
  }),
  /** The same of a notice that was sent before. Without a text nothing is sent, so 400 means that there is none. */
  findNotice: plain<[clientRef: string], number>("POST", "/notify-patients", {
    body: (clientRef) => ({ clientRef }),
    pick: ({ sent }) => sent,
  }),
};
