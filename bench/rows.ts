// What `npm run bench` measures, one row each. How a row is measured stands in a file of its own beside this one.
import type { Browser } from "playwright";
import { loadTime, scriptSize, signInForm, staffHome } from "./page-load.ts";
import type { Site } from "./site.ts";

export type Measured = { floor: number; measured: number };

export type Row = {
  what: string;
  unit: string;
  /** How many times the floor it should be at most. */
  aim: number;
  /** Sizes are the same each time; of times the median is printed. */
  rounds: number;
  measure: (browser: Browser, site: Site) => Promise<Measured>;
};

export const ROWS: Row[] = [
  {
    what: "script until the sign-in form works",
    unit: "kB",
    aim: 1.5,
    rounds: 1,
    measure: scriptSize(signInForm),
  },
  {
    what: "script until the staff home works",
    unit: "kB",
    aim: 3,
    rounds: 1,
    measure: scriptSize(staffHome),
  },
  {
    what: "time until the sign-in form takes input",
    unit: "ms",
    aim: 1.5,
    rounds: 11,
    measure: loadTime(signInForm),
  },
];
