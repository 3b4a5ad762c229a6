// By http everybody on the way can read what is sent, and browsers keep no session, neither of the staff nor of patients. Only
// pages of this machine itself are an exception. So elsewhere people read this instead of a form.
import { useInBrowser } from "../../kit/store.ts";

export const USE_HTTPS = {
  en: "You can’t sign in at this address. Open the page with one that begins with https.",
  ar: "لا يمكن تسجيل الدخول من هذا العنوان. افتح الصفحة بعنوان يبدأ بـ https.",
};

/** Installed apps may have a scheme of their own, which browsers don't call secure either. */
export const useMustUseHttps = (): boolean =>
  useInBrowser(() => location.protocol === "http:" && !isSecureContext, false);
