/*
 * Runs the lightbox in a real browser against a small clinic kept in memory, and checks what
 * people see as well as what the clinic has stored in the end. `openPhoto` renders a button that
 * opens the image, puts the clinic's functions in place and waits for the picture, so a test
 * starts with the lightbox open. Tests then press controls found by their `data-lb-` attributes
 * and draw with pointer events at fractions of the image's width and height. Slow, lost and
 * refused answers are made by replacing one function of the clinic, often for a single call.
 */
import { useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { findLosses } from "../../../../../data/page-losses.ts";
import type { MarkShape, MediaAnnotation } from "../../../../../data/records/media.ts";
import { ApiNetworkError } from "../../../../../data/requests/api-fetch.ts";
import { staffFailure } from "../../../../../data/requests/request-errors.ts";
import "../../../../../shell/boot/global.css";
import type { Given } from "../../../../workspace/staff-fixture.tsx";
import { renderInChart } from "../../chart-fixture.tsx";
import type { PicturePoint } from "./drawing.ts";
import { MediaLightbox, type MediaLightboxProps } from "./MediaLightbox.tsx";

/**
 * An inline image of 800 by 600 needs no server. The encoding is necessary because the bare `#` of
 * the fill colour would end the data and begin a fragment.
 */
const PHOTO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="800" height="600"><path d="M0 0H800V600H0Z" fill="#555"/></svg>',
)}`;

// Some tests shrink the window to a phone's, and the size would otherwise carry over to the next
// test.
beforeEach(() => page.viewport(1280, 720));

/**
 * A saved mark as the clinic returns it. Fields in `given` come last and win, so a test names just
 * what matters to it.
 */
const arrow = (id: string, given: Partial<MediaAnnotation> = {}): MediaAnnotation => ({
  id,
  mediaId: "m1",
  shape: { kind: "arrow", color: "danger", w: 0.006, from: [0.1, 0.1], to: [0.2, 0.2] },
  sharedToPatient: false,
  createdAt: "2025-03-08T22:30:00Z",
  ...given,
});

/**
 * Owns the open state, so that closing really unmounts the lightbox and a test can open it again
 * from nothing.
 */
function Opener(props: Partial<MediaLightboxProps>) {
  const [isOpen, setOpen] = useState(false);
  // The props of a test are spread last, so even `mediaId: null` replaces the default.
  const given = {
    ...{ mediaId: "m1", src: PHOTO, alt: "Before the filling", mediaShared: true },
    ...{ addedAt: "2025-03-08T22:30:00Z", ...props },
  };
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      {isOpen && <MediaLightbox {...given} onClose={() => setOpen(false)} />}
    </>
  );
}

/** Opens an image at a clinic that keeps its marks, each batch once. */
async function openPhoto(
  given: Given & { props?: Partial<MediaLightboxProps>; marks?: MediaAnnotation[] } = {},
) {
  // Replaced and never changed in place, so a list that was handed out earlier keeps its content.
  let stored = given.marks ?? [];
  // Answers by `clientRef`. A batch that comes again under its name gets the first answer and
  // isn't stored twice.
  const batches = new Map<string, MediaAnnotation[]>();
  // Calls without a `clientRef` share the empty name, so the second of them would count as a
  // repetition of the first.
  const add = vi.fn(async (_id: string, shapes: readonly MarkShape[], ref?: { clientRef?: string }) => {
    const name = ref?.clientRef ?? "";
    const known = batches.get(name);
    if (known) return known;
    // The ids go on from the number stored: with one mark kept, a batch of two gets "1" and "2".
    const added = shapes.map((shape, place) => arrow(`${stored.length + place}`, { shape }));
    batches.set(name, added);
    stored = [...stored, ...added];
    return added;
  });
  // `given.db` comes last and can replace these functions. A test that brings its own
  // `getMediaAnnotations` no longer reads `stored`, though the default `add` still writes there.
  await renderInChart(<Opener {...given.props} />, {
    ...given,
    db: { getMediaAnnotations: async () => stored, addMediaAnnotations: add, ...given.db },
  });
  await open();
  // `shapes` is a function because `stored` is assigned anew with every new batch. A plain array
  // would show the state at opening.
  return { add, shapes: () => stored.map(({ shape }) => shape) };
}

/**
 * Looks once and doesn't wait. The name may carry a value: `tool=arrow` becomes
 * `[data-lb-tool=arrow]`. With several matches the first in the page is taken.
 */
const element = (mark: string) => document.querySelector<HTMLElement>(`[data-lb-${mark}]`);
/**
 * Waits for the control first, since some, such as the save button, appear after a render.
 */
async function press(mark: string) {
  await expect.poll(() => element(mark)).not.toBeNull();
  await userEvent.click(element(mark) as HTMLElement);
}
const savedCount = () => element("mark-count")?.textContent;
/**
 * A locator searches anew at each use, so it can stand here before anything is rendered.
 */
const lightbox = page.getByRole("dialog", { name: "Before the filling" });

/**
 * Without this wait a test could start drawing before the picture has a place on the screen.
 */
async function open() {
  await page.getByRole("button", { name: "Open" }).click();
  await expect.poll(() => document.querySelector("[data-lb-wrapper] svg")).not.toBeNull();
}

/** What a finger does at a place of the image as it is shown. */
function touch(type: "down" | "move" | "up", [x, y]: PicturePoint, pointerId = 1) {
  // Measured at every touch, so the same fraction meets the same spot after zooming. For an image
  // 800 wide that starts at 100, x = 0.5 gives 500.
  const image = document.querySelector("[data-lb-wrapper] img")?.getBoundingClientRect() as DOMRect;
  const place = { clientX: image.left + x * image.width, clientY: image.top + y * image.height };
  // React listens at the root, so the event has to bubble. `pointerId` tells two fingers apart.
  const event = { bubbles: true, pointerId, pointerType: "touch", ...place };
  element("viewport")?.dispatchEvent(new PointerEvent(`pointer${type}`, event));
}

/**
 * The finger moves to the first place as well, and lifts at the last one. The fallback is there
 * for the type, as `places` can't be empty.
 */
function draw(...places: [PicturePoint, ...PicturePoint[]]) {
  touch("down", places[0]);
  for (const place of places) touch("move", place);
  touch("up", places.at(-1) ?? places[0]);
}

/**
 * Three digits allow a difference below 0.0005, enough for the rounding between pixels and
 * fractions.
 */
const closeTo = (...numbers: number[]) => numbers.map((value) => expect.closeTo(value, 3));

test("an arrow drawn on the zoomed image in Arabic points at the same spot, and what is drawn during a save stays a draft", async () => {
  // Holds the first save open, so that a mark can be drawn while it is under way.
  const answer = Promise.withResolvers<void>();
  const { add, shapes } = await openPhoto({ lang: "ar" });
  // Taken before the one-time replacement is set, so the replacement can still store the marks in
  // the usual way.
  const store = add.getMockImplementation();
  add.mockImplementationOnce(async (...args) => {
    await answer.promise;
    return (await store?.(...args)) ?? [];
  });
  for (let times = 0; times < 5; times++) await press("zoomin");
  await press("tool=arrow");
  // The detour over (0.6, 0.4) must leave no trace: the arrow ends where the finger lifts, at
  // (0.55, 0.45).
  draw([0.5, 0.5], [0.6, 0.4], [0.55, 0.45]);
  await expect.element(page.getByText("مسودّة واحدة")).toBeVisible();
  await press("save");
  // Drawn while the save waits, so there are two drafts now. The answer takes away the one that
  // was sent and leaves this one.
  draw([0.45, 0.45], [0.5, 0.5]);
  await expect.element(page.getByText("مسودّتان")).toBeVisible();
  answer.resolve();
  await expect.element(page.getByText("مسودّة واحدة")).toBeVisible();
  expect(savedCount()).toBe("1");
  expect(shapes()).toEqual([
    { kind: "arrow", color: "danger", w: 0.006, from: closeTo(0.5, 0.5), to: closeTo(0.55, 0.45) },
  ]);
  // The button is the same element while saving, so its wording is what tells that the first save
  // is over.
  await expect.element(page.getByRole("button", { name: "حفظ العلامات" })).toBeVisible();
  await press("save");
  await expect.poll(savedCount).toBe("2");
  expect(shapes()[1]).toMatchObject({ from: closeTo(0.45, 0.45) });
});

test("marks whose answer was lost are saved once, and those drawn afterwards with them", async () => {
  const { add, shapes } = await openPhoto();
  const store = add.getMockImplementation();
  // The clinic stores the marks before the error is thrown, as when the connection breaks on the
  // way back.
  add.mockImplementationOnce(async (...args) => {
    await store?.(...args);
    throw new ApiNetworkError("/annotations", false, null);
  });
  await press("tool=freehand");
  draw([0.1, 0.1], [0.2, 0.1]);
  await press("save");
  await expect.element(page.getByRole("alert")).toMatchTextContent("it is saved only once");
  // The clinic may have this mark already, so taking it back here could no longer be relied on.
  await expect.element(page.getByRole("button", { name: "Undo" })).toBeDisabled();
  draw([0.1, 0.5], [0.2, 0.5]);
  await press("save");
  // Two, not three: the repeated batch must come under its old `clientRef`, or the clinic would
  // keep the first stroke twice.
  await expect.poll(savedCount).toBe("2");
  // Compares the height of each stroke's first point, which also shows that the older stroke stays
  // first.
  expect(shapes().map(({ pts }) => pts?.[0]?.[1])).toEqual(closeTo(0.1, 0.5));
  expect(element("save")).toBeNull();
});

test("closing with unsaved marks warns once, whatever closes it", async () => {
  await openPhoto();
  await press("tool=ellipse");
  draw([0.5, 0.5], [0.6, 0.6]);
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByRole("alert")).toMatchTextContent("1 mark isn’t saved");
  // it goes when people go on drawing, and another mark needs another one
  draw([0.2, 0.2], [0.3, 0.3]);
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  // The first click brings the warning. The second one belongs to the same double click and must
  // not count as consent to leave.
  await page.elementLocator(element("close") as HTMLElement).dblClick();
  await expect.element(page.getByRole("alert")).toMatchTextContent("2 marks aren’t saved");
  await press("close");
  await expect.element(lightbox).not.toBeInTheDocument();
  // Opening again shows that the drafts were dropped and don't come back with the next lightbox.
  await open();
  expect(element("save")).toBeNull();
});

test("a late answer to an earlier reading doesn't take a new mark off the list", async () => {
  const first = Promise.withResolvers<MediaAnnotation[]>();
  // The first reading hangs on `first`, and later ones answer at once with the new mark.
  const read = vi.fn(async () => [arrow("new")]).mockImplementationOnce(() => first.promise);
  await openPhoto({ db: { getMediaAnnotations: read } });
  await press("tool=arrow");
  draw([0.1, 0.1], [0.2, 0.2]);
  await press("save");
  await expect.poll(savedCount).toBe("1");
  // The old answer is an empty list. Taken at face value, it would set the count back to 0.
  first.resolve([]);
  // By the time of a click the answer would have shown.
  await press("zoomin");
  // Checked once, without polling, because a poll would pass before the late answer had a chance
  // to do harm.
  expect(savedCount()).toBe("1");
});

test("a refusal to show a mark to the patient is told in the reader's language, and the mark stays hidden", async () => {
  // Both languages are given, so finding the Arabic words proves that the reader's language was
  // chosen.
  const words = { messageAr: "فقط الطبيب", messageEn: "Only a dentist" };
  await openPhoto({
    lang: "ar",
    marks: [arrow("a")],
    db: {
      setMediaAnnotationShared: async () => {
        throw staffFailure("/media-annotations/a", 403, words);
      },
    },
  });
  await page.getByRole("button", { name: "مشاركة مع المريض" }).click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("فقط الطبيب");
  await expect
    .element(page.getByRole("button", { name: "مشاركة مع المريض" }))
    .toHaveAttribute("aria-pressed", "false");
});

test("when the answer to sharing is lost, the list shows what the clinic has", async () => {
  let marks = [arrow("a"), arrow("b")];
  await openPhoto({
    db: {
      getMediaAnnotations: async () => marks,
      // The change is made and then the answer fails, so "Shared" can appear only if the list is
      // read again.
      setMediaAnnotationShared: async (id, sharedToPatient) => {
        marks = marks.map((mark) => (mark.id === id ? { ...mark, sharedToPatient } : mark));
        throw new ApiNetworkError("/media-annotations/a", false, null);
      },
    },
  });
  await page.getByRole("button", { name: "Share to portal" }).first().click();
  await expect.element(page.getByRole("button", { name: "Shared" })).toBeVisible();
});

test("marks are shown to the patient and removed one by one", async () => {
  const share = vi.fn(async (id: string, sharedToPatient: boolean) => arrow(id, { sharedToPatient }));
  let marks = [arrow("a"), arrow("b")];
  await openPhoto({
    db: {
      getMediaAnnotations: async () => marks,
      // The changed mark goes back into `marks`, so a later reading agrees with the answer given
      // here.
      setMediaAnnotationShared: async (id, shared) => {
        const changed = await share(id, shared);
        marks = marks.map((mark) => (mark.id === id ? changed : mark));
        return changed;
      },
      archiveMediaAnnotation: async (id) => {
        marks = marks.filter((mark) => mark.id !== id);
      },
    },
  });
  // The last button belongs to "b". Sharing it leaves "a" on top for the removal that follows.
  await page.getByRole("button", { name: "Share to portal" }).last().click();
  await expect.element(page.getByRole("button", { name: "Shared" })).toHaveAttribute("aria-pressed", "true");
  // the second click of a double click doesn't remove the mark that has moved up
  await page.elementLocator(element("mark-archive") as HTMLElement).dblClick();
  await expect.poll(savedCount).toBe("1");
  // "a" went with the first click, and "b" moved up under the pointer. It must survive the second
  // click.
  expect(marks.map(({ id }) => id)).toEqual(["b"]);
});

test("when the answer to a removal is lost, people read that it is unclear whether the mark is removed", async () => {
  // A network error leaves open whether the clinic acted, unlike a refusal. The mark therefore
  // stays on the list and the count stays 1.
  const archiveMediaAnnotation = () => Promise.reject(new ApiNetworkError("/mark", false, null));
  await openPhoto({ db: { archiveMediaAnnotation }, marks: [arrow("a")] });
  await press("mark-archive");
  await expect.element(page.getByText("The clinic hasn’t confirmed the deletion.")).toBeVisible();
  expect(savedCount()).toBe("1");
});

test("people who remove marks by keyboard go on in the list", async () => {
  let marks = [arrow("a"), arrow("b")];
  const remove = async (id: string) => {
    marks = marks.filter((mark) => mark.id !== id);
  };
  await openPhoto({ db: { getMediaAnnotations: async () => marks, archiveMediaAnnotation: remove } });
  await expect.poll(savedCount).toBe("2");
  // The count was awaited above, so the button exists by now and the focus really lands on it.
  element("mark-archive")?.focus();
  await userEvent.keyboard("{Enter}");
  await expect.poll(savedCount).toBe("1");
  // The focused button vanished with its mark. A single Tab must reach the next removal button,
  // which fails if the focus has fallen back to the start of the page.
  await userEvent.keyboard("{Tab}{Enter}");
  await expect.poll(savedCount).toBe("0");
});

test("a label is written at the pressed place, and Escape leaves only its box", async () => {
  const { shapes } = await openPhoto();
  await press("tool=text");
  const image = page.elementLocator(element("wrapper") as HTMLElement);
  const { width, height } = (element("wrapper") as HTMLElement).getBoundingClientRect();
  // A quarter across and halfway down, which the saved label must give back as x = 0.25 and y =
  // 0.5.
  const position = { x: width / 4, y: height / 2 };
  await image.click({ position });
  // Escape gives up this label but leaves the lightbox open, as the next click on the image needs
  // it.
  await userEvent.keyboard("caries{Escape}");
  await expect.element(page.getByRole("textbox")).not.toBeInTheDocument();
  // A double click must leave the focus in the box that its first click opened, or the typing
  // below would go elsewhere.
  await image.dblClick({ position });
  await userEvent.keyboard("0+ caries");
  const box = (element("textinput") as HTMLElement).getBoundingClientRect();
  const { left } = (element("wrapper") as HTMLElement).getBoundingClientRect();
  // Zero digits allow a difference of less than half a pixel.
  expect(box.left).toBeCloseTo(left + width / 4, 0);
  await userEvent.keyboard("{Enter}");
  await press("save");
  await expect.poll(savedCount).toBe("1");
  // An array is also compared by its length, so the label given up with Escape can't be among the
  // saved ones.
  expect(shapes()).toMatchObject([
    { kind: "text", text: "0+ caries", x: expect.closeTo(0.25, 2), y: expect.closeTo(0.5, 2) },
  ]);
});

test("people are asked before a half-typed label, or a mark that isn't saved, is lost with the page", async () => {
  await openPhoto();
  await press("tool=text");
  await page.elementLocator(element("wrapper") as HTMLElement).click();
  // An open box with nothing typed in it is no loss.
  expect(findLosses()).toEqual([]);
  await userEvent.keyboard("caries");
  expect(findLosses()).toHaveLength(1);
  await userEvent.keyboard("{Enter}");
  // Still one: Enter turns the typed words into an unsaved mark, and they aren't counted twice.
  expect(findLosses()).toHaveLength(1);
  await press("save");
  await expect.poll(findLosses).toEqual([]);
});

test("a label at the edge can be read whole, and another Enter after it closes nothing", async () => {
  await openPhoto({ lang: "ar" });
  await press("tool=text");
  const wrapper = element("wrapper") as HTMLElement;
  // Close to the top left corner, where Arabic text that runs to the left of the pressed point
  // would leave the picture.
  await page.elementLocator(wrapper).click({ position: { x: 20, y: 5 } });
  await userEvent.keyboard("تسوّس عميق{Enter}{Enter}");
  await expect.element(page.getByText("مسودّة واحدة")).toBeVisible();
  // With a draft at hand, an Enter that reached "Close" would bring up the warning. Its absence
  // shows that the second Enter pressed nothing.
  expect(element("warning")).toBeNull();
  const [picture, written] = [wrapper, wrapper.querySelector("text")].map((part) =>
    part?.getBoundingClientRect(),
  ) as [DOMRect, DOMRect];
  expect(written.left).toBeGreaterThanOrEqual(picture.left - 1);
  // Rules out a label that fits merely because it has next to no width.
  expect(written.width).toBeGreaterThan(50);
  // Up to a third of the label's height may stand above the picture's edge.
  expect(written.top).toBeGreaterThan(picture.top - written.height / 3);
});

test("a press on the warning writes no label on the image below it", async () => {
  await openPhoto();
  await press("tool=arrow");
  // The draft is needed for the warning, since Escape would otherwise close the lightbox at once.
  draw([0.1, 0.5], [0.2, 0.5]);
  await press("tool=text");
  await userEvent.keyboard("{Escape}");
  // The warning lies inside the element whose clicks place labels, so its own clicks bubble up
  // there while the text tool is chosen.
  await press("warning");
  expect(element("textinput")).toBeNull();
});

test("an image without a record is shown without tools and marks", async () => {
  const read = vi.fn(async () => []);
  await openPhoto({ props: { mediaId: null }, db: { getMediaAnnotations: read } });
  expect([element("tool"), element("marks")]).toEqual([null, null]);
  await press("zoomin");
  // One step from 100% shows that zooming works without a record.
  await expect.element(page.getByText("125%")).toBeVisible();
  expect(read).not.toHaveBeenCalled();
});

test("a second finger zooms, and what the first one had begun to draw is dropped", async () => {
  await openPhoto();
  await press("tool=freehand");
  touch("down", [0.4, 0.5]);
  touch("move", [0.45, 0.5]);
  // The fingers are now 0.1 of the width apart, and the next move makes it 0.2, so the picture has
  // to grow.
  touch("down", [0.55, 0.5], 2);
  touch("move", [0.65, 0.5], 2);
  touch("up", [0.65, 0.5], 2);
  touch("up", [0.45, 0.5]);
  await expect.element(page.getByText("100%")).not.toBeInTheDocument();
  // No save button means no draft, though the first finger had already moved with the pen down.
  expect(element("save")).toBeNull();
});

test("the 41st mark isn't kept, and people are told why", async () => {
  await openPhoto();
  await press("tool=arrow");
  // Dividing by 50 keeps all 41 arrows on the image, from x = 0 to x = 0.8.
  for (let place = 0; place < 41; place++) draw([place / 50, 0.1], [place / 50, 0.2]);
  await expect.element(page.getByText("40 drafts")).toBeVisible();
  await expect.element(page.getByText("Max 40 — save to continue")).toBeVisible();
  await page.getByRole("button", { name: "Undo" }).click();
  await expect.element(page.getByText("39 drafts")).toBeVisible();
  // At 39 there is room again, so the message about the limit has to go.
  expect(element("cap")).toBeNull();
});

test("a phone shows the list of marks when it is asked for, and says when they can't be read", async () => {
  await page.viewport(390, 700);
  // The first reading fails, and the one after "Try again" succeeds.
  const read = vi.fn(async () => [arrow("a")]).mockRejectedValueOnce(staffFailure("/annotations", 500));
  await openPhoto({ db: { getMediaAnnotations: read } });
  // Pressed without unfolding the list, which a failed first reading opens by itself.
  await page.getByRole("alert").getByRole("button", { name: "Try again" }).click();
  await expect.poll(savedCount).toBe("1");
  // The list folds again once it can be read. The selector wants exactly `data-lb-mark`, so the
  // count in the heading doesn't match.
  expect(element("mark")).toBeNull();
  // A name given as a string matches in part, and here the full one goes on with the date.
  await page.getByRole("button", { name: "Marks · 1" }).click();
  await expect.element(page.getByRole("listitem")).toBeVisible();
});

test("on a narrow phone the tools need one line, and the picture keeps its size while people draw", async () => {
  await page.viewport(360, 640);
  await openPhoto({ lang: "ar" });
  // Measured before the first stroke, because the drafts and their buttons appear afterwards and
  // must take no room from the picture.
  const height = element("viewport")?.clientHeight;
  expect(element("toolbar")?.clientHeight).toBeLessThan(70);
  await press("tool=freehand");
  // Three strokes also call for the Arabic form for a few, which differs from those for one and
  // two.
  for (const y of [0.2, 0.3, 0.4]) draw([0.2, y], [0.5, y]);
  await expect.element(page.getByText("3 مسودّات")).toBeVisible();
  expect(element("viewport")?.clientHeight).toBe(height);
});
