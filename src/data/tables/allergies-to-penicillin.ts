// Finds penicillins by name in what people write, as an allergy or as a medicine. They write them in English or Arabic, and
// the way they hear them: "pencilin", "amoxillin", "بنسلن", "اوكمنتين".
import { foldText } from "./search-text.ts";

/** Letters that are heard or typed for one another, in both scripts, as `foldText` leaves them. */
const CONSONANTS = ["bpب", "cgjkqsxzكقغجخسصزشث", "dtدتط", "fvف", "lل", "mم", "nن", "rر"];
const VOWEL = "[aeiouyhw'اويهءع]";

/** Nobody holds a key down for more letters. Without a limit, a pasted row of 100,000 would keep the chart from opening. */
const LONGEST_ROW = 20;

/** They have so many consonants that other vowels, doubled letters and similar consonants leave no doubt. */
const LONG_NAMES = [
  "penicillin",
  "amoxicillin",
  "ampicillin",
  "augmentin",
  "julmentin",
  "clavulan",
  "ampiclox",
];

/** Parts that many names have, abbreviations and brands. Not moxifloxacin, co-trimoxazole, Claforan or an insulin pen. */
const PARTS_OF_NAMES = [
  /c[iye]l+[iye]n|s[iy]l+[iye]n|سيلين(?!ي)|كسا?سلين/,
  /mo(x|ks)(?!i?f|y?f|apin|onid|azol)|موكس(?!ي?ف)|[ck]lav|كلاف(?!ور)|lactam|لاكتام/,
  /(?<!\p{L}|insulin |epi[- ])(pen(vk?)?|pcn)(?!\p{L})|(?<!\p{L})(augm|ampi)/u,
  /alfoxil|croxilex|curam|duocid|enhancin|hibiotic|hiconcil|largopen|ospen|penad|penid|tazocin|unas[iy]n/,
  /بنادور|تازوسين|كيورام|هاي ?كونسيل|هايبيوت|يوناسين/,
];

const PENICILLINS = [...LONG_NAMES.map(soundsLike), ...PARTS_OF_NAMES];

export function namesPenicillin(text: string): boolean {
  const folded = foldText(text);
  return PENICILLINS.some((name) => name.test(folded));
}

/** Matches the consonants of a name with any vowels between them, and a vowel before them if the name begins with one. */
function soundsLike(name: string): RegExp {
  const alike = [...name].map((letter) => CONSONANTS.find((letters) => letters.includes(letter)));
  const heard = alike.filter((letters) => letters).filter((letters, at, all) => letters !== all[at - 1]);
  const vowels = `${VOWEL}{0,${LONGEST_ROW}}`;
  const start = alike[0] ? "" : `[aeoاع]${vowels}`;
  return new RegExp(start + heard.map((letters) => `(?:[${letters}]${vowels}){1,${LONGEST_ROW}}`).join(""));
}
