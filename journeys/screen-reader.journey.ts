// What a screen reader goes by on the staff's screens: headings, and the names of what can be pressed or filled in.
import { demoPatients } from "../platform/seed/patients.ts";
import { SCREENS } from "../src/staff/workspace/screens/screen-table.ts";
import { expect, openAs, test } from "./clinic.ts";
import { openByLink } from "./records.ts";

const patient = `?id=${demoPatients.sara.id}`;
/**
 * Profiles and finance are visited twice, bare and with a patient's id, and siteadmin again in
 * edit mode, because the query changes the address that is opened.
 */
const pages = [
  ...Object.values(SCREENS).map(({ path }) => path),
  SCREENS.profiles.path + patient,
  SCREENS.finance.path + patient,
  `${SCREENS.siteadmin.path}?edit=1`,
];

/**
 * In an ARIA snapshot a named button reads - button "Save", so a role without a space and a quote
 * after it has no name. The word boundary keeps "tab" from matching "tablist".
 */
const NAMELESS = /- (button|link|tab|switch|checkbox|radio|slider|textbox|searchbox|combobox)\b(?! ").*/g;

test("every screen has one first heading, leaves out no level, and has a name for all that can be used", async ({
  page,
}) => {
  await openAs(page, "owner", SCREENS.settings.path);
  for (const path of pages) {
    await openByLink(page, path);
    let read = "";
    // The left side is read before the assignment on the right, so each poll compares the last
    // snapshot with a new one.
    const isComplete = async () =>
      read === (read = await page.locator("body").ariaSnapshot()) && !read.includes("جارٍ التحميل");
    await expect.poll(isComplete, { intervals: [300] }).toBe(true);
    const levels = [...read.matchAll(/- heading .*\[level=(\d)\]/g)].map(([, level]) => Number(level));
    const found = {
      path,
      first: levels.filter((level) => level === 1).length,
      leftOut: levels.filter((level, place) => level > (levels[place - 1] ?? 0) + 1),
      nameless: read.match(NAMELESS) ?? [],
    };
    expect.soft(found).toEqual({ path, first: 1, leftOut: [], nameless: [] });
  }
});
