// Whether a patient who books may have written about somebody else: "for my son Yusuf, 7 years, abscess". Asking once too often
// costs the staff one press, and not asking may cost a child an allergy. So every word counts that names a relative or a child,
// or somebody who isn't the writer, and only phrases that certainly mean something else are left out.
import { LONGEST_BOOKING_NOTE } from "../records/bookings.ts";
import { foldText } from "./search-text.ts";

/** With an ending that says whose: "ابني", "ابننا", "ابنها". "خالي" mostly means "free", and "رجلي" "my leg". */
const RELATIVES = [
  "ابن ابنت بنت بنيت بنوت بنات أبناء أولاد ولد وليد وليدات طفل طفلت أطفال جاهل جاهلت جهال زعطوط رضيع رضيعت",
  "حفيد حفيدت أحفاد توأم زوج زوجت مرت حرمت مدامت خطيب خطيبت أم والد والدت أب أبو أبوي أخ أخو أخوي أخت",
  "أخوت أخوات أخوان عم عمت خالت جدت بيبيت حبوبت حمات سلفت نسيب نسيبت صهر أهل عائلت عايلت عيال",
];
const ENDINGS = "ي يي نا ه ها هم";

/** What hurts him or her: "ضرسه", "لثتها". "سنه" mostly means "a year". */
const BODY = "أسنان سنون ضرس ضروس لثت حلق حلك خد فك";
const THEIR_ENDINGS = "ه ها هم";

/** With or without the article: "طفل", "الطفل", "للطفل". "ولد" alone and "أم" alone mean too much else. */
const PEOPLE = [
  "ابن ابنة بنت بنية بنوتة بنات أبناء أولاد طفل طفلة طفلين أطفال جاهل جاهلة جهال زعطوط زعاطيط رضيع رضيعة",
  "مولود مولودة حفيد حفيدة توأم زوج زوجة مدام خطيبة والد والدة والدين أخت عائلة عايلة عيال بيبي ماما بابا جدو",
];

/** "أم حسين" is how many a mother names herself, and "لأم حسين" is for somebody else. */
const ARABIC = [
  "أبويا أخويا جدي ولادي ولادنا الأب للأب لأبو للأم لأم الولد للولد لولد لخالي لرجلي لغيري للصغير للصغيرة للزغير للزغيرة",
  "الحجي الحجية المريض المريضة اسمه اسمها عمره عمرها أعمارهم عنده عندها عدها سنها يوجعه يوجعها توجعه توجعها",
  "يعاني تعاني يشكي تشكي يشكو تشكو يشتكي تشتكي يخاف تخاف يبكي تبكي يبجي تبجي ينام تنام",
  "لبني لبنية اللبني اللبنية شخصين لشخصين أشخاص",
];

/** "son" and "sons". */
const ENGLISH = [
  "son stepson daughter stepdaughter boy girl kid kiddo child children baby babies toddler infant newborn twin teen",
  "teenager wife husband hubby spouse fiance fiancee girlfriend boyfriend mum mom mummy mommy mother mama dad daddy",
  "father papa parent brother bro sister sibling grandma grandmother granny grandpa grandad granddad grandfather",
  "grandson granddaughter grandchild grandchildren aunt auntie uncle niece nephew cousin he him his she her",
];

/** "ابني" and others, as they are written on a phone without Arabic letters. */
const IN_LATIN = [
  "ibni ibny ebni abni binti bnti bnty benti walad waladi wlidi tifl tifli jahil zawji zoji zawjti zawjati marti",
  "ummi umi ommi abuya aboya abuy akhi akhuya okhti ukhti",
];

/** Whoever is older is so many "سنة" old. */
const FEW = "([3-9]|10|ثلاثة?|ثلث|أربعة?|خمسة?|ستة?|سبعة?|ثماني?ة?|ثمن|تسعة?|عشرة?)";
const FEW_ENGLISH = "([3-9]|10|three|four|five|six|seven|eight|nine|ten)";
const YEARS = "(سنوات|سنين|سنة)";

const PHRASES = [
  `${FEW} ${YEARS}`,
  "(ال|ب)?عمر 1?[0-9]",
  "مواليد 20[12][0-9]",
  "(سن|ضرس|أسنان|أضراس) (ال)?(حليب|طفولة)",
  "ل(صديق|رفيق|زميل|جار)ت?(ي|نا)",
  "ل?(شخص|واحد) (ثاني|آخر)",
  "(مو|مش|ليس) (إلي|إليه|لي)",
  "(ال)?(موعد|حجز) باسم",
  "و?(كسر|انكسر|على) سنه",
  "(إله|إلها) حساسية",
  "[يت]ريد (موعد|[يت][^ ]+)",
  `${FEW_ENGLISH} (years?|yrs?|yo|y)`,
  "1?[0-9] (yo|y o|(years?|yrs?|months?) old)",
  "(age|aged) 1?[0-9]",
  "(milk|primary|deciduous) (tooth|teeth)",
  "for (a|my|our) (friend|colleague|neighbou?r)",
  "my (family|partner)|little one|(some|any)(one|body) else|another person|not for me|on behalf|patient name",
];

const oneOf = (lists: string[]): string => `(${lists.join(" ").replaceAll(" ", "|")})`;

const MY_RELATIVE = `${oneOf(RELATIVES)}${oneOf([ENDINGS])}`;

/** How long ago, how old a filling is, who told them of the clinic, and what only looks like one of the words. */
const SOMETHING_ELSE = [
  `[وف]?(من|منذ|قبل|كبل|بعد|كل|خلال|آخر|لمدة|صار|صارت|صار ?(لي|له|لها))( حوالي| تقريبا| بحدود| أكثر من| مدة| فترة)*( ${FEW}( أو)?)? ${FEW} ${YEARS}`,
  `(الحشوة|الزراعة|التركيبة|التلبيسة|الجسر|التاج|الطقم) (عمره|عمرها|إله|إلها)( ${FEW} ${YEARS})?`,
  `(نصحني|نصحتني|وصفكم|وصفتكم|عن طريق|من طرف)( إلي| لي)? ${MY_RELATIVE}`,
  "(أخي|أختي) (العزيز|الكريم|الكريمة|الدكتور|الدكتورة)",
  `(for|since|after|every|within|over|past|last|in|been)( about| almost| over| more than)?( ${FEW_ENGLISH}( or)?)? ${FEW_ENGLISH} (years?|yrs?)(?! old)`,
  `${FEW_ENGLISH} (years?|yrs?) (ago|old (crown|filling|bridge|implant))`,
  `(crown|filling|bridge|implant) is ${FEW_ENGLISH} (years?|yrs?) old`,
  "(he|she) (told|asked|advised) me to",
  "(من|منذ) (سن )?الطفولة",
  "(ال)?(بقع|بقعة|تصبغات|صبغة|نقط|نقاط|خطوط|صارت|أسناني|دكتورة|طبيبة) (ال)?بنية",
  "(د|دكتورة|الدكتورة|الطبيبة|ست) لبنى",
  "[بل]?(مستشفى|مركز|مجمع) أهلي",
  "[بل]?ابن (سينا|النفيس|البيطار|الهيثم)",
];

/** The patterns are folded like the notes, so that it doesn't matter who writes "أ" or "ا". */
const phrases = (patterns: string[]) => new RegExp(` (${foldText(patterns.join("|"))})(?= )`, "g");

const SOMEBODY = phrases([
  `[وف]?[لب]?${MY_RELATIVE}`,
  `[وف]?(ال|لل|بال|ل|ب)?${oneOf(PEOPLE)}`,
  `و?(ما)?${oneOf(ARABIC)}`,
  `[وفلب]?${oneOf([BODY])}${oneOf([THEIR_ENDINGS])}`,
  `${oneOf(ENGLISH)}s?`,
  oneOf(IN_LATIN),
  ...PHRASES,
]);
const NOBODY = phrases(SOMETHING_ELSE);

/** "ابنه كرم", "for her son". Staff write so of the person under whose name they book. */
const THEIR_CHILD = phrases([
  `و?ل?${oneOf(["ابن ابنت بنت ولد طفل طفلت"])}${oneOf([THEIR_ENDINGS])}`,
  "(his|her|their) (son|daughter|child|children|kid|baby(?! (tooth|teeth) ))s?",
]);

/** An archive may have a longer text than people can type, and reading all of that could take hours. */
function wordsOf(text: string): string {
  // Some stretch a word: "ابنيييي".
  const plain = foldText(text.slice(0, LONGEST_BOOKING_NOTE)).replace(/(\p{L})\1{2,}/gu, "$1");
  return ` ${(plain.match(/\p{L}+|\d+/gu) ?? []).join(" ")} `;
}

/** `note` is what patients wrote when they booked. */
export const mayBeForSomebodyElse = (note: string): boolean =>
  wordsOf(note).replace(NOBODY, " -").search(SOMEBODY) >= 0;

/**
 * `complaint` is what staff wrote. Most of what counts in a note says nothing there: "عنده ألم" is about whoever has the booking.
 * So is "طفلة", a girl, which is folded like "طفله", somebody's child.
 */
export const mayBeForTheirChild = (complaint: string): boolean =>
  wordsOf(complaint.replaceAll("ة", "ت")).search(THEIR_CHILD) >= 0;
