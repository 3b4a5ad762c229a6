// What a sign-out shows besides its question.
import { docIsArabic } from "../boot/language.ts";
import { ask, cover } from "../leaving/page-dialog.ts";

const COPY = {
  en: {
    leaving: "Signing out…",
    signedOut: "This device is signed out",
    othersRemain:
      "We couldn’t reach the sign-in service, so your other devices may still be signed in. When the connection is back, sign in and choose “Sign out everywhere” again.",
    understood: "OK",
  },
  ar: {
    leaving: "جارٍ تسجيل الخروج…",
    signedOut: "تم تسجيل الخروج من هذا الجهاز",
    othersRemain:
      "تعذّر الاتصال بخدمة الدخول، لذلك قد يبقى حسابك مفتوحاً على أجهزتك الأخرى. عند عودة الاتصال سجّل الدخول واختر «تسجيل الخروج من كل الأجهزة» مرة أخرى.",
    understood: "حسناً",
  },
};

const texts = () => COPY[docIsArabic() ? "ar" : "en"];

/** Keeps people from working on a page whose data is being deleted, until the returned function is called. */
export const coverPage = (): (() => void) => cover(texts().leaving);

export function tellOthersMayRemain(): void {
  const t = texts();
  void ask(
    [{ title: t.signedOut, text: t.othersRemain }],
    [{ value: "", label: t.understood, look: "solid" }],
  );
}
