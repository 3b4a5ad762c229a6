/*
 * Drives the allergy banner in a real browser, mostly inside a chart whose getBaseline is faked,
 * and checks what it says, how loud it is and where it stands. Each test sets the text that
 * getBaseline returns, waits until the banner shows it, and then acts as staff would: hiding,
 * editing, scrolling, tabbing, or coming back after a break. Tests that need the text to change
 * keep it in a variable that getBaseline reads at every call, so a new value shows only once the
 * chart has read again. Absence is checked with elements(), which answers at once, so something
 * visible has to be awaited first.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import { signIn } from "../../../../data/offline/device/device-fixture.ts";
import { OfflineReadUnavailableError } from "../../../../data/offline/reads/read-signals.ts";
import { markReachable, markUnreachable } from "../../../../data/offline/sync-status.ts";
import { staffFailure } from "../../../../data/requests/request-errors.ts";
import { WHOLE } from "../../../../kit/in-view-fixture.ts";
import { type Given, SESSION } from "../../../workspace/staff-fixture.tsx";
import { OPEN, renderInChart } from "../chart-fixture.tsx";
import { AdviceRxCard } from "./AdviceRxCard.tsx";
import { AllergyBanner } from "./AllergyBanner.tsx";
import "../../../../shell/boot/global.css";
import "../../../workspace/layout/StaffShellLayout.module.css";
import { comeBack } from "../../../../kit/come-back-fixture.ts";

// A hidden banner is remembered in browser storage, so without this one test's choice would hide
// the banner in the next.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

const banner = page.getByRole("region", { name: "Drug allergy" });
/**
 * A name given as a string matches a part of the accessible name, so this finds the chip although
 * its label goes on with a colon and the allergy itself.
 */
const chip = page.getByRole("button", { name: "Allergy warning minimized — tap to expand" });
/**
 * Matches both labels, "Show allergy banner" and "Minimize allergy banner". It stands on the
 * prescription card, not in the banner.
 */
const toggle = page.getByRole("checkbox", { name: /allergy banner/ });

/** The chart with its banner and the card that has the toggle. */
async function open(drugAllergy: string, given: Given = {}) {
  // Entries of given.db are spread after this one, so a test that brings its own getBaseline
  // replaces it, and the drugAllergy argument then counts for nothing.
  const db: Partial<ClinicData> = { getBaseline: async () => ({ patientId: "p1", drugAllergy }) };
  const view = await renderInChart(
    <>
      <AllergyBanner />
      <AdviceRxCard {...OPEN} />
    </>,
    { ...given, db: { ...db, ...given.db } },
  );
  // Waits for the card, because several tests look for its toggle right afterwards without
  // waiting.
  await expect.element(page.getByRole("heading", { name: "Prescription" })).toBeVisible();
  return view;
}

// The third column is the toggle's label, and null means that there must be no toggle. A mild
// reaction may be minimized, an anaphylactic one may not. The last row opens like a denial, "No
// known allergies", yet has to be read as a penicillin allergy because of what follows.
test.each([
  ["", "Allergy not recorded — do not assume none", "Show allergy banner"],
  ["NKDA", "No known drug allergy (confirmed)", "Show allergy banner"],
  ["Ibuprofen — GI upset", "Ibuprofen — GI upset", "Minimize allergy banner"],
  ["Anaphylactic reaction to latex", "Anaphylactic reaction to latex", null],
  ["No known allergies except penicillin", "do NOT prescribe amoxicillin", null],
])("the history says %j: the banner says %j, the toggle %j", async (text, said, label) => {
  await open(text);
  await expect.element(banner).toMatchTextContent(said);
  // An empty list, not an error, is what elements() gives when nothing matches, so "no toggle"
  // compares as [] and one toggle as a list with its label.
  const labels = toggle.elements().map((box) => box.closest("label")?.textContent);
  expect(labels).toEqual(label ? [label] : []);
});

test.each([
  ["NKDA", "--card-bg"],
  ["", "--warning"],
  ["Penicillin", "--danger"],
])("only what needs somebody is loud: the history says %j, the ground is %s", async (text, color) => {
  await open(text);
  const { backgroundColor } = getComputedStyle(banner.element());
  // The computed background is a resolved colour, which can't be compared with the name of a
  // custom property. A child that is painted with the property resolves it in the same place in
  // the tree, so both sides come out in the same notation.
  const patch = banner.element().appendChild(document.createElement("i"));
  patch.style.background = `var(${color})`;
  expect(backgroundColor).toBe(getComputedStyle(patch).backgroundColor);
});

test("while the history isn't read nothing is said of allergies, and a failed reading says so", async () => {
  // Stays pending until it is rejected below, which holds the chart in its loading state for as
  // long as the first checks need.
  const reading = Promise.withResolvers<never>();
  let isBack = false;
  const getBaseline = () =>
    isBack ? Promise.resolve({ patientId: "p1", drugAllergy: "" }) : reading.promise;
  await renderInChart(<AllergyBanner />, { db: { getBaseline } });
  await expect.element(page.getByText("Loading…")).toBeVisible();
  expect(page.getByText(/not recorded/).elements()).toEqual([]);
  // Every read before isBack is set gets this same promise, so a repeated read fails as well and
  // the alert stays until the button is pressed.
  reading.reject(new OfflineReadUnavailableError("getBaseline", 0));
  await expect.element(page.getByRole("alert")).toMatchTextContent("Unknown");
  expect(page.getByText(/not recorded/).elements()).toEqual([]);
  isBack = true;
  // A pointer would bring the window to the front first, and then the history is read without a press.
  (page.getByRole("button", { name: "Try again" }).element() as HTMLElement).click();
  await expect.element(page.getByText(/not recorded/)).toBeVisible();
});

// What is hidden belongs to a text, a clinician and a device account. Each step unmounts the chart
// and opens it with one of these changed, so the choice has to come from storage and not from the
// component's state.
test("a hidden banner shows again when the text changes, and to somebody else", async () => {
  const first = await open("NKDA");
  await toggle.click();
  await expect.element(banner).not.toBeInTheDocument();
  await first.unmount();

  // The space at the end doesn't make it another text: the banner stays hidden.
  const second = await open("NKDA ");
  expect(banner.elements()).toEqual([]);
  await second.unmount();

  const changed = await open("Ibuprofen");
  await expect.element(banner).toMatchTextContent("Ibuprofen");
  await changed.unmount();

  // Same patient and same text as the hidden one; only the clinician's id differs.
  const clinician = { ...SESSION.clinician, id: "colleague" };
  const colleague = await open("NKDA", { session: { clinician } });
  await expect.element(banner).toMatchTextContent("No known drug allergy");
  await colleague.unmount();

  // As after the platform's operator, who has sat in the same person's seat.
  signIn("another account");
  // The clinician is the first one again, so only the account on the device can bring the banner
  // back.
  await open("NKDA");
  await expect.element(banner).toMatchTextContent("No known drug allergy");
});

test("a smaller allergy can be made small in this tab, but what it says always shows", async () => {
  const view = await open("Ibuprofen — GI upset");
  await toggle.click();
  await expect.element(chip).toMatchTextContent("Ibuprofen — GI upset");
  // The choice isn't written to localStorage, which other tabs would share and which outlives this
  // one.
  expect(Object.keys(localStorage).filter((key) => key.includes("allergy"))).toEqual([]);
  await chip.click();
  await expect.element(banner).toBeVisible();
  await expect.element(toggle).not.toBeChecked();
  await view.unmount();

  // Plants an entry with the very text of the allergy in both storages. Penicillin has to be shown
  // in full all the same, so a stored choice must not count for an allergy that can't be
  // minimized.
  for (const storage of [localStorage, sessionStorage]) storage["dc_allergy_off:p1"] = "Penicillin";
  await open("Penicillin");
  await expect.element(banner).toMatchTextContent("Penicillin");
});

test("an allergy is recorded in the banner", async () => {
  const updateBaseline = vi.fn(async (patientId: string, changes: object) => ({ patientId, ...changes }));
  // Stands in for the clinic's copy. A save replaces it, so a read after the save returns the new
  // text and not the one that the test began with.
  let sheet = { patientId: "p1", drugAllergy: "" };
  await open("", {
    db: {
      getBaseline: async () => sheet,
      updateBaseline: async (...given) => {
        sheet = { ...sheet, ...(await updateBaseline(...given)) };
        return sheet;
      },
    },
  });
  await page.getByRole("button", { name: "Edit allergy note" }).click();
  await expect.element(page.getByRole("textbox", { name: "Drug allergy" })).toHaveFocus();
  await page.getByRole("textbox", { name: "Drug allergy" }).fill("Penicillin");
  await banner.getByRole("button", { name: "Save" }).click();
  await expect.element(banner).toMatchTextContent("do NOT prescribe");
  await expect.element(page.getByRole("button", { name: "Edit allergy note" })).toHaveFocus();
  // Along with the new text goes the one that the editor had seen before, as a list for each
  // field.
  expect(updateBaseline.mock.calls).toEqual([
    ["p1", { drugAllergy: "Penicillin", seen: { drugAllergy: [""] } }],
  ]);
  // The text is a penicillin allergy now, and that has no toggle.
  expect(toggle.elements()).toEqual([]);
});

test.each([
  ["writes in the banner", () => page.getByRole("button", { name: "Edit allergy note" }).click()],
  ["prescribes", () => page.getByRole("button", { name: "+ Add drug" }).click()],
  ["comes back to the page", comeBack],
])("somebody who %s sees the allergy that a colleague has recorded meanwhile", async (_, act) => {
  let drugAllergy = "";
  await open("", { db: { getBaseline: async () => ({ patientId: "p1", drugAllergy }) } });
  // Changes the clinic's copy only. The page goes on showing the old text until the act below
  // makes it read again.
  drugAllergy = "Penicillin";
  await act();
  await expect.element(banner).toMatchTextContent("do NOT prescribe");
  // The first paragraph is the allergy and the second the penicillin warning, so both have to have
  // been brought up to date.
  await expect.element(banner.getByRole("paragraph").first()).toMatchTextContent("Penicillin");
});

// The banner's own place is 2000 px down, far below the window at first and above it after the
// scroll to 3000. It has to be held in sight from both sides.
test("an allergy is in sight before the chart is scrolled, however much stands above it", async () => {
  const db = { getBaseline: async () => ({ patientId: "p1", drugAllergy: "Penicillin" }) };
  await renderInChart(
    <article style={{ height: 4000 }}>
      <div style={{ height: 2000 }} />
      <AllergyBanner />
    </article>,
    { db },
  );
  await expect.element(banner).toBeInViewport(WHOLE);
  window.scrollTo(0, 3000);
  await expect.element(banner).toBeInViewport(WHOLE);
});

test("an allergy that may be an old copy says so, until the clinic has told the present one", async () => {
  let drugAllergy = "Latex";
  let isBroken = false;
  const getBaseline = async () => {
    if (isBroken) throw staffFailure("/baseline", 500);
    return { patientId: "p1", drugAllergy };
  };
  await open("", { db: { getBaseline } });
  const old = banner.getByText("Copy on this device");
  await expect.element(banner).toMatchTextContent("Latex");
  expect(old.elements()).toEqual([]);

  // A failed reading leaves the earlier text in place and marks it as a copy. The next good
  // reading takes the mark away.
  isBroken = true;
  comeBack();
  await expect.element(old).toBeVisible();
  isBroken = false;
  comeBack();
  await expect.element(old).not.toBeInTheDocument();

  markUnreachable();
  await expect.element(old).toBeVisible();
  await toggle.click();
  // No space stands between the two words because they are separate spans in the chip.
  await expect.element(chip).toMatchTextContent("Copy:Latex");
  // The text changes while the banner is minimized. Being reachable again makes the chart read,
  // and the new text opens the banner in full, since the choice was made for the old one.
  drugAllergy = "Penicillin";
  markReachable();
  await expect.element(banner).toMatchTextContent("do NOT prescribe");
  expect(old.elements()).toEqual([]);
});

test("after one failed reading the clinic is asked again by itself", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
  try {
    const getBaseline = vi.fn(async () => ({ patientId: "p1", drugAllergy: "Latex" }));
    // Only the first call fails. Later ones return the sheet, so the text can only come from a
    // second reading that nobody asked for.
    getBaseline.mockRejectedValueOnce(staffFailure("/baseline", 500));
    await renderInChart(<AllergyBanner />, { db: { getBaseline } });
    await expect.element(page.getByRole("alert")).toMatchTextContent("Unknown");
    await vi.advanceTimersByTimeAsync(30_000);
    await expect.element(banner).toMatchTextContent("Latex");
  } finally {
    // In a finally block, because fake timers left behind by a failed check would stall the tests
    // that follow.
    vi.useRealTimers();
  }
});

test("a chart that lies open warns of the allergy that a colleague records, within a minute", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  try {
    let drugAllergy = "NKDA";
    const db = { getBaseline: async () => ({ patientId: "p1", drugAllergy }) };
    await renderInChart(<AllergyBanner />, { db });
    await expect.element(banner).toMatchTextContent("No known drug allergy (confirmed)");
    drugAllergy = "Latex: anaphylaxis";
    // Nothing is pressed and no event is sent: the clock alone, moved by 59 seconds, has to lead
    // to a new reading.
    await vi.advanceTimersByTimeAsync(59_000);
    await expect.element(banner).toMatchTextContent("Latex: anaphylaxis");
  } finally {
    vi.useRealTimers();
  }
});

test("a long allergy says that there is more, and one press shows it whole", async () => {
  await page.viewport(390, 844);
  const lines = ["Ibuprofen", "Latex", "Iodine", "Metronidazole", "Aspirin"];
  const short = await open(lines.slice(0, 3).join("\n"));
  const text = () => banner.getByRole("paragraph").first().element();
  // A clamped text is higher inside than its box. The one pixel allows for rounding of the two
  // heights.
  const isWhole = () => text().scrollHeight <= text().clientHeight + 1;
  const more = banner.getByRole("button", { name: "Show more" });
  // Three short lines are exactly what the banner shows unasked, so nothing is cut and there is no
  // button. The five lines below are cut.
  expect(isWhole()).toBe(true);
  expect(more.elements()).toEqual([]);
  await short.unmount();

  await open(lines.join("\n"));
  await expect.element(more).toBeVisible();
  expect(isWhole()).toBe(false);
  await more.click();
  await expect.poll(isWhole).toBe(true);

  // Minimizing and opening again doesn't cut the text a second time.
  await toggle.click();
  await chip.click();
  await expect.poll(isWhole).toBe(true);
});

test.each([
  [390, "some"],
  [390, "all"],
  [1280, "some"],
])(
  "at a width of %i, with %s of a long allergy, neither the Tab key nor a link leads back to anything behind the banner",
  async (width, shown) => {
    await page.viewport(width, 700);
    const drugAllergy =
      "Ibuprofen: a rash on both arms, and a night in hospital after the second tablet. ".repeat(3);
    await renderInChart(
      <>
        <AllergyBanner />
        <div style={{ paddingBlockStart: 20 }}>
          {[..."abcdefghijklmnop"].map((id) => (
            <p key={id} style={{ height: 80 }}>
              <input aria-label="Note" data-field="" /> <button type="button">Edit</button>
            </p>
          ))}
        </div>
      </>,
      { db: { getBaseline: async () => ({ patientId: "p1", drugAllergy }) } },
    );
    await expect.element(banner).toMatchTextContent("Ibuprofen");
    if (shown === "all") await banner.getByRole("button", { name: "Show more" }).click();
    // Sixteen paragraphs with an input and a button each make 32 stops, in document order.
    const rows = document.querySelectorAll<HTMLElement>("p > :is(input, button[type=button])");
    rows[rows.length - 1]?.focus();
    // From the banner's lower edge to the top of what has the focus. A negative number means that
    // the banner covers it.
    const gaps: number[] = [];
    while (document.activeElement !== rows[0]) {
      await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
      const { top } = (document.activeElement as Element).getBoundingClientRect();
      gaps.push(top - banner.element().getBoundingClientRect().bottom);
    }
    // From the last of the 32 stops back to the first takes 31 presses, so the focus went nowhere
    // else on the way.
    expect(gaps).toHaveLength(31);
    // As links do that open a part of the chart.
    rows[10]?.scrollIntoView();
    // The row was scrolled to the top of the window, where the banner stands, so the gap is
    // positive only if room is kept for the banner.
    gaps.push((rows[10]?.getBoundingClientRect().top ?? 0) - banner.element().getBoundingClientRect().bottom);
    expect(Math.min(...gaps)).toBeGreaterThan(0);
  },
);

test.each([
  [640, 325],
  [320, 256],
])("in a window of %i × %i px the Tab key leads to nothing behind the banner", async (...size) => {
  await page.viewport(...size);
  const buttons = (part: string) =>
    [..."abcdefgh"].map((id) => (
      <button key={id} type="button" style={{ display: "block", height: 44 }}>
        {part} {id}
      </button>
    ));
  await renderInChart(
    <article>
      <header>{buttons("Head")}</header>
      <AllergyBanner />
      <section>{buttons("Visit")}</section>
    </article>,
    { db: { getBaseline: async () => ({ patientId: "p1", drugAllergy: "Penicillin" }) } },
  );
  await expect.element(banner).toMatchTextContent("do NOT prescribe");
  const edit = banner.getByRole("button", { name: "Edit allergy note" }).element();
  // Looks up what lies on top just inside the upper and the lower edge. A point outside the window
  // gives null, which the banner doesn't contain, so that counts as not covered.
  const isCovered = ({ left, top, bottom }: DOMRect) =>
    [top + 1, bottom - 1].some((y) => banner.element().contains(document.elementFromPoint(left + 1, y)));
  const covered: (string | null)[] = [];
  for (const key of ["{Tab}", "{Shift>}{Tab}{/Shift}"]) {
    // Eight buttons above, eight below and the banner's own one make 17 stops, walked forwards and
    // then backwards.
    for (let press = 0; press < 17; press++) {
      await userEvent.keyboard(key);
      const focused = document.activeElement as Element;
      // The banner's own button lies in the banner and would count as covered. Texts are collected
      // so that a failure names the buttons.
      if (focused !== edit && isCovered(focused.getBoundingClientRect())) covered.push(focused.textContent);
    }
  }
  expect(covered).toEqual([]);
});
