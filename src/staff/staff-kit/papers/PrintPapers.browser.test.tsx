/*
 * Follows the print buttons in a real browser, from the press through the choice to the paper that
 * opens, and measures the layout in a narrow place. The papers themselves are replaced by a line
 * of text, so only the props that reach them are checked. The global stylesheet is loaded because
 * positions and widths are measured.
 */
import "../../../shell/boot/global.css";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { PrintPapers } from "./PrintPapers.tsx";

vi.mock("./LatePaper.tsx", () => ({
  // Props that are missing drop out of the text, so an invoice reads "invoice v1".
  LatePaper: ({ name, initialMode, visitId }: Record<string, string>) => (
    <output>{[name, initialMode, visitId].filter(Boolean).join(" ")}</output>
  ),
}));

const button = (name: string | RegExp) => page.getByRole("button", { name });
const paper = page.getByRole("status").and(page.getByText(/^(prescription|invoice)/));

test("each button opens its paper, the one for prescriptions after a choice", async () => {
  await renderStaff(<PrintPapers patientId="p1" visitId="v1" />);
  const entry = button("Print prescription");
  await entry.click();
  await expect.element(page.getByRole("dialog", { name: "Choose what to print" })).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.element(entry).toHaveFocus();
  expect(paper.elements()).toEqual([]);

  await entry.click();
  // The title and the small line under it must start at the same left edge.
  const sides = ["Print report (large)", "A4 · full status report"].map(
    (text) => page.getByText(text).element().getBoundingClientRect().left,
  );
  expect(sides[0]).toBe(sides[1]);
  await button(/Print report/).click();
  await expect.element(paper).toMatchTextContent("prescription report");
  expect(page.getByRole("dialog").elements()).toEqual([]);

  await button("Print invoice").click();
  await expect.element(paper.last()).toMatchTextContent("invoice v1");
});

test("where there is little room for large text, both buttons can still be read", async () => {
  await renderStaff(
    <div style={{ width: 220 }}>
      <PrintPapers patientId="p1" />
    </div>,
  );
  const group = page.getByRole("group").element();
  expect(group.scrollWidth).toBeLessThanOrEqual(group.clientWidth);
});
