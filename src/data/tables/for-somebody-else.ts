// Whether a patient who books may have written about somebody else: "for my son Yusuf, 7 years, abscess". Asking once too often
// costs the staff one press, and not asking may cost a child an allergy. So every word counts that names a relative or a child,
// or somebody who isn't the writer, and only phrases that certainly mean something else are left out.
import { foldText } from "./search-text.ts";

/** With an ending that says whose: "ابني", "ابننا", "ابنها". "خالي" mostly means "free", and "رجلي" "my leg". */
const RELATIVES = [
  "ابن ابنت بنت بنيت بنوت بنات أبناء أولاد ولد وليد طفل طفلت أطفال جاهل جاهلت جهال زعطوط رضيع رضيعت",
  "حفيد حفيدت أحفاد توأم زوج زوجت مرت حرمت مدامت خطيب خطيبت أم والد والدت أب أبو أبوي أخ أخو أخوي أخت",
  "أخوت أخوات أخوان عم عمت خالت جدت بيبيت حبوبت حمات نسيب نسيبت صهر أهل عائلت عايلت عيال",
];
const ENDINGS = "ي نا ه ها هم";

/** With or without the article: "طفل", "الطفل", "للطفل". "ولد" alone and "أم" alone mean too much else. */
const PEOPLE = [
  "ابن ابنة بنت بنية بنوتة بنات أبناء أولاد طفل طفلة طفلين أطفال جاهل جاهلة جهال زعطوط زعاطيط رضيع رضيعة",
  "مولود مولودة حفيد حفيدة توأم زوج زوجة مدام خطيبة والد والدة والدين أخت عائلة عايلة عيال بيبي ماما بابا جدو",
];

const ARABIC = [
  "أبويا أخويا جدي ولادي ولادنا الأب للأب للأم الولد للولد لولد لخالي لرجلي لغيري للصغير للصغيرة للزغير للزغيرة",
  "الحجي الحجية المريض المريضة عمره عمرها أعمارهم عنده عندها عدها يعاني تعاني يشكي تشكي يشكو تشكو",
  "لبني لبنية اللبني اللبنية",
];

const ENGLISH = [
  "son sons stepson daughter daughters stepdaughter boy boys girl girls kid kids kiddo child children baby babies",
  "toddler infant newborn twin twins teen teenager wife husband hubby spouse fiance fiancee girlfriend boyfriend",
  "mum mom mummy mommy mother mama dad daddy father papa parent parents brother brothers sister sisters sibling",
  "siblings grandma grandmother granny grandpa grandad granddad grandfather grandson granddaughter grandchild",
  "grandchildren aunt auntie uncle niece nephew cousin he him his she her",
];

/** Whoever is older is so many "سنة" old. */
const FEW = "([3-9]|10|ثلاثة?|ثلث|أربعة?|خمسة?|ستة?|سبعة?|ثماني?ة?|ثمن|تسعة?|عشرة?)";
const FEW_ENGLISH = "([3-9]|10|three|four|five|six|seven|eight|nine|ten)";
const YEARS = "(سنوات|سنين|سنة)";

const PHRASES = [
  `${FEW} ${YEARS}`,
  "(ال)?عمر 1?[0-9]",
  "مواليد 20[12][0-9]",
  "(سن|ضرس|أسنان|أضراس) (ال)?(حليب|طفولة)",
  "ل(صديق|رفيق|زميل|جار)ت?(ي|نا)",
  "(شخص|واحد) (ثاني|آخر)",
  "(مو|مش|ليس) (إلي|لي)",
  "(ال)?(موعد|حجز) باسم",
  `${FEW_ENGLISH} (years?|yrs?|yo|y)`,
  "1?[0-9] (yo|y o|(years?|yrs?) old)",
  "(age|aged) 1?[0-9]",
  "(milk|primary|deciduous) (tooth|teeth)",
  "for (a|my|our) (friend|colleague|neighbou?r)",
  "my (family|partner)|little one|(some|any)(one|body) else|another person|not for me|on behalf|patient name",
];

/** How long ago, and what only looks like one of the words. */
const SOMETHING_ELSE = [
  `[وف]?(من|منذ|قبل|بعد|كل|خلال|آخر|لمدة|صار|صارت|صار ?(لي|له|لها))( حوالي| تقريبا| أكثر من)?( ${FEW}( أو)?)? ${FEW} ${YEARS}`,
  `(for|since|after|every|within|over|past|last|in|been)( about| almost| over| more than)?( ${FEW_ENGLISH}( or)?)? ${FEW_ENGLISH} (years?|yrs?)(?! old)`,
  `${FEW_ENGLISH} (years?|yrs?) ago`,
  "(من|منذ) (سن )?الطفولة",
  "(ال)?(بقع|بقعة|تصبغات|صبغة|نقط|نقاط|خطوط|صارت|أسناني) (ال)?بنية",
  "(د|دكتورة|الدكتورة|الطبيبة|ست) لبنى",
  "[بل]?(مستشفى|مركز|مجمع) أهلي",
  "[بل]?ابن (سينا|النفيس|البيطار|الهيثم)",
];

const oneOf = (lists: string[]): string => `(${lists.join(" ").replaceAll(" ", "|")})`;

/** The patterns are folded like the notes, so that it doesn't matter who writes "أ" or "ا". */
const phrases = (patterns: string[]) => new RegExp(` (${foldText(patterns.join("|"))})(?= )`, "g");

const SOMEBODY = phrases([
  `[وف]?[لب]?${oneOf(RELATIVES)}${oneOf([ENDINGS])}`,
  `[وف]?(ال|لل|بال|ل|ب)?${oneOf(PEOPLE)}`,
  `و?${oneOf(ARABIC)}`,
  oneOf(ENGLISH),
  ...PHRASES,
]);
const NOBODY = phrases(SOMETHING_ELSE);

/** `note` is what they wrote when they booked. */
export function mayBeForSomebodyElse(note: string): boolean {
  const words = foldText(note).match(/\p{L}+|\d+/gu) ?? [];
  const text = ` ${words.join(" ")} `.replace(NOBODY, " -");
  return text.search(SOMEBODY) >= 0;
}
