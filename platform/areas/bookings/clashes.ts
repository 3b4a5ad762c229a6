// Two patients at one time. Staff may book over others, and two desks may press at the same moment, so the book itself says
// of each booking which others take its time.
import type { Clash, Reservation } from "../../../src/data/records/bookings.ts";
import type { Platform } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import type { Staff } from "../staff/staff-access.ts";
import {
  ALWAYS,
  AROUND,
  bookingsOver,
  DAY,
  isSomebodyAtWork,
  isTaken,
  readTeam,
  requestsOver,
  type TakenTime,
  visitWith,
  type Wish,
} from "./free-times.ts";
import { findRoom, makeRota, meets, type Rota, type Visit } from "./who-sees-whom.ts";

type Booked = TakenTime & Visit;

/** For the others it is too late to change anything. */
const isOpen = ({ status }: TakenTime) => ["requested", "booked", "arrived"].includes(status);

/** The bookings must be in order of their start. */
export function withClashes(platform: Platform, clinicId: string, bookings: Reservation[]): Reservation[] {
  const open = bookings.filter(isOpen);
  const [first, last] = [open[0], open.at(-1)];
  if (!first || !last) return bookings;
  const [from, to] = [Date.parse(first.slotStart) - AROUND, Date.parse(last.slotStart) + DAY];
  const teamAt = readTeams(platform, clinicId);
  const hasNoTime = whoCameOnOtherDays(platform, clinicId, from, to);
  const booked = [
    ...bookingsOver(platform, clinicId, from, to),
    ...requestsOver(platform, clinicId, from, to),
  ]
    .filter(({ id }) => !hasNoTime.has(id))
    .map((booking) => visitWith(teamAt(booking.slotStart))(booking));
  const asked = new Set(open.map(({ id }) => id));
  const clashes = new Map(
    groupsOf(booked)
      .flatMap((group) => findClashes(group, asked))
      .map(({ id, others }) => [id, others]),
  );
  return bookings.map((booking) => {
    const others = clashes.get(booking.id);
    return others?.length ? { ...booking, clashes: others.map(briefly) } : booking;
  });
}

/** They wait until somebody is free, and nobody who has a time needs another one because of them. */
const whoCameOnOtherDays = ({ store }: Platform, clinicId: string, from: number, to: number): Set<string> =>
  new Set(
    store
      .all<{ id: string }>(
        `select id from reservations
         where clinicId = ? and arrivedAt >= ? and arrivedAt < ? and slotStart = arrivedAt and bookedFor is not null`,
        clinicId,
        new Date(from).toISOString(),
        new Date(to).toISOString(),
      )
      .map(({ id }) => id),
  );

/** Who was there at a time: until dentists left the clinic, they saw their patients themselves. */
function readTeams(platform: Platform, clinicId: string) {
  const team = readTeam(platform, clinicId, null);
  const former = platform.store
    .all<{ id: string; leftAt: string }>(
      `select id, archivedAt as leftAt from seats
       where clinicId = ? and role = 'clinician' and archivedAt is not null`,
      clinicId,
    )
    .map((dentist) => ({ ...dentist, serviceIds: null, works: [ALWAYS] }));
  return (time: string) => [...team, ...former.filter(({ leftAt }) => time < leftAt)];
}

const briefly = ({ id, name, nameAr, slotStart, slotMinutes }: TakenTime): Clash => ({
  ...{ id, name, nameAr, slotStart, slotMinutes },
});

/** Who has this time already, or would lose theirs. Nobody while there is room. */
export function whoHasTime(platform: Platform, clinicId: string, start: string, wish: Wish): TakenTime[] {
  // Staff may choose a time when nobody is at work. Then whoever has no booking can come for it.
  const atAnyHour = !isSomebodyAtWork(platform, clinicId, start, wish);
  if (!isTaken(platform, clinicId, start, { ...wish, atAnyHour })) return [];
  const { minutes: slotMinutes, clinicianId: assignedClinicianId, serviceId = null, excluded } = wish;
  const asVisit = visitWith(readTeam(platform, clinicId, null));
  const visit = asVisit({ slotStart: start, slotMinutes, assignedClinicianId, serviceId });
  const over = bookingsOver(platform, clinicId, visit.from, visit.to).filter(({ id }) => id !== excluded);
  return inTheWayOf(visit, over.map(asVisit));
}

/** For the answer to a change of one booking. */
export const withItsClashes = ({ platform, who }: Call<Staff>, booking: Reservation): Reservation =>
  withClashes(platform, who.clinicId, [booking])[0] ?? booking;

/** Bookings that follow each other without a moment at which nobody is there. Only they can take each other's time. */
function groupsOf(bookings: Booked[]): Booked[][] {
  const groups: Booked[][] = [];
  let end = 0;
  for (const booking of bookings.sort((one, next) => one.from - next.from)) {
    if (booking.from >= end) groups.push([]);
    groups.at(-1)?.push(booking);
    end = Math.max(end, booking.to);
  }
  return groups;
}

/** Each booking is looked at as if it were a new one. */
function findClashes(group: Booked[], asked: Set<string>): { id: string; others: Booked[] }[] {
  const open = group.filter(({ id }) => asked.has(id));
  if (open.length === 0) return [];
  const booked = group.filter(({ status }) => status !== "requested");
  const { rota, left } = makeRota(booked);
  return open.map((booking) => {
    const over = booked.filter((other) => other !== booking && meets(other, booking));
    const ofDentist = [...rota.values()].find((visits) => visits.includes(booking));
    const hasRoom = ofDentist
      ? !ofDentist.some((other) => other !== booking && meets(other, booking))
      : findRoom(rota, booking) !== null;
    // Whoever has nobody could have this one's dentist.
    const isInstead = (other: Booked) =>
      left.includes(other) && findRoom(without(rota, booking), other) !== null;
    return { id: booking.id, others: !hasRoom || over.some(isInstead) ? inTheWayOf(booking, over) : [] };
  });
}

const without = (rota: Rota, booking: Booked): Rota =>
  new Map([...rota].map(([id, visits]) => [id, visits.filter((visit) => visit !== booking)]));

/** Those who could have the same dentist. Where there is only one, who has others already, these others alone. */
function inTheWayOf(visit: Visit, over: Booked[]): Booked[] {
  const rivals = over.filter(({ may }) => may.some((id) => visit.may.includes(id)));
  const sure = rivals.filter(({ may }) => may.length === 1);
  return visit.may.length === 1 && sure.length > 0 ? sure : rivals;
}
