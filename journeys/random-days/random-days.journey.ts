// Some random days. `npm run days` plays as many others as somebody likes.
import { expect, test } from "../clinic.ts";
import { playDay } from "./day.ts";

/** Seeds of days that have shown faults before. */
const KNOWN = [20307];

const [from, count = 1] = (process.env.TAVRIN_DAYS ?? "").split("+").filter(Boolean).map(Number);
const seeds = from === undefined ? KNOWN : Array.from({ length: count }, (_, place) => from + place);

// The story says more than a recording, which costs more than the day itself.
test.use({ trace: "off", screenshot: "off" });

for (const seed of seeds) {
  test(`random day ${seed}`, async ({ browser, clinic }) => {
    const { story, faults } = await playDay(seed, browser, clinic);
    expect(faults, `Day ${seed}\n${story.join("\n")}`).toEqual([]);
  });
}
