// The question that the patient is writing. What is sent leaves the field at once and stands in the thread, so that
// they can type on. It comes back into the field if it can't be sent.
import { useRef, useState } from "react";
import type { PatientQuery } from "../../data/records/messages.ts";
import { newClientRef } from "../../data/requests/client-ref.ts";
import { newWords } from "../../data/tables/new-words.ts";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { useUnsentText } from "../use-unsent-text.ts";

type QuestionProps = {
  send: (body: string, clientRef: string) => Promise<PatientQuery>;
  onFailed: (error: unknown) => void;
  /** An earlier text had arrived although it seemed to have failed. What was added since is still in the field. */
  onRest: () => void;
};

export function useQuestion({ send, onFailed, onRest }: QuestionProps) {
  const [chatDraft, setChatDraft] = useState("");
  const { busy: chatSending, run } = useOneWrite();
  const [wasSent, noteSent] = useState(false);
  const isUnsent = chatSending || chatDraft.trim() !== "";
  useUnsentText(isUnsent);
  /**
   * Of a text that failed. The clinic may have it although no answer came, so it goes under the same name again,
   * whatever was changed: the clinic keeps the first one.
   */
  const failedRef = useRef<string | null>(null);

  function onChatDraft(text: string): void {
    setChatDraft(text);
    if (!text.trim()) failedRef.current = null;
  }

  const sendChat = () => run(sendDraft);

  async function sendDraft(): Promise<void> {
    const body = chatDraft.trim();
    if (!body) return;
    const before = failedRef.current;
    const clientRef = before ?? newClientRef();
    failedRef.current = null;
    setChatDraft("");
    noteSent(false);
    const comeBack = (text: string) => setChatDraft((now) => [text, now].filter(Boolean).join(" "));
    try {
      const stored = await send(body, clientRef);
      const rest = before ? newWords(body, stored.body) : "";
      if (rest) {
        comeBack(rest);
        onRest();
      } else noteSent(true);
    } catch (error) {
      failedRef.current = clientRef;
      comeBack(body);
      onFailed(error);
    }
  }

  return { chatDraft, onChatDraft, chatSending, wasSent, sendChat };
}
