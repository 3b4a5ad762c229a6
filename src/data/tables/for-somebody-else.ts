// Whether a patient who books may have written about somebody else: "for my son Yusuf, 7 years, abscess". Asking once too often
// costs the staff one press, and not asking may cost a child an allergy. So every word counts that names a relative or a child,
// and only phrases that certainly mean something else are left out.
import { foldText } from "./search-text.ts";

/** With an ending that says whose: "ابني", "ابننا", "ابنها". "خالي" mostly means "free", and "رجلي" "my leg". */
const RELATIVES = [
  "ابن بنت بنيت بنات أبناء أولاد ولد طفل طفلت أطفال جاهل جاهلت جهال زعطوط رضيع رضيعت حفيد حفيدت أحفاد توأم",
  "زوج زوجت مرت حرمت مدامت خطيب خطيبت أم والد والدت أب أبو أبوي أخ أخو أخوي أخت أخوت أخوات أخوان",
  "عم عمت خالت جدت بيبيت حبوبت حمات نسيب نسيبت صهر أهل عائلت عايلت عيال صديق صديقت رفيق رفيقت زميل زميلت جارت",
];
const ENDINGS = "ي نا ه ها هم";

/** With or without the article: "طفل", "الطفل", "للطفل". "ولد" alone and "أم" alone mean too much else. */
const PEOPLE = [
  "ابن ابنة بنت بنية بنات أبناء أولاد طفل طفلة طفلين أطفال جاهل جاهلة جهال زعطوط زعاطيط رضيع رضيعة مولود مولودة",
  "حفيد حفيدة توأم زوج زوجة مدام خطيبة والد والدة والدين أخت عائلة عايلة عيال بيبي ماما بابا جدو",
];

const WORDS = [
  "أبويا أخويا جدي ولادي ولادنا الولد للولد لولد لخالي لرجلي لغيري للصغير للصغيرة للزغير للزغيرة المريض المريضة",
  "عمره عمرها أعمارهم بعمر لبني لبنية اللبني اللبنية",
  "son sons daughter daughters stepson stepdaughter boy boys girl girls kid kids kiddo child children baby babies toddler",
  "infant newborn twin twins teen teenager wife husband hubby spouse fiance fiancee girlfriend boyfriend",
  "mum mom mummy mommy mother mama dad daddy father papa parent parents brother brothers sister sisters sibling siblings",
  "grandma grandmother granny grandpa grandfather grandson granddaughter grandchild grandchildren",
  "aunt auntie uncle niece nephew cousin friend neighbour neighbor",
];

const NUMBERS = "([3-9]|10|ثلاثة?|ثلث|أربعة?|خمسة?|ستة?|سبعة?|ثماني?ة?|ثمن|تسعة?|عشرة?)";
const COUNTED = "(three|four|five|six|seven|eight|nine|ten)";

const PHRASES = [
  // Whoever is older is so many "سنة" old.
  `${NUMBERS} (سنوات|سنين|سنة)`,
  `([3-9]|10|${COUNTED}) (years?|yrs?|y)`,
  "(1?[0-9]) (y o|yo|(years?|yrs?) old)",
  "(age|aged) 1?[0-9]",
  "(سن|ضرس|أسنان|أضراس) (ال)?(حليب|طفولة)",
  "(milk|primary|deciduous) (tooth|teeth)",
  "مواليد 20[12][0-9]",
  "(شخص|واحد) (ثاني|آخر)",
  "(مو|ليس|مش) (إلي|لي)",
  "(someone|somebody|anyone) else|another person|not for me|little one|my family|on behalf",
];

/** How long ago, and what looks like one of the words. */
const SOMETHING_ELSE = [
  `(من|منذ|قبل|بعد|كل|خلال|آخر|لمدة|صارلي|صار لي)( حوالي| تقريبا| أكثر من)?( ${NUMBERS}( أو)?)? ${NUMBERS} (سنوات|سنين|سنة)`,
  `(for|since|after|every|within|over|past|last|in)( about| almost| over| more than| the last| the past)?( [0-9]+| ${COUNTED}) (years?|yrs?)(?! old)`,
  `([0-9]+|${COUNTED}) (years?|yrs?) ago`,
  "(من|منذ) (سن )?الطفولة",
  "(بقع|بقعة|البقع|تصبغات|التصبغات|صبغة|نقط|نقاط|خطوط|صارت|أسناني) (ال)?بنية",
  "(د|دكتورة|الدكتورة|الطبيبة|ست) لبنى",
  "[بل]?ابن (سينا|النفيس|البيطار|الهيثم)",
];

const oneOf = (lists: string[]): string => `(${foldText(lists.join(" ")).trim().replaceAll(" ", "|")})`;
const phrases = (patterns: string[]) => new RegExp(` (${foldText(patterns.join("|"))})(?= )`, "g");

const SOMEBODY = phrases([
  `[وف]?[لب]?${oneOf(RELATIVES)}${oneOf([ENDINGS])}`,
  `[وف]?(ال|لل|بال|ل|ب)?${oneOf(PEOPLE)}`,
  `و?${oneOf(WORDS)}`,
  ...PHRASES,
]);
const NOBODY = phrases(SOMETHING_ELSE);

/** `note` is what they wrote when they booked. */
export function mayBeForSomebodyElse(note: string): boolean {
  const words = foldText(note).match(/\p{L}+|\d+/gu) ?? [];
  const text = ` ${words.join(" ")} `.replace(NOBODY, " -");
  return text.search(SOMEBODY) >= 0;
}
