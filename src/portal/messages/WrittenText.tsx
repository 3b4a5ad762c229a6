// What somebody has written to the patient or they to the clinic, in whatever language. Of a very long text, the beginning
// shows first.
import { MessageText } from "../../kit/conversation/MessageText.tsx";
import { asWritten } from "../../kit/text-language.ts";

const COPY = { en: { more: "More" }, ar: { more: "المزيد" } };

export const WrittenText = ({ isAr, text }: { isAr: boolean; text: string }) => (
  <MessageText text={text} more={COPY[isAr ? "ar" : "en"].more} {...asWritten(text)} />
);
