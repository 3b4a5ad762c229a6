// What people write to each other and to patients, and what they do with the clinic's stock and its day.
import type { Page } from "@playwright/test";
import { seats } from "../../platform/seed/people.ts";
import { type Act, type Moment, NOTE, told } from "./act.ts";
import { changesCount, changesValue } from "./records-kept.ts";

/**
 * Because mayWait is true, somebody may go on without an answer: #settle in day.ts then counts on
 * the message being sent later, once it is 2000 ms old and no trouble could have refused it.
 */
export function writeToEverybody(at: Moment): Act {
  // Only two texts, so the same one can come up again in a day. That is why the effect looks for
  // the sender as well as the body.
  const body = at.dice.pick(["الطبيب في الطريق", "نحتاج قفازات"]);
  return {
    says: `writes to everybody "${body}"`,
    path: "/app/chats?thread=all",
    form: (page) => page.locator("[data-chats-pane=team-all]"),
    fields: { "اكتب رسالة…": body },
    button: "إرسال",
    isTold: true,
    // Matches nothing as long as the pane shows that something is being sent. #do waits until
    // either this or a failure message is visible.
    saved: (page) => page.locator("[data-chats-pane]").filter({ hasNotText: "جارٍ الإرسال" }),
    mayWait: true,
    effect: changesCount("messages", at, { body, fromId: seats[at.person].id }),
  };
}

/**
 * An entry answers undefined when this person can't do it now. pickAct takes that as a sign to
 * draw again, from the tenth try on out of all rows instead of the day's few.
 */
export const CLINIC_ACTS: ((at: Moment) => Act | undefined)[] = [
  (at) => {
    if (at.person === "reception") return; // only dentists answer patients
    // The number is step * 10 plus the turn in a burst, so the second act of step 4 writes 41. No
    // other act of the day has it, and the effect finds this very answer by its text; a second try
    // sends the same text.
    const body = `جواب ${at.number}`;
    return {
      says: `answers ${at.own.name} with "${body}"`,
      path: `/app/chats?patient=${at.own.id}`,
      // The next answer has to wait for the last one.
      form: (page) =>
        page.locator("[data-chats-pane=patient] div:has(> [data-chats-reply][aria-busy=false])"),
      fields: { "اكتب رداً…": body },
      button: "رد",
      isTold: true,
      saved: (page) => page.locator("[data-chats-pane]").filter({ hasNotText: "جارٍ الإرسال" }),
      mayWait: false,
      effect: changesCount("answers", { ...at, patient: at.own }, { body }),
    };
  },

  (at) => {
    const body = `يتصل قبل الموعد ${at.number}`;
    return {
      says: `writes the note "${body}" on ${at.own.name} beside the chats`,
      path: `/app/chats?patient=${at.own.id}`,
      // Matches only while the button isn't pressed, so an open composer isn't toggled shut.
      openers: (page) => [page.locator("[data-chats-note-btn][aria-pressed=false]")],
      ...NOTE,
      // What stands after the spread wins over the same keys of NOTE. The composer must hold the
      // control that clears a patient, or the note could be typed into one that has no patient.
      form: (page) => page.locator("[data-note-composer]:has([data-note-patient-clear])"),
      fields: { "اكتب ملاحظة…": body },
      mayWait: true,
      effect: changesCount("notes", { ...at, patient: at.own }, { body }),
    };
  },

  (at) => {
    const { item } = at.own;
    const note = `استخدام ${at.number}`;
    return {
      says: `reports "${note}"`,
      path: "/app/inventory",
      openers: (page) => [page.locator("[data-inv-use-open][aria-expanded=false]")],
      form: (page) => page.locator("[data-inv-use-form]"),
      fields: { ملاحظة: note, "العدد *": "2" },
      async fill(form) {
        // Picks the option by its value or label.
        await form.getByLabel("المادة *").selectOption(item);
      },
      button: "إرسال",
      closes: true,
      mayWait: true,
      effect: changesCount("uses", at, { note }),
    };
  },

  (at) => {
    // pop takes the use out of the shared world at once, so it is offered only once, even if
    // confirming it fails. With uses a and b, b is confirmed first, then a, and then there is no
    // act. A dentist's list stays untouched.
    const use = at.person !== "dentist" && at.own.uses.pop(); // only the reception and owners decide
    return use
      ? {
          says: "confirms what was used",
          path: "/app/inventory",
          openers: (page) => [page.locator("[data-inv-pending] > button")],
          // #do looks for the button inside the form, so the row of this use keeps it from
          // confirming another one.
          form: (page) => page.locator(`[data-inv-pending-row="${use}"]`),
          button: "تأكيد الخصم",
          ...told("تم"),
          mayWait: false,
          effect: changesValue("uses", at, ["id", use], ["status", "confirmed"]),
        }
      : undefined;
  },

  (at) => {
    const { item } = at.own;
    const notes = `الرف ${at.number}`;
    return {
      says: `writes "${notes}" on a material`,
      path: "/app/inventory",
      openers: (page) => [page.locator("[data-inv-edit-toggle][aria-pressed=false]")],
      // The row counts as the form only while it has an input, which is to say while it is being
      // edited.
      form: (page) => page.locator(`[data-inv-row="${item}"]:has(input)`),
      // Enter is what saves here. As savesItself is set, #do presses no button on the first try;
      // the button named below is for the tries after a failure.
      async fill(form) {
        await form.getByLabel("ملاحظات").fill(notes);
        await form.getByLabel("ملاحظات").press("Enter");
      },
      savesItself: true,
      isTold: true,
      saved: (page) => page.locator(`[data-inv-row="${item}"][aria-busy=false]`),
      button: "لم يُحفظ — أعد الحفظ",
      mayWait: false,
      effect: changesValue("stock", at, ["id", item], ["notes", notes]),
    };
  },

  (at) => {
    const subject = `مساعد ${at.number}`;
    return {
      says: `puts "${subject}" on the clinic's schedule`,
      path: "/app/inventory",
      // Listed from the last control needed to the first. The two with aria-selected=false drop
      // out once they are chosen.
      openers: (page) => [
        page.locator("[data-ops-kind=assistant][aria-selected=false]"),
        page.locator("[data-ops-add-open]"),
        page.locator("[data-inv-facet=clinic][aria-selected=false]"),
      ],
      form: (page) => page.locator("[data-ops-form]:has([data-ops-subject])"),
      fields: { "أو اكتب الاسم": subject },
      button: "حفظ",
      closes: true,
      mayWait: false,
      effect: changesCount("schedule", at, { subject }),
    };
  },
];

/** Gives a colleague a seat, takes it away the next time, and then gives it again. */
export function changeSeat(at: Moment): Act | undefined {
  const { person, world } = at;
  if (person !== "owner" && person !== "secondOwner") return;
  // Always the same address for the same owner, so every round is about one colleague, and the two
  // owners never share one. The form, the row and the effect all use this lower-case spelling.
  const email = `colleague.of.${person}@clinic.example`.toLowerCase();
  const openers = (page: Page) => [page.locator("[data-settings-deck-card=team]")];
  // delete answers true only if the owner was in the set, so one call both reads the state and
  // flips it. First call: not there, so it is added and a seat is given; second call: removed, and
  // the seat is taken away. This happens when the act is made, before anything is saved.
  if (!world.hiring.delete(person)) {
    world.hiring.add(person);
    return {
      says: `gives ${email} a seat`,
      path: "/app/settings",
      openers,
      form: (page) => page.locator("form:has([data-seat-new-name])"),
      fields: { "الاسم الكامل": "نور عادل", "البريد الإلكتروني": email, "كلمة مرور مبدئية": "Harbour 34" },
      button: "إنشاء الحساب",
      // Later it is somebody who has worked here before.
      agree: (page) => page.locator("[data-seat-former]").last(),
      ...told("تم إنشاء الحساب"),
      mayWait: false,
      effect: changesCount("seats", at, { email }),
    };
  }
  // Looked up anew at each use, so it still finds the row after the page has drawn it again.
  const row = (page: Page) => page.locator("[data-seat-row]", { hasText: email });
  return {
    says: `takes the seat of ${email} away`,
    path: "/app/settings",
    openers: (page) => [row(page).locator("[data-seat-revoke][aria-expanded=false]"), ...openers(page)],
    // Sought inside the colleague's own row, so that nobody else's seat can be confirmed away.
    form: (page) => row(page).locator("[data-seat-confirm-kind=revoke]"),
    button: "نعم، اسحب صلاحية الدخول",
    ...told("تم سحب الوصول"),
    mayWait: false,
    effect: changesCount("seats", at, { email }, -1),
  };
}
