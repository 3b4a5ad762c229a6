// Three patients of the demonstration clinic use the portal: what they ask, what the clinic tells them, and who forgot their
// username.
import type { PatientQuery } from "../../src/data/records/messages.ts";
import { tellPatient } from "../areas/alerts/patient-alerts.ts";
import { agree } from "../areas/staff/consent.ts";
import { type ClinicWriter, minutesAfter } from "./clinic-writer.ts";
import { idsOf } from "./ids.ts";
import { demoPatients, type PatientName } from "./patients.ts";

const id = idsOf("0006");

/** These names end in three digits. Drawn names end in six, so they never clash. */
export const demoPortalUsers = {
  sara: { id: id(1), username: "sara101", patient: demoPatients.sara },
  ahmed: { id: id(2), username: "ahmed102", patient: demoPatients.ahmed },
  fatima: { id: id(3), username: "fatima103", patient: demoPatients.fatima },
};

/** Patients who forgot their username. `ago` is in days. */
export const demoUsernameRequests = {
  fatima: {
    id: id(21),
    patientId: demoPatients.fatima.id,
    phone: demoPatients.fatima.mobilePhone,
    status: "open",
    ago: 1,
  },
  stranger: { id: id(22), phone: "07005550190", status: "open", ago: 3 },
  ahmed: {
    id: id(23),
    patientId: demoPatients.ahmed.id,
    phone: demoPatients.ahmed.mobilePhone,
    status: "resolved",
    ago: 8,
  },
};

/**
 * Both units are in minutes, because that is what minutesAfter takes: a day is 1440.
 */
const HOUR = 60;
const DAY = 24 * HOUR;

/**
 * The author's role is stored, but no particular person: a clinician's answer here does not say
 * who wrote it.
 */
type Message = Pick<PatientQuery, "authorRole" | "status" | "body"> & {
  /**
   * An id is given only where another message has to name this one. Otherwise the object goes to
   * the store without it.
   */
  id?: string;
  /**
   * This holds the id of the message that is answered. Among the questions below sara's answer has
   * it and fatima's does not, so both kinds can be met.
   */
  replyTo?: string;
  /**
   * This counts minutes, while the `ago` of demoUsernameRequests counts days.
   */
  ago: number;
};

/** `ago` is in minutes. */
const questions: Partial<Record<PatientName, Message[]>> = {
  sara: [
    {
      id: id(11),
      authorRole: "patient",
      status: "answered",
      ago: 9 * DAY,
      body: "السلك جارح خدي من جوه، شسوي؟",
    },
    {
      authorRole: "clinician",
      status: "answered",
      ago: 9 * DAY - 40,
      replyTo: id(11),
      body: "حطي عليه شمع التقويم، وإذا بقى يجرح مري علينا باجر بدون موعد.",
    },
    { authorRole: "patient", status: "open", ago: 35, body: "شوكت ينرفع الجهاز؟ عندي خطوبة بعد شهرين" },
  ],
  ahmed: [{ authorRole: "patient", status: "open", ago: 20 * HOUR, body: "أقدر أدفع الباقي بالبطاقة؟" }],
  fatima: [
    { authorRole: "patient", status: "answered", ago: 5 * DAY, body: "يصير آخذ باراسيتامول مع دوا الضغط؟" },
    {
      authorRole: "clinician",
      status: "answered",
      ago: 5 * DAY - 2 * HOUR,
      body: "نعم، حبة كل ٦ ساعات عند الحاجة.",
    },
  ],
};

/**
 * The patients named here are taken from demoPatients by id, so their records have to be seeded
 * for the portal users and messages to point at something.
 */
export function seedPortal(writer: ClinicWriter): void {
  const { platform, clinicId, add, at } = writer;
  // The time is read once, so that all ages below count from the same moment, including those used
  // with `at`.
  const now = platform.clock.iso();
  // The patient object is only a help for this module. It is taken out so that id and username are
  // stored, with patientId in its place.
  for (const { patient, ...user } of Object.values(demoPortalUsers)) {
    add("portalUsers", {
      ...user,
      patientId: patient.id,
      status: "active",
      createdAt: writer.on(-60, "13:00"),
    });
    // Consent is recorded under the id of the portal user, not of the patient.
    agree(platform, "patientConsents", user.id);
  }
  // Object.entries gives its keys as plain strings, hence the cast in the next line. It holds
  // because the type of `questions` admits only patient names.
  for (const [name, messages] of Object.entries(questions)) {
    const patientId = demoPatients[name as PatientName].id;
    for (const { ago, ...message } of messages) {
      // A smaller `ago` is a later time. The question of sara lies 9 * 1440 = 12960 minutes back
      // and its answer 12920, so the clinic replied 40 minutes later.
      const createdAt = minutesAfter(now, -ago);
      // These messages are written in Arabic, so the same text fills both body and bodyAr.
      add("patientQueries", { ...message, bodyAr: message.body, patientId, createdAt });
    }
  }
  // The announcement is told to each portal user separately, but within one `at`, so that all
  // three belong to the same moment six days ago and not to the moment of seeding.
  at(minutesAfter(now, -6 * DAY), () => {
    for (const { patient } of Object.values(demoPortalUsers)) {
      tellPatient(platform, clinicId, patient.id, {
        kind: "update",
        body: "From Saturday we open at 9 in the morning.",
        bodyAr: "من السبت نفتح الساعة ٩ الصبح.",
      });
    }
  });
  // This note goes to ahmed alone. It is of kind "note", unlike the "update" that went to all
  // three.
  at(minutesAfter(now, -2 * HOUR), () =>
    tellPatient(platform, clinicId, demoPatients.ahmed.id, {
      kind: "note",
      body: "Thank you for your visit. Your next cleaning is due in six months.",
      bodyAr: "شكراً لزيارتك. تنظيفك الجاي بعد ستة أشهر.",
    }),
  );
}

export function seedUsernameRequests({ add, on, desk }: ClinicWriter): void {
  // `ago` is taken out because it is turned into dates and is not itself stored. The request of
  // the stranger has no patientId, since that number belongs to none of the demonstration
  // patients.
  for (const { ago, ...request } of Object.values(demoUsernameRequests)) {
    // Only a resolved request gets resolvedAt and resolvedBy; for an open one, spreading false
    // adds nothing. Ahmed's request, 8 days old, came at 18:20 on day -8 and was resolved at 10:05
    // on day -7. With an `ago` of 1 the answer would fall on today at 10:05, which may still lie
    // ahead.
    const wasResolved = request.status === "resolved";
    add("usernameRequests", {
      ...request,
      createdAt: on(-ago, "18:20"),
      ...(wasResolved && { resolvedAt: on(1 - ago, "10:05"), resolvedBy: desk.seatId }),
    });
  }
}
