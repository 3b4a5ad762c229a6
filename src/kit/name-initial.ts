// The letter that stands for somebody without a photo: of their name, not of their title.

/** A title may be written without a space; a name that begins like one ("Drew") is no title. */
const TITLE =
  /^(?:(?:ال)?دكتورة?\s*|د\.?\s+|(?:dr|Dr|DR|(?:prof|Prof)(?:essor)?|PROF(?:ESSOR)?)(?:\.|(?![a-z]))\s*)/;

const ARABIC_LETTER = /[\u0621-\u064a\u0671-\u06d3\u06fa-\u06ff\u0750-\u077f]/;
const LATIN_LETTER = /[a-z]/i;

const NAMELESS = { en: "D", ar: "د" };

type Name = string | null | undefined;

/** In the letters of the interface, so that all names of a list look alike. */
export function nameInitial(
  nameAr: Name,
  name: Name,
  isAr: boolean,
  fallback: string = NAMELESS[isAr ? "ar" : "en"],
): string {
  const [own, other] = isAr ? [nameAr, name] : [name, nameAr];
  const letter = isAr ? ARABIC_LETTER : LATIN_LETTER;
  const first = withoutTitle(own).charAt(0);
  const initial = letter.test(first) ? first : other?.match(letter)?.[0];
  return initial?.toUpperCase() ?? fallback;
}

/** Agreed name, for dentists. */
export const doctorInitial = nameInitial;

/** A name that is only a title is kept as it is. */
function withoutTitle(name: Name): string {
  // Invisible characters come along when a name is pasted.
  const whole = name?.replace(/\p{Cf}/gu, "").trim() ?? "";
  return whole.replace(TITLE, "").trim() || whole;
}
