/*
 * Mounts the strip of pinned sections in a real browser page inside a chart fixture and reads what
 * its tiles say. Pins and position go into localStorage before each render, the fixture's `db`
 * overrides supply the records, and the assertions poll because those records arrive
 * asynchronously. The first tests compare tile texts; the later ones follow the overflow menu, the
 * move between top and bottom, unpinning, and where the keyboard focus lands. One `onJump` spy is
 * shared by the whole file, so it is cleared before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import type { Note } from "../../../../data/records/chart.ts";
import type { PlanStep, Visit } from "../../../../data/records/patients.ts";
import { staffFailure } from "../../../../data/requests/request-errors.ts";
import { sectionInstances } from "../../../../data/tables/section-instances.ts";
import { NO_TEXTS } from "../../../../data/tables/visit-texts.ts";
import { useChart } from "../chart-context.tsx";
import { renderInChart } from "../chart-fixture.tsx";
import { FeaturedStrip } from "./FeaturedStrip.tsx";
import { usePinnedPlace } from "./pinned-place.ts";
import { usePinnedSections } from "./pinned-sections.ts";
import "../../../../shell/boot/global.css";

const onJump = vi.fn();

/**
 * Wires the strip to its hooks. It has to be a component of its own because `useChart` and the
 * pinned hooks run during render, inside the context that `renderInChart` provides.
 */
function Strip() {
  const sections = usePinnedSections();
  const { patient, baseline, sectionLabels } = useChart().records;
  const instances = sectionInstances({
    patient: patient.last,
    baseline: baseline.last,
    labels: sectionLabels.last ?? [],
    hidden: [],
  });
  return (
    <FeaturedStrip
      place={usePinnedPlace(sections)}
      sections={sections}
      instances={instances}
      onJump={onJump}
    />
  );
}

/**
 * Call it before rendering: `usePinnedSections` reads the storage once, for its initial state, and
 * doesn't see a later write.
 */
const pin = (...keys: string[]) => localStorage.setItem("dc_featured", JSON.stringify(keys));
/**
 * A tile holds two buttons, and this finds the first, which leads to the section. The text
 * compared below therefore leaves out the unpin button.
 */
const tile = (key: string) => document.querySelector(`[data-featured-panel="${key}"] > button`);
const tiles = () => document.querySelectorAll("[data-featured-panel]").length;

const visit = (id: string, visitDate: string) =>
  ({ ...NO_TEXTS, id, visitDate, visitType: "new_category" }) as Visit;
const step = (stage: PlanStep["stage"], title: string, archivedAt: string | null = null) =>
  ({ id: title + stage, stage, title, archivedAt }) as PlanStep;
const note = (body: string, createdAt: string) => ({ id: body, body, createdAt }) as Note;
/**
 * Newest first, the order that the visits tile counts on when it takes the first entry as the
 * latest. The middle visit has no date, and none of them has any text.
 */
const THREE = [visit("c", "2025-03-09T09:00:00Z"), visit("b", ""), visit("a", "2025-01-02T09:00:00Z")];
const WRITTEN = { ...visit("a", "2025-01-02T09:00:00Z"), notes: "16 opened" };
/**
 * Findings are kept per examination: the first one of a section under its plain id, a later one
 * under an id with a suffix. The two overjets differ, so a tile that read the wrong entry would
 * show 6 mm.
 */
const OVERJET = {
  ortho: { overjet: "6 mm" },
  "ortho::v2": { overjet: "3 mm", overbite: "2 mm", molar: "I" },
};

// Stored pins, position and viewport would otherwise carry over from one test to the next.
beforeEach(async () => {
  localStorage.clear();
  onJump.mockClear();
  await page.viewport(1000, 800);
});

// The expected text is the tile's `textContent`, so title, tag and values run together without
// spaces: "Now" and "Root canal" become "NowRoot canal".
test.each<[key: string, lang: "en" | "ar", db: Partial<ClinicData>, text: string]>([
  ["visits", "en", {}, "Repeated visits detailsNo visits yet"],
  ["visits", "en", { getVisits: async () => THREE.slice(2) }, "Repeated visits details1st visit·02/01/2025"],
  ["visits", "ar", { getVisits: async () => THREE.slice(2) }, "الزياراتأول زيارة·02/01/2025"],
  ["visits", "en", { getVisits: async () => [WRITTEN] }, "Repeated visits details1 visit·02/01/2025"],
  ["visits", "en", { getVisits: async () => THREE }, "Repeated visits details2 visits·09/03/2025"],
  ["visits", "ar", { getVisits: async () => THREE }, "الزياراتزيارتان·09/03/2025"],
  ["mx", "en", { getVisits: async () => THREE.slice(1) }, "Mx2 invoices0 lines"],
  [
    "mx",
    "en",
    {
      // The sum is 50 + 10 = 60: the cost "?" adds nothing, though its line still counts among the
      // three. The entry `gone` belongs to no visit of this patient, so its 999 stays out of both
      // the sum and the count.
      getVisits: async () => THREE,
      getMx: async () =>
        ({
          c: { procedures: [{ cost: 50 }, { cost: "?" }], drugs: [{ cost: 10 }] },
          gone: { procedures: [{ cost: 999 }], drugs: [] },
        }) as never,
    },
    "MxCharged 60K IQD3 invoices3 lines",
  ],
  [
    "summary",
    "en",
    { getPlanSteps: async () => [step("next", "Crown"), step("current", "Root canal")] },
    "Patient summaryNowRoot canal",
  ],
  [
    "summary",
    "en",
    { getPlanSteps: async () => [step("next", "Crown"), step("current", "Old", "2025")] },
    "Patient summaryNextCrown",
  ],
  [
    "summary",
    "en",
    { getPlanSteps: async () => [step("next", "Crown"), step("current", "")] },
    "Patient summaryLiving status",
  ],
  [
    "notes",
    "ar",
    {
      // The latest note stands in the middle of the list, so the tile must go by `createdAt` and
      // not by the order of arrival.
      getAnnotations: async () => [
        note("قديمة", "2025-01-01"),
        note("جديدة", "2025-02-01"),
        note("أقدم", "2024-01-01"),
      ],
    },
    "ملاحظات واستفسارات3 ملاحظات·جديدة",
  ],
  ["notes", "en", { getAnnotations: () => Promise.reject(staffFailure("/notes", 503)) }, "Notes & queries…"],
  [
    "sp:chart",
    "en",
    { getTeeth: async () => ["ok", "watch", "ok", "problem"].map((status) => ({ status })) as never },
    "Dental chartProblem 1Watch 1Sound 2",
  ],
  ["sp:chart", "ar", { getTeeth: async () => [{ status: "watch" }] as never }, "مخطط الأسنانتحت المراقبة 1"],
  ["sp:chart", "en", {}, "Dental chartNothing recorded yet"],
  [
    "baseline",
    "en",
    { getBaseline: async () => ({ patientId: "p1", chiefComplaint: "Pain" }) },
    "Baseline historyCCPain",
  ],
])("the tile of %s in %s", async (key, lang, db, text) => {
  pin(key);
  await renderInChart(<Strip />, { lang, db });
  await expect.poll(() => tile(key)?.textContent).toBe(text);
});

// Of the five bookings only the one in 3 days qualifies: 9 days is later, 1 day belongs to another
// patient, 2 days is canceled, and -4 days is past.
test("the next booked visit comes before the count, with its time; a missed one and another patient's don't count", async () => {
  const at = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString();
  const booking = (days: number, status: string, patientId = "p1") => ({
    id: `${days}`,
    patientId,
    slotStart: at(days),
    status,
  });
  const bookings = [
    booking(9, "booked"),
    booking(1, "booked", "p2"),
    booking(2, "canceled"),
    booking(3, "booked"),
    booking(-4, "booked"),
  ];
  pin("visits");
  await renderInChart(<Strip />, {
    db: { listReservations: async () => bookings as never, getVisits: async () => THREE },
  });
  // The pattern ends with the date, so a visit count after the booking would fail the test.
  await expect.poll(() => tile("visits")?.textContent).toMatch(/in 3 days[\d:]+ [AP]M[\d/]+$/);
});

test("a later examination has a tile with its own findings; one that this chart doesn't have has none", async () => {
  pin("sp:ortho::v2", "sp:endo", "visits");
  const getBaseline = async () => ({ patientId: "p1", specialty: OVERJET });
  await renderInChart(<Strip />, { db: { getBaseline } });
  await expect.poll(() => tile("sp:ortho::v2")?.textContent).toContain("3 mm");
  // Counted only after the finding has appeared: while the records load, a tile may still hold the
  // place of an examination that the chart turns out not to have.
  expect(tiles()).toBe(2);
});

test("what has no room lies in a menu; a choice there leads to the section", async () => {
  await page.viewport(390, 800);
  localStorage.setItem("dc_featured_pos", "bottom");
  pin("visits", "mx", "notes");
  await renderInChart(<Strip />);
  await expect.poll(tiles).toBe(1);
  // A phone has no place at the bottom, whatever was chosen on a larger screen.
  expect(document.querySelector("[data-featured-pos-toggle], [data-role=featured-band]")).toBeNull();
  await page.getByRole("button", { name: "More featured" }).click();
  await expect.element(page.getByRole("menuitem", { name: "Mx" })).toHaveFocus();
  // The strip shows `visits`, so the menu holds `mx` and `notes`, with the focus on `mx`. One step
  // down reaches `notes`.
  await userEvent.keyboard("{ArrowDown}{Enter}");
  expect(onJump.mock.calls).toEqual([["notes"]]);
  expect(page.getByRole("menu").elements()).toEqual([]);
  // The same mounted strip must measure itself again and take the tiles back out of the menu.
  await page.viewport(1000, 800);
  await expect.poll(tiles).toBe(3);
});

test("the strip moves to the other end, and sections leave it; the device remembers both", async () => {
  pin("mx", "notes");
  await renderInChart(<Strip />);
  await page.getByRole("button", { name: "Move to the bottom" }).click();
  const back = page.getByRole("button", { name: "Move to the top" });
  await expect.element(back).toBeVisible();
  await page.getByRole("button", { name: "Unpin from featured: Mx" }).click();
  // The focus goes to the tile that follows the removed one; after the last tile is gone, it goes
  // to the button that moves the strip.
  await expect.element(page.getByRole("button", { name: /^Notes & queries/ })).toHaveFocus();
  expect(document.querySelector("[data-role=featured-band]")).not.toBeNull();
  await page.getByRole("button", { name: "Unpin from featured: Notes & queries" }).click();
  await expect.element(page.getByText(/Pin a section/)).toBeVisible();
  await expect.element(back).toHaveFocus();
  // An emptied strip is stored as an empty list. Without that entry the next visit would bring the
  // default pins back.
  expect([localStorage.getItem("dc_featured_pos"), localStorage.getItem("dc_featured")]).toEqual([
    "bottom",
    "[]",
  ]);
});
