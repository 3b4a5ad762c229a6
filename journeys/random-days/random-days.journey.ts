// Some random days. `npm run days` plays as many others as somebody likes.
import { expect, test } from "../clinic.ts";
import { playDay } from "./day.ts";

/** Days that have shown faults before, and how many acts there were then. */
const KNOWN: [seed: number, acts?: number][] = [[20307, 17]];

const [from, count = 1] = (process.env.TAVRIN_DAYS ?? "").split("+").filter(Boolean).map(Number);
const days =
  from === undefined ? KNOWN : Array.from({ length: count }, (_, place) => [from + place] as const);

// The story says more than a recording, which costs more than the day itself.
test.use({ trace: "off", screenshot: "off" });

for (const [seed, acts] of days) {
  test(`random day ${seed}`, async ({ browser, clinic }) => {
    const { story, faults } = await playDay(seed, browser, clinic, acts);
    expect(faults, `Day ${seed}\n${story.join("\n")}`).toEqual([]);
  });
}
