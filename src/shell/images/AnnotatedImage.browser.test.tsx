/*
 * Draws marks in a real browser and measures where they end up, since the layout and the cascade
 * decide that and not the markup alone. The first tests use the layer by itself at a tenth of the
 * picture's size, through a helper that gives each mark's box relative to the drawing. The last
 * two go through the whole thumbnail, where the marks wait for the photo's load event to tell its
 * natural size. There, a failed load is remembered until somebody opens the photo, and then leads
 * to a new address.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { MarkShape } from "../../data/records/media.ts";
import { AnnotatedImage } from "./AnnotatedImage.tsx";
import { AnnotationLayer } from "./AnnotationLayer.tsx";

/**
 * A picture twice as wide as high, so that a square box has to crop it. As a data address it loads
 * without a server.
 */
const WIDE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="4000" height="2000"/>')}`;
const mark = (shape: Partial<MarkShape>): MarkShape => ({
  kind: "ellipse",
  color: "danger",
  w: 0.006,
  ...shape,
});

/** How the drawn marks lie in a picture of 400 × 200 on the screen. */
async function drawn(...shapes: Partial<MarkShape>[]) {
  const { container } = await render(
    <div style={{ position: "relative", width: 400, height: 200 }}>
      <AnnotationLayer shapes={shapes.map(mark)} nw={4000} nh={2000} />
    </div>,
  );
  // Without a drawing the list below is empty too, so the zeros of the empty rectangle reach no
  // result.
  const origin = container.querySelector("svg")?.getBoundingClientRect() ?? new DOMRect();
  // A stroked mark is a group with its wider edge first and the line itself last, while a text
  // stands alone. The matches come in document order, so the results can be taken apart in the
  // order of the given shapes.
  return [...container.querySelectorAll<SVGGraphicsElement>("svg > text, svg > g > :last-child")].map(
    (element) => {
      const { left, top, width, height } = element.getBoundingClientRect();
      return { element, x: left - origin.left, y: top - origin.top, width, height };
    },
  );
}

test("marks lie on their places in the picture, whatever their kind", async () => {
  const [circle, stroke, arrow, latin, arabic] = await drawn(
    { cx: 0.5, cy: 0.5, rx: 0.1, ry: 0.2 },
    {
      kind: "freehand",
      pts: [
        [0.25, 0.5],
        [0.75, 0.5],
      ],
    },
    { kind: "arrow", from: [0.1, 0.1], to: [0.5, 0.1] },
    { kind: "text", x: 0.5, y: 0.5, text: "Caries" },
    { kind: "text", x: 0.5, y: 0.5, text: "12 تسوس" },
  );
  // A precision of -0.5 allows a difference of 10^0.5 / 2, about 1.6 pixels.
  const near = (value: number) => expect.closeTo(value, -0.5);
  // The middle is at 0.5 × 400 = 200 and 0.5 × 200 = 100. Both radii are 40, as 0.1 is taken of
  // the width and 0.2 of the height, so the box begins at 160 and 60.
  expect(circle).toMatchObject({ x: near(160), y: near(60), width: near(80), height: near(80) });
  expect(stroke).toMatchObject({ x: near(100), width: near(200) });
  expect(arrow).toMatchObject({ x: near(40), width: near(160) });
  expect(latin).toMatchObject({ x: near(200) });
  // Arabic runs leftwards from its place, so its right edge lies at 200, even though the text
  // begins with digits.
  expect((arabic?.x ?? 0) + (arabic?.width ?? 0)).toEqual(near(200));
});

test("a mark that lacks something is left out, and the others are drawn", async () => {
  // The first four each lack a second point, an end, a radius or a height. The last two are
  // complete but have values out of range, which are replaced or cut.
  const marks = await drawn(
    { kind: "freehand", pts: [[0.5, 0.5]] },
    { kind: "arrow", from: [0.1, 0.1] },
    { cx: 0.5, cy: 0.5, rx: 0.1 },
    { kind: "text", x: 0.5, text: "?" },
    { cx: 0.5, cy: 0.5, rx: 0, ry: 0.1, w: 0, color: "blue" as "ink" },
    { kind: "text", x: 0, y: 0.5, text: "x".repeat(350) },
  );
  expect(marks.map(({ element }) => element.tagName)).toEqual(["ellipse", "text"]);
  const [line, label] = marks.map(({ element }) => element);
  expect(line).toHaveAttribute("stroke", "var(--ink)");
  // A width of 0 counts as not given: 0.004 × 4000 = 16. The radius of 0 becomes 1 in the same
  // way, so that the ellipse doesn't vanish.
  expect(line).toHaveAttribute("stroke-width", "16");
  expect(line).toHaveAttribute("rx", "1");
  expect(label?.textContent).toHaveLength(300);
});

test("a mark stands out from pictures of its own colour by an edge beneath it", async () => {
  const [circle] = await drawn({ cx: 0.5, cy: 0.5, rx: 0.1, ry: 0.2, color: "ink" });
  const line = circle?.element as Element;
  const edge = line.previousElementSibling as Element;
  expect(edge.getAttribute("rx")).toBe(line.getAttribute("rx"));
  // The edge gets its colour from the stylesheet and not from an attribute, so the computed styles
  // are compared. The widths are 1.8 × 24 = 43.2 and 24.
  const [under, over] = [edge, line].map((element) => getComputedStyle(element));
  expect(Number.parseFloat(under?.strokeWidth ?? "")).toBeGreaterThan(
    Number.parseFloat(over?.strokeWidth ?? ""),
  );
  expect(under?.stroke).not.toBe(over?.stroke);
});

// To cover 100 × 100, the photo is scaled by 100 / 2000 = 0.05 to 200 × 100, and loses 50 on
// either side. The middle mark runs from 90 to 110 in it, so from 40 to 60 in the box. The other
// ends at 20, which is 30 left of the box. A line of 1.5 pixels on the screen is 1.5 / 0.05 = 30
// in the photo, more than the mark's own 24.
test("a square thumbnail of a wide photo cuts the marks off with the photo, and opens by click and key", async () => {
  const open = vi.fn();
  const around = vi.fn();
  await render(
    // biome-ignore lint/a11y/noStaticElementInteractions: a row that opens on a click
    <div onClick={around} onKeyDown={around}>
      <AnnotatedImage
        src={WIDE}
        alt="Tooth"
        annotations={[
          mark({ cx: 0.5, cy: 0.5, rx: 0.05, ry: 0.1 }),
          mark({ cx: 0.05, cy: 0.5, rx: 0.05, ry: 0.1 }),
        ]}
        style={{ width: 100, height: 100 }}
        onActivate={open}
        activateLabel="Open this photo"
      />
    </div>,
  );
  const trigger = page.getByRole("button", { name: "Open this photo" });
  const box = trigger.element().getBoundingClientRect();
  const marks = () => [...trigger.element().querySelectorAll("svg > g > :last-child")];
  await expect.poll(() => marks().length).toBe(2);
  const [middle, beyond] = marks().map((one) => one.getBoundingClientRect());
  expect(middle?.left).toBeCloseTo(box.left + 40, 0);
  expect(middle?.width).toBeCloseTo(20, 0);
  expect(beyond?.right).toBeLessThan(box.left);
  // 1.5 pixels on the screen, though the mark was drawn thinner
  expect(marks()[0]).toHaveAttribute("stroke-width", "30");

  await trigger.click();
  // Enter and the space bar each open it once, which makes three with the click. The row around it
  // must hear none of them, or it would open as well.
  await userEvent.keyboard("{Enter} ");
  expect(open).toHaveBeenCalledTimes(3);
  expect(around).not.toHaveBeenCalled();
});

test("a thumbnail that could not be loaded is asked for again when somebody opens it", async () => {
  const src = "/api/staff/media/lost/file";
  const open = vi.fn();
  await render(<AnnotatedImage src={src} alt="Tooth" annotations={[]} onActivate={open} />);
  await expect.poll(() => document.querySelector("[data-authed-img-failed]")).toBeTruthy();
  // Without a label of its own, the button is named after the picture's alternative text.
  await page.getByRole("button", { name: "Tooth" }).click();
  expect(open).toHaveBeenCalledOnce();
  // The browser lists requests with their full address, so path and query are compared apart from
  // the host. The changed query is what makes the second request a new one.
  const asked = () => performance.getEntriesByType("resource").map(({ name }) => new URL(name));
  await expect
    .poll(() => asked().flatMap(({ pathname, search }) => (pathname === src ? [search] : [])))
    .toEqual(["", "?retry=1"]);
});
