/*
 * Drives the viewer with synthetic fingers, wheel turns and real keys, and reads the result from
 * the transform of the picture's wrapper or from the dialog's name. The window is 400 wide and the
 * pictures are 800 × 400, so a whole picture is shown at 400 × 200 with scale 1. Shifts are
 * counted from the middle, as are the points of the touches, so a place p that stays put while the
 * scale goes from 1 to s gives a shift of p − s × p. The last test calls the hook by itself,
 * without a viewer.
 */
import type { SyntheticEvent } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render, renderHook } from "vitest-browser-react";
import "../boot/global.css";
import type { Lang } from "../boot/language.ts";
import { ImageZoomViewer } from "./ImageZoomViewer.tsx";
import { usePanZoom } from "./use-pan-zoom.ts";

/**
 * The title inside each drawing makes the three addresses differ, though the pictures look alike.
 */
const IMAGES = ["One", "Two", "Three"].map((alt) => ({
  alt,
  src: `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="800" height="400"><title>${alt}</title><rect width="800" height="400" fill="teal"/></svg>`)}`,
}));

const BROKEN = [{ src: "data:image/png;base64,AA", alt: "Broken" }];

const part = (name: string) => document.querySelector<HTMLElement>(`[data-izv-${name}]`) as HTMLElement;
/**
 * The dialog is named after the image that it shows.
 */
const shownImage = () => page.getByRole("dialog").element().getAttribute("aria-label");

async function open({ images = IMAGES, index = 0, lang = "en" as Lang }) {
  const onClose = vi.fn();
  await page.viewport(400, 700);
  await render(
    <div data-app-root="">
      <ImageZoomViewer images={images} index={index} lang={lang} onClose={onClose} />
    </div>,
  );
  // The wrapper gets its width once the picture has loaded. Gestures before that would be reckoned
  // without its size.
  await expect.poll(() => part("wrap").offsetWidth).toBe(400);
  return onClose;
}

/** The transform without the time that it takes to glide there. */
const view = () => part("wrap").style.transform;
const inView = (x: number, y: number, scale: number) => `translate(${x}px, ${y}px) scale(${scale})`;

/** Points are relative to the middle of the viewport. */
type Step = [type: "down" | "move" | "up" | "cancel", finger: number, x: number, y: number];
/**
 * Each event is handled before the next is sent, so a list of steps plays out in order. Two
 * numbers for the finger make a pinch.
 */
function touch(...steps: Step[]) {
  const { left, top, width, height } = part("viewport").getBoundingClientRect();
  for (const [type, pointerId, x, y] of steps) {
    const at = { clientX: left + width / 2 + x, clientY: top + height / 2 + y };
    part("viewport").dispatchEvent(
      new PointerEvent(`pointer${type}`, { pointerId, pointerType: "touch", bubbles: true, ...at }),
    );
  }
}
/**
 * The finger passes a halfway point, as a real one would, before it gets to the end.
 */
const drag = (x: number, y: number, end: "up" | "cancel" = "up") =>
  touch(["down", 1, 0, 0], ["move", 1, x / 2, y / 2], ["move", 1, x, y], [end, 1, x, y]);
const tap = (x: number, y: number) => touch(["down", 1, x, y], ["up", 1, x, y]);

// In Arabic the order runs from right to left, so swipes and arrow keys lead the other way. Going
// back from the first image leads to the last. Sideways, 50 pixels are enough and 35 are not, and
// 60 don't count when the finger goes down by 70.
test.each<[Lang, string, () => unknown, string]>([
  ["en", "a swipe to the left", () => drag(-50, 10), "Two"],
  ["en", "a swipe to the right", () => drag(50, 10), "Three"],
  ["ar", "a swipe to the left", () => drag(-50, 10), "Three"],
  ["ar", "a swipe to the right", () => drag(50, 10), "Two"],
  ["en", "a short swipe", () => drag(-35, 0), "One"],
  ["en", "a swipe that goes down rather than sideways", () => drag(-60, 70), "One"],
  ["en", "a swipe that the phone takes for its own", () => drag(-90, 0, "cancel"), "One"],
  ["en", "the left arrow key", () => userEvent.keyboard("{ArrowLeft}"), "Three"],
  ["ar", "the left arrow key", () => userEvent.keyboard("{ArrowLeft}"), "Two"],
  ["ar", "the right arrow key", () => userEvent.keyboard("{ArrowRight}"), "Three"],
  ["ar", "the button for the next image", () => userEvent.click(part("next")), "Two"],
])("in %s, %s leads from the first of three images to the right one", async (lang, _how, act, expected) => {
  await open({ lang });
  await act();
  await expect.poll(shownImage).toBe(expected);
});

test("the viewer begins at the chosen image, and one image alone has no others beside it", async () => {
  // An index beyond the end starts over: 7 leaves 1 when divided by 3, which is the second image.
  await open({ index: 7, lang: "ar" });
  expect(shownImage()).toBe("Two");
  expect(part("counter")).toMatchTextContent("٢/٣");
  // The next image lies to the left in Arabic, and so does its button.
  const before = part("next").getBoundingClientRect();
  expect(before.right).toBeLessThan(100);
});

test("fingers zoom and move the picture, and the place between them stays there", async () => {
  await open({});
  touch(["down", 1, -20, 50], ["down", 2, 60, 50], ["move", 1, -60, 50], ["move", 2, 100, 50]);
  // The distance grows from 80 to 160, so the scale is 2. The middle stays at 20, 50, which gives
  // 20 − 40 = −20 and 50 − 100 = −50.
  expect(view()).toBe(inView(-20, -50, 2));
  // one finger is lifted, the other moves the picture on
  touch(["up", 1, -60, 50], ["move", 2, 110, 70], ["up", 2, 110, 70]);
  // The remaining finger went 10 to the right and 20 down. The lifted one must not make the
  // picture jump.
  expect(view()).toBe(inView(-10, -30, 2));
  drag(-5000, 0);
  // However far the drag goes, part of the picture stays in view. It is 800 wide now, so its right
  // edge lies at 400 − 300 = 100, and the window reaches to 200.
  expect(view()).toBe(inView(-300, -30, 2));
  // pinched smaller than the whole picture, it lies in the middle again
  touch(["down", 1, -100, 0], ["down", 2, 100, 0], ["move", 1, 30, 0], ["up", 1, 30, 0], ["up", 2, 100, 0]);
  // From 200 to 70 would make the scale 2 × 0.35 = 0.7, but it doesn't stay below 1.
  expect(view()).toBe(inView(0, 0, 1));
});

test("the browser doesn't take a stroke for a scroll, after which it would drop the next tap", async () => {
  await open({});
  // Dispatching gives false when a listener has prevented the default. That works just for an
  // event that can be cancelled.
  const isLeftToBrowser = () =>
    part("viewport").dispatchEvent(new TouchEvent("touchmove", { cancelable: true }));
  // Three pixels may still be a tap with an unsteady finger, so the browser keeps it.
  touch(["down", 1, 0, 0], ["move", 1, 3, 0]);
  expect(isLeftToBrowser()).toBe(true);
  touch(["move", 1, 30, 0]);
  expect(isLeftToBrowser()).toBe(false);
});

test("a notch of the wheel zooms at the pointer, a touchpad in small steps", async () => {
  await open({});
  const { left, top, width, height } = part("viewport").getBoundingClientRect();
  const at = { clientX: left + width / 2 + 100, clientY: top + height / 2 };
  const turn = (deltaY: number, ctrlKey = false) =>
    part("viewport").dispatchEvent(new WheelEvent("wheel", { ...at, deltaY, ctrlKey, cancelable: true }));
  expect(turn(-120)).toBe(false);
  // One notch makes it 1.18 times as large, and 100 − 118 = −18 keeps the place under the pointer.
  expect(view()).toMatch(/^translate\(-18px, .* scale\(1\.18\)$/);
  turn(120);
  expect(view()).toBe(inView(0, 0, 1));
  // Browsers report a pinch on a touchpad as a wheel with the control key held. Ten steps of 2 add
  // up to two notches here, 1.18² ≈ 1.39.
  for (let step = 0; step < 10; step++) turn(-2, true);
  const [, scale] = view().match(/scale\((.+)\)/) ?? [];
  expect(Number(scale)).toBeCloseTo(1.18 ** 2);
});

test("a double tap brings a part closer, and a second one shows the whole picture again", async () => {
  await open({});
  tap(40, 20);
  tap(42, 21);
  // The second tap may land a little beside the first, and its place is the one that stays: 42 −
  // 2.5 × 42 = −63 and 21 − 2.5 × 21 = −31.5.
  expect(view()).toBe(inView(-63, -31.5, 2.5));
  await expect.element(page.getByRole("status")).toMatchTextContent("250%");
  tap(0, 0);
  tap(0, 0);
  expect(view()).toBe(inView(0, 0, 1));
  // This tap follows a finished double tap at the same place and must not make a new pair with its
  // second half. The next one is too far away to pair with it.
  tap(0, 0);
  tap(100, 0);
  expect(view()).toBe(inView(0, 0, 1));
});

test("everything works by keys too, also after a button has disabled itself", async () => {
  // With a single image the arrow keys have nowhere to lead, so they move the picture even at
  // scale 1.
  const onClose = await open({ images: IMAGES.slice(0, 1) });
  expect(part("counter")).toBeNull();
  expect(part("close")).toHaveFocus();
  expect(part("zoomout")).toBeDisabled();
  await userEvent.keyboard("+{ArrowLeft}{ArrowUp}");
  expect(view()).toBe(inView(40, 40, 1.25));
  // Back at scale 1 the button disables itself while it has the focus. The keys after it must
  // still arrive.
  await userEvent.click(part("zoomout"));
  await expect.element(part("zoomout")).toBeDisabled();
  await userEvent.keyboard("{ArrowLeft}{ArrowUp}");
  expect(view()).toBe(inView(40, 0, 1));
  await userEvent.keyboard("0");
  expect(part("reset")).toBeDisabled();
  // Twelve steps of 1.25 would come to about 14.6, so the largest scale is reached on the way. The
  // equals sign works like plus, which shares its key on many keyboards.
  for (let press = 0; press < 12; press++) await userEvent.keyboard("=");
  expect(part("zoomin")).toBeDisabled();
  await userEvent.keyboard("{Escape}");
  expect(onClose).toHaveBeenCalledOnce();
});

test("an image that can't be loaded says so, also after another try", async () => {
  await render(
    <div data-app-root="">
      <ImageZoomViewer images={BROKEN} index={0} lang="en" onClose={() => {}} />
    </div>,
  );
  const alert = page.getByRole("alert");
  await expect.element(alert).toMatchTextContent("This image could not be loaded.");
  const first = alert.element();
  await page.getByRole("button", { name: "Try again" }).click();
  // Between the two tries there may be no alert at all. That counts as the first one, so the wait
  // goes on until a new element is there.
  await expect.poll(() => alert.query() ?? first).not.toBe(first);
  // the pressed button is gone, and keys still reach the viewer
  await userEvent.keyboard("+");
  await expect.element(page.getByRole("status")).toMatchTextContent("125%");
});

test("a picture that people come back to has no size until it has loaded again", async () => {
  const { result, rerender } = await renderHook((props) => usePanZoom({ src: props?.src ?? "" }), {
    initialProps: { src: "a" },
  });
  // A plain object with the two sizes is enough to stand for a loaded image.
  const currentTarget = { naturalWidth: 800, naturalHeight: 400 };
  result.current.onLoad({ currentTarget } as SyntheticEvent<HTMLImageElement>);
  await expect.poll(() => result.current.natural.width).toBe(800);
  await rerender({ src: "b" });
  await rerender({ src: "a" });
  // The size from the first visit must not come back with the address, because the new element has
  // loaded nothing yet.
  expect(result.current.natural.width).toBe(0);
});
