// The conversation of all staff, or the one with a colleague. Messages can be about a patient, belong to a topic, and be urgent.
import { type ReactNode, useCallback, useMemo, useReducer } from "react";
import { addCommsDurable } from "../../../data/clinic-data/durable-writes.ts";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import type { CommsMessage } from "../../../data/records/messages.ts";
import type { Id } from "../../../data/records/session.ts";
import { STAFF_LABEL_FALLBACK, staffLabel } from "../../../data/tables/staff-label.ts";
import { TagChip } from "../../../kit/conversation/Message.tsx";
import { useDraft, useDraftsOf } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { isBetween, isToAll } from "../threads.ts";
import type { Chats } from "../use-chats.ts";
import { NO_TAGS, type Tags, TagsPanel, TagsToggle, topicLabels } from "./MessageTags.tsx";
import { dayAndClock } from "./message-time.ts";
import { PatientLink } from "./PatientLink.tsx";
import { Thread } from "./Thread.tsx";

const COPY = {
  en: {
    sent: "Sent",
    former: "Former colleague",
    readOnly: "No longer works at the clinic, so nothing new can be written here.",
  },
  ar: {
    sent: "تم الإرسال",
    former: "من الزملاء السابقين",
    readOnly: "يمكن قراءة هذه المحادثة، لكن لا يمكن كتابة رسائل جديدة فيها.",
  },
};

type TeamThreadPaneProps = {
  /** Null: the conversation of all staff. */
  colleagueId: Id | null;
  chats: Chats;
};

/**
 * Serves both kinds of team conversation, and `colleagueId` decides between them: which messages
 * belong here, the title, and the `toId` and `audience` of a new message.
 */
export function TeamThreadPane({ colleagueId, chats }: TeamThreadPaneProps) {
  const { db, lang, isAr, t, session, showToast } = useStaff();
  const zone = useClinicZone();
  const viewerId = session.clinician.id;
  const { comms, olderComms, staff, patients, teamThreads } = chats;
  const { state, readOn } = olderComms;
  useDraftsOf(staff.find(({ id }) => id === colleagueId));
  // The tags are a draft apart from the text. `make` copies them into the message, `onPosted` then
  // resets them, and `onFailed` may bring them back.
  const [tags, setTags] = useDraft<Tags>("tags", NO_TAGS);
  const [isTagging, setTagging] = useDraft("tags are open", false);
  /** The panel begins anew when a message takes its tags along, or brings them back. */
  const [panel, renewPanel] = useReducer((count: number) => count + 1, 0);
  // Kept stable because `ofThread` and the memoised `messages` depend on it; a new function on
  // each render would filter all messages again each time. `readOn` gets it too.
  const isHere = useCallback(
    (message: CommsMessage) => (colleagueId ? isBetween(message, viewerId, colleagueId) : isToAll(message)),
    [colleagueId, viewerId],
  );
  /** Of all messages, the newest first, those of this conversation, the oldest first. */
  const ofThread = useCallback((all: CommsMessage[]) => all.filter(isHere).reverse(), [isHere]);
  // `comms` is shared with the rest of the screen. `ofThread` reverses only the new array that
  // `filter` returns, so the shared order stays newest first.
  const messages = useMemo(() => ofThread(comms), [ofThread, comms]);
  const isFormer = teamThreads.some(({ key, kind }) => kind === "former" && key === `team:${colleagueId}`);
  /** Somebody who has left the clinic has a name only in their messages. */
  const nameOf = (id: Id, message?: CommsMessage) => {
    // Staff come before `former`, so somebody who has come back is shown by their present record.
    // If neither has the id, the name written in the message is used, and then an empty string.
    const member = [...staff, message?.former].find((one) => one?.id === id);
    return member ? staffLabel(member, isAr) : (message?.fromName ?? "");
  };
  // Any message to or from the colleague will do, since it may carry the `former` record that
  // `nameOf` needs. Stays null for all staff; an empty name gives way to `STAFF_LABEL_FALLBACK` in
  // the title.
  const counterpart =
    colleagueId &&
    nameOf(
      colleagueId,
      messages.find(({ fromId, toId }) => fromId === colleagueId || toId === colleagueId),
    );

  // Returns null rather than an empty fragment when there is nothing to show. A patient who isn't
  // among `patients` gets no link, and alone is no reason for tags.
  function tagsOf({ urgent, topic, audience, recipients, patientId }: CommsMessage): ReactNode {
    const patient = patientId && patients.find(({ id }) => id === patientId);
    // `isToAll` takes in everything that isn't direct, so these messages stand among those to
    // everyone and need a chip that tells them apart. With "some" and three recipients, the chip
    // ends in "· 3".
    const isNarrow = audience === "all_doctors" || audience === "some";
    if (!urgent && topic === "general" && !isNarrow && !patient) return null;
    return (
      <>
        {urgent && <TagChip tone="danger">{t.commsUrgentLabel}</TagChip>}
        {topic !== "general" && <TagChip>{topicLabels(t)[topic]}</TagChip>}
        {isNarrow && (
          <TagChip tone="accent">
            {audience === "some" ? `${t.chatSharedChip} · ${recipients.length}` : t.chatAudAll}
          </TagChip>
        )}
        {patient && <PatientLink patient={patient} />}
      </>
    );
  }

  // `write` takes out `clinicId`, `fromId`, `bodyAr`, `resolved` and `createdAt`, which serve only
  // the message as shown meanwhile, and sends its id as `clientRef`. `read` must pass through
  // `withOlder` and `ofThread` to give the same kind of list as `messages`.
  return (
    <Thread<CommsMessage>
      pane={colleagueId ? "team-1to1" : "team-all"}
      title={colleagueId ? counterpart || STAFF_LABEL_FALLBACK : t.chatAllStaff}
      detail={<span>{isFormer ? COPY[lang].former : colleagueId ? t.chat1to1 : t.chatEveryone}</span>}
      messages={messages}
      readOnly={isFormer && COPY[lang].readOnly}
      older={state && { state, read: () => void readOn(isHere) }}
      lookOf={(message) => {
        const isMine = message.fromId === viewerId;
        const by = nameOf(message.fromId, message);
        // Between two people, the viewer's own messages need no name over them, so `who` is left
        // out. `by` stays, because quotes use it.
        return {
          by,
          isMine,
          who: colleagueId && isMine ? undefined : by,
          isUrgent: message.urgent,
          tags: tagsOf(message),
          time: dayAndClock(lang, message.createdAt, zone),
        };
      }}
      composer={{
        placeholder: t.commsPlaceholder,
        sendLabel: t.commsSend,
        sendMark: { "data-chats-send": "" },
        toggle: <TagsToggle tags={tags} isOpen={isTagging} onToggle={() => setTagging(!isTagging)} />,
        panel: isTagging && <TagsPanel key={panel} tags={tags} onChange={setTags} patients={patients} />,
      }}
      make={(written) => ({
        ...written,
        ...tags,
        clinicId: session.clinic.id,
        fromId: viewerId,
        toId: colleagueId,
        audience: colleagueId ? "direct" : "everyone",
        recipients: [],
        resolved: false,
        ref: "",
      })}
      // The topic stays for the next message.
      onPosted={() => {
        // The message already holds its tags by now, since `make` runs before `onPosted`. Urgent,
        // about a patient and on "schedule" becomes not urgent, no patient, still "schedule". The
        // new key then mounts the panel afresh.
        setTags(({ topic }) => ({ ...NO_TAGS, topic }));
        renewPanel();
      }}
      write={({ id: clientRef, clinicId, fromId, bodyAr, resolved, createdAt, ...message }) =>
        addCommsDurable(db, { ...message, clientRef })
      }
      read={async () => ofThread(olderComms.withOlder(await db.getComms()))}
      onSaved={(message) => {
        // A message with a pending id is added to the list like any other, but "Sent" would be
        // untrue for it. `Thread` notes under it that it is waiting.
        chats.addMessage(message);
        if (!isPendingId(message.id)) showToast(COPY[lang].sent);
      }}
      onFailed={({ topic, urgent, patientId }) => {
        // Tags chosen for the next message meanwhile are not overwritten. Only urgency or a
        // patient counts as chosen: if just the topic is "schedule" now, the failed message's tags
        // replace it; if the next one is already urgent, they don't.
        setTags((now) => (now.urgent || now.patientId ? now : { topic, urgent, patientId }));
        renewPanel();
      }}
    />
  );
}
