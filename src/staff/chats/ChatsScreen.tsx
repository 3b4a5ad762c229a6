// What patients ask, what the staff write each other, and the clinic's notes. A narrow window shows one thing at a time:
// the list of conversations, one conversation, or the notes.

import { type CSSProperties, type RefObject, useEffect, useRef, useState } from "react";
import { Icon } from "../../kit/Icon.tsx";
import { useCoveredHeight } from "../../kit/keyboard/use-covered-height.ts";
import { useKeyboardOpen } from "../../kit/keyboard/use-keyboard-open.ts";
import { isSecondPress } from "../../kit/second-press.ts";
import { useFocusBack } from "../../kit/use-focus-back.ts";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { NotificationArchive } from "../workspace/notifications/NotificationArchive.tsx";
import { ListReadState } from "../workspace/reads/ListReadState.tsx";
import { ReadFailure } from "../workspace/reads/ReadFailure.tsx";
import type { AnyRead } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import "./touch.css";
import styles from "./ChatsScreen.module.css";
import { HighlightedStrip } from "./notes/HighlightedStrip.tsx";
import { NotePanel } from "./notes/NotePanel.tsx";
import { NotesDialog } from "./notes/NotesDialog.tsx";
import { ThreadList } from "./threads/ThreadList.tsx";
import { ThreadPane } from "./threads/ThreadPane.tsx";
import { idIn, type ThreadKey } from "./threads.ts";
import { useAlertsRead } from "./use-alerts-read.ts";
import { useChats } from "./use-chats.ts";
import { useThread } from "./use-thread.ts";

const COPY = {
  en: { news: "The newest messages could not be loaded", names: "Some names could not be loaded" },
  ar: { news: "تعذّر تحميل أحدث الرسائل", names: "تعذّر تحميل بعض الأسماء" },
};

export function ChatsScreen() {
  const { t, lang, isAr } = useStaff();
  const { isPhone, isWide, isXwide } = usePhoneTier();
  const chats = useChats();
  const { patients, verdict, retry } = chats;
  const { thread, asked, open, close, stay } = useThread(chats);
  /** The conversation beside which the notes were opened. A narrow window leaves them for another one, or for the list. */
  const [notesAt, setNotesAt] = useState<ThreadKey | null>(null);
  const isNoting = notesAt !== null && (isWide || notesAt === thread);
  const notesButton = useFocusBack(isNoting);
  const toggleNotes = () => setNotesAt(isNoting ? null : thread);
  const [dialog, setDialog] = useState<"notes" | "archive" | null>(null);
  const closeDialog = () => setDialog(null);
  const isTyping = useKeyboardOpen();
  const covered = useCoveredHeight();
  const pane = useRef<HTMLElement>(null);
  useFocusOnOpened(isWide ? "" : thread, pane);

  const isRead = verdict.kind === "rows";
  const isUnread = verdict.kind === "offline" || verdict.kind === "error";
  const alone = isWide ? null : isNoting ? "notes" : thread ? "conversation" : "list";
  useAlertsRead(alone === "notes" || !isRead ? "" : idIn("team", thread), chats.comms);
  /** In a window that is not quite wide enough for all three, the notes take the place of the list. */
  const isListHidden = isNoting ? !isXwide : alone === "conversation" && isRead;

  const hasFailed = ({ failure }: AnyRead) => failure !== undefined;
  const reads = [...chats.news, ...chats.names];
  const failure = reads.some(hasFailed) && (
    <ReadFailure reads={reads} mark="data-chats-read">
      {chats.news.some(hasFailed) ? COPY[lang].news : COPY[lang].names}
    </ReadFailure>
  );

  const conversation = isRead && thread && (
    // What somebody is writing in it stays while they write a note.
    <section key="conversation" ref={pane} className={styles.pane} tabIndex={-1} hidden={alone === "notes"}>
      {isListHidden && failure}
      <ThreadPane thread={thread} chats={chats} />
    </section>
  );
  const notes = isNoting && (
    // A conversation that opens by itself, once the list is there, changes nothing for somebody who writes already.
    <NotePanel
      key="notes"
      patients={patients}
      patientId={idIn("patient", asked || notesAt)}
      onClose={toggleNotes}
    >
      {alone === "notes" && (
        <ReadFailure reads={chats.names} mark="data-chats-names">
          {COPY[lang].names}
        </ReadFailure>
      )}
    </NotePanel>
  );

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears that somebody does something in it
    <section
      // In a narrow window the list and the notes scroll with the page.
      className={isWide || alone === "conversation" ? `${styles.screen} fills-window` : styles.screen}
      style={{ "--covered": `${covered}px` } as CSSProperties}
      data-screen-label="Chats"
      data-chats-screen=""
      data-alone={alone ?? undefined}
      data-typing={isTyping || undefined}
      onFocus={stay}
    >
      <header className={styles.head} hidden={isTyping && isPhone} data-chats-head="">
        <h2 className={styles.title}>{t.chatsTitle}</h2>
        {alone === "conversation" && (
          <button
            type="button"
            data-btn="back"
            className={styles.back}
            onClick={(event) => isSecondPress(event) || close()}
            data-chats-back=""
          >
            <Icon name="back" />
            {t.chatBackToList}
          </button>
        )}
        <button
          ref={notesButton}
          type="button"
          data-btn="back"
          aria-pressed={isNoting}
          aria-expanded={isNoting}
          // Somebody who double-clicks wants to write, and not to see the notes for a moment.
          onClick={(event) => isSecondPress(event) || toggleNotes()}
          data-chats-note-btn=""
        >
          {t.chatWriteNote}
        </button>
        {alone !== "conversation" && (
          <button
            type="button"
            data-btn="back"
            onClick={() => setDialog("archive")}
            data-chats-archive-open=""
          >
            {t.notifArchiveAlertsTitle}
          </button>
        )}
      </header>
      {(isWide || alone === "list") && !(isTyping && isPhone) && (
        <HighlightedStrip patients={patients} onOpenAll={() => setDialog("notes")} />
      )}
      <div className={styles.row} data-chats-row="">
        {isUnread ? (
          <div className={styles.unread} hidden={alone === "notes"}>
            <Unread isOffline={verdict.kind === "offline"} onRetry={retry} />
          </div>
        ) : (
          <div className={styles.list} hidden={isListHidden} data-chats-list-scroll="">
            {isRead ? (
              <>
                {!isListHidden && failure}
                <ThreadList {...chats} selectedKey={thread} onSelect={open} />
                {/* On a slow line this comes and goes whenever somebody is back from a conversation. */}
                {!failure && (
                  <ListReadState verdict={verdict} scope="chats-rail" isAr={isAr} onRetry={retry} compact />
                )}
              </>
            ) : (
              <p role="status" className={styles.loading} data-chats-loading="">
                {t.chatLoading}
              </p>
            )}
          </div>
        )}
        {/* In the order in which they are seen. If a style changed it, the Tab key would pass over both. */}
        {isXwide ? [conversation, notes] : [notes, conversation]}
      </div>
      {dialog === "notes" && <NotesDialog patients={patients} onClose={closeDialog} />}
      <NotificationArchive open={dialog === "archive"} onClose={closeDialog} />
    </section>
  );
}

/** Instead of the conversations when they could not be read. */
function Unread({ isOffline, onRetry }: { isOffline: boolean; onRetry: () => void }) {
  const { t, isAr } = useStaff();
  if (isOffline) {
    return (
      <div data-chats-error="offline">
        <ListReadState
          verdict={{ kind: "offline", cached: false }}
          scope="chats-rail"
          isAr={isAr}
          onRetry={onRetry}
        />
      </div>
    );
  }
  return (
    <div role="alert" className={styles.refused} data-chats-error="">
      <Icon name="warning" />
      <strong data-chats-error-title="">{t.chatLoadFailTitle}</strong>
      <p>{t.chatLoadFailBody}</p>
      <button type="button" data-btn="solid" onClick={onRetry} data-chats-retry="">
        {t.chatRetry}
      </button>
    </div>
  );
}

/** In a narrow window the pressed row is gone once its conversation is open, and the conversation after going back. */
function useFocusOnOpened(thread: ThreadKey | "", pane: RefObject<HTMLElement | null>): void {
  const before = useRef(thread);
  useEffect(() => {
    const left = before.current;
    before.current = thread;
    if (left === thread) return;
    const row = () => document.querySelector<HTMLElement>(`[data-chats-thread="${CSS.escape(left)}"]`);
    if (thread) pane.current?.focus({ preventScroll: true });
    else row()?.focus();
  }, [thread, pane]);
}
