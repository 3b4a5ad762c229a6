/*
 * Runs sample texts through two checks that answer different questions. A patient's booking note
 * is searched for signs of another person after phrases with another meaning are taken out. A
 * complaint written by staff is searched only for a child tied to somebody by a word such as "his"
 * or an Arabic ending. Each check has a list that must match and one that must not, so a change to
 * a word list or pattern is tried in both directions.
 */
import { expect, test } from "vitest";
import { mayBeForSomebodyElse, mayBeForTheirChild } from "./for-somebody-else.ts";

/**
 * One sign is enough, even beside a phrase that is taken out: "قبل ٣ سنوات" goes, but "لبنتي" in
 * the same note still counts. Stretched words are here too. Three or more of a letter shrink to
 * one, so "ابوووي" becomes "ابوي", while the two in "بنتيي" stay and match an ending listed with
 * both.
 */
const FOR_SOMEBODY_ELSE = `
  لابني يوسف، ٧ سنوات، عنده خراج
  ابني عمره 4 سنين وما يخلي احد يفتح حلگه
  إبني وقع وانكسر سنه الامامي
  لأبنتي سارة، خلع سن متحرك
  ابنتي تعاني من ألم عند المضغ
  الموعد لبنتي، تقويم
  اريد موعد لبنيتي الصغيرة
  ولبنتي هم نفس الوقت اذا ممكن
  بنتي الصغيره تخاف من الابره
  ولدي يشكي من ضرسه من يومين
  موعد لولدي بعد المدرسة
  الموعد للولد مو الي
  مرتي حامل وسنها يوجعها
  موعد لمرتي يوم الخميس
  زوجتي عندها حساسية من البنسلين
  لزوجي، حشوة وقعت
  للمدام، تنظيف وتبييض
  امي عدها ضغط وسكر وتريد طقم
  أمي كبيرة بالعمر
  طقم اسنان لأمي
  الوالدة تحتاج خلع ضرسين
  للوالد، عمره 70 سنة
  والدي مسوي قسطرة قبل شهر
  ابوي ياخذ مميع دم
  أبوية عنده جسر متحرك
  اخوي يريد يسوي زراعة
  أختي الها موعد وياي
  جدتي ما تكدر تصعد الدرج
  بيبيتي تريد تعدل الطقم
  بيبي عدها سكر
  طفل يبكي من الوجع
  الطفل ما ينام من الالم
  فحص للأطفال
  جاهل عمره خمسة
  الجاهل عنده سوسة
  تنظيف للجهال الاثنين
  عندي زعطوط يخاف من الدكتور
  عمتي جاية من البصرة لأسبوع واحد
  خالتي، حشوة عصب
  مو الي الموعد، لصديقي
  بنية عمرها 12 سنة تريد تقويم
  عمره 15، تقويم
  خراج، ٥ سنوات
  7 سنوات، تسوس بالاضراس
  سبع سنوات وعنده وجع
  ست سنين، أول زيارة
  ۸ سنوات فحص
  قلع سن لبني
  الأسنان اللبنية ما وقعت
  سن الحليب يتحرك
  مواليد 2018، فحص عام
  وليدي عنده سن مكسور
  بنوتة حلوة تخاف من البنج
  عنده خراج وما ينام الليل
  أولادي الثلاثة يحتاجون فحص
  الحجية تريد طقم جديد
  موعد لأهلي، تنظيف
  الموعد باسم يوسف أحمد
  العمر ١٣ سنة، تقويم
  لأختي، عدها حساسية من الأسبرين
  موعد للأم والأب
  عمري 40 سنة وابني 6 سنوات، نريد نجي سوه
  ابنييي ما ينام 😭
  بنتيي تبجي من الوجع
  ابوووي تعبان
  الموعد لشخص ثاني
  الموعد مو اليه
  أختي تحتاج حشوة
  خالي يريد يسوي تنظيف
  أم حسين تريد تشلع ضرس
  طقم لأم حسين
  ضرسه ملتهب وما ينام
  توجعها أسنانها من البارد
  لثتها تنزف وخدها وارم
  وكع بالمدرسة وانكسر سنه الامامي
  يبجي كل الليل من الوجع
  ماعنده حساسية
  الها حساسية من البنسلين
  حجز لثلاث اشخاص
  تقويم، بعمر ١٢ سنة
  حشوة، عمرها ٧ سنوات
  نصحتني أختي أجيب ابني
  قبل ٣ سنوات عالجتوني، هسه اريد موعد لبنتي
  ibni yousif 3indah waja3
  For my son Yusuf, 7 years, abscess
  my daughter's tooth is loose
  Check-up for the kids
  wife needs a cleaning
  My husband has a broken crown
  for mum, she has new dentures
  Dad takes blood thinners
  baby tooth won't fall out
  Milk teeth are turning black
  Grandma can't climb stairs
  7 years old, scared of needles
  7yo with a toothache
  8-year-old, first visit
  age 9, braces
  six years, toothache since Monday
  It's not for me but for a colleague
  He has swelling and a fever since last night
  My 6 year old fell off his bike
  Appointment for my mother-in-law
  18 months old, chipped tooth
  For my wifes crown
`;

/**
 * Many of these hold a word or an age that would count by itself. "My 5 year old filling broke"
 * passes because "5 year old filling" is taken out first, and "He told me to" goes the same way.
 * Others show that words match whole: "kidney" isn't "kid". A new word in the lists of relatives
 * or people may need a new exception here.
 */
const FOR_THEMSELVES = `
  ألم من 3 سنوات
  الم بالضرس من ٣ سنوات
  حشوة قبل خمس سنوات وانكسرت
  زراعة منذ 4 سنوات وصارت تتحرك
  من حوالي 5 سنين ما راجعت طبيب
  من 3-4 سنوات عندي نزف باللثة
  صارلي ست سنوات ما منظف اسناني
  مسوي تقويم قبل 10 سنوات واريد اعيده
  الحشوة صارلها 5 سنوات
  صار لي أربع سنين ما رحت لطبيب اسنان
  منذ أكثر من ثلاث سنوات وأنا أعاني
  السن الأمامي مكسور
  سن أمامي مكسور
  أخيراً قررت اسوي زراعة
  اريد حشوة جديدة
  عندي جسر جديد ويوجعني
  أريد طبيبة اذا ممكن
  اذا عندكم وقت خالي باچر
  أي وقت خالي يناسبني
  رجلي مكسورة، أحتاج الطابق الأرضي
  ولد الألم فجأة بالليل
  ضرس العقل يوجعني
  خلع ضرس العقل الأيمن
  عندي طفح جلدي من الأموكسيسيلين
  آلام بالاسنان والفك
  الآلام تزيد بالليل
  ألم شديد لما اشرب بارد
  هاي ثاني مرة توقع الحشوة
  مرتين وقعت الحشوة
  حشوة أم خلع؟
  أهلاً، أريد موعد للتبييض
  السلام عليكم، تنظيف وفحص
  أنا حامل بالشهر الخامس
  عندي سكري وضغط
  عندي حساسية من البنسلين
  متزوجة حديثاً وأريد ابتسامة هوليوود
  قبل الخطوبة إذا ممكن
  بعد الدوام إذا ممكن
  بقع بنية على الاسنان
  الموعد ويا د. لبنى اذا ممكن
  العيادة الأهلية قالت أحتاج عصب
  عالجت العصب بمستشفى أهلي
  نصحني بيكم صديقي
  أسناني حساسة جداً
  عدة أسنان تحتاج حشوات
  عندي مشكلة منذ الطفولة
  عمري 35 سنة
  أشكو من صوت بالفك من سنة
  اللثة تنزف من سنتين
  اني أم حسين، أريد أشلع ضرس العقل
  ابو علي، متابعة زراعة
  الله يخليكم لولدكم، اريد اقرب موعد
  الله يرحم والديك دكتور، ضرسي ذبحني
  أخي العزيز، اريد موعد تنظيف
  نصحتني اختي بعيادتكم
  الحشوة كبل ٤ سنين
  ماعندي حساسية، وأخاف من الإبرة
  لثتي تنزف وخدي وارم
  تكدرون تشوفوني اليوم؟
  من فترة ٣ سنين وضرسي يوجعني
  الجسر عمره ٥ سنوات ويتحرك
  اريد دكتورة بنية اذا ممكن
  دمي خفيف، آخذ أسبرين
  Pain for 3 years
  Root canal 5 years ago, hurts again
  I haven't seen a dentist in six years
  It has been about 4 years since my last visit
  My 5 year old filling broke
  He told me to come back after a week
  Sensitive for the last 3 or 4 years
  A friend recommended you
  My crown fell out
  Wisdom tooth, lower left
  I have kidney disease
  New filling feels high
  Seasonal allergy, otherwise healthy
  In person please, no phone calls
  I am pregnant
  Cleaning and whitening before my wedding
  Pain 7/10, cannot sleep
  Room 7 last time
`;

/**
 * Trimming first matters: the line breaks at both ends of the text would otherwise give empty
 * notes, which match nothing and would fail the lists that must match.
 */
const linesOf = (text: string) => text.trim().split(/\n\s*/);

test("a note that names a relative or a child, or a child's age, may be about somebody else", () => {
  // The filter keeps the notes with the wrong answer, so a failure prints their texts. The
  // patterns are shared and global, but `search` starts from the beginning each time, so one note
  // can't affect the next; `test` would carry its position over.
  expect(linesOf(FOR_SOMEBODY_ELSE).filter((note) => !mayBeForSomebodyElse(note))).toEqual([]);
});

test("how long it has hurt, and words that only look like a relative's, ask nobody", () => {
  expect(linesOf(FOR_THEMSELVES).filter(mayBeForSomebodyElse)).toEqual([]);
});

/**
 * Each has a child's word with an owner: an ending as in "ابنه", or "his", "her" or "their" right
 * before it.
 */
const FOR_THEIR_CHILD = `
  ابنه كرم
  إبنه، خلع سن متحرك
  لابنها يوسف
  ابنته سارة
  تقويم لبنتها
  بنته عدها خراج
  فحص ولده
  لولدهم الصغير
  تنظيف له ولابنه
  طفلهم ما ينام
  طفلته وقعت بالمدرسة
  For his son Karam
  her daughter's filling
  check-up, their kids
  his baby has a fever
`;

/**
 * "طفلة" must not be read as "طفله", so its last letter is turned into "ت" before folding, and
 * "طفلت" without an ending doesn't match. "Her baby tooth" has an owner and a baby, but the
 * pattern refuses "baby" before "tooth". A pronoun alone, as in "He has swelling", isn't enough.
 */
const ABOUT_THE_PATIENT = `
  عنده ألم
  ألم ٤٦، ياخذ مميع دم
  ضرسه يوجعه من يومين
  طفلة تخاف من الإبرة
  طفل عمره ٧ سنوات، تسوس
  ابنة دكتور حسين
  ابن ٥ سنوات
  ولد الألم بعد الحشوة
  منذ ولادتها
  والدته عندها سكر
  بنية هادئة
  لبنية تتحرك
  Her baby tooth is loose
  child, 7 years, abscess
  He has swelling
`;

test("the complaint that staff write under a parent's name may be a child's, and mostly is the patient's own", () => {
  expect(linesOf(FOR_THEIR_CHILD).filter((complaint) => !mayBeForTheirChild(complaint))).toEqual([]);
  // The first of these notes would count in a patient's own note, so the two checks can't stand in
  // for each other.
  expect(linesOf(ABOUT_THE_PATIENT).filter(mayBeForTheirChild)).toEqual([]);
});

test("only as much of a note is read as people can type, because an archive may have a very long one", () => {
  const rest = " for my son";
  // The ending has 11 characters, so 489 or 490 letters stand before it. At 501 the cut leaves
  // "for my so", which names nobody. The cut must come before stretched letters are shortened, or
  // the long run of "x" would shrink to one and the son would be read. Both lengths follow the
  // longest booking note and have to change with it.
  const notes = [500, 501].map((length) => "x".repeat(length - rest.length) + rest);
  expect(notes.map(mayBeForSomebodyElse)).toEqual([true, false]);
});
