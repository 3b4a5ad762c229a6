// The messages of one conversation, the newest at the bottom, where it opens. A long one begins with its newest messages, and
// older ones follow when somebody scrolls up or goes to a quoted message. Another conversation needs another `key`.

import {
  type ReactNode,
  type Ref,
  type RefObject,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import { beginningOf } from "../../data/tables/message-length.ts";
import { Icon } from "../Icon.tsx";
import { ListEnd } from "../list-window/ListEnd.tsx";
import { scrollBehavior } from "../scroll-behavior.ts";
import hidden from "../visually-hidden.module.css";
import styles from "./Conversation.module.css";
import { NewestSeen } from "./NewestSeen.tsx";
import { type Older, OlderMessages } from "./OlderMessages.tsx";
import { useMessageWindow } from "./use-message-window.ts";

const MARKED_MS = 1800;
const SAID_MS = 3000;

export type ConversationHandle = {
  /** Scrolls to the message and marks it for a moment. */
  jumpTo: (id: string) => void;
  /** Back to the newest message, for somebody who has just written one. */
  toEnd: () => void;
};

type ConversationProps<Message extends { id: string }> = {
  /** The oldest first. */
  messages: Message[];
  children: (message: Message) => ReactNode;
  /** What screen readers say when this message comes. Empty for the person's own. */
  announce: (message: Message) => string;
  /** Instead of the messages, when there are none. */
  empty: ReactNode;
  /** The button that leads back from an old message. */
  toNewest: string;
  /** Somebody has had time to read the newest message. */
  onSeen?: () => void;
  /** For a conversation whose older messages are not all here yet. */
  older?: Older | null;
  ref?: Ref<ConversationHandle>;
};

export function Conversation<Message extends { id: string }>(props: ConversationProps<Message>) {
  const { messages, children, announce, empty, toNewest, onSeen, older, ref } = props;
  const area = useRef<HTMLDivElement>(null);
  const { start, end, growUp, growDown, include, reset } = useMessageWindow(messages);
  const hasNewer = end < messages.length;
  const newestId = messages.at(-1)?.id ?? "";
  const { markedId, mark } = useMark();
  useSteadyPlace(area, messages[end - 1]?.id, hasNewer);
  const readOlder = useReadingOn(area, messages[0]?.id, older);
  // Until then, there may be some.
  const isRead = !older || older.state === "whole";

  function jumpTo(id: string): void {
    const wasDrawn = Boolean(rowOf(area.current, id));
    flushSync(() => {
      include(id);
      mark(id);
    });
    const row = rowOf(area.current, id);
    if (!area.current || !row) return;
    const [seen, target] = [area.current.getBoundingClientRect(), row.getBoundingClientRect()];
    const top = target.top + target.height / 2 - (seen.top + seen.height / 2);
    area.current.scrollBy({ top, behavior: wasDrawn ? scrollBehavior() : "instant" });
    row.focus({ preventScroll: true });
  }

  function toEnd(): void {
    flushSync(reset);
    area.current?.scrollTo({ top: 0 });
  }

  useImperativeHandle(ref, () => ({ jumpTo, toEnd }));

  return (
    <div className={styles.conversation}>
      <div ref={area} className={styles.area} data-conv-scroll="">
        {messages.length === 0 && isRead && <p className={styles.empty}>{empty}</p>}
        <div className={styles.column} data-conv-column="">
          {start > 0 && <ListEnd key={`from ${start}`} onNear={growUp} />}
          {start === 0 && older && (messages.length > 0 || older.state !== "whole") && (
            <OlderMessages {...older} read={readOlder} />
          )}
          <ol>
            {messages.slice(start, end).map((message) => (
              <li
                key={message.id}
                tabIndex={-1}
                data-msg-id={message.id}
                data-msg-highlight={message.id === markedId || undefined}
              >
                {children(message)}
              </li>
            ))}
          </ol>
          {hasNewer && <ListEnd key={`to ${end}`} onNear={growDown} />}
          {!hasNewer && onSeen && <NewestSeen messages={messages} onSeen={onSeen} />}
        </div>
      </div>
      {hasNewer && (
        <button type="button" data-btn="solid" className={styles.toNewest} onClick={() => jumpTo(newestId)}>
          <Icon name="downward" />
          {toNewest}
        </button>
      )}
      <NewMessages messages={messages} announce={announce} />
    </div>
  );
}

const rowOf = (area: HTMLElement | null, id: string) =>
  area?.querySelector<HTMLElement>(`[data-msg-id="${CSS.escape(id)}"]`);

function useMark() {
  const [markedId, setMarkedId] = useState<string | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const mark = (id: string) => {
    clearTimeout(timer.current);
    timer.current = setTimeout(setMarkedId, MARKED_MS, null);
    setMarkedId(id);
  };
  return { markedId, mark };
}

/**
 * The area counts its scroll position from the bottom (see the style sheet). So it stays at the newest message, and older ones
 * that are added above move nothing. Somebody who reads further up would be moved by what is added below; this holds them in
 * place.
 */
function useSteadyPlace(area: RefObject<HTMLElement | null>, lastId: string | undefined, hasNewer: boolean) {
  const before = useRef({ lastId, hasNewer });
  useLayoutEffect(() => {
    const { lastId: oldId = "", hasNewer: hadNewer } = before.current;
    before.current = { lastId, hasNewer };
    if (!area.current || !lastId || lastId === oldId) return;
    const [old, now] = [oldId, lastId].map((id) => rowOf(area.current, id)?.getBoundingClientRect());
    const followsNews = !hadNewer && area.current.scrollTop > -AT_END;
    if (old && now && !followsNews) area.current.scrollTop -= now.bottom - old.bottom;
  });
}

/** By keyboard, whoever has asked for older messages goes on from the one that was the first. */
function useReadingOn(area: RefObject<HTMLElement | null>, firstId = "", older?: Older | null): () => void {
  const askedAt = useRef<string | null>(null);
  useLayoutEffect(() => {
    const from = askedAt.current;
    if (from === null || from === firstId) return;
    askedAt.current = null;
    const { activeElement } = document;
    if (activeElement?.matches("body, [data-conv-older]")) {
      rowOf(area.current, from)?.focus({ preventScroll: true });
    }
  }, [area, firstId]);
  return () => {
    askedAt.current = firstId;
    older?.read();
  };
}

/** Within so many pixels from the newest message somebody still reads that. */
const AT_END = 40;

type NewMessagesProps<Message> = Pick<ConversationProps<Message & { id: string }>, "messages" | "announce">;

/** Says only what comes after the conversation was opened, and not the older messages that are added above. */
function NewMessages<Message extends { id: string }>({ messages, announce }: NewMessagesProps<Message>) {
  const [said, say] = useState("");
  const newest = messages.at(-1);
  const last = useRef(newest?.id);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another newest message is news
  useEffect(() => {
    const before = messages.findIndex(({ id }) => id === last.current);
    last.current = newest?.id;
    if (before < 0) return;
    say(
      messages
        .slice(before + 1)
        .map((message) => beginningOf(announce(message)))
        .filter(Boolean)
        .join("\n"),
    );
    // Once said, the text would only be there a second time for whoever reads on.
    const timer = setTimeout(say, SAID_MS, "");
    return () => clearTimeout(timer);
  }, [newest?.id]);
  return (
    <p role="status" className={hidden.hidden}>
      {said}
    </p>
  );
}
