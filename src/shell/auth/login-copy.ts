// The texts of the staff sign-in page.
import type { Lang } from "../boot/language.ts";
import { OTHER_LANGUAGE } from "./page-language.ts";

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
  noAccess: "This account has no staff access at any clinic. Contact your clinic administrator.",
  sessionLost:
    "Sign-in could not be completed: this browser did not keep the session. Allow cookies for this site (or leave private browsing) and try again.",
  toggle: OTHER_LANGUAGE.en,
  patientPointer: "Not staff? Find your clinic →",
  patientPointerOwnClinic: "Not staff? Patients sign in from their clinic’s own website.",
  mfaTitle: "Two-factor verification",
  mfaLede: "Open your authenticator app and enter the 6-digit code for Tavrin.",
  mfaCode: "Verification code",
  mfaSubmit: "Verify",
  mfaBusy: "Verifying…",
  mfaFail: "That code didn’t work. Codes change every 30 seconds — check your app and try the newest one.",
  mfaCancel: "Sign in as a different user",
};

export type LoginCopy = typeof en;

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
    noAccess: "هذا الحساب لا يملك صلاحية موظف في أي عيادة. راجع مسؤول عيادتك.",
    sessionLost:
      "تعذّر إكمال تسجيل الدخول: لم يحتفظ هذا المتصفح بالجلسة. اسمح بملفات تعريف الارتباط لهذا الموقع (أو اخرج من وضع التصفح الخاص) ثم حاول مرة أخرى.",
    toggle: OTHER_LANGUAGE.ar,
    patientPointer: "لست موظفاً؟ ابحث عن عيادتك ←",
    patientPointerOwnClinic: "لست موظفاً؟ يسجّل المرضى الدخول من موقع عيادتهم.",
    mfaTitle: "التحقق بخطوتين",
    mfaLede: "افتح تطبيق المصادقة وأدخل الرمز المكوّن من ٦ أرقام الخاص بـ Tavrin.",
    mfaCode: "رمز التحقق",
    mfaSubmit: "تحقّق",
    mfaBusy: "جارٍ التحقق…",
    mfaFail: "الرمز غير صحيح. تتغيّر الرموز كل ٣٠ ثانية — تحقّق من التطبيق وجرّب أحدث رمز.",
    mfaCancel: "تسجيل الدخول بحساب آخر",
  },
};
