// What the card of seats and sign-ins says, beside the texts that all of the settings share.
import type { Seat } from "../../../data/records/administration.ts";
import { counted } from "../../../data/tables/counted.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

/**
 * The English half sets the shape for both languages: useAccessTexts promises typeof COPY.en, so
 * an Arabic entry that is missing, or that takes other arguments, fails to compile there and not
 * here. Entries with a value inside are functions. Where the wording changes with the number,
 * counted gets one sentence per plural form. English has two forms, one and other, while the
 * Arabic comingVisits spells out five, and its forms for one and two say the number in words,
 * without {n}.
 */
const COPY = {
  en: {
    title: "Access control",
    notLoaded: "The list of who has access could not be loaded.",
    // Needs no plural forms, because nothing after the number changes with it: 1 gives “1 without
    // a sign-in” and 3 gives “3 without a sign-in”. The notice below has a noun and a verb that do
    // change, so it goes through counted.
    unlinked: (n: number) => `${n} without a sign-in`,
    notice: counted("en", {
      one: "{n} colleague has no sign-in",
      other: "{n} colleagues have no sign-in",
    }),
    noticeWhy:
      "Sign-ins are never stored in a backup, so a restored clinic comes back without them. Their names and records are intact — give each person an account and they can sign in again.",
    comma: ", ",

    owner: "Owner",
    // The number may come as a number or as text already, and is put in as it is: 2 and "2" both
    // give “Dentist #2”.
    dentist: (n: number | string) => `Dentist #${n}`,
    reception: (n: number | string) => `Reception #${n}`,
    noSignIn: "No sign-in",
    thisSeat: "this seat",
    giveAccess: "Give access",
    resetPassword: "Reset password",
    running: "…",

    resetFailed: "Could not reset the password",
    resetUnclear:
      "Could not reset the password. The old one may have stopped working — reset it again once you are connected.",
    notLinked: "This seat has no sign-in yet — use “Give access”",

    inviteWhat: "We send them a link to set their own password. You never create one for them.",
    successorWhat:
      "Whoever you invite becomes the clinic’s owner. We send them a link to set their own password, and your visit to this clinic ends.",
    bookable: "Patients can book them online once you have added and published them under “Doctors & team”.",
    inviteEmail: "Their email address",
    invite: "Send invitation",
    inviting: "Linking…",
    emailInUse: "Email already in use",
    invalidEmail: "This is not a complete email address",
    alreadyLinked: "This seat already has a sign-in",
    inviteFailed: "Could not link the account",
    // The name lands in the middle of the sentence, so an empty one would leave a gap there. For
    // the owner’s successor there is a separate sentence that needs no name.
    invited: (name: string) => `Account linked — we emailed ${name} a link to set their password`,
    successorInvited: "We emailed the clinic’s new owner a link to set their password",
    notMailed:
      "Account linked, but the email did not go out. Ask them to use “Forgot password” on the sign-in screen.",

    add: "Add a colleague",
    fullName: "Full name",
    email: "Email",
    password: "Initial password",
    role: "Role",
    clinician: "Dentist",
    receptionist: "Reception",
    create: "Create account",
    creating: "Creating…",
    weakPassword: "The password is too weak: it needs at least 8 characters, with letters and digits",
    createFailed: "Could not create the account",
    created: "Account created — they can sign in now",

    formerTitle: "Has this colleague worked here before?",
    // Takes a day that is already written out for the reader. Nothing here formats it, so a raw
    // timestamp would appear as such.
    until: (day: string) => `until ${day}`,
    formerWhat:
      "The same person gets back their figures, private notes and chats. A name or an email address is no proof: the reception’s address passes from one colleague to the next.",
    somebodyElse: "No, somebody else",
    samePerson: (name: string) => `Yes, it is ${name}`,
    onlyOwner: "Only the clinic’s owner can give a former colleague their old seat back",

    countingVisits: "Counting their coming visits…",
    notCounted: "Their coming visits could not be counted. Look for them in the appointment book.",
    comingVisits: counted("en", {
      one: "{n} coming visit needs another dentist.",
      other: "{n} coming visits need another dentist.",
    }),
    staysOnSite: "They stay on your website until you unpublish them under “Doctors & team”.",

    // The ending is added to whatever comes in, also after an s: “Iris” becomes “Iris’s password”.
    passwordOf: (who: string) => `${who}’s password`,
    shownOnce:
      "This will not be shown again — no system keeps a copy. Copy it now and hand it over securely.",
    copy: "Copy",
    copied: "Copied",
    notCopied: "Could not copy",
    done: "Done — hide it",
  },
  ar: {
    title: "التحكم بالوصول",
    notLoaded: "تعذّر تحميل قائمة الحسابات.",
    // As in English, the words after the number stay the same for every count.
    unlinked: (n: number) => `${n} بلا حساب`,
    // A plain template is enough here, unlike in English: the sentence says “n of the colleagues”,
    // and that wording stays the same whatever the number is. It is called with the number just
    // like the English one, so callers need not know which of the two they have.
    notice: (n: number) => `${n} من الزملاء بلا حساب دخول`,
    noticeWhy:
      "كلمات المرور لا تُحفظ في النسخة الاحتياطية أبداً، لذلك تعود العيادة المستعادة بلا حسابات دخول. أسماؤهم وسجلاتهم كاملة — امنح كل واحد منهم حساباً ليتمكن من الدخول.",
    comma: "، ",

    owner: "مالك",
    // Arabic goes without the # sign: 2 gives the word for dentist, a space and 2.
    dentist: (n: number | string) => `طبيب ${n}`,
    reception: (n: number | string) => `استقبال ${n}`,
    noSignIn: "بلا حساب دخول",
    thisSeat: "هذا المقعد",
    giveAccess: "منح حساب",
    resetPassword: "إعادة تعيين كلمة المرور",
    running: "جارٍ…",

    resetFailed: "تعذّرت إعادة تعيين كلمة المرور",
    resetUnclear:
      "تعذّرت إعادة تعيين كلمة المرور. ربما توقّفت الكلمة القديمة عن العمل — أعد تعيينها مرة أخرى عندما يعود الاتصال.",
    notLinked: "هذا المقعد بلا حساب دخول بعد — استخدم «منح حساب»",

    inviteWhat: "سنرسل إليه رابطاً لتعيين كلمة مروره بنفسه. لن تُنشئ أنت كلمة مرور له.",
    successorWhat:
      "من تدعوه يصبح مالك العيادة. سنرسل إليه رابطاً لتعيين كلمة مروره بنفسه، وتنتهي بذلك زيارتك لهذه العيادة.",
    bookable: "لكي يحجز المرضى لديه عبر الموقع، أضفه وانشره في «الأطباء والفريق».",
    inviteEmail: "بريده الإلكتروني",
    invite: "إرسال الدعوة",
    inviting: "جارٍ الربط…",
    emailInUse: "البريد الإلكتروني مستخدم بالفعل",
    invalidEmail: "البريد الإلكتروني غير مكتمل",
    alreadyLinked: "هذا المقعد لديه حساب دخول بالفعل",
    inviteFailed: "تعذّر ربط الحساب",
    // The name stands in the middle of the sentence here too, so word order is settled by each
    // language and the caller passes nothing but the name.
    invited: (name: string) => `تم ربط الحساب — أرسلنا إلى ${name} رابطاً لتعيين كلمة المرور`,
    successorInvited: "أرسلنا إلى مالك العيادة الجديد رابطاً لتعيين كلمة المرور",
    notMailed: "تم ربط الحساب، لكن البريد لم يُرسَل. اطلب منه استخدام «نسيت كلمة المرور» في شاشة الدخول.",

    add: "إضافة زميل",
    fullName: "الاسم الكامل",
    email: "البريد الإلكتروني",
    password: "كلمة مرور مبدئية",
    role: "الدور",
    clinician: "طبيب",
    receptionist: "استقبال",
    create: "إنشاء الحساب",
    creating: "جارٍ الإنشاء…",
    weakPassword: "كلمة المرور ضعيفة: تحتاج 8 خانات على الأقل، من حروف وأرقام",
    createFailed: "تعذّر إنشاء الحساب",
    created: "تم إنشاء الحساب — يمكن لصاحبه تسجيل الدخول الآن",

    formerTitle: "هل سبق أن عمل هذا الشخص في العيادة؟",
    until: (day: string) => `حتى ${day}`,
    formerWhat:
      "إذا كان الشخص نفسه، تعود إليه أرقامه وملاحظاته الخاصة ومحادثاته. تطابق الاسم أو البريد لا يكفي وحده، فبريد الاستقبال مثلاً ينتقل من زميل إلى آخر.",
    somebodyElse: "لا، شخص آخر",
    samePerson: (name: string) => `نعم، الشخص نفسه: ${name}`,
    onlyOwner: "مالك العيادة وحده يستطيع أن يعيد لزميل سابق حسابه القديم",

    countingVisits: "جارٍ عدّ المواعيد القادمة…",
    notCounted: "تعذّر عدّ المواعيد القادمة. راجعها في صفحة الحجوزات.",
    comingVisits: counted("ar", {
      one: "موعد قادم واحد يحتاج إلى طبيب آخر.",
      two: "موعدان قادمان يحتاجان إلى طبيب آخر.",
      few: "{n} مواعيد قادمة تحتاج إلى طبيب آخر.",
      many: "{n} موعداً قادماً يحتاج إلى طبيب آخر.",
      other: "{n} موعد قادم يحتاج إلى طبيب آخر.",
    }),
    staysOnSite: "يبقى ظاهراً في موقعك إلى أن تلغي نشره في «الأطباء والفريق».",

    // Arabic puts the owner of the password last, so the name follows the noun and gets no ending.
    passwordOf: (who: string) => `كلمة مرور ${who}`,
    shownOnce: "لن تُعرض هذه الكلمة مرة أخرى — لا يحتفظ أي نظام بنسخة منها. انسخها الآن وسلّمها بأمان.",
    copy: "نسخ",
    copied: "تم النسخ",
    notCopied: "تعذّر النسخ",
    done: "تم — إخفاء",
  },
};

/**
 * Picks the half for the language of the page. It reads the staff context, so it has to be called
 * like any hook, at the top of a component or of another hook. The return type is the English
 * shape for both languages, which is what makes the compiler compare the Arabic half with it.
 */
export const useAccessTexts = (): typeof COPY.en => COPY[useStaff().lang];

/**
 * Gives back a function and not a name, so that a component calls the hook once and can then name
 * many seats inside a loop or a handler, where hooks are not allowed. It asks for no more than the
 * two name fields, so any object with those will do. The function is a new one at each render and
 * would count as changed in a list of dependencies.
 */
export function useSeatName(): (seat: Pick<Seat, "fullName" | "fullNameAr">) => string {
  const { isAr } = useStaff();
  const { thisSeat } = useAccessTexts();
  // With || an empty name falls back as well as a missing one, so a seat is always called
  // something: without any name it reads “this seat” in English.
  return (seat) => inLanguage(seat.fullName, seat.fullNameAr, isAr) || thisSeat;
}
