// The texts of the staff sign-in page.
import { PUBLIC_WEB_ORIGIN } from "../../data/settings.ts";
import type { Lang } from "../boot/language.ts";

/**
 * Evaluated once, when the module loads, so PUBLIC_WEB_ORIGIN has to be an absolute address: new
 * URL throws on anything else, and whatever imports these texts would fail with it. host leaves
 * out the scheme and keeps a port only if it is not the scheme's default: https on port 443 gives
 * "name/login", port 5173 gives "name:5173/login".
 */
const WEB_SIGN_IN = `${new URL(PUBLIC_WEB_ORIGIN).host}/login`;

/**
 * The English texts also set the list of keys that the other language has to follow. Some wordings
 * depend on code elsewhere: "6-digit" goes with isWholeCode, which wants exactly six digits, and
 * the end of googleUnavailable is spelled out in the browser test of the Google button, so
 * rewording it breaks that test. googleFail and googleUnavailable say "below", which holds only
 * while the e-mail form stands under the Google button. The password reset shows its countdown
 * behind forgotSubmit and forgotResend, as in "Resend (60)", so these two need to read well with a
 * number after them.
 */
const en = {
  title: "Staff sign in",
  sub: "Tavrin — staff app",
  email: "Email",
  password: "Password",
  showPassword: "Show password",
  hidePassword: "Hide password",
  submit: "Sign in",
  submitting: "Signing in…",
  fail: "Sign-in failed. Check your details or contact your administrator.",
  failThrottled:
    "Too many sign-in attempts. Sign-in is paused for a short while — please try again later. Your details were not rejected.",
  failNoAccount:
    "We couldn’t find an account with this email. Please double-check it or contact your clinic.",
  failUnreached:
    "We couldn’t reach the sign-in service. Check your internet connection, then try again in a moment.",
  failFull: "The server’s disk is full, so nobody can sign in. Tell whoever runs it, then try again.",
  failDeviceFull:
    "This device’s storage is full, so it can’t keep your sign-in. Free some space, then try again.",
  noAccess: "This account has no staff access at any clinic. Contact your clinic administrator.",
  sessionLost:
    "Sign-in could not be completed: this browser did not keep the session. Allow cookies for this site (or leave private browsing) and try again.",
  interrupted: "Your sign-in was interrupted. Enter your email and password again.",
  toggle: "العربية",
  patientPointer: "Not staff? Find your clinic →",
  patientPointerOwnClinic: "Not staff? Patients sign in from their clinic’s own website.",
  mfaTitle: "Two-factor verification",
  mfaLede: "Open your authenticator app and enter the 6-digit code for Tavrin.",
  mfaCode: "Verification code",
  mfaSubmit: "Verify",
  mfaBusy: "Verifying…",
  mfaFail: "That code didn’t work. Codes change every 30 seconds — check your app and try the newest one.",
  mfaCancel: "Sign in as a different user",
  googleDivider: "or",
  googleBtn: "Sign in with Google",
  googleBusy: "Connecting…",
  googleFail: "Google sign-in didn’t go through. Please try again, or sign in with email and password below.",
  googleUnavailable: `Google sign-in isn’t available in the installed app yet. Use email & password below, or open ${WEB_SIGN_IN} in a browser.`,
  forgotLink: "Forgot your password?",
  forgotLede: "Enter your account email and we’ll send you a reset link.",
  forgotEmailPh: "Email address",
  forgotSubmit: "Send reset link",
  forgotSending: "Sending…",
  forgotSentNote: "A reset link is on its way. Check your inbox — and your spam folder.",
  forgotUnknown:
    "This email isn’t recognised. Check the spelling, or ask your clinic administrator which address your account uses.",
  forgotBlocked: "We couldn’t send the request just now. Wait a moment and try again.",
  forgotResend: "Resend",
  forgotClose: "Cancel",
  forgotAgain: "Try again",
};

/**
 * Without "as const" each field has the type string and not its English words, so a translation
 * may say anything but must have the same keys. A key added to en alone is a type error in ar
 * until it is translated there, and so is a key that only ar has.
 */
export type LoginCopy = typeof en;

/**
 * The caller picks one entry and passes it on, as the tests do with LOGIN_COPY.en, so code that
 * gets the texts need not know the language. The Record makes a new Lang a type error here until
 * it has its texts. toggle names the other language in that language's own letters: "العربية" in
 * en and "English" in ar. The arrow of patientPointer points left in Arabic, which runs from right
 * to left.
 */
export const LOGIN_COPY: Record<Lang, LoginCopy> = {
  en,
  ar: {
    title: "تسجيل دخول الموظفين",
    sub: "Tavrin — تطبيق الطاقم",
    email: "البريد الإلكتروني",
    password: "كلمة المرور",
    showPassword: "إظهار كلمة المرور",
    hidePassword: "إخفاء كلمة المرور",
    submit: "تسجيل الدخول",
    submitting: "جارٍ تسجيل الدخول…",
    fail: "تعذّر تسجيل الدخول. تحقّق من بياناتك أو راجع مسؤول العيادة.",
    failThrottled:
      "محاولات دخول كثيرة. تم إيقاف تسجيل الدخول مؤقتاً — أعد المحاولة بعد قليل. لم تُرفض بياناتك.",
    failNoAccount: "هذا البريد غير مسجَّل لدينا — تأكد من البريد أو تواصل مع عيادتك",
    failUnreached: "تعذّر الاتصال بخدمة الدخول. تحقّق من اتصال الإنترنت، ثم أعد المحاولة بعد قليل.",
    failFull: "قرص الخادم ممتلئ، فلا يمكن لأحد تسجيل الدخول. أبلغ المسؤول عنه ثم أعد المحاولة.",
    failDeviceFull: "ذاكرة هذا الجهاز ممتلئة، فلا يمكنه حفظ تسجيل دخولك. أفرغ بعض المساحة ثم أعد المحاولة.",
    noAccess: "هذا الحساب لا يملك صلاحية موظف في أي عيادة. راجع مسؤول عيادتك.",
    sessionLost:
      "تعذّر إكمال تسجيل الدخول: لم يحتفظ هذا المتصفح بالجلسة. اسمح بملفات تعريف الارتباط لهذا الموقع (أو اخرج من وضع التصفح الخاص) ثم حاول مرة أخرى.",
    interrupted: "انقطع تسجيل الدخول. أدخل بريدك الإلكتروني وكلمة المرور من جديد.",
    toggle: "English",
    patientPointer: "لست موظفاً؟ ابحث عن عيادتك ←",
    patientPointerOwnClinic: "لست موظفاً؟ يسجّل المرضى الدخول من موقع عيادتهم.",
    mfaTitle: "التحقق بخطوتين",
    mfaLede: "افتح تطبيق المصادقة وأدخل الرمز المكوّن من ٦ أرقام الخاص بـ Tavrin.",
    mfaCode: "رمز التحقق",
    mfaSubmit: "تحقّق",
    mfaBusy: "جارٍ التحقق…",
    mfaFail: "الرمز غير صحيح. تتغيّر الرموز كل ٣٠ ثانية — تحقّق من التطبيق وجرّب أحدث رمز.",
    mfaCancel: "تسجيل الدخول بحساب آخر",
    googleDivider: "أو",
    googleBtn: "تسجيل الدخول باستخدام Google",
    googleBusy: "جارٍ الاتصال…",
    googleFail:
      "تعذّر تسجيل الدخول عبر Google. حاول مرة أخرى، أو سجّل الدخول بالبريد الإلكتروني وكلمة المرور أدناه.",
    googleUnavailable: `تسجيل الدخول عبر Google غير متاح داخل التطبيق المثبّت حالياً. استخدم البريد الإلكتروني وكلمة المرور أدناه، أو افتح ${WEB_SIGN_IN} من متصفح.`,
    forgotLink: "نسيت كلمة المرور؟",
    forgotLede: "أدخل بريد حسابك الإلكتروني وسنرسل لك رابط إعادة التعيين.",
    forgotEmailPh: "البريد الإلكتروني",
    forgotSubmit: "إرسال رابط إعادة التعيين",
    forgotSending: "جارٍ الإرسال…",
    forgotSentNote: "رابط إعادة التعيين في طريقه إليك. تحقّق من بريدك ومن مجلد الرسائل غير المرغوبة.",
    forgotUnknown:
      "هذا البريد غير معروف لدينا. تحقّق من كتابته، أو اسأل مسؤول عيادتك عن البريد المسجّل لحسابك.",
    forgotBlocked: "تعذّر إرسال الطلب الآن. انتظر قليلاً ثم أعد المحاولة.",
    forgotResend: "إعادة الإرسال",
    forgotClose: "إلغاء",
    forgotAgain: "إعادة المحاولة",
  },
};
