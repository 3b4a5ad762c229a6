// The messages of one conversation, the newest at the bottom, where it opens. A long one begins with its newest messages, and
// older ones follow when somebody scrolls up or goes to a quoted message. Another conversation needs another `key`.
import {
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import { ListEnd } from "../list-window/ListEnd.tsx";
import { scrollBehavior } from "../scroll-behavior.ts";
import hidden from "../visually-hidden.module.css";
import styles from "./Conversation.module.css";

/** How many messages show at first, and how many more each time somebody comes near the oldest of them. */
const STEP = 40;
/** How many older ones show above a quoted message that somebody goes to. */
const ABOVE_QUOTED = 10;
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
  ref?: Ref<ConversationHandle>;
};

export function Conversation<Message extends { id: string }>(props: ConversationProps<Message>) {
  const { messages, children, announce, empty, ref } = props;
  const area = useRef<HTMLDivElement>(null);
  const [oldestId, setOldestId] = useState<string>();
  const oldest = messages.findIndex(({ id }) => id === oldestId);
  const first = oldest < 0 ? Math.max(0, messages.length - STEP) : oldest;
  const showFrom = (place: number) => setOldestId(messages[Math.max(0, place)]?.id);
  const { markedId, mark } = useMark();
  useSteadyPlace(area, messages.at(-1)?.id);

  function jumpTo(id: string): void {
    const place = messages.findIndex((message) => message.id === id);
    if (place < 0) return;
    const isShown = place >= first;
    flushSync(() => {
      if (!isShown) showFrom(place - ABOVE_QUOTED);
      mark(id);
    });
    const row = rowOf(area.current, id);
    if (!area.current || !row) return;
    const [seen, target] = [area.current, row].map((element) => element.getBoundingClientRect());
    if (!seen || !target) return;
    const top = target.top + target.height / 2 - (seen.top + seen.height / 2);
    // Nobody wants to see thousands of messages pass.
    area.current.scrollBy({ top, behavior: isShown ? scrollBehavior() : "instant" });
    row.focus({ preventScroll: true });
  }

  useImperativeHandle(ref, () => ({ jumpTo, toEnd: () => area.current?.scrollTo({ top: 0 }) }));

  return (
    <div ref={area} className={styles.area} data-conv-scroll="">
      {messages.length === 0 && <p className={styles.empty}>{empty}</p>}
      <div className={styles.column} data-conv-column="">
        {first > 0 && <ListEnd key={first} onNear={() => showFrom(first - STEP)} data-conv-older="" />}
        <ol>
          {messages.slice(first).map((message) => (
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
      </div>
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
 * that are added above move nothing. Somebody who reads further up would be moved by a new message; this holds them in place.
 */
function useSteadyPlace(area: React.RefObject<HTMLElement | null>, newestId: string | undefined): void {
  const last = useRef(newestId);
  useLayoutEffect(() => {
    const before = last.current;
    last.current = newestId;
    if (!area.current || before === undefined || before === newestId) return;
    const [old, now] = [before, newestId ?? ""].map((id) => rowOf(area.current, id)?.getBoundingClientRect());
    const isAtEnd = area.current.scrollTop > -AT_END;
    if (old && now && !isAtEnd) area.current.scrollTop -= now.bottom - old.bottom;
  }, [area, newestId]);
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
        .map(announce)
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
