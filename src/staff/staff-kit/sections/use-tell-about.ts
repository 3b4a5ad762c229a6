// Tells what has become of texts that somebody typed into a patient's file, and names them: their fields may be out of sight
// by now. Whoever has left the file is told whose it was, too.
import type { Patient } from "../../../data/records/patients.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { shorten } from "../../../data/tables/shorten.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: { quote: (text: string) => `“${text}”`, and: ", " },
  ar: { quote: (text: string) => `«${text}»`, and: "، " },
};

/** In letters. The message must not cover the screen. */
const LONGEST_QUOTE = 61;

export function useTellAbout(patient: Pick<Read<Patient>, "last">) {
  const { lang, isAr, showFailure, closeFailure } = useStaff();
  const isHere = useIsHere();
  const tellAbout = (texts: string | readonly string[], what: string): void => {
    const { fullName, fullNameAr } = patient.last ?? {};
    const name = isHere.current ? "" : inLanguage(fullName, fullNameAr, isAr);
    const { quote, and } = COPY[lang];
    const quoted = [texts]
      .flat()
      .map((text) => shorten(text.trim(), LONGEST_QUOTE))
      .filter(Boolean)
      .map(quote);
    showFailure([[name, ...quoted].filter(Boolean).join(and), what].filter(Boolean).join(": "));
  };
  return { tellAbout, closeFailure };
}
