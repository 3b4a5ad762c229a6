// What people do in the appointment book.
import type { Page } from "@playwright/test";
import { seats } from "../../platform/seed/people.ts";
import { DEFAULT_CLINIC_TZ, localInputToISO } from "../../src/data/tables/clinic-days.ts";
import { addDays, noonOf } from "../../src/data/tables/day-keys.ts";
import type { Person } from "../clinic.ts";
import { type Act, type Moment, pressed, told } from "./act.ts";
import { changesArrival, changesCount, changesValue } from "./records-kept.ts";
import type { BookingHere } from "./world.ts";

/** Everybody changes their own ones, because two answers to one request would be refused rightly. */
function take({ world, person }: Moment, use: BookingHere["use"]): BookingHere | undefined {
  // The booking is taken out of the list when the act is made, so it is used once. The check for
  // -1 is needed because `splice(-1, 1)` would remove the last booking, which may be somebody
  // else's.
  const place = world.bookings.findIndex((booking) => booking.of === person && booking.use === use);
  return place < 0 ? undefined : world.bookings.splice(place, 1)[0];
}

/** One that several things are done with. */
const ofOwn = ({ world, person }: Moment) =>
  world.bookings.find(({ of, use }) => of === person && use === "kept") as BookingHere;

/**
 * The id in the address leads to the booking, whatever day it is on.
 */
const placeOf = ({ id }: BookingHere) => `/app/reservations?${new URLSearchParams({ res: id })}`;

/** Among those from the web site, or else on its day. */
const rowOf = (booking: BookingHere) => ({
  path: placeOf(booking),
  // One booking may be shown in both places, and a locator with two matches can't be pressed, so
  // the first one is taken.
  form: (page: Page) => page.locator(`article[data-res-id="${booking.id}"]`).first(),
});

/** A step in the dialog for changes. It warns of others who have the time. */
const inDialog = (booking: BookingHere, step: string) => ({
  // The button is found only while the step shows the warning. Without an overlap there is nothing
  // to agree to.
  agree: (page: Page) =>
    pressed(page.locator(`[data-step=${step}]:has([data-role=res-edit-overlap-warning])`), "تأكيد"),
  path: placeOf(booking),
  // If the dialog is open, the collapsed step is opened. If not, the button in the row opens the
  // dialog first, and the step comes after that.
  openers: (page: Page) => [
    page.locator(`[data-step=${step}] > [aria-expanded=false]`),
    pressed(rowOf(booking).form(page), "تعديل"),
  ],
  // The exact opposite of the first opener: a step that is still collapsed isn't the form yet.
  form: (page: Page) => page.locator(`[data-step=${step}]:not(:has(> [aria-expanded=false]))`),
});

/**
 * The row is found by its id, so a changed name or time doesn't matter.
 */
const sets = (at: Moment, { id }: BookingHere, field: string, value: string) =>
  changesValue("bookings", at, ["id", id], [field, value]);

/**
 * Uses the booking up. When the person has none left, `take` gives undefined and there is no act.
 */
export function noteArrival(at: Moment): Act | undefined {
  const booking = take(at, "booked");
  return booking && arrivalToday(at, booking);
}

/**
 * For the arrivals that concern a file. The plain effect on the status is replaced by one that
 * also knows which file the visit belongs to, if any.
 */
function arrivalToday(at: Moment, booking: BookingHere): Act {
  // Set on the booking itself, when the act is made. The act about a booking for a son reads it to
  // know that the arrival has had its turn.
  booking.arrivedOn = at.today;
  // As long as nobody has said whose it is, there is no visit.
  const file = booking.use === "found" ? booking.file : undefined;
  return { ...arrival(at, booking), effect: changesArrival(at, booking, file) };
}

/**
 * The text for `told` is a pattern, so either of the two messages counts, whether it was saved at
 * once or is waiting.
 */
const arrival = (at: Moment, booking: BookingHere): Act => ({
  says: `marks the arrival of "${booking.name}"`,
  ...rowOf(booking),
  button: "وصل",
  // By a wrong clock it is a booking of another day.
  agree: (page) => pressed(page, "نعم، وصل"),
  ...told("(سُجّل الوصول|أُضيف للوحة)"),
  mayWait: true,
  effect: sets(at, booking, "status", "arrived"),
});

/**
 * A request is answered once, so it is taken out of the list and doesn't come back as a booking
 * for the other acts.
 */
export function acceptRequest(at: Moment): Act | undefined {
  const booking = take(at, "requested");
  return (
    booking && {
      says: `accepts the request of "${booking.name}"`,
      ...rowOf(booking),
      button: "قبول",
      ...told("(تم|سُجّل) القبول"),
      mayWait: true,
      effect: sets(at, booking, "status", "booked"),
    }
  );
}

/**
 * Takes from the same requests as accepting does, so one request gets one of the two answers.
 */
export function declineRequest(at: Moment): Act | undefined {
  const booking = take(at, "requested");
  return (
    booking && {
      says: `declines the request of "${booking.name}"`,
      ...rowOf(booking),
      openers: (page) => [pressed(rowOf(booking).form(page), "رفض")],
      // The row turns into the form when the field for the reason is in it, which the first press
      // brings.
      form: (page) =>
        rowOf(booking)
          .form(page)
          .filter({ has: page.getByRole("textbox") }),
      fields: { السبب: "لا يوجد طبيب" },
      button: "تأكيد الرفض",
      ...told("(تم رفض|سُجّل الرفض)"),
      mayWait: true,
      effect: sets(at, booking, "status", "canceled"),
    }
  );
}

export function book(at: Moment): Act {
  const name = `موعد ${at.number}`;
  // Tomorrow is looked at, with 5 for Friday. On a Thursday the choice is therefore 2, and on any
  // other day 1.
  const isFriday = noonOf(addDays(at.today, 1)).getUTCDay() === 5;
  return {
    says: `books "${name}"`,
    path: "/app/reservations",
    openers: (page) => [page.locator("[data-role=res-quick-add]")],
    // A form that was left half filled offers to start again, and without this press old entries
    // could stay in it.
    anew: (page) => pressed(page, "البدء من جديد"),
    form: (page) => page.locator("[data-role=quick-add-sheet]"),
    fields: { "الاسم الكامل": name, "رقم الهاتف": "07712345678" },
    choices: { اليوم: isFriday ? "2" : "1" },
    button: "حجز",
    closes: true,
    mayWait: false,
    effect: changesCount("bookings", at, { name }),
  };
}

/** The others in the clinic of this person, and whoever is free. */
const DENTISTS: Partial<Record<Person, string[]>> = { secondOwner: [seats.secondOwner.id, ""] };

export const CHANGES_OF_BOOKINGS: ((at: Moment) => Act | undefined)[] = [
  (at) => {
    // This booking stays in the list, so every person needs one that is marked as kept; the cast
    // in `ofOwn` relies on it. `isHere` flips each time, so arrivals and their withdrawal take
    // turns.
    const booking = ofOwn(at);
    booking.isHere = !booking.isHere;
    if (booking.isHere) return arrival(at, booking);
    return {
      says: `takes the arrival of "${booking.name}" back`,
      path: placeOf(booking),
      // The button has to be enabled, which `aria-disabled` tells. It leads to a dialog, and the
      // press there is the one that saves.
      openers: (page) => [rowOf(booking).form(page).locator("[data-res-notarrived][aria-disabled=false]")],
      form: (page) => page.getByRole("dialog", { name: "التراجع عن الوصول" }),
      button: "نعم",
      ...told("أُعيد إلى «لم يصل»"),
      mayWait: false,
      effect: sets(at, booking, "status", "booked"),
    };
  },

  (at) => {
    // Nothing else can be done with the booking afterwards, so it is taken and not borrowed like
    // the kept one.
    const booking = take(at, "booked");
    return (
      booking && {
        says: `notes that "${booking.name}" didn't come`,
        ...inDialog(booking, "noShow"),
        button: "تسجيل عدم الحضور",
        ...told("تم تسجيل التغيّب"),
        mayWait: false,
        effect: sets(at, booking, "status", "no_show"),
      }
    );
  },

  (at) => {
    // The hour comes from the place of the person among the seats: the first has 13, the second
    // 14. It has two digits either way, as the time below needs.
    const booking = ofOwn(at);
    // Everybody has an hour of their own, later than the bookings from the web site, so nobody is in the way of anybody.
    const hour = 13 + Object.keys(seats).indexOf(at.person);
    // At least six days ahead, so it stays clear of today and of the next days, where new bookings
    // go.
    const day = addDays(at.today, 6 + at.dice.roll(6));
    return {
      says: `moves "${booking.name}" to ${day}`,
      ...inDialog(booking, "reschedule"),
      choices: { اليوم: day, الساعة: String(hour) },
      button: "تأكيد",
      ...told("تم تغيير الموعد"),
      mayWait: false,
      effect: sets(at, booking, "slotStart", localInputToISO(`${day}T${hour}:00`, DEFAULT_CLINIC_TZ) ?? ""),
    };
  },

  (at) => {
    const booking = ofOwn(at);
    // Somebody without an entry in `DENTISTS` picks from the other list. The empty text is a real
    // choice and stands for nobody in particular, hence `||` in the sentence below.
    const to = at.dice.pick(DENTISTS[at.person] ?? [seats.dentist.id, seats.owner.id, ""]);
    return {
      says: `refers "${booking.name}" to ${to || "whoever is free"}`,
      ...inDialog(booking, "reassign"),
      choices: { الطبيب: to },
      button: "تأكيد",
      ...told("تم تغيير الطبيب"),
      mayWait: false,
      effect: sets(at, booking, "assignedClinicianId", to),
    };
  },

  (at) => {
    const booking = ofOwn(at);
    // The name in the list isn't changed, so later sentences still use the old one. That does no
    // harm to the steps, which find the booking by its id.
    const name = `حجز باسم ${at.number}`;
    return {
      says: `corrects the name of "${booking.name}" to "${name}"`,
      ...inDialog(booking, "contact"),
      fields: { "الاسم الكامل": name, "رقم الهاتف": `0771${1_000_000 + at.number}` },
      button: "تأكيد",
      ...told("تم تحديث البيانات"),
      mayWait: false,
      effect: sets(at, booking, "name", name),
    };
  },

  (at) => {
    // The effect looks at the reason and not at the status, because the number in it tells which
    // act has cancelled the booking.
    const booking = take(at, "booked");
    const reason = `سفر ${at.number}`;
    return (
      booking && {
        says: `cancels "${booking.name}" because of "${reason}"`,
        ...inDialog(booking, "cancel"),
        fields: { السبب: reason },
        button: "تأكيد الإلغاء",
        ...told("تم إلغاء الحجز"),
        mayWait: false,
        effect: sets(at, booking, "canceledReason", reason),
      }
    );
  },

  (at) => {
    // Looking at a booking happens once, so these have a use of their own and don't get mixed up
    // with the ones that arrive.
    const booking = take(at, "to review");
    return (
      booking && {
        says: `has looked at the web booking of "${booking.name}"`,
        ...rowOf(booking),
        button: "تمت المراجعة",
        ...told("سُجّلت المراجعة"),
        mayWait: false,
        effect: sets(at, booking, "isReviewed", "yes"),
      }
    );
  },
];

/** Whose booking is it? The clinic has found a file, or the patient has written about somebody else. */
export const WHOSE_BOOKING: ((at: Moment) => Act | undefined)[] = [
  (at) => {
    // Either the patient arrives and the visit goes to the file that was found, or the file is
    // rejected and no file is expected. After a rejection the booking returns as a normal one, but
    // only once that is saved.
    const booking = take(at, "found");
    if (!booking) return;
    if (at.dice.chance(50)) return arrivalToday(at, booking);
    return {
      says: `says that "${booking.name}" is another person than the patient of the file`,
      ...rowOf(booking),
      button: "شخص آخر",
      ...told("أُخرج الحجز من ذلك الملف"),
      mayWait: false,
      effect: changesArrival(at, booking, undefined),
      // The clinic must not find the file again when they come.
      whenSaved: () => void at.world.bookings.push({ ...booking, use: "booked" }),
    };
  },

  (at) => {
    // Looked up and not taken, because it is needed twice: first for the arrival, then for the
    // answer to the question that follows.
    const booking = at.world.bookings.find(({ of, use }) => of === at.person && use === "for a son");
    if (!booking) return;
    // The first time `arrivedOn` is empty, and the arrival is made without a file. The next time
    // it is set, and the act goes on to the question.
    if (!booking.arrivedOn) return arrivalToday(at, booking);
    // Now it is used up, as the question is answered once.
    take(at, "for a son");
    // Limited to the row of this booking, since other rows may ask the same.
    const question = (page: Page) =>
      page.locator(`article[data-res-id="${booking.id}"] [data-role=whose-booking]`);
    const answer = { path: placeOf(booking), mayWait: false };
    if (at.dice.chance(50)) {
      return {
        ...answer,
        says: `says that "${booking.name}" came for a visit of their own`,
        form: question,
        button: /نفسه/,
        ...told("تم الربط"),
        effect: changesArrival(at, booking, booking.file),
      };
    }
    const name = `يوسف ${at.number}`;
    return {
      ...answer,
      says: `says that "${booking.name}" has booked for "${name}"`,
      // The form for the name appears after choosing somebody else. The effect then expects the
      // new name and no file, while the other answer expects the file that the booking came with.
      openers: (page) => [question(page).locator("[data-whose=other]")],
      form: (page) => question(page).locator("form"),
      fields: { "اسم المريض الكامل": name },
      button: "حفظ",
      ...told("تم تحديث البيانات"),
      effect: changesArrival(at, { ...booking, name }, undefined),
    };
  },
];
