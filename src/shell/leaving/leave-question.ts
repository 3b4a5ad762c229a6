// Asks whoever is about to lose something, or to lock themselves out. However much that is, it is one question. It stands in
// the page itself: the browser asks only where it closes or reloads a page, and on iPhones and iPads never.
import type { Loss } from "../../data/page-losses.ts";
import { counted } from "../../data/tables/counted.ts";
import { docIsArabic, type Lang } from "../boot/language.ts";
import { ask, type Part } from "./page-dialog.ts";

/**
 * The Arabic plural rules need five forms here where English needs two: 3 to 10 take `few`, 11 to
 * 99 `many`, 100 `other`. There is no form for zero, and `partsOf` uses these only for counts
 * above 0.
 */
export const unsentChanges = {
  en: counted("en", { one: "1 change hasn’t been sent yet", other: "{n} changes haven’t been sent yet" }),
  ar: counted("ar", {
    one: "تغيير واحد لم يُرسل بعد",
    two: "تغييران لم يُرسلا بعد",
    few: "{n} تغييرات لم تُرسل بعد",
    many: "{n} تغييراً لم تُرسل بعد",
    other: "{n} تغيير لم تُرسل بعد",
  }),
};

/**
 * Both languages need the same keys, because `partsOf` picks one side and then reads from it by
 * name. Texts with `{places}` go through `withPlaces`, which fills the gap or leaves that sentence
 * out.
 */
const COPY = {
  en: {
    away: {
      title: "The clinic can’t be reached right now",
      text: "If you sign out now, nobody can sign in on this device until the connection is back, not even you.",
    },
    unsent: "If you go on, this work is deleted for good.",
    unchecked: "We couldn’t check for unsent changes",
    mayRemain:
      "This device’s storage isn’t responding. What hasn’t been sent stays locked on it, and is sent when you sign in here again.",
    mayBeLost:
      "This device’s storage isn’t responding. If you delete your account now, what hasn’t been sent is lost.",
    change: {
      title: "A change is still on its way to the clinic",
      text: "Wait a moment. If you go on now, it may be lost.",
    },
    typed: "Something you entered isn’t saved yet",
    where: "You’ll find it in {places}.",
    dropTyped: "If you go on, it is deleted.",
    file: "Photos or files that you picked aren’t uploaded yet",
    whereFiles: "You’ll find them in {places}.",
    dropFiles:
      "If you go on, they won’t be uploaded. A photo taken here with the camera may exist nowhere else.",
    backup: {
      title: "A backup is being downloaded",
      text: "If you go on, the download stops. You can resume it later.",
    },
    key: {
      title: "You haven’t saved the new backup’s recovery key yet",
      text: "If you go on, you won’t see it again. Without it the backup can’t be opened.",
    },
  },
  ar: {
    away: {
      title: "لا يوجد اتصال بالعيادة الآن",
      text: "إذا خرجت الآن فلن تستطيع أنت ولا غيرك تسجيل الدخول على هذا الجهاز حتى يعود الاتصال.",
    },
    unsent: "هذا العمل يُحذف نهائياً إذا تابعت.",
    unchecked: "تعذّر التأكد من إرسال كل عملك",
    mayRemain:
      "ذاكرة هذا الجهاز لا تستجيب الآن. العمل الذي لم يُرسل يبقى مقفلاً على هذا الجهاز، ويُرسل عندما تسجّل الدخول عليه مرة أخرى.",
    mayBeLost: "ذاكرة هذا الجهاز لا تستجيب الآن. إذا حذفت حسابك الآن يضيع العمل الذي لم يُرسل.",
    change: {
      title: "هناك تغيير لم يصل إلى العيادة بعد",
      text: "انتظر لحظة. إذا تابعت الآن فقد يضيع.",
    },
    typed: "كتبت شيئاً ولم يُحفظ بعد",
    where: "تجده في {places}.",
    dropTyped: "إذا تابعت يُحذف.",
    file: "اخترت صوراً أو ملفات ولم تُرفع بعد",
    whereFiles: "تجدها في {places}.",
    dropFiles: "إذا تابعت فلن تُرفع. والصور التي التقطتها هنا بالكاميرا قد لا تكون محفوظة في مكان آخر.",
    backup: {
      title: "يجري الآن تنزيل نسخة احتياطية",
      text: "إذا تابعت يتوقف التنزيل، ويمكنك استئنافه لاحقاً.",
    },
    key: {
      title: "لم تحفظ مفتاح الاستعادة للنسخة الجديدة بعد",
      text: "إذا تابعت فلن تراه مرة أخرى، ولا تُفتح النسخة من دونه.",
    },
  },
};

/** What somebody is about to do, and the words on the buttons. `drop`: something of theirs is deleted by it. */
const WAYS = {
  en: {
    signOut: { stay: "Stay signed in", go: "Sign out", drop: "Delete and sign out" },
    deleteAccount: { stay: "Stay signed in", go: "Delete my account", drop: "Delete my account" },
    reload: { stay: "Stay on this page", go: "Reload", drop: "Delete and reload" },
    goOn: { stay: "Stay here", go: "Go on", drop: "Delete and go on" },
  },
  ar: {
    signOut: { stay: "البقاء في الحساب", go: "تسجيل الخروج", drop: "الحذف وتسجيل الخروج" },
    deleteAccount: { stay: "البقاء في الحساب", go: "حذف حسابي", drop: "حذف حسابي" },
    reload: { stay: "البقاء في الصفحة", go: "إعادة التحميل", drop: "الحذف وإعادة التحميل" },
    goOn: { stay: "البقاء هنا", go: "المتابعة", drop: "الحذف والمتابعة" },
  },
};

/**
 * Taken from the English side alone, so a new way needs its words in Arabic too: `mayLeave` looks
 * up both by the same key.
 */
type Way = keyof (typeof WAYS)["en"];

/**
 * What the caller knows to be at stake. Leaving out `unsent` counts as 0 and says nothing, whereas
 * null puts a warning of its own into the question.
 */
type Stake = {
  losses: Loss[];
  /** How many changes wait on the device. Null when it can't tell. */
  unsent?: number | null;
  /** The clinic can't be reached, so nobody could sign in again. */
  isAway?: boolean;
};

/** True when the person goes on, and at once when nothing is at stake. Escape means staying. */
export async function mayLeave(way: Way, stake: Stake): Promise<boolean> {
  const lang = docIsArabic() ? "ar" : "en";
  const parts = partsOf(way, stake, lang);
  if (parts.length === 0) return true;
  // `drop` is the label when changes are waiting or typed text would go. With `signOut` and
  // `unsent` 2 the button says “Delete and sign out”. With `unsent` null it says “Sign out”, even
  // if there is typed text, and picked files alone don't change the label either.
  const { stay, go, drop } = WAYS[lang][way];
  // What the device may still hold stays on it.
  const isDeleted =
    stake.unsent !== null && (stake.unsent || stake.losses.some(({ what }) => what === "text"));
  // Staying comes first because the dialog puts the focus on its first button, so pressing Enter
  // straight away loses nothing.
  const answer = await ask(parts, [
    { value: "stay", label: stay, look: "solid" },
    { value: "leave", label: isDeleted ? drop : go, look: "danger" },
  ]);
  // Compared with the one value that means going: Escape closes the dialog with an empty text,
  // which must not pass for consent.
  return answer === "leave";
}

/**
 * Builds one part for each kind of thing at stake, however many losses of that kind there are. The
 * order counts: the first part becomes the heading and the name of the dialog. The default for
 * `unsent` replaces only undefined, so null still arrives here as “can't tell”.
 */
function partsOf(way: Way, { losses, unsent = 0, isAway = false }: Stake, lang: Lang): Part[] {
  const t = COPY[lang];
  const isLost = (kind: Loss["what"]) => losses.some(({ what }) => what === kind);
  const parts: Part[] = [];
  if (isAway) parts.push(t.away);
  // Null needs its own branch. `null > 0` is false, so without it a device that can't tell would
  // look like one with nothing waiting.
  if (unsent === null) {
    parts.push({ title: t.unchecked, text: way === "deleteAccount" ? t.mayBeLost : t.mayRemain });
  } else if (unsent > 0) parts.push({ title: unsentChanges[lang](unsent), text: t.unsent });
  if (isLost("change")) parts.push(t.change);
  // Puts the places before the warning, if any are known. Text losses in “Chats”, “Chats” and
  // “Settings” give “You’ll find it in Chats and Settings. If you go on, it is deleted.” Without a
  // place only the warning is left.
  const withPlaces = (kind: Loss["what"], where: string, text: string) => {
    // Losses of another kind, or without a place, become an empty list, which `flatMap` drops. The
    // set names a place once even if several losses are there.
    const places = [...new Set(losses.flatMap((loss) => (loss.what === kind && loss.where) || []))];
    const list = new Intl.ListFormat(lang).format(places);
    // The list is passed through a function because `replace` gives signs such as `$&` a special
    // meaning in a plain replacement text, and a place may contain them.
    return places.length > 0 ? `${where.replace("{places}", () => list)} ${text}` : text;
  };
  if (isLost("text")) parts.push({ title: t.typed, text: withPlaces("text", t.where, t.dropTyped) });
  if (isLost("file")) parts.push({ title: t.file, text: withPlaces("file", t.whereFiles, t.dropFiles) });
  if (isLost("backup")) parts.push(t.backup);
  if (isLost("key")) parts.push(t.key);
  return parts;
}
