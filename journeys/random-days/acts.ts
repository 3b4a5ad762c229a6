// What people do on a random day: each row is one form or button of the app, and what it does to the clinic's records.
import type { Locator, Page } from "@playwright/test";
import { seats } from "../../platform/seed/people.ts";
import { type Act, type Moment, NOTE, pressed, told } from "./act.ts";
import {
  acceptRequest,
  book,
  CHANGES_OF_BOOKINGS,
  declineRequest,
  noteArrival,
  WHOSE_BOOKING,
} from "./booking-acts.ts";
import { CLINIC_ACTS, changeSeat, writeToEverybody } from "./clinic-acts.ts";
import { changesCount, changesValue } from "./records-kept.ts";
import { type PatientHere, PICTURE } from "./world.ts";

/** The patient on the billing desk. */
export const bill = ({ id }: PatientHere) => `/app/finance?${new URLSearchParams({ id })}`;

/** One visit there. */
export const invoiceOf = (page: Page, { visit }: PatientHere) =>
  page.locator(`[data-mx-visit="${visit?.id}"]`);

/** Shows and hides the payments of an invoice. */
export const payments = (invoice: Locator) => invoice.getByRole("button", { name: "الدفعات والإيصالات" });

/**
 * The query is encoded, so the section `sp:chart` becomes `sp%3Achart` in the path.
 */
const chart = ({ id }: PatientHere, section: string) =>
  `/app/profiles?${new URLSearchParams({ id, section })}`;

/** A button of the invoice opens it. */
const inDialog = (patient: PatientHere, button: string) => ({
  path: bill(patient),
  // The button itself comes first and the toggle second. The toggle also hides the payments, so
  // pressing it while the button is already there could take the button away again.
  openers: (page: Page) => {
    const invoice = invoiceOf(page, patient);
    return [pressed(invoice, button), payments(invoice)];
  },
  form: (page: Page) => page.locator("[data-inv-payment-dialog]"),
});

/**
 * The card is found by the id of the file and not by its caption, because another act changes
 * captions.
 */
const card = (page: Page, file: string) => page.locator(`[data-media-card="${file}"]`);

/**
 * The selector matches the tab only while it is collapsed, so an album that is open already isn't
 * closed by a second press.
 */
const inAlbum = (patient: PatientHere) => ({
  path: chart(patient, "baseline"),
  openers: (page: Page) => [page.locator("[data-trigger-tab=media][aria-expanded=false]")],
});

/**
 * The row is found by the text of the note, which works for deleting because those notes carry the
 * number of their act.
 */
const noteRow = (page: Page, text: string) => page.locator("[data-ann-row]").filter({ hasText: text });

/**
 * Serves two rows of the list, for teeth 36 and 26. The button that saves is the state of the
 * tooth, picked by the dice, and the effect looks for the note instead, which is different for
 * each act.
 */
function chartTooth(at: Moment, tooth: string): Act | undefined {
  if (at.person === "reception") return; // only dentists chart teeth
  const note = `ألم ${at.number}`;
  return {
    says: `charts tooth ${tooth} of ${at.own.name} with "${note}"`,
    path: chart(at.own, "sp:chart"),
    // The toggle matches only while `data-tooth-editing` is 0. Once editing is on, the tooth is
    // the one left to press, and that opens the dialog.
    openers: (page) => [
      page.locator("[data-tooth-editing='0'] [data-tooth-edit-toggle]"),
      page.getByRole("button", { name: `السن ${tooth} —` }),
    ],
    form: (page) => page.getByRole("dialog", { name: `السن ${tooth}` }),
    fields: { "ملاحظة السن": note },
    button: at.dice.pick(["سليم", "تحت المراقبة", "مشكلة"]),
    mayWait: true,
    effect: changesValue("teeth", { ...at, patient: at.own }, ["tooth", tooth], ["note", note]),
  };
}

/** Where dentists decide what the patient sees. `before`: a button there that leads to the form. */
const inPatientView = (patient: PatientHere, before = "none") => ({
  path: chart(patient, "baseline"),
  // From the innermost to the outermost: the action, the tab for editing, then the tab of the
  // profile. Both tabs match only while they are closed or not selected, so each press goes one
  // step deeper and none goes back.
  openers: (page: Page) => [
    page.locator(`[data-pv-action=${before}] button`),
    page.locator("[data-pv-tab=edit][aria-selected=false]"),
    page.locator("[data-trigger-tab=portal][aria-expanded=false]"),
  ],
});

/** An item there, as long as it has this button. */
const itemWith = (item: string, button: string) => ({
  // The item stops matching when the button has another name. An item that offers "إظهار" is
  // therefore not found by an act that wants to press "إخفاء".
  form: (page: Page) => page.locator(item).filter({ has: pressed(page, button) }),
  button,
});

/** Nothing when there is nothing left of that kind to do. */
export const ACTS: ((moment: Moment) => Act | undefined)[] = [
  (at) => {
    // Decides the text, the switch pressed before sending, and whether the note is remembered as a
    // secret.
    const isSecret = at.dice.chance(40);
    // A private text holds the number and the writer, so it can be traced to one act. The shared
    // ones are two fixed texts which several people may write on the same patient, so the effect
    // counts them.
    const body = isSecret ? `سر ${at.number} ${at.person}` : at.dice.pick(["يخاف من الإبرة", "يفضّل المساء"]);
    // This happens when the act is made and not once it is saved, so the list may hold a text that
    // didn't get into the records.
    if (isSecret) at.world.secrets.push({ text: body, of: at.person });
    return {
      says: `writes the ${isSecret ? "private " : ""}note "${body}" on ${at.patient.name}`,
      path: chart(at.patient, "notes"),
      openers: (page) => [pressed(page, "＋ إضافة ملاحظة")],
      ...NOTE,
      fields: { "اكتب ملاحظة…": body },
      first: isSecret ? "خاص" : "مشترك",
      mayWait: true,
      effect: changesCount("notes", at, { body, authorId: seats[at.person].id }),
    };
  },

  (at) => {
    // The patient in the moment is anybody's. The effect has to look at the person's own one here,
    // so it gets a copy of the moment with that patient in it. Other acts below do the same.
    const whose = { ...at, patient: at.own };
    // The note leaves the list at once, so no later act tries to delete it again. With an empty
    // list `pop` gives undefined, and the act writes a note instead.
    const note = at.dice.chance(70) ? at.own.notes.pop() : undefined;
    if (note) {
      return {
        says: `deletes the note "${note}"`,
        path: chart(at.own, "notes"),
        openers: (page) => [pressed(noteRow(page, note), "حذف")],
        // The row counts as the form only after the opener has made it ask for confirmation. The
        // button that saves is that confirmation.
        form: (page) => noteRow(page, note).filter({ has: pressed(page, "نعم، احذف") }),
        button: "نعم، احذف",
        closes: true,
        mayWait: false,
        effect: changesCount("notes", whose, { body: note }, -1),
      };
    }
    const body = `ملاحظة ${at.number}`;
    return {
      says: `writes the note "${body}" on ${at.own.name}`,
      path: chart(at.own, "notes"),
      openers: (page) => [pressed(page, "＋ إضافة ملاحظة")],
      ...NOTE,
      fields: { "اكتب ملاحظة…": body },
      first: "مشترك",
      mayWait: true,
      effect: changesCount("notes", whose, { body }),
      // A note may be picked for deletion only after it was saved. If it were added earlier, a
      // later act could look for a row that isn't there.
      whenSaved() {
        at.own.notes.push(body);
      },
    };
  },

  (at) => {
    // Without a visit there is no invoice to pay, and the whole expression gives undefined, which
    // means no act.
    const { visit } = at.patient;
    // 25,000 stands there twice to come up more often. Equal payments by one person are then
    // likely, and only their count can tell whether one is missing or doubled.
    const amountIqd = at.dice.pick([25_000, 25_000, 10_000]);
    return (
      visit && {
        says: `takes ${amountIqd} dinars for the invoice of ${at.patient.name}`,
        ...inDialog(at.patient, "تسجيل دفعة"),
        fields: { "المبلغ (دينار)": String(amountIqd) },
        button: "حفظ الدفعة",
        mayWait: true,
        // They have taken money a moment before, and less is owed by now.
        refusal: "لم تُحفظ الدفعة بعد",
        effect: changesCount("payments", at, {
          kind: "payment",
          amountIqd,
          recordedBy: seats[at.person].id,
        }),
      }
    );
  },

  (at) => {
    const { visit } = at.patient;
    // The repeated name makes it likely that two people bill the same treatment, which has to end
    // up as two entries.
    const name = at.dice.pick(["حشوة", "حشوة", "أشعة"]);
    return (
      visit && {
        says: `bills the treatment "${name}" to ${at.patient.name}`,
        path: bill(at.patient),
        openers: (page) => [pressed(invoiceOf(page, at.patient), "+ إضافة إجراء")],
        // The entry being edited is the one with an input. The others in the same invoice are
        // plain text and don't match.
        form: (page) => invoiceOf(page, at.patient).locator("li:has(input)"),
        fields: { "الإجراء المُنجز": name, السعر: "50" },
        button: "حفظ",
        closes: true,
        mayWait: true,
        effect: changesCount("treatments", at, { name }),
      }
    );
  },

  (at) => {
    // The first treatment is a stable choice, because the act that removes treatments takes them
    // from the end and leaves at least one.
    const [first] = at.own.treatments;
    // Every act sets another price, so the effect can tell whose change was the last. Act 12
    // writes 512.
    const cost = String(500 + at.number);
    return (
      first && {
        says: `changes the price of "${first.name}" to ${cost}`,
        path: bill(at.own),
        openers: (page) => [pressed(invoiceOf(page, at.own), first.name)],
        // While it is edited, the name of the treatment stands in an input and no longer as text,
        // so the entry is found by the value of that input.
        form: (page) => invoiceOf(page, at.own).locator(`li:has(input[value="${first.name}"])`),
        fields: { السعر: cost },
        button: "حفظ",
        closes: true,
        mayWait: true,
        effect: changesValue("treatments", { ...at, patient: at.own }, ["id", first.id], ["cost", cost]),
      }
    );
  },

  (at) => {
    // With two treatments the last one goes and the first one stays; with one, nothing is taken
    // and there is no act. The treatment is gone from the list before the press, so nobody picks
    // it twice.
    const last = at.own.treatments.length > 1 ? at.own.treatments.pop() : undefined;
    // Used for the form and for the confirmation. The name alone could match several entries, so
    // the button with the full label has to be in it too. When `last` is undefined, this isn't
    // called.
    const line = (page: Page) =>
      invoiceOf(page, at.own).locator("[data-kind] li").filter({ hasText: last?.name });
    return (
      last && {
        says: `removes the treatment "${last.name}" from the bill of ${at.own.name}`,
        path: bill(at.own),
        form: line,
        button: `حذف: ${last.name}`,
        // The question appears in the same entry, so a confirmation open elsewhere on the page
        // isn't pressed.
        agree: (page) => pressed(line(page), "نعم، احذف"),
        closes: true,
        mayWait: true,
        effect: changesCount("treatments", { ...at, patient: at.own }, { id: last.id }, -1),
      }
    );
  },

  (at) => chartTooth(at, "36"),

  (at) => {
    // Adding a million keeps the length at eleven digits: act 42 gives 07701000042.
    const phone = `0770${String(1_000_000 + at.number)}`;
    return {
      says: `changes the phone of ${at.own.name} to ${phone}`,
      path: chart(at.own, "baseline"),
      openers: (page) => [page.locator("[data-role=profile-root] button[title='تعديل: رقم الهاتف']")],
      form: (page) => page.locator("[data-editor]:has(input[type=tel])"),
      fields: { "رقم الهاتف": phone },
      button: "حفظ",
      closes: true,
      mayWait: true,
      effect: changesValue("patients", at, ["id", at.own.id], ["mobilePhone", phone]),
    };
  },

  noteArrival,
  acceptRequest,
  declineRequest,
  book,

  (at) => {
    // The number makes the complaint unique, so the effect can count this one visit among those
    // that others add to the same patient.
    const chiefComplaint = `ألم ${at.number}`;
    return {
      says: `adds the visit "${chiefComplaint}" to ${at.patient.name}`,
      path: chart(at.patient, "visits"),
      // The second button is looked for when the first one isn't there, on a page that has no
      // visits yet.
      openers: (page) => [pressed(page, "+ فئة جديدة"), page.locator("[data-role=empty-add-visits]")],
      form: (page) => page.getByRole("region", { name: "زيارة فئة جديدة" }),
      fields: { "الشكوى الرئيسية": chiefComplaint },
      button: "حفظ صفحة الزيارة",
      ...told("تمت إضافة الزيارة"),
      mayWait: false,
      effect: changesCount("visits", at, { chiefComplaint }),
    };
  },

  (at) => {
    // The same drug may be prescribed to a patient several times, so the effect is a count and not
    // a value.
    const drugName = at.dice.pick(["Amoxicillin", "Ibuprofen"]);
    return {
      says: `prescribes ${drugName} to ${at.own.name}`,
      path: chart(at.own, "advice"),
      openers: (page) => [page.locator("[data-role=rx-add]")],
      form: (page) => page.locator("fieldset:has([data-role=rx-save])"),
      // The field is found by its role attribute, as it isn't reached by a label here.
      fill: (form) => form.locator("[data-role=rx-drug-in]").fill(drugName),
      button: /حفظ الدواء/,
      ...told("تمت إضافة الدواء"),
      mayWait: false,
      effect: changesCount("drugs", { ...at, patient: at.own }, { drugName }),
    };
  },

  (at) => {
    const title = at.dice.pick(["بعد القلع", "تنظيف الأسنان"]);
    return {
      says: `gives ${at.own.name} the advice "${title}"`,
      path: chart(at.own, "advice"),
      openers: (page) => [page.locator("[data-role=adv-add]")],
      form: (page) => page.locator("fieldset:has([data-role=adv-save])"),
      fields: { "العنوان (بالعربية)": title, "الإرشاد (بالعربية": title },
      button: /حفظ الإرشاد/,
      ...told("تم حفظ الإرشاد"),
      mayWait: false,
      effect: changesCount("advice", { ...at, patient: at.own }, { titleAr: title }),
    };
  },

  writeToEverybody,

  (at) => {
    const name = `جديد ${at.number}`;
    return {
      says: `adds the patient "${name}"`,
      path: "/app/add",
      // The form is recognised by its button, so another form on the page isn't filled by mistake.
      form: (page) => page.locator("form").filter({ has: pressed(page, "حفظ المريض") }),
      button: "حفظ المريض",
      fields: { "الاسم الكامل": name },
      first: "ذكر",
      closes: true,
      mayWait: true,
      effect: changesCount("patients", at, { fullName: name }),
      // The page goes to the new patient after saving, and the id is read from its address. That
      // is why this has to run after the save and not when the act is made.
      whenSaved(page) {
        const id = new URL(page.url()).searchParams.get("id") ?? "";
        // Empty lists let the other acts treat the new patient like the rest. There is no `visit`
        // among them, so acts on invoices give nothing when they get this patient.
        const records = { treatments: [], notes: [], item: "", uses: [], photos: [], series: [], seen: [] };
        at.world.patients.push({ name, id, isNew: true, of: at.person, ...records });
      },
    };
  },

  (at) => {
    const text = `يدخن ${at.number}`;
    return {
      says: `writes "${text}" into the history of ${at.own.name}`,
      path: chart(at.own, "baseline"),
      openers: (page) => [pressed(page, "تعديل: التاريخ الاجتماعي")],
      // The field holds a textarea only while it is edited, so this matches once the opener has
      // worked.
      form: (page) => page.locator("[data-bl-field=socialHistory] dd:has(textarea)"),
      fields: { "التاريخ الاجتماعي": text },
      button: "حفظ",
      closes: true,
      mayWait: false,
      effect: changesValue(
        "histories",
        { ...at, patient: at.own },
        ["patientId", at.own.id],
        ["socialHistory", text],
      ),
    };
  },

  (at) => chartTooth(at, "26"),

  (at) => {
    const { visit } = at.patient;
    // One name comes twice, for the same reason as with the invoices: equal entries must add up.
    const name = at.dice.pick(["تلميع", "تلميع", "فحص"]);
    return (
      visit && {
        says: `adds "${name}" to the ledger of ${at.patient.name}`,
        path: chart(at.patient, "mx"),
        // There may be several buttons for adding, and Playwright refuses to press a locator that
        // matches more than one, hence `first`. If there is none, the button for editing is tried.
        openers: (page) => [pressed(page, "+ إضافة إجراء").first(), pressed(page, "تعديل")],
        form: (page) => page.locator("[data-role=mx-card] li:has(input)"),
        fields: { "الإجراء المُنجز": name, السعر: "20" },
        button: "حفظ",
        closes: true,
        mayWait: true,
        effect: changesCount("treatments", at, { name }),
      }
    );
  },

  (at) => {
    // The notes belong to one visit, so the id of the visit is used for the opener, the form and
    // the effect alike.
    const { visit } = at.own;
    const notes = `قرع ${at.number}`;
    return (
      visit && {
        says: `writes "${notes}" on the visit page of ${at.own.name}`,
        path: chart(at.own, "visits"),
        openers: (page) => [pressed(page.locator(`[data-visit-page="${visit.id}"]`), "تعديل")],
        form: (page) => page.locator(`[data-visit-page="${visit.id}"]:has(textarea)`),
        fields: { ملاحظات: notes },
        button: "حفظ",
        closes: true,
        mayWait: false,
        effect: changesValue("visits", { ...at, patient: at.own }, ["id", visit.id], ["notes", notes]),
      }
    );
  },

  (at) => {
    // A refund has a positive amount just like a payment. The effect tells them apart by `kind`.
    const amountIqd = at.dice.pick([5000, 5000, 2000]);
    return (
      at.patient.visit && {
        says: `gives ${amountIqd} dinars back to ${at.patient.name}`,
        ...inDialog(at.patient, "استرداد"),
        fields: { "المبلغ (دينار)": String(amountIqd) },
        button: "حفظ الاسترداد",
        mayWait: true,
        effect: changesCount("payments", at, {
          kind: "refund",
          amountIqd,
          recordedBy: seats[at.person].id,
        }),
      }
    );
  },

  (at) => {
    // Radiographs are stored as they are, so their size tells which one it is.
    const buffer = Buffer.concat([PICTURE, Buffer.alloc(at.number)]);
    // Act 7 adds `xray 7.jpg`, which is seven zero bytes longer than the plain picture. The name
    // finds it on the page, and the length finds it in the records.
    const name = `xray ${at.number}.jpg`;
    return {
      says: `adds the picture "${name}" to the album of ${at.patient.name}`,
      ...inAlbum(at.patient),
      file: { name, mimeType: "image/jpeg", buffer },
      // Each picked file gets a group named after it. The match is exact, as `xray 1.jpg` and
      // `xray 11.jpg` may be open together, and the button in it either uploads or tries again.
      form: (page) => page.getByRole("group", { name, exact: true }),
      button: /^(رفع|إعادة)$/,
      closes: true,
      mayWait: "in the window",
      effect: changesCount("files", at, { bytes: buffer.length }),
    };
  },

  (at) => {
    // The first photo stays where it is, because the act for the progress series takes photos from
    // the end.
    const [photo = ""] = at.own.photos;
    const text = `وصف ${at.number}`;
    return {
      says: `writes "${text}" below a photo of ${at.own.name}`,
      ...inAlbum(at.own),
      form: (page) => card(page, photo),
      // The old text is cleared first, then the keys are pressed one by one as a person would do
      // it, and Enter ends the editing. No button is needed unless it fails.
      async fill(form) {
        await form.getByRole("textbox").fill("");
        await form.getByRole("textbox").pressSequentially(text);
        await form.getByRole("textbox").press("Enter");
      },
      savesItself: true,
      // Both conditions have to hold for one element, the card itself, so the same caption on
      // another card isn't taken for success.
      saved: (page) => card(page, photo).and(page.locator(`[data-card-name="${text}"]`)),
      button: "أعد المحاولة",
      closes: true,
      mayWait: false,
      effect: {
        ...changesValue("files", { ...at, patient: at.own }, ["id", photo], ["captionAr", text]),
        isTyped: true,
      },
    };
  },

  (at) => {
    const [photo = ""] = at.own.photos;
    const text = `تسوّس ${at.number}`;
    return {
      says: `marks a photo of ${at.own.name} with "${text}"`,
      ...inAlbum(at.own),
      // These replace the openers from the spread above, so the one for the album is added again
      // at the end. The photo comes first, because it can be pressed only when the album is open.
      openers: (page) => [page.locator(`[data-media-open="${photo}"]`), ...inAlbum(at.own).openers(page)],
      // The window counts as ready when the drawing layer is in it. Before that, a click with the
      // text tool would have nothing to land on.
      form: (page) => page.locator("[data-media-lightbox]:has([data-lb-wrapper] svg)"),
      // The order matters: the tool is chosen, a click in the middle of the photo sets the place
      // and brings the input, and Enter finishes the text. Saving is left to the button.
      async fill(form) {
        await form.locator("[data-lb-tool=text]").click();
        await form.locator("[data-lb-wrapper]").click();
        await form.locator("[data-lb-textinput]").fill(text);
        await form.locator("[data-lb-textinput]").press("Enter");
      },
      button: "حفظ العلامات",
      closes: true,
      mayWait: false,
      effect: changesCount("marks", { ...at, patient: at.own }, { text }),
    };
  },

  (at) => {
    const { own } = at;
    // With five photos the last one is taken and four stay; with four the condition is false and
    // there is no act. The first photo is thus left for the captions and marks.
    const photo = own.photos.length > 4 && own.photos.pop();
    if (!photo) return;
    return {
      says: `puts a photo into the progress series of ${own.name}`,
      ...inAlbum(own),
      form: (page) => card(page, photo),
      button: "أضِف لسلسلة المتابعة",
      closes: true,
      mayWait: false,
      effect: changesCount("series", { ...at, patient: own }, { src: `/api/staff/media/${photo}/file` }),
    };
  },

  (at) => {
    if (at.person === "reception") return; // only dentists change what the patient sees
    // One of the two in the middle, if it is the later one now.
    const photo = at.dice.pick(at.own.series.slice(1, 3));
    return {
      says: `moves a photo in the progress series of ${at.own.name}`,
      ...inPatientView(at.own),
      ...itemWith(`li[data-pv-image="${photo}"]:nth-child(3)`, "أعلى"),
      mayWait: false,
      effect: changesValue("series", { ...at, patient: at.own }, ["place", "1"], ["id", photo ?? ""]),
    };
  },

  (at) => {
    if (at.person === "reception") return;
    // Each item carries its kind of record, its id and its selector, so one act serves every kind
    // that a patient can see.
    const { what, id, item } = at.dice.pick(at.own.seen);
    // The choice doesn't look at the present state. The button does that, since the item is found
    // only if it offers this change.
    const hides = at.dice.chance(60);
    return {
      says: `${hides ? "hides" : "shows"} ${what} ${hides ? "from" : "to"} ${at.own.name}`,
      ...inPatientView(at.own),
      ...itemWith(item, hides ? "إخفاء" : "إظهار"),
      mayWait: false,
      effect: changesValue(what, { ...at, patient: at.own }, ["id", id], ["isSeen", hides ? "" : "yes"]),
    };
  },

  (at) => {
    if (at.person === "reception") return;
    // The number goes into the title, because the text of the advice is the same each time.
    const titleAr = `إرشاد ${at.number}`;
    return {
      says: `writes the advice "${titleAr}" for ${at.patient.name}`,
      ...inPatientView(at.patient, "add-advice"),
      form: (page) => page.locator("[data-pv-section='إرشادات طبيبك'] fieldset"),
      fields: { العنوان: titleAr, النص: "بلطف" },
      button: "حفظ",
      closes: true,
      mayWait: false,
      effect: changesCount("advice", at, { titleAr }),
    };
  },

  ...CHANGES_OF_BOOKINGS,
  ...CLINIC_ACTS,

  // Everybody writes into this text, and nobody's line may get lost.
  (at) => {
    // A line of its own for each act, so the effect can look for exactly this one in the shared
    // text.
    const line = `حساسية من دواء ${at.number}`;
    // Leaving the field is enough to save it. In that case the button is for another try, and
    // otherwise `leaves` is false and the spread adds nothing.
    const leaves = at.dice.chance(60);
    return {
      says: `adds "${line}" to the allergies of ${at.patient.name}${leaves ? " without pressing Save" : ""}`,
      path: chart(at.patient, "baseline"),
      openers: (page) => [page.locator("[data-bl-edit=drugAllergy]")],
      form: (page) => page.locator("[data-bl-field=drugAllergy] dd:has(textarea)"),
      // `fill` replaces the whole text, so what is there now is read first and the new line goes
      // below it. Without that, the lines of the others would be wiped out.
      async fill(form) {
        const field = form.getByRole("textbox");
        await field.fill(`${await field.inputValue()}\n${line}`);
        if (leaves) await field.blur();
      },
      ...(leaves && { savesItself: true }),
      button: "حفظ",
      ...told("تم الحفظ"),
      mayWait: false,
      effect: changesCount("allergies", at, { line }),
    };
  },

  changeSeat,
  ...WHOSE_BOOKING,
];
