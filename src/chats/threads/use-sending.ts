// Messages that are on their way to the clinic. They show in their conversation at once, also for somebody who looks at
// another one and comes back.
import { flushSync } from "react-dom";
import type { Id } from "../../data/records/session.ts";
import { useIsHere } from "../../kit/use-is-here.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { whileSignedIn } from "../../workspace/while-signed-in.ts";

const COPY = {
  en: { failed: "Could not send the message" },
  ar: { failed: "تعذّر إرسال الرسالة" },
};

type Sending<Message> = {
  /** With whom. Named when somebody looks at another conversation by the time that a message fails. */
  title: string;
  write: (message: Message) => Promise<Message>;
  /** Shows the message as the clinic, or this device's queue, has it. */
  onSaved: (message: Message) => void;
};

export function useSending<Message extends { id: Id }>({ title, write, onSaved }: Sending<Message>) {
  const { lang, showFailure } = useStaff();
  const [sending, setSending] = useDraft<Message[]>("on their way", []);
  const isHere = useIsHere();

  /** Answers whether the message was sent, and tells people if it wasn't, unless they have to sign in again. */
  async function send(message: Message): Promise<boolean> {
    const done = () => setSending((all) => all.filter(({ id }) => id !== message.id));
    setSending((all) => [...all, message]);
    try {
      const saved = await whileSignedIn(write(message));
      // In one step, or the conversation would be without the message for a moment.
      flushSync(() => {
        if (saved) onSaved(saved);
        done();
      });
      return saved !== null;
    } catch (error) {
      const why = whyNotSaved(error, lang, COPY[lang].failed);
      showFailure(isHere.current ? why : `${title}: ${why}`);
      done();
      return false;
    }
  }

  return { sending, send };
}
