// Whatever colours a clinic chose, its patients can read the paler texts on the decoration, on tinted cards and in the
// paler card of a declined visit.
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import type { BrandGrade } from "../../data/records/portal.ts";
import { type Channels, contrastRatio, toHexColour } from "../../site-theme/colours.ts";
import { siteTokens } from "../../site-theme/site-tokens.ts";
import { loadTexts, STR } from "../dictionary/dictionary.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { VisitCard } from "../visits/VisitCard.tsx";
import type { VisitRow } from "../visits/visit-rows.ts";
import { PortalGround } from "./PortalGround.tsx";

/**
 * Only hue and warmth differ between the clinics below; the other settings stay fixed.
 */
const lab = (hue: number, warmth: number) => ({
  lab: { hue, richness: 100, depth: 100, warmth, contrast: 0, finish: 50 },
});
/**
 * Pairs of palette and grade. Null leaves the palette without a grade, a seed gives one colour to
 * start from, and lab gives the separate settings.
 */
const CLINICS: [string, BrandGrade | null][] = [
  ["emerald", null],
  ["sapphire", null],
  ["sapphire", { seed: "#06003c" }],
  ["graphite", { seed: "#8a8a8a" }],
  ["plum", lab(235, 100)],
  ["plum", lab(145, 0)],
];

/**
 * The state "declined" is what matters here: it brings the paler card and the button that is
 * measured at the end.
 */
const DECLINED: VisitRow = {
  id: "v1",
  kind: null,
  hasBegun: false,
  title: "Whitening",
  slotMinutes: 30,
  dateKey: "2027-01-02",
  time: "12:00",
  day: "2",
  month: "Jan",
  meta: "Saturday 2 January",
  state: "declined",
  declineReason: null,
  whose: "Yusuf Ahmed",
  note: "For my son Yusuf",
};

/** The colours in a computed style, as "rgb(10, 20, 30)" or "color(srgb 0.1 0.2 0.3)". */
function coloursOf(style: string): Channels[] {
  // Channels in rgb() already run to 255, while those in color(srgb …) run to 1 and are scaled:
  // 0.2 becomes 51. The pattern has no room for an alpha value, so a colour written with one is
  // left out. A string with several colours, such as a gradient, gives them all in order.
  return [...style.matchAll(/(rgb|color)\((?:srgb )?([\d.]+),? ([\d.]+),? ([\d.]+)\)/g)].map(
    ([, kind, ...channels]) =>
      channels.map((value) => Number(value) * (kind === "rgb" ? 1 : 255)) as Channels,
  );
}

/**
 * Mixes each channel by the front's share, as opacity does. With a share of 0.75, 255 over 55
 * gives 191.25 + 13.75 = 205.
 */
const blend = (front: Channels, back: Channels, share: number) =>
  toHexColour(front.map((channel, i) => channel * share + (back[i] ?? 0) * (1 - share)) as Channels);

// The i elements carry the text colours and the u elements the grounds, both as `color`, so the
// browser resolves variables and color-mix and one helper reads them all.
test.each(CLINICS)("in a clinic with %s and %j, paler texts can be read", async (palette, grade) => {
  // The card below takes STR.en as complete, so the texts must be there before the render.
  await loadTexts("en");
  const nothing = () => {};
  const { container } = await render(
    <PortalGround lang="en" palette={palette} grade={grade}>
      <div>
        {["var(--site-ink-soft)", "var(--ink-soft)", "var(--site-gold-ink)"].map((color) => (
          <i key={color} style={{ color }} />
        ))}
        {/* as strong as the decoration gets, and the tints of cards and chips */}
        {[
          `color-mix(in srgb, ${siteTokens(palette, grade)["--site-shine"]} 22%, var(--site-canvas))`,
          "var(--site-wash)",
          "var(--site-brand-soft)",
        ].map((color) => (
          <u key={color} style={{ color }} />
        ))}
      </div>
      <ul>
        <VisitCard
          isAr={false}
          t={STR.en as PortalTexts}
          visit={DECLINED}
          onBook={nothing}
          onManage={nothing}
        />
      </ul>
    </PortalGround>,
  );
  const all = (selector: string) =>
    [...container.querySelectorAll(selector)].flatMap((element) =>
      coloursOf(getComputedStyle(element).color),
    );
  const [texts, grounds] = [all("i"), all("u")];
  // A colour that couldn't be read would drop out of its list, and the loops below would pass
  // without having compared it.
  expect([texts.length, grounds.length]).toEqual([3, 3]);
  // Each of the 3 texts is held against each of the 3 grounds, 9 pairs in all. 4.5 is the least
  // contrast WCAG's level AA allows for text of normal size.
  for (const text of texts)
    for (const ground of grounds)
      expect(contrastRatio(toHexColour(text), toHexColour(ground))).toBeGreaterThanOrEqual(4.5);

  const button = container.querySelector("[data-portal-rebook]") as Element;
  const { color, backgroundColor, backgroundImage } = getComputedStyle(button);
  // The opacity sits on the list item, so it fades the button's label and its background alike,
  // and both have to be blended before they are compared.
  const opacity = Number(getComputedStyle(button.closest("li") as Element).opacity);
  // The grounds keep the order in which they were rendered, so index 1 is --site-wash, taken here
  // as what shows through the card. Reordering that list would change the colour used.
  const [wash, [white]] = [grounds[1] as Channels, coloursOf(color)];
  // A gradient has several colours, and the label must be legible on each. A fully transparent
  // background colour is computed with an alpha value and so drops out.
  const backs = coloursOf(`${backgroundImage} ${backgroundColor}`);
  // Without this, a button with no readable background would pass untested.
  expect(backs.length).toBeGreaterThan(0);
  for (const back of backs) {
    const ratio = contrastRatio(blend(white as Channels, wash, opacity), blend(back, wash, opacity));
    expect(ratio).toBeGreaterThanOrEqual(4.5);
  }
});
