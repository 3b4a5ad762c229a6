// Remembers what people were told, and compares it with what the clinic has in the end. What somebody was told as saved
// must be there once. What failed, or was deleted by somebody's own choice, may be there once or not at all.
import type { Clinic } from "../clinic.ts";

/** Reads from the clinic's own records, as this person may see them. */
export type Look = (clinic: Clinic) => Promise<string | number>;

/**
 * What a person's step does to the clinic's records: one record more or fewer, or a new value. `isTyped`: it is saved while
 * they type, so perhaps only its beginning arrives.
 */
export type Effect = { what: string; look: Look } & ({ adds: 1 | -1 } | { sets: string; isTyped?: true });

type Expected = {
  look: Look;
  /** Whose steps these were, and on which device. */
  desks: Set<string>;
  /** How many records there are at least and at most. */
  least: number;
  most: number;
  /** In the order in which people have set them. The last one that is sure stands, or one that came after it. */
  values: Value[];
};

type Value = { text: string; isSure: boolean; by?: Effect };

const standing = ({ values }: Expected) => values.slice(values.findLastIndex(({ isSure }) => isSure));

const isValue = (there: string, { text, isSure, by }: Value) =>
  there === text ||
  (!isSure && there !== "" && by !== undefined && "isTyped" in by && text.startsWith(there));

export class Judge {
  readonly #clinic: Clinic;
  readonly #expected = new Map<string, Expected>();

  constructor(clinic: Clinic) {
    this.#clinic = clinic;
  }

  /** To be called before the step. Answers what the clinic has now. */
  async expects(effect: Effect, desk: string): Promise<string | number> {
    const { what, look } = effect;
    const there = await look(this.#clinic);
    let expected = this.#expected.get(what);
    if (!expected) {
      const isCount = typeof there === "number";
      const count = isCount ? there : 0;
      expected = {
        look,
        desks: new Set(),
        least: count,
        most: count,
        values: isCount ? [] : [{ text: there, isSure: true }],
      };
      this.#expected.set(what, expected);
    }
    expected.desks.add(desk);
    if ("sets" in effect) expected.values.push({ text: effect.sets, isSure: false, by: effect });
    return there;
  }

  /** `isSure`: the person may rely on it. `before`: what the clinic had before the step. */
  async note(effect: Effect, isSure: boolean, before?: string | number): Promise<void> {
    const expected = this.#expected.get(effect.what);
    if (!expected) throw new Error(`nobody expected ${effect.what}`);
    if ("sets" in effect) {
      for (const value of expected.values) if (value.by === effect) value.isSure = isSure;
      return;
    }
    // Somebody was told of a failure, but the clinic has done it: from now on it counts like any other record.
    const { least, most } = expected;
    const wasAllThere = before === least && before === most;
    const isThere = isSure || (wasAllThere && (await expected.look(this.#clinic)) === least + effect.adds);
    if (isThere || effect.adds < 0) expected.least += effect.adds;
    if (isThere || effect.adds > 0) expected.most += effect.adds;
  }

  /** Somebody has chosen to delete what they had not sent from this device. */
  async forgive(desk: string): Promise<void> {
    for (const expected of this.#expected.values()) {
      if (!expected.desks.has(desk)) continue;
      const there = await expected.look(this.#clinic);
      if (typeof there === "number") {
        expected.least = Math.min(expected.least, there);
        expected.most = Math.max(expected.most, there);
      } else {
        const last = expected.values.findLastIndex(({ text }) => text === there);
        for (const value of expected.values.slice(last + 1)) value.isSure = false;
      }
    }
  }

  /** One line for everything that isn't as people were told. */
  async verdict(): Promise<string[]> {
    const faults: string[] = [];
    for (const [what, expected] of this.#expected) {
      const { look, least, most, values } = expected;
      const there = await look(this.#clinic);
      if (typeof there === "number") {
        const told = least === most ? least : `${least} to ${most}`;
        if (there < least) faults.push(`LOST: ${what}: the clinic has ${there}, people were told ${told}`);
        if (there > most) faults.push(`DOUBLED: ${what}: the clinic has ${there}, people were told ${told}`);
      } else if (!standing(expected).some((value) => isValue(there, value))) {
        const fault = values.some(({ text }) => text === there) ? "OUT OF ORDER OR LOST" : "WRONG";
        const told = standing(expected)
          .map(({ text }) => text)
          .join(" or ");
        faults.push(`${fault}: ${what}: the clinic has "${there}", people were told "${told}"`);
      }
    }
    return faults;
  }
}
