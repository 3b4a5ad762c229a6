// A conversation of hundreds of messages. What is written here is only added to it.
import { useRef, useState } from "react";
import { Composer, ReplyBar } from "../../kit/conversation/Composer.tsx";
import { Conversation, type ConversationHandle } from "../../kit/conversation/Conversation.tsx";
import { Message, Quote, ReplyButton, TagChip } from "../../kit/conversation/Message.tsx";

/**
 * Fills a conversation with 500 generated lines and puts a composer under it, all from React
 * state. A line's reply button puts that line in `quoted`, and the composer shows it in a bar
 * until the reply is sent or cancelled. Sending appends a line that holds only the id of the
 * quoted one, and the quote is looked up again whenever it is drawn. Scrolling goes through the
 * handle in `conversation`, both for jumps to a quoted line and after sending.
 */
const COPY = {
  en: {
    reply: "Reply",
    replyingTo: "Replying to",
    cancel: "Cancel reply",
    write: "Message…",
    send: "Send",
    gone: "Quoted message",
    newest: "Newest messages",
    urgent: "Urgent",
    more: "More",
    empty: "No messages yet",
    names: ["Zahraa", "Clinic"],
    text: (number: number) => `Message ${number}`,
  },
  ar: {
    reply: "رد",
    replyingTo: "رد على",
    cancel: "إلغاء الرد",
    write: "اكتب رسالة…",
    send: "إرسال",
    gone: "رسالة مقتبسة",
    newest: "أحدث الرسائل",
    urgent: "عاجل",
    more: "المزيد",
    empty: "لا رسائل بعد",
    names: ["زهراء", "العيادة"],
    text: (number: number) => `الرسالة ${number}`,
  },
};

type Line = { id: string; isMine: boolean; text: string; quotes?: string };

export function Conversations({ isAr }: { isAr: boolean }) {
  const copy = COPY[isAr ? "ar" : "en"];
  const conversation = useRef<ConversationHandle>(null);
  // The lines are made once, on mount, so their texts stay in the language of that moment even if
  // `isAr` changes later.
  const [lines, setLines] = useState(() =>
    Array.from({ length: 500 }, (_, index): Line => {
      // The last line quotes id "3", which is the fourth message, so its jump crosses almost the
      // whole list.
      const quotes = index === 499 ? "3" : undefined;
      return { id: `${index}`, isMine: index % 3 === 1, text: copy.text(index + 1), quotes };
    }),
  );
  const [text, setText] = useState("");
  const [quoted, setQuoted] = useState<Line | null>(null);
  // `Number` turns false into 0 and true into 1, the places of the two names. Without a line it
  // gives NaN, which finds no name, and the result is empty.
  const whoWrote = (line?: Line) => copy.names[Number(line?.isMine)] ?? "";

  function send(): void {
    // Lines are never removed, so the length is always a free id: the first line sent gets "500".
    setLines([...lines, { id: `${lines.length}`, isMine: true, text, quotes: quoted?.id }]);
    setText("");
    setQuoted(null);
    conversation.current?.toEnd();
  }

  // An id that matches no line still draws a quote, with empty name and text.
  function drawQuote(id: string) {
    const line = lines.find((other) => other.id === id);
    return (
      <Quote
        who={whoWrote(line)}
        text={line?.text ?? ""}
        missing={copy.gone}
        onJump={() => conversation.current?.jumpTo(id)}
      />
    );
  }

  return (
    <div style={{ display: "flex", flexDirection: "column", width: "100%", height: 420 }}>
      <Conversation
        ref={conversation}
        messages={lines}
        empty={copy.empty}
        toNewest={copy.newest}
        announce={({ isMine, text }) => (isMine ? "" : text)}
      >
        {(line) => (
          <Message
            isMine={line.isMine}
            isUrgent={line.id === "498"}
            tags={line.id === "498" && <TagChip tone="danger">{copy.urgent}</TagChip>}
            quote={line.quotes && drawQuote(line.quotes)}
            text={line.text}
            more={copy.more}
            note="09:05"
          >
            <ReplyButton label={copy.reply} onClick={() => setQuoted(line)} />
          </Message>
        )}
      </Conversation>
      <Composer
        value={text}
        onChange={setText}
        onSend={send}
        placeholder={copy.write}
        sendLabel={copy.send}
        replyBar={
          quoted && (
            <ReplyBar
              label={copy.replyingTo}
              who={whoWrote(quoted)}
              text={quoted.text}
              cancelLabel={copy.cancel}
              onCancel={() => setQuoted(null)}
            />
          )
        }
      />
    </div>
  );
}
