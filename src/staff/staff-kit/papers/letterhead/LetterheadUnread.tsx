// Over a paper that shows the clinic's name alone, because the rest of its letterhead couldn't be read.
import { ReadFailure } from "../../../workspace/reads/ReadFailure.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import type { Letterhead } from "./use-letterhead.ts";

const COPY = {
  en: "The clinic’s letterhead couldn’t be read. This paper has no address, phone number or logo.",
  ar: "تعذّرت قراءة ترويسة العيادة. هذه الورقة بلا عنوان ولا هاتف ولا شعار.",
};

export function LetterheadUnread({ letterhead: { header } }: { letterhead: Letterhead }) {
  const { lang } = useStaff();
  if (header.value) return null;
  return (
    <ReadFailure reads={[header]} mark="data-letterhead">
      {COPY[lang]}
    </ReadFailure>
  );
}
