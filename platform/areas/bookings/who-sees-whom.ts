// Which dentist sees whom. Somebody who is booked for any dentist may go to another one, when that makes room for one more.

export type Span = { from: number; to: number };

export type Visit = Span & {
  /** The dentists who could see them: one, for whom the visit is booked, or several. */
  may: string[];
};

/** Each dentist's visits. */
export type Rota = Map<string, Visit[]>;

/** A free time is nearly always found in a few moves. To prove that there is none could take for ever. */
const MOST_MOVES = 200;

export const meets = ({ from, to }: Span, other: Span): boolean => from < other.to && to > other.from;

/**
 * Gives everybody a dentist, in the order of the visits. Those who could see only one keep that one busy, even two at a time:
 * staff have booked them so. `left` have nobody, and take up no time.
 */
export function makeRota(visits: Visit[]): { rota: Rota; left: Visit[] } {
  const isSure = ({ may }: Visit) => may.length === 1;
  let rota: Rota = Map.groupBy(visits.filter(isSure), ({ may: [id = ""] }) => id);
  const left: Visit[] = [];
  for (const visit of visits.filter((one) => !isSure(one))) {
    const found = findRoom(rota, visit);
    if (found) rota = found;
    else left.push(visit);
  }
  return { rota, left };
}

/** The rota with one more visit, for which nobody loses theirs; null when there is no dentist for it. */
export function findRoom(rota: Rota, visit: Visit): Rota | null {
  const free = visit.may.find((id) => !rota.get(id)?.some((other) => meets(other, visit)));
  if (free) return new Map(rota).set(free, [...(rota.get(free) ?? []), visit]);
  const starts = visit.may.flatMap((id) => rota.get(id) ?? []).filter((other) => meets(other, visit));
  const moments = new Set([visit.from, ...starts.map(({ from }) => Math.max(from, visit.from))]);
  if ([...moments].some((moment) => areAllBusy(rota, visit, moment))) return null;
  return seat(rota, [visit], [], { left: MOST_MOVES });
}

/** Whether at this moment everybody who could see them is busy, and so is whoever could take over a patient from those. */
function areAllBusy(rota: Rota, { may }: Visit, moment: number): boolean {
  const asked = new Set(may);
  // It goes on with those who are added meanwhile.
  for (const id of asked) {
    const present = rota.get(id)?.find(({ from, to }) => from <= moment && moment < to);
    if (!present) return false;
    for (const other of present.may) asked.add(other);
  }
  return true;
}

/**
 * Gives each of the waiting a dentist, first those who have the fewest to choose from. Whoever is in their way waits in turn,
 * unless they were seated before.
 */
function seat(rota: Rota, waiting: Visit[], seated: Visit[], moves: { left: number }): Rota | null {
  const roomsFor = (visit: Visit) =>
    visit.may
      .map((id) => ({ id, inWay: (rota.get(id) ?? []).filter((other) => meets(other, visit)) }))
      .filter(({ inWay }) => inWay.every((other) => other.may.length > 1 && !seated.includes(other)))
      .sort((one, other) => one.inWay.length - other.inWay.length);
  const [next] = waiting
    .map((visit) => ({ visit, rooms: roomsFor(visit) }))
    .sort((one, other) => one.rooms.length - other.rooms.length);
  if (!next) return rota;
  const { visit, rooms } = next;
  const others = waiting.filter((other) => other !== visit);
  for (const { id, inWay } of rooms) {
    if (moves.left-- <= 0) return null;
    const kept = (rota.get(id) ?? []).filter((other) => !inWay.includes(other));
    const moved = new Map(rota).set(id, [...kept, visit]);
    const found = seat(moved, [...inWay, ...others], [...seated, visit], moves);
    if (found) return found;
  }
  return null;
}
