/*
 * Draws the whole plan tab in a real browser and checks what a patient would see and press: the
 * comparison slider, photos with marks, failed album reads, medicines that are over, and the
 * language of staff texts. Real layout matters here, as several checks measure boxes or ask which
 * element lies at a point. Plan supplies empty defaults, so a test names only the props that it is
 * about. Requests are scripted before each test, because the reports section inside the tab reads
 * its own list.
 */
import { useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { SharedImage, SharedRegimen } from "../../data/records/portal.ts";
import { scriptFetch } from "../../data/requests/fetch-fixture.ts";
import { texts as ar } from "../dictionary/ar.ts";
import { texts as en } from "../dictionary/en.ts";
import { PlanTab, type PlanTabProps } from "./PlanTab.tsx";

/**
 * A photo that needs no network: a plain rectangle as a data address. The markup has to be encoded
 * to be valid there, but letters stay as they are, so a test can find "blue" in the address.
 */
const picture = (color: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="400" height="300"><rect width="400" height="300" fill="${color}"/></svg>`)}`;

/**
 * The id does triple duty as key, fill color and stage label, so image("red") is a red photo with
 * the stage "red". What is given comes last and wins over the defaults.
 */
const image = (id: string, given: Partial<SharedImage> = {}): SharedImage => ({
  id,
  r2Url: picture(id),
  capturedOn: "2025-03-09",
  stageLabel: id,
  stageLabelAr: "",
  caption: "",
  captionAr: "",
  ...given,
});

// Each request gets an empty list. The void matters because Vitest takes a function returned by
// such a hook for a cleanup.
beforeEach(() => void scriptFetch(() => Response.json([])));

/**
 * Both spies are shared by the tests, and nothing in this file resets them. The check for exactly
 * one call of onReadAgain holds as long as no other test here presses Retry.
 */
const onZoom = vi.fn();
const onReadAgain = vi.fn();

/**
 * The split is controlled from outside the tab, so this wrapper keeps it in state; with a fixed
 * value the slider couldn't move. The given props are spread last and can replace any default, and
 * the direction is set on the wrapper because the comparison mirrors itself in Arabic.
 */
function Plan({ isAr = false, ...given }: Partial<PlanTabProps>) {
  const [compareSplit, onCompareSplit] = useState(62);
  return (
    <div dir={isAr ? "rtl" : "ltr"} style={{ width: 360 }}>
      <PlanTab
        isAr={isAr}
        t={isAr ? ar : en}
        planLite={null}
        regimens={[]}
        advice={[]}
        shownAlbumImages={[]}
        galleryImages={[]}
        failedAlbumReads={0}
        isReading={false}
        {...{ onReadAgain, compareSplit, onCompareSplit, onZoom }}
        {...given}
      />
    </div>
  );
}

test.each([false, true])(
  "beside each name lies its own photo, and the line follows the slider, in Arabic: %j",
  async (isAr) => {
    const t = isAr ? ar : en;
    // The series runs from old to new, so red is before and blue is now. Gray lies between them
    // and must not be picked for either side.
    await render(<Plan isAr={isAr} shownAlbumImages={[image("red"), image("gray"), image("blue")]} />);
    const photo = (name: string) => page.getByRole("img", { name, exact: true }).element();
    await expect.poll(() => getComputedStyle(photo(t.now)).backgroundImage).toContain("blue");
    expect(getComputedStyle(photo(t.before)).backgroundImage).toContain("red");

    const slider = page.getByRole("slider", { name: t.compareAria });
    const box = slider.element().getBoundingClientRect();
    /** The photo that is seen at this place of the frame. */
    const seenAt = (x: number) => {
      // Asks for the topmost element just above the lower edge of the frame, and its label names
      // the photo. The frame is measured anew at each call, so scrolling in between does no harm.
      const frame = photo(t.now).getBoundingClientRect();
      return document.elementFromPoint(x, frame.bottom - 10)?.getAttribute("aria-label");
    };
    // Points outside the window have no element, so the slider must be in view before anything is
    // asked. The box was measured earlier, but only its horizontal edges and its size are used,
    // and vertical scrolling changes neither.
    slider.element().scrollIntoView({ block: "center" });
    for (const name of [t.before, t.now]) {
      // The middle of each label must lie over the photo that it names, already at the starting
      // split of 62.
      const label = photo(name).firstElementChild?.getBoundingClientRect() ?? new DOMRect();
      expect(seenAt(label.left + label.width / 2)).toBe(name);
    }

    // A quarter of the way from the left in both languages. On a box of 320 pixels that is 80, and
    // the points at 65 and 95 must show different photos.
    const place = box.width / 4;
    await slider.click({ position: { x: place, y: box.height / 2 } });
    // The sides swap with the reading direction: the older photo is on the left in English and on
    // the right in Arabic.
    const [left, right] = isAr ? [t.now, t.before] : [t.before, t.now];
    await expect
      .poll(() => [seenAt(box.left + place - 15), seenAt(box.left + place + 15)])
      .toEqual([left, right]);
    // The dividing line is the element right after the newer photo. It may be up to 15 pixels off
    // the pressed place.
    const line = photo(t.now).nextElementSibling?.getBoundingClientRect().left ?? 0;
    expect(Math.abs(line - box.left - place)).toBeLessThan(15);

    // At the ends one photo fills the whole frame, whatever the direction: at 0 it is the older
    // one, at 100 the newer one.
    await slider.fill("0");
    expect([seenAt(box.left + 10), seenAt(box.right - 10)]).toEqual([t.before, t.before]);
    await slider.fill("100");
    expect([seenAt(box.left + 10), seenAt(box.right - 10)]).toEqual([t.now, t.now]);
  },
);

test("photos show the dentist's marks, and a press opens all of the gallery at that photo, without them", async () => {
  const circle = { kind: "ellipse", color: "danger", w: 0.01, cx: 0.5, cy: 0.5, rx: 0.2, ry: 0.2 } as const;
  const marked = image("blue", { caption: "Tooth 16", annotations: [circle] });
  await render(
    <Plan galleryImages={[image("red"), marked]} shownAlbumImages={[marked]} failedAlbumReads={2} />,
  );
  // One ellipse in the gallery and one in the timeline. A single album photo is too few for the
  // comparison, so that adds none.
  await expect.poll(() => document.querySelectorAll("ellipse[stroke]").length).toBe(2);
  expect(document.querySelector("[data-gallery-item=red] ellipse")).toBeNull();
  expect(document.querySelector("[data-portal-photos-partial='2']")).toMatchTextContent(/^Some photos/);

  // The gallery comes before the timeline, so the buttons are red in the gallery, blue in the
  // gallery, then blue in the timeline. The second one is thus the marked gallery photo.
  await userEvent.click(page.getByRole("button", { name: en.zoomOpen }).nth(1));
  // The viewer gets both photos of the gallery, though one was pressed, and neither carries
  // annotations. The one without a caption is named after the gallery.
  const photos = [
    { src: picture("red"), alt: "Gallery" },
    { src: picture("blue"), alt: "Tooth 16" },
  ];
  expect(onZoom).toHaveBeenLastCalledWith(photos, 1);
});

test("photos that couldn't be loaded don't count as none", async () => {
  const { rerender } = await render(<Plan />);
  // Matches either message, so one count covers both places: two when nothing was shared, none
  // once an album has failed.
  const empty = page.getByText(en.galleryEmpty).or(page.getByText(en.timelineEmpty));
  expect(empty.elements()).toHaveLength(2);
  await rerender(<Plan failedAlbumReads={1} />);
  await expect.element(page.getByRole("status")).toMatchTextContent(/^Some photos/);
  expect(empty.elements()).toHaveLength(0);
  await page.getByRole("button", { name: "Retry" }).click();
  expect(onReadAgain).toHaveBeenCalledOnce();
});

test.each([false, true])(
  "a medicine whose time is over isn't called current, in Arabic: %j",
  async (isAr) => {
    const t = isAr ? ar : en;
    // The cast allows a medicine with just the fields that matter here. In Baghdad's summer time
    // of three hours ahead, 22:00 UTC on 1 June is already 01:00 on 2 June.
    const medicine = (drugName: string, duration: string) =>
      ({ id: drugName, drugName, duration, since: "2025-06-01T22:00:00.000Z" }) as SharedRegimen;
    await render(
      <Plan isAr={isAr} regimens={[medicine("Amoxicillin", "5 days"), medicine("Vitamin D", "")]} />,
    );
    // The list follows its heading directly, which holds only while both are siblings without a
    // wrapper around the pair.
    const under = (title: string) =>
      page.getByRole("heading", { name: title, exact: true }).element().nextElementSibling;
    // By the clinic's calendar, it was the day after.
    const [earlier, over, since] = isAr
      ? ["أدوية سابقة", "من ٢ حزيران ٢٠٢٥، وانتهت المدة", "منذ ٢ حزيران ٢٠٢٥"]
      : ["Earlier medications", "from 2 June 2025, now over", "since 2 June 2025"];
    // Without a duration there is no end to reach, so Vitamin D stays current, however long ago it
    // began. Five days from June 2025 are over.
    expect(under(t.medsTitle)).toMatchTextContent(`Vitamin D${since}`);
    expect(under(earlier)).toMatchTextContent(`${over}`);
    expect(under(earlier)).toMatchTextContent(/^Amoxicillin/);
  },
);

test("texts of staff keep their lines and say in which language they are", async () => {
  // The same Arabic text stands in the English field too, so the page is English while the text is
  // not. Its language and direction must come from its own letters.
  const plan = "رفع الجهاز\nثم المثبّت";
  await render(<Plan planLite={{ planAr: plan, planEn: plan, nextAr: "", nextEn: "" }} />);
  const text = page.getByText("رفع الجهاز").element() as HTMLElement;
  // biome-ignore lint/performance/useDomNodeTextContent: only this has the lines as they are drawn
  expect([text.innerText, text.lang, text.dir]).toEqual([plan, "ar", "rtl"]);
  // A plan doesn't silence the messages of the other sections, which still say that they have
  // nothing.
  await expect.element(page.getByText(en.guidanceEmpty)).toBeVisible();
  await expect.element(page.getByText(en.timelineEmpty)).toBeVisible();
});
