/*
 * Compares the search for a free dentist with a plain one that tries every combination, on random
 * days that are small enough for that. A second test fills a day for ten dentists.
 */
import { expect, test } from "vitest";
import { findRoom, makeRota, meets, type Visit } from "./who-sees-whom.ts";

const dentists = ["a", "b", "c"];

/** Tries every dentist for everybody. */
function canAllBeSeen([visit, ...others]: Visit[], seen: [string, Visit][] = []): boolean {
  if (!visit) return true;
  const isFree = (id: string) => !seen.some(([by, other]) => by === id && meets(other, visit));
  return visit.may.some((id) => isFree(id) && canAllBeSeen(others, [...seen, [id, visit]]));
}

test("there is room for one more exactly when everybody can be seen", () => {
  let seed = 54;
  const draw = (below: number) => {
    // The seed is fixed, so a failure can be repeated. The product stays below 2^53 and is exact.
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  const answers = { free: 0, taken: 0 };
  for (let day = 0; day < 300; day++) {
    const visits: Visit[] = [];
    for (let tries = 0; tries < 14; tries++) {
      const from = draw(10);
      // `may` can come out empty; then both searches must find no room.
      const may = dentists.filter(() => draw(3) > 0);
      const visit = { from, to: from + 1 + draw(4), may };
      const canBeSeen = canAllBeSeen([...visits, visit]);
      expect(findRoom(makeRota(visits).rota, visit) !== null).toBe(canBeSeen);
      answers[canBeSeen ? "free" : "taken"]++;
      if (canBeSeen) visits.push(visit);
    }
  }
  expect(Math.min(answers.free, answers.taken)).toBeGreaterThan(1000);
});

test("a day full of visits for any of ten dentists is settled at once, also when there is no room", () => {
  const may = Array.from({ length: 10 }, (_, place) => `${place}`);
  const visits = may.flatMap(() => [0, 30, 60, 90].map((from) => ({ from, to: from + 30, may })));
  const { rota, left } = makeRota(visits);
  expect(left).toEqual([]);
  // From 45 to 50 all ten are in their visit from 30 to 60. At 120 the last visits have just
  // ended, and an end doesn't meet a start.
  expect(findRoom(rota, { from: 45, to: 50, may })).toBeNull();
  expect(findRoom(rota, { from: 120, to: 150, may })).not.toBeNull();
});
