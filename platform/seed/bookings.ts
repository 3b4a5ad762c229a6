// The appointment book of the demonstration clinic around today. Earlier bookings are in `past-visits.ts`.
import type { Reservation } from "../../src/data/records/bookings.ts";
import { alertStaff, type BookingEvent, tellOfBooking } from "../areas/bookings/booking-news.ts";
import { bookingRecords } from "../areas/bookings/booking-records.ts";
import { type Attendance, addBooking, attend, type Booker, type Clinician } from "./attendance.ts";
import { type ClinicWriter, minutesAfter } from "./clinic-writer.ts";
import { idsOf } from "./ids.ts";
import { demoPatients } from "./patients.ts";
import { seats } from "./people.ts";
import { siteServices } from "./site.ts";

/**
 * Some numbers are used twice on purpose: `id(21)` is also the group of the family, and `id(44)`
 * is the missed booking that `abbasAgain` replaces. Renumbering a booking means changing both
 * places.
 */
const id = idsOf("0004");

/** Minutes from now, or days from today and a time on the clinic's clocks. */
type When = { today: number } | { day: number; at: string };

/**
 * A booking told relative to the present. `seedBookings` turns the offsets into instants and works
 * out the fields that `more` doesn't give.
 */
type DemoBooking = {
  id: string;
  /**
   * Either an entry of `demoPatients`, or just a name, sex and phone for somebody who isn't among
   * them.
   */
  who: Booker;
  /** Null means whoever is free. */
  by: Clinician | null;
  /**
   * `{ today: 30 }` counts from the quarter of an hour that `writer.today` works out within clinic
   * hours, `{ day: 1, at: "16:00" }` from the calendar day.
   */
  when: When;
  /** "booked" unless given. */
  status?: Reservation["status"];
  /**
   * "follow_up" unless given.
   */
  intent?: Reservation["visitIntent"];
  /**
   * Must fit before the clinician's next booking. The owner has 45 minutes from -30, which end at
   * 15, before `hassanNext` at 30; his 45 end at 75, before `karimNext` at 90.
   */
  minutes?: number;
  complaint?: string;
  /** Further fields of the record. */
  more?: Partial<Reservation>;
  /** The missed booking that this one replaces. */
  insteadOf?: string;
  /** Its time before it was moved. */
  movedFrom?: When;
  /** The alert that the staff got, and how many minutes ago. */
  news?: { event: BookingEvent; ago: number; byPatient?: true };
  /** How many minutes ago the clinic declined the patient's request. */
  declined?: number;
  /** What was done, once the patient has come. */
  attendance?: Attendance;
};

const { sara, ahmed, fatima, mustafa, hawraa, noor, yousif, karim, omar, zahraa } = demoPatients;
const { ali, maryam, hassan, rusul, sajjad, dina, ibrahim, shahad, muhannad, israa } = demoPatients;
const { bilal, hiba, abbas, layth } = demoPatients;

/**
 * These three aren't in `demoPatients`, and the tests expect the reception's patient list to hold
 * none but those and the clinic's own.
 */
const newcomer: Booker = { fullName: "علاء حميد", sex: "male", mobilePhone: "07005550131" };
const webVisitor: Booker = { fullName: "رغد سامي", sex: "female", mobilePhone: "07005550132" };
const webAsker: Booker = { fullName: "Mohammed Salam", sex: "male", mobilePhone: "07005550133" };

/** The bookings of a family share the id of the first one. */
const family = { groupId: id(21) };

/**
 * `satisfies` checks each entry but keeps the keys, so `demoBookings.bilalMissed` can be named
 * below and in the tests. The offsets of today run from -135 to 150. Counted from the limits 12:30
 * and 17:30 in the clinic writer, the first start is 10:15 at the earliest and the last 20:00 at
 * the latest. A wider offset can leave the clinic's hours.
 */
export const demoBookings = {
  // Today
  saraDone: {
    id: id(1),
    who: sara,
    by: "dentist",
    when: { today: -135 },
    status: "completed",
    attendance: { notes: "Finishing bends, next time impressions for the retainer", done: ["wire"] },
  },
  ahmedDone: {
    id: id(2),
    who: ahmed,
    by: "owner",
    when: { today: -120 },
    status: "completed",
    attendance: { notes: "Bridge sound, gums healthy", done: ["scaling"], paid: [{ sum: 25 }] },
  },
  zahraaArrived: { id: id(3), who: zahraa, by: "dentist", when: { today: -45 }, status: "arrived" },
  maryamArrived: {
    id: id(4),
    who: maryam,
    by: "owner",
    when: { today: -30 },
    minutes: 45,
    status: "arrived",
    complaint: "تركيب القشور",
  },
  mustafaArrived: {
    id: id(5),
    who: mustafa,
    by: "secure",
    when: { today: -60 },
    minutes: 60,
    status: "arrived",
    complaint: "قلع سن العقل السفلي",
  },
  /** Late: she may still come. */
  israaLate: { id: id(6), who: israa, by: "dentist", when: { today: -15 }, complaint: "متابعة اللثة" },
  rusulNext: { id: id(7), who: rusul, by: "secure", when: { today: 15 }, complaint: "رفع الخيوط" },
  hassanNext: {
    id: id(8),
    who: hassan,
    by: "owner",
    when: { today: 30 },
    minutes: 45,
    complaint: "فحص الزرعة",
  },
  /** Has no file yet, and sees whoever is free. */
  newcomerNext: {
    id: id(9),
    who: newcomer,
    by: null,
    when: { today: 45 },
    intent: "new_patient",
    complaint: "ألم بضرس علوي",
  },
  sajjadNext: { id: id(10), who: sajjad, by: "dentist", when: { today: 60 } },
  karimNext: {
    id: id(11),
    who: karim,
    by: "owner",
    when: { today: 90 },
    minutes: 60,
    complaint: "تبطين الطقم",
  },
  /** Has a file, but was never here. */
  hibaFirst: {
    id: id(12),
    who: hiba,
    by: "dentist",
    when: { today: 105 },
    intent: "new_patient",
    complaint: "استشارة تقويم",
    news: { event: "booked", ago: 25 },
  },
  muhannadNext: {
    id: id(13),
    who: muhannad,
    by: "secure",
    when: { today: 120 },
    complaint: "متابعة الواقي الليلي",
  },
  omarCanceled: {
    id: id(14),
    who: omar,
    by: "owner",
    when: { today: 150 },
    status: "canceled",
    more: { canceledReason: "عنده سفر مفاجئ، يتصل من يرجع" },
    news: { event: "canceled", ago: 95 },
  },

  // Tomorrow
  familyMother: {
    id: id(21),
    who: hawraa,
    by: "owner",
    when: { day: 1, at: "16:00" },
    complaint: "تنظيف",
    more: { ...family, groupSeq: 1 },
  },
  familyDaughter: {
    id: id(22),
    who: noor,
    by: "owner",
    when: { day: 1, at: "16:30" },
    complaint: "حشوة ضرس لبني",
    more: { ...family, groupSeq: 2 },
  },
  familySon: {
    id: id(23),
    who: yousif,
    by: "owner",
    when: { day: 1, at: "17:00" },
    complaint: "فحص",
    more: { ...family, groupSeq: 3 },
  },
  aliMoved: {
    id: id(24),
    who: ali,
    by: "owner",
    when: { day: 1, at: "19:00" },
    complaint: "متابعة اللثة",
    movedFrom: { today: 75 },
    news: { event: "moved", ago: 70 },
  },
  shahadTomorrow: { id: id(25), who: shahad, by: "dentist", when: { day: 1, at: "17:00" }, complaint: "فحص" },
  /** Booked on the web site while it confirmed bookings at once: somebody still has to look at it. */
  webToReview: {
    id: id(26),
    who: webVisitor,
    by: "dentist",
    when: { day: 1, at: "18:30" },
    intent: "new_patient",
    complaint: siteServices.braces.nameAr,
    more: {
      channel: "website",
      confirmedAt: null,
      serviceId: siteServices.braces.id,
      bookingRef: "BK-7NM4QX",
    },
    news: { event: "booked", ago: 50, byPatient: true },
  },

  // Later
  requestOfPatient: {
    id: id(31),
    who: fatima,
    by: null,
    when: { day: 2, at: "17:00" },
    status: "requested",
    complaint: siteServices.cleaning.nameAr,
    minutes: 60,
    more: {
      channel: "website",
      serviceId: siteServices.cleaning.id,
      bookingRef: "BK-3TC9WE",
      note: "بعد الدوام إذا ممكن",
    },
    news: { event: "requested", ago: 130, byPatient: true },
  },
  requestOfVisitor: {
    id: id(32),
    who: webAsker,
    by: "secure",
    when: { day: 3, at: "18:00" },
    status: "requested",
    intent: "new_patient",
    complaint: siteServices.wisdomTooth.nameAr,
    minutes: 60,
    more: { channel: "website", serviceId: siteServices.wisdomTooth.id, bookingRef: "BK-H52KZR" },
    news: { event: "requested", ago: 20, byPatient: true },
  },
  abbasAgain: {
    id: id(33),
    who: abbas,
    by: "owner",
    when: { day: 2, at: "18:00" },
    complaint: "حشوة",
    insteadOf: id(44),
  },
  ahmedLater: { id: id(37), who: ahmed, by: "owner", when: { day: 7, at: "18:30" }, complaint: "فحص الجسر" },
  dinaLater: { id: id(34), who: dina, by: "owner", when: { day: 3, at: "19:30" }, complaint: "تنظيف" },
  ibrahimLater: {
    id: id(35),
    who: ibrahim,
    by: "owner",
    when: { day: 5, at: "17:30" },
    complaint: "فحص الطقم",
  },
  saraLater: {
    id: id(36),
    who: sara,
    by: "dentist",
    when: { day: 8, at: "17:00" },
    minutes: 20,
    complaint: "طبعات المثبّت",
  },
  saraRequest: {
    id: id(38),
    who: sara,
    by: null,
    when: { day: 5, at: "18:00" },
    status: "requested",
    complaint: siteServices.cleaning.nameAr,
    minutes: 60,
    more: {
      channel: "website",
      serviceId: siteServices.cleaning.id,
      bookingRef: "BK-9WQ4TD",
      note: "قبل الخطوبة إذا ممكن",
    },
    news: { event: "requested", ago: 40, byPatient: true },
  },
  saraDeclined: {
    id: id(39),
    who: sara,
    by: "owner",
    when: { day: 4, at: "12:00" },
    status: "canceled",
    complaint: siteServices.whitening.nameAr,
    minutes: 60,
    more: {
      channel: "website",
      serviceId: siteServices.whitening.id,
      bookingRef: "BK-K2V7HN",
      canceledReason: "التبييض يكون بعد رفع التقويم بأسبوعين.",
    },
    declined: 27 * 60,
  },

  // Missed or canceled
  bilalMissedFirst: {
    id: id(41),
    who: bilal,
    by: "owner",
    when: { day: -24, at: "20:00" },
    status: "no_show",
  },
  bilalMissedAgain: {
    id: id(42),
    who: bilal,
    by: "owner",
    when: { day: -11, at: "20:00" },
    status: "no_show",
  },
  bilalMissed: { id: id(43), who: bilal, by: "owner", when: { day: -1, at: "20:00" }, status: "no_show" },
  abbasMissed: { id: id(44), who: abbas, by: "owner", when: { day: -4, at: "18:00" }, status: "no_show" },
  laythCanceled: {
    id: id(45),
    who: layth,
    by: "owner",
    when: { day: -3, at: "20:00" },
    status: "canceled",
    more: { canceledReason: "الطبيب بمؤتمر" },
  },
} satisfies Record<string, DemoBooking>;

/**
 * The wider type lets the loop read optional fields such as `news` on each booking, also where the
 * literal has none.
 */
const bookings: DemoBooking[] = Object.values(demoBookings);

/**
 * Each booking is written at the moment when it would have been made, then the arrival and the
 * messages follow at their own moments. The last step updates a patient's row, so the patients
 * have to be in the store before.
 */
export function seedBookings(writer: ClinicWriter): void {
  const { clock, store } = writer.platform;
  // Read once, before `writer.at` moves the clock. News counts from this real moment, while
  // today's slots count from an hour within clinic hours: at 23:50, `ago: 25` is 23:25, but `{
  // today: 15 }` is 17:45.
  const now = clock.iso();
  const startOf = (when: When) => ("today" in when ? writer.today(when.today) : writer.on(when.day, when.at));
  // ISO instants sort by time when compared as text. Without the sort, visits would be made in the
  // order of the list, where `zahraaArrived` at -45 stands before `mustafaArrived` at -60, and the
  // tests want invoice numbers to rise with the visit date.
  const inOrder = bookings
    .map((booking) => ({ ...booking, slotStart: startOf(booking.when) }))
    .sort((a, b) => a.slotStart.localeCompare(b.slotStart));

  for (const booking of inOrder) {
    const { slotStart, status = "booked", news, movedFrom, declined } = booking;
    // With these two events the alert tells of the making itself, so the booking is made at
    // `newsAt`. A moved or canceled one must have existed before its alert, so it is made a week
    // before its slot.
    const isNew = news?.event === "booked" || news?.event === "requested";
    // A declined request has no `news`, so its own minutes count: 27 * 60 is 1620 minutes ago.
    // With neither, this is simply now.
    const newsAt = minutesAfter(now, -(news?.ago ?? declined ?? 0));
    // For `saraLater`, eight days ahead, this is tomorrow. `writer.at` doesn't go forward, so such
    // a booking is made now.
    const weekBefore = minutesAfter(slotStart, -7 * 24 * 60);
    // A null `by` stays null, for whoever is free. A cancellation without news or `declined` is
    // dated 180 minutes before the slot, so `laythCanceled`, at 20:00, was canceled at 17:00.
    // `more` is spread last and wins over everything worked out here.
    writer.at(isNew ? newsAt : weekBefore, () =>
      addBooking(writer, booking.who, {
        id: booking.id,
        slotStart,
        slotMinutes: booking.minutes,
        assignedClinicianId: booking.by && seats[booking.by].id,
        chiefComplaint: booking.complaint,
        serviceNameEn: Object.values(siteServices).find(({ id }) => id === booking.more?.serviceId)?.nameEn,
        visitIntent: booking.intent ?? "follow_up",
        status,
        ...(status === "canceled"
          ? { canceledAt: news || declined ? newsAt : minutesAfter(slotStart, -180) }
          : {}),
        ...(movedFrom ? { prevSlotStart: startOf(movedFrom), rescheduledAt: newsAt } : {}),
        ...rebooked(booking, inOrder),
        ...booking.more,
      }),
    );
    // Both states mean that the patient came, and the tests want a visit for exactly these two.
    if (status === "arrived" || status === "completed") {
      // Patients arrive five minutes early. When the clinic is made at 11:00, today counts from
      // 12:30, so the arrival for -30 would be at 11:55. That is still ahead, and `writer.at` does
      // it at 11:00 instead.
      writer.at(minutesAfter(slotStart, -5), () => {
        // Comes before the alert, because `tellStaff` reads the booking back and should find the
        // arrival in it.
        attend(writer, booking.id, booking.attendance);
        tellStaff(writer, "arrived", booking.id, writer.desk.seatId);
      });
    }
    // The patient hears of it at the same instant that `canceledAt` holds. The staff get no alert,
    // as the entry has no `news`.
    if (declined) writer.at(newsAt, () => tellPatient(writer, booking.id));
    if (news) {
      // Null says that no member of staff caused the event; otherwise it is put down to the
      // receptionist.
      const causedBy = news.byPatient ? null : writer.desk.seatId;
      // Runs after `addBooking`, since the booking is looked up in the store. For a new booking
      // both happen at the same instant.
      writer.at(newsAt, () => tellStaff(writer, news.event, booking.id, causedBy));
    }
  }
  // A person who misses three bookings may have left a wrong number.
  const flags = { noShowFlaggedAt: startOf(demoBookings.bilalMissed.when), scamRisk: true };
  // The flag bears the start of the third missed booking, yesterday at 20:00, after those of 24
  // and 11 days ago.
  store.update("patients", bilal.id, flags);
}

/**
 * Takes the list with the worked-out `slotStart`, because `DemoBooking` has only `when`. For
 * `abbasAgain` it finds `abbasMissed` and answers its id and its start, four days ago at 18:00.
 */
function rebooked({ insteadOf }: DemoBooking, all: { id: string; slotStart: string }[]) {
  const missed = all.find((booking) => booking.id === insteadOf);
  // Without `insteadOf` no id matches, and the empty object adds no fields when it is spread.
  return missed ? { rebookedFromId: missed.id, rebookedFromSlot: missed.slotStart } : {};
}

/**
 * Takes an id and reads the stored record, so the alert is built from what `addBooking` and
 * `attend` have written. If there is no such booking, nothing is sent. Call it inside `writer.at`
 * so that the clock stands at the time of the event.
 */
function tellStaff(writer: ClinicWriter, event: BookingEvent, id: string, causedBy: string | null): void {
  const { platform, clinicId } = writer;
  const booking = bookingRecords.find(platform, clinicId, id);
  if (booking) alertStaff(platform, clinicId, causedBy, event, booking);
}

/**
 * The counterpart of `tellStaff` for the patient, with the same lookup, fixed to the event of a
 * declined booking.
 */
function tellPatient({ platform, clinicId }: ClinicWriter, id: string): void {
  const booking = bookingRecords.find(platform, clinicId, id);
  if (booking) tellOfBooking(platform, clinicId, "booking_declined", booking);
}
