/*
 * Mounts section cards in a real browser, because the checks depend on laid-out positions and on
 * which element a press would hit. Every card stays folded, so its header alone is under test:
 * where the arrow sits, what the buttons are called, where a press lands and what a failed read
 * shows. The cards get their staff context from `renderStaff`, which also takes the replaced read
 * in the last test.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { SectionActions } from "./SectionActions.tsx";
import { SectionCard } from "./SectionCard.tsx";

/**
 * The handlers do nothing, so a card stays folded whatever is pressed. `SectionActions` takes its
 * pin props from here too.
 */
const fold = { open: false, onToggleSection: () => {}, pinned: false, onTogglePin: () => {} };

test("on a phone the arrow stands beside the title, however long it is and whatever else the header has", async () => {
  await page.viewport(360, 700);
  await renderStaff(
    <>
      <SectionCard {...fold} title="Repeated visits details" badge={<span>14 visits</span>} reads={[]}>
        {null}
      </SectionCard>
      <SectionCard
        {...fold}
        title="Prosthodontics"
        badge={<span>9 / 9 fields</span>}
        actions={<SectionActions {...fold} section="Prosthodontics" onAddField={() => {}} />}
        reads={[]}
      >
        {null}
      </SectionCard>
    </>,
  );
  const middleOf = (element: Element) => {
    const { top, bottom } = element.getBoundingClientRect();
    return (top + bottom) / 2;
  };
  // The name matches in part, so this finds "Expand section: Prosthodontics" as well.
  const arrows = page.getByRole("button", { name: "Expand section" });
  // `elements()` doesn't wait, so the poll holds the measuring back until both cards are there.
  await expect.poll(() => arrows.elements().length).toBe(2);
  for (const [at, title] of ["Repeated visits details", "Prosthodontics"].entries()) {
    const heading = page.getByRole("heading", { name: title }).element();
    // Middles are compared, as the arrow and the heading may differ in height.
    expect(Math.abs(middleOf(arrows.elements()[at] as Element) - middleOf(heading))).toBeLessThan(12);
  }
});

test("each button says which section it is for", async () => {
  const titles = ["Mx", "Notes"];
  await renderStaff(
    titles.map((title) => (
      <SectionCard key={title} {...fold} title={title} reads={[]}>
        {null}
      </SectionCard>
    )),
  );
  for (const title of titles) {
    for (const name of ["Pin to featured", "Expand section"])
      await expect.element(page.getByRole("button", { name: `${name}: ${title}` })).toBeVisible();
  }
});

test.each([360, 1280])(
  "a press between a section's title and its buttons folds it, and the buttons keep theirs: %i px",
  async (width) => {
    await page.viewport(width, 700);
    await renderStaff(
      <SectionCard
        {...fold}
        title="Mx"
        badge={<span>45,000</span>}
        controls={<button type="button">Edit</button>}
        reads={[]}
      >
        {null}
      </SectionCard>,
    );
    // Without `exact`, "Pin to featured: Mx" and "Expand section: Mx" would match too.
    const title = page.getByRole("button", { name: "Mx", exact: true });
    const total = page.getByText("45,000");
    await expect.element(total).toBeVisible();
    /** What a press reaches `beyond` the middle of it. */
    const pressed = (place: typeof title, beyond = 0) => {
      const { x, y, width, height } = place.element().getBoundingClientRect();
      return document.elementFromPoint(x + width / 2 + beyond, y + height / 2);
    };
    // The badge itself and a point 45 px right of its middle both have to reach the title's
    // button, which does the folding.
    expect([pressed(total), pressed(total, 45)]).toEqual([title.element(), title.element()]);
    for (const name of ["Pin to featured", "Edit", "Expand section"]) {
      const button = page.getByRole("button", { name });
      // The topmost element may be the icon inside the button, hence `contains`.
      expect(button.element().contains(pressed(button))).toBe(true);
    }
  },
);

function FoldedVisits() {
  // After a failed first read `last` is undefined, so there is no badge and the card's own notice
  // takes its place. A count of 0 would show nothing either, which is why the failure needs words.
  const visits = useClinicRead("getVisits", "p1");
  return (
    <SectionCard {...fold} title="Visits" badge={visits.last?.length} reads={[visits]}>
      {null}
    </SectionCard>
  );
}

test("a folded section whose records can't be read isn't taken for an empty one", async () => {
  const getVisits = () => Promise.reject(staffFailure("/visits", 500));
  await renderStaff(<FoldedVisits />, { db: { getVisits } });
  await expect.element(page.getByText("Couldn’t be read")).toBeVisible();
});
