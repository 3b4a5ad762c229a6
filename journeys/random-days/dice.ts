// All choices of a day come from its seed, so that a day can be played again.

export type Dice = {
  /** A number from 0 up to, but not including, `sides`. */
  roll(sides: number): number;
  /** True in about `percent` of 100 cases. */
  chance(percent: number): boolean;
  pick<Item>(items: readonly Item[]): Item;
};

export function diceOf(seed: number): Dice {
  let state = seed * 2654435761;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const roll = (sides: number) => Math.floor(next() * sides);
  return {
    roll,
    chance: (percent) => roll(100) < percent,
    pick: <Item>(items: readonly Item[]) => items[roll(items.length)] as Item,
  };
}
