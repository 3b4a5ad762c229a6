// The messages of one conversation, the newest at the bottom, where it opens. A long one begins with its newest messages, and
// older ones follow when somebody scrolls up or goes to a quoted message.
import type { ReactNode, Ref } from "react";

export type ConversationHandle = {
  /** Scrolls to the message and marks it for a moment. */
  jumpTo: (id: string) => void;
};

type ConversationProps<Message extends { id: string }> = {
  /** The oldest first. */
  messages: Message[];
  /** `isMarked`: somebody has just gone to it from a quote. */
  children: (message: Message, isMarked: boolean) => ReactNode;
  /** Instead of the messages, when there are none. */
  empty: ReactNode;
  ref?: Ref<ConversationHandle>;
};

export function Conversation<Message extends { id: string }>(_props: ConversationProps<Message>) {
  return null;
}
