// What the staff of the demonstration clinic tell each other: notes on patients, messages, cards about coming work, and
// a request to change a password.
import type { HighlightCard } from "../../src/data/records/alerts.ts";
import type { Note } from "../../src/data/records/chart.ts";
import type { CommsMessage } from "../../src/data/records/messages.ts";
import { raiseAlert } from "../areas/alerts/alerts.ts";
import { accountOf } from "../identity/accounts.ts";
import { type ClinicWriter, minutesAfter } from "./clinic-writer.ts";
import { ID_START, idsOf } from "./ids.ts";
import { demoPatients } from "./patients.ts";
import { seats } from "./people.ts";

const { owner, dentist, secure, reception } = seats;
const { sara, ahmed, mustafa, karim, ibrahim, ali, maryam, bilal, israa } = demoPatients;
/**
 * Ages are counted in minutes, so a DAY is 1440 and a bare number such as 90 means an hour and a
 * half.
 */
const HOUR = 60;
const DAY = 24 * HOUR;

/**
 * An item as it is written down here, with its fields optional because seedStaffTalk fills in the
 * rest. Neither by nor ago reaches the stored row: the first becomes the author's id, the second
 * the time of creation. The lists below add back, with Pick, the fields that every entry has to
 * give.
 */
type Written<Item> = Partial<Item> & {
  by: { id: string; fullName: string };
  /** In minutes. */
  ago: number;
  /**
   * Required again after Partial, since the alert for an item shows the same text as its row.
   */
  body: string;
};

const notes: (Written<Omit<Note, "visitFrom" | "visitTo">> & Pick<Note, "patientId" | "visibility">)[] = [
  {
    patientId: ibrahim.id,
    by: owner,
    ago: 328 * DAY,
    visibility: "pinned",
    body: "حساسية من البنسلين، وسكري: نقيس السكر قبل أي قلع",
  },
  {
    patientId: karim.id,
    by: owner,
    ago: 288 * DAY,
    visibility: "pinned",
    body: "يأخذ مميع دم، نتصل بطبيب القلب قبل أي جراحة",
  },
  {
    patientId: sara.id,
    by: dentist,
    ago: 31 * DAY,
    visibility: "private",
    body: "أراجع ميل القاطع العلوي الأيمن قبل رفع الجهاز",
  },
  {
    patientId: maryam.id,
    by: owner,
    ago: 2 * DAY,
    visibility: "private",
    sharedWith: [dentist.id],
    body: "ممكن تشوفين خط الابتسامة وياي قبل التركيب؟",
  },
  {
    patientId: ahmed.id,
    by: owner,
    ago: 2 * HOUR,
    visibility: "shared",
    forReception: true,
    body: "باقي عليه من الجسر، ممكن يكمّل بأقساط شهرية",
  },
  {
    patientId: ali.id,
    by: reception,
    ago: DAY,
    visibility: "shared",
    body: "يفضّل المواعيد بعد السابعة",
  },
];

/**
 * Most messages need no id that is known beforehand. The question about bilal does, because the
 * answer an hour later names it in replyTo.
 */
const toRead = idsOf("0005");

/**
 * The audience decides which other field matters: "direct" goes with toId and "some" with
 * recipients, while the wider audiences need neither. A reply must have a smaller ago than its
 * question, here 25 hours against 26.
 */
const messages: (Written<CommsMessage> & Pick<CommsMessage, "audience">)[] = [
  {
    by: owner,
    ago: 3 * DAY,
    audience: "everyone",
    topic: "schedule",
    body: "السبت الجاي نبدأ الساعة ١٠ بدل ٩ بسبب صيانة الكهرباء",
  },
  {
    id: toRead(1),
    by: reception,
    ago: 26 * HOUR,
    audience: "direct",
    toId: owner.id,
    patientId: bilal.id,
    body: "بلال ما إجا للمرة الثالثة، أحجزله بعد؟",
  },
  {
    by: owner,
    ago: 25 * HOUR,
    audience: "direct",
    toId: reception.id,
    patientId: bilal.id,
    replyTo: toRead(1),
    body: "لا، إلا إذا اتصل هو",
  },
  {
    by: secure,
    ago: 3 * HOUR,
    audience: "all_doctors",
    patientId: mustafa.id,
    body: "عندي قلع جراحي اليوم، جهاز الجراحة محجوز لي",
  },
  {
    by: dentist,
    ago: 90,
    audience: "some",
    recipients: [reception.id, owner.id],
    topic: "mx",
    body: "قوالب زهراء وصلت من المختبر، الحساب واصل",
  },
  {
    by: reception,
    ago: 12,
    audience: "everyone",
    urgent: true,
    patientId: israa.id,
    body: "إسراء اتصلت: عالقة بالزحمة، تتأخر نص ساعة",
  },
];

const highlights: Omit<HighlightCard, "id" | "scheduledFor">[] = [
  {
    clinicianId: dentist.id,
    patientId: sara.id,
    title: "Retainer impressions",
    titleAr: "طبعات المثبّت",
    body: "الطبعة السفلية قبل رفع السلك",
    whenBucket: "next",
    visibility: "pinned",
  },
  {
    clinicianId: owner.id,
    patientId: maryam.id,
    title: "Veneers today",
    titleAr: "تركيب القشور اليوم",
    body: "نجرّب اللون بضوء النهار",
    whenBucket: "current",
    visibility: "shared",
  },
  {
    clinicianId: secure.id,
    patientId: mustafa.id,
    title: "X-ray seen",
    titleAr: "شفت الأشعة",
    body: "الجذور بعيدة عن العصب",
    whenBucket: "previous",
    visibility: "private",
  },
];

/**
 * Each note, message and request is written inside a callback of at, with the clock set back to
 * its moment, so that the row and its alert are dated alike. The id that add returns goes into the
 * alert as ref, which ties the two together and later lets clearOldAlerts find them.
 */
export function seedStaffTalk(writer: ClinicWriter): void {
  const { platform, clinicId, add, at } = writer;
  // Read once, before the clock is moved, so that all ages count back from the same instant.
  const now = platform.clock.iso();

  for (const { by, ago, forReception = false, sharedWith = [], ...note } of notes) {
    at(minutesAfter(now, -ago), () => {
      const createdAt = platform.clock.iso();
      const written = { ...note, authorId: by.id, authorName: by.fullName, createdAt };
      const ref = add("notes", { ...written, forReception, sharedWith });
      // Only notes that are meant for somebody raise an alert. The one on maryam gives
      // [dentist.id], the one on ahmed gives [reception.id] through forReception, and the private
      // one on sara gives an empty list.
      const recipients = [...sharedWith, ...(forReception ? [reception.id] : [])];
      // Leaves only the callback of this note. Its row is already written, and the loop goes on
      // with the next.
      if (recipients.length === 0) return;
      const { body } = note;
      // Here toStaffId is the author, and the people to be told stand in recipients.
      raiseAlert(platform, clinicId, by.id, {
        type: "note",
        body,
        ref,
        toStaffId: by.id,
        audience: "some",
        recipients,
      });
    });
  }

  for (const { by, ago, ...message } of messages) {
    at(minutesAfter(now, -ago), () => {
      const { body, audience, urgent = false, toId, recipients = [] } = message;
      // The order of the fields matters. A message's own topic, such as "mx", replaces "general"
      // because the spread comes after it, while urgent and recipients come after the spread so
      // that their defaults fill what a message leaves out.
      const ref = add("comms", {
        topic: "general",
        ref: "",
        ...message,
        bodyAr: body,
        fromId: by.id,
        urgent,
        recipients,
        createdAt: platform.clock.iso(),
      });
      // A direct message names its reader in toId, so the list becomes that one id. For "some" it
      // is the message's own recipients, and for "everyone" or "all_doctors" it stays empty and
      // the audience alone says who is meant.
      raiseAlert(platform, clinicId, by.id, {
        type: "chat",
        body,
        ref,
        toStaffId: by.id,
        audience,
        recipients: toId ? [toId] : recipients,
        urgent,
      });
    });
  }

  // The cards are written at the present time, whatever their whenBucket says: "previous" and
  // "next" are only labels here, and scheduledFor is the same for all three.
  for (const card of highlights) add("highlights", { ...card, scheduledFor: now });

  at(minutesAfter(now, -3 * HOUR), () => {
    const ref = add("passwordRequests", {
      requesterKind: "staff",
      requesterStaffId: reception.id,
      requesterLabel: reception.fullName,
      // Her present password, so that she can still sign in after somebody has tried the app and approved this.
      passwordHash: accountOf(platform, reception.userId)?.passwordHash,
      status: "pending",
      createdAt: platform.clock.iso(),
    });
    // Unlike the alerts above, this one is raised by reception and names the owner directly in
    // toStaffId, so it needs no recipients.
    raiseAlert(platform, clinicId, reception.id, {
      type: "password",
      body: `${reception.fullNameAr} · ${reception.fullName} · طلب تغيير كلمة المرور · password change request`,
      ref,
      toStaffId: owner.id,
      audience: "direct",
    });
  });
  // Has to come last, since it changes only alerts that already exist. The question from 26 hours
  // ago ends up read and closed, the message from 3 hours ago read but still open, and the urgent
  // one from 12 minutes ago stays unread.
  clearOldAlerts(writer, minutesAfter(now, -HOUR), minutesAfter(now, -DAY));
}

/**
 * Everybody has read the alerts from before `read`, and those from before `closed` are off everybody's list. Alerts
 * that an older store already had stay as they are.
 */
function clearOldAlerts({ platform: { store }, clinicId }: ClinicWriter, read: string, closed: string): void {
  // The join pairs each matching alert with each seat of the clinic, and each pair becomes one
  // mark, dated like the alert itself. Marks that exist already keep their own readAt. The pattern
  // on ref limits this to alerts about rows whose ids begin with ID_START.
  store.run(
    `insert into alertMarks (alertId, seatId, readAt)
     select alerts.id, seats.id, alerts.createdAt from alerts join seats on seats.clinicId = alerts.clinicId
     where alerts.clinicId = ? and createdAt < ? and ref like ? on conflict do nothing`,
    clinicId,
    read,
    `${ID_START}%`,
  );
  // The bound is strict: an alert exactly as old as closed stays open.
  store.run(
    "update alerts set closedAt = createdAt where clinicId = ? and createdAt < ? and ref like ?",
    clinicId,
    closed,
    `${ID_START}%`,
  );
}
