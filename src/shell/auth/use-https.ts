// By http, browsers keep no session, neither of the staff nor of patients. Only this machine's own pages are an exception.
// So who tries to sign in there reads this.
export const USE_HTTPS = {
  en: "You can’t sign in at this address. Open the page with one that begins with https.",
  ar: "لا يمكن تسجيل الدخول من هذا العنوان. افتح الصفحة بعنوان يبدأ بـ https.",
};
