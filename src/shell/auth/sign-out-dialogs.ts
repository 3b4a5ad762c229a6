// The dialogs of a sign-out. They stand on the page itself, not in a screen, because a sign-out leaves the screen that
// started it.
import { counted } from "../../data/tables/counted.ts";
import type { Lang } from "../boot/language.ts";
import styles from "./sign-out-dialogs.module.css";

type Dialog = { title: string; text?: string; buttons: { value: string; label: string; look: string }[] };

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

const COPY = {
  en: {
    drop: "This work hasn’t reached the clinic’s records yet. Signing out now deletes it for good. Stay signed in until it has been sent.",
    unsaved: "Something you entered isn’t saved yet",
    dropUnsaved: "Signing out now deletes it. Stay signed in, and save it or remove it first.",
    stay: "Stay signed in",
    leave: "Delete and sign out",
    unchecked: "We couldn’t check for unsent changes",
    mayRemain:
      "This device’s storage isn’t responding, so some of your work may not have reached the clinic yet. If you sign out now, it stays locked on this device and is sent when you sign in here again.",
    leaveLocked: "Sign out",
    mayBeLost:
      "This device’s storage isn’t responding, so some of your work may not have reached the clinic yet. If you delete your account now, that work is lost.",
    deleteAccount: "Delete my account",
    leaving: "Signing out…",
    signedOut: "This device is signed out",
    othersRemain:
      "We couldn’t reach the sign-in service, so your other devices may still be signed in. When the connection is back, sign in and choose “Sign out everywhere” again.",
    understood: "OK",
  },
  ar: {
    drop: "هذا العمل لم يصل إلى سجلات العيادة بعد. إذا خرجت الآن يُحذف نهائياً. ابقَ في الحساب حتى يكتمل إرساله.",
    unsaved: "كتبت شيئاً ولم يُحفظ بعد",
    dropUnsaved: "إذا خرجت الآن يُحذف. ابقَ في الحساب واحفظه أو احذفه أولاً.",
    stay: "البقاء في الحساب",
    leave: "الحذف وتسجيل الخروج",
    unchecked: "تعذّر التأكد من إرسال كل عملك",
    mayRemain:
      "ذاكرة هذا الجهاز لا تستجيب الآن، وقد يكون فيها عمل لم يصل إلى العيادة بعد. إذا خرجت الآن يبقى مقفلاً على هذا الجهاز، ويُرسل عندما تسجّل الدخول عليه مرة أخرى.",
    leaveLocked: "تسجيل الخروج",
    mayBeLost:
      "ذاكرة هذا الجهاز لا تستجيب الآن، وقد يكون فيها عمل لم يصل إلى العيادة بعد. إذا حذفت حسابك الآن يضيع هذا العمل.",
    deleteAccount: "حذف حسابي",
    leaving: "جارٍ تسجيل الخروج…",
    signedOut: "تم تسجيل الخروج من هذا الجهاز",
    othersRemain:
      "تعذّر الاتصال بخدمة الدخول، لذلك قد يبقى حسابك مفتوحاً على أجهزتك الأخرى. عند عودة الاتصال سجّل الدخول واختر «تسجيل الخروج من كل الأجهزة» مرة أخرى.",
    understood: "حسناً",
  },
};

const pageLang = (): Lang => (document.documentElement.lang === "en" ? "en" : "ar");

/** True when the person chooses to delete the unsent writes. */
export function askToDropWrites(count: number): Promise<boolean> {
  const lang = pageLang();
  const t = COPY[lang];
  return askToLeave(unsentChanges[lang](count), t.drop, t.leave);
}

/** True when the person chooses to delete what they have typed and not saved. */
export function askToDropUnsaved(): Promise<boolean> {
  const t = COPY[pageLang()];
  return askToLeave(t.unsaved, t.dropUnsaved, t.leave);
}

/** True when the person signs out although nobody knows whether something is unsent. */
export function askToLeaveUnchecked(): Promise<boolean> {
  const t = COPY[pageLang()];
  return askToLeave(t.unchecked, t.mayRemain, t.leaveLocked);
}

/** The same for a person who deletes their account, and so never returns for what is unsent. */
export function askToDeleteUnchecked(): Promise<boolean> {
  const t = COPY[pageLang()];
  return askToLeave(t.unchecked, t.mayBeLost, t.deleteAccount);
}

/** Escape means staying signed in. */
async function askToLeave(title: string, text: string, leave: string): Promise<boolean> {
  const answer = await show({
    title,
    text,
    buttons: [
      { value: "stay", label: COPY[pageLang()].stay, look: "solid" },
      { value: "leave", label: leave, look: "danger" },
    ],
  });
  return answer === "leave";
}

/** Keeps people from working on a page whose data is being deleted, until the returned function is called. */
export function coverPage(): () => void {
  const dialog = open({ title: COPY[pageLang()].leaving, buttons: [] });
  dialog.setAttribute("closedby", "none");
  return () => dialog.remove();
}

export function tellOthersMayRemain(): void {
  const t = COPY[pageLang()];
  void show({
    title: t.signedOut,
    text: t.othersRemain,
    buttons: [{ value: "", label: t.understood, look: "solid" }],
  });
}

/** Answers the value of the button pressed, or an empty text after Escape. */
function show(content: Dialog): Promise<string> {
  const dialog = open(content);
  return new Promise((resolve) => {
    dialog.addEventListener("close", () => {
      dialog.remove();
      resolve(dialog.returnValue);
    });
  });
}

/** The first button has the focus. */
function open({ title, text, buttons }: Dialog): HTMLDialogElement {
  const heading = element("h2", { id: "sign-out-dialog-title", textContent: title });
  const choices = buttons.map(({ value, label, look }, place) => {
    const button = element("button", { value, textContent: label, autofocus: place === 0 });
    button.dataset.btn = look;
    return button;
  });
  const form = element("form", { method: "dialog" });
  form.append(heading, ...(text ? [element("p", { textContent: text })] : []), ...choices);
  const dialog = element("dialog", { className: styles.dialog ?? "" });
  dialog.setAttribute("aria-labelledby", heading.id);
  // The app has the colours and fonts of its theme on its root, and this stands beside that.
  dialog.style.cssText = document.querySelector<HTMLElement>("[data-app-root]")?.style.cssText ?? "";
  dialog.append(form);
  document.body.append(dialog);
  dialog.showModal();
  return dialog;
}

function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]>,
): HTMLElementTagNameMap[Tag] {
  return Object.assign(document.createElement(tag), properties);
}
