/*
 * Renders small screens in a real browser, makes messages and notices appear, and compares their
 * boxes with what must stay visible. The first test scrolls an allergy to where something floats.
 * The others place a number field, a dialog's buttons or a question near the bottom, where
 * messages show, and then cause a message.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import {
  markReachable,
  markUnreachable,
  pulseQueued,
  setQueueDepth,
} from "../../../data/offline/sync-status.ts";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { useStaff } from "../staff-context.tsx";
import { renderStaff } from "../staff-fixture.tsx";
import { OfflineHonestyNotice } from "../sync-status/OfflineHonestyNotice.tsx";
import { SyncStatusChip } from "../sync-status/SyncStatusChip.tsx";
import "../../../shell/boot/global.css";

// The sync status and the scroll position outlast a rendered screen, so each test hands them back
// as online, with an empty queue and at the top.
afterEach(() => {
  markReachable();
  setQueueDepth(0, 0);
  window.scrollTo(0, 0);
});

/** A screen with an allergy on it, and everything that floats over screens. */
function Screen() {
  const { showFailure } = useStaff();
  return (
    <>
      <OfflineHonestyNotice />
      <button type="button" onClick={() => showFailure("Not saved")}>
        Save
      </button>
      <section aria-label="Allergy" data-allergy-state="danger" style={{ height: 80, marginBlock: 1000 }}>
        Penicillin
      </section>
      <SyncStatusChip />
    </>
  );
}

// Each number is the distance in pixels from the window's top to which the allergy is scrolled. At
// 700 it ends at 780, which leaves 64 of the 844 pixels below it.
test.each([
  ["the notices", 60],
  ["messages", 640],
  ["the sync chip", 700],
])("nothing covers an allergy that is scrolled to where %s would lie", async (_, place) => {
  await page.viewport(390, 844);
  await renderStaff(<Screen />);
  markUnreachable();
  setQueueDepth(1, 0);
  pulseQueued();
  await page.getByRole("button", { name: "Save" }).click();
  const allergy = page.getByRole("region", { name: "Allergy" }).element();
  const floating = [
    page.getByText("Waiting to sync"),
    page.getByRole("button", { name: "Offline · 1 waiting" }),
    page.getByText("Not saved"),
  ];
  // Everything has to be on screen before the scroll, or the boxes measured later could be those
  // of something that never showed.
  for (const one of floating) await expect.element(one).toBeInViewport({ ratio: 0.99 });

  // Scrolls by the difference: an allergy at 1200 that should be at 60 needs 1140 pixels. The
  // margins of 1000 above and below it give the page room for that.
  window.scrollBy(0, allergy.getBoundingClientRect().top - place);
  // Boxes move on the scroll event or at the next look, up to 250 ms later, so the check is
  // repeated until they have settled.
  await vi.waitFor(() => {
    const boxes = [allergy, ...floating.map((one) => one.element())].map((one) =>
      one.getBoundingClientRect(),
    );
    const inOrder = boxes.toSorted((one, other) => one.top - other.top);
    // A precision of -1 allows a difference of less than 5 pixels. This shows that the page really
    // scrolled as far as asked.
    expect(boxes[0]?.top).toBeCloseTo(place, -1);
    for (const [at, { top }] of inOrder.entries()) {
      // Each box has to begin at or below the end of the one before it. The first has none before
      // it and is compared with 0, the window's top. Boxes side by side would fail too.
      expect(top).toBeGreaterThanOrEqual(inOrder[at - 1]?.bottom ?? 0);
    }
    expect(inOrder.at(-1)?.bottom).toBeLessThanOrEqual(844);
  });
});

/**
 * The field is found by its `inputMode`. Being fixed near the bottom, it lies where messages show
 * without any scrolling.
 */
function PriceForm() {
  const { showFailure } = useStaff();
  return (
    <div style={{ position: "fixed", bottom: 90 }}>
      <input aria-label="Price" inputMode="decimal" />
      <button type="button" onClick={() => showFailure("That is no price, so nothing was saved")}>
        Save
      </button>
    </div>
  );
}

test("a message about a number doesn't cover its field", async () => {
  await page.viewport(390, 844);
  await renderStaff(<PriceForm />);
  await page.getByRole("button", { name: "Save" }).click();
  const message = page.getByText("That is no price");
  await expect.element(message).toBeInViewport({ ratio: 0.99 });
  const field = page.getByRole("textbox", { name: "Price" }).element().getBoundingClientRect();
  // A message that moves up ends 8 pixels above the field, so its bottom may not be greater than
  // the field's top.
  expect(message.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(field.top);
});

/** As a dialog on a large screen, whose buttons may lie at any height. */
function Dialog() {
  const { showToast } = useStaff();
  return (
    <div style={{ position: "fixed", bottom: 70 }}>
      <LayerFrame
        title="Payment"
        close={{ "aria-label": "Close" }}
        foot={<button type="button">Save payment</button>}
      >
        <button type="button" onClick={() => showToast("Removed")}>
          Remove
        </button>
      </LayerFrame>
    </div>
  );
}

/**
 * The answers lie in the page itself and not in a dialog's foot, so here it is the role
 * `alertdialog` that keeps them clear.
 */
function Question() {
  const { showToast } = useStaff();
  return (
    <div style={{ position: "fixed", bottom: 70 }}>
      <button type="button" onClick={() => showToast("Removed")}>
        Remove
      </button>
      <div role="alertdialog" aria-label="Delete it?">
        <button type="button">Yes, delete</button>
      </div>
    </div>
  );
}

// The message comes from a button beside the one that is needed next. Only the latter must stay
// uncovered.
test.each([
  ["a dialog's buttons", <Dialog key="dialog" />, "Save payment"],
  ["a question in the page", <Question key="question" />, "Yes, delete"],
])("a message doesn't cover %s", async (_, screen, button) => {
  await page.viewport(390, 844);
  await renderStaff(screen);
  await page.getByRole("button", { name: "Remove" }).click();
  const message = page.getByText("Removed");
  await expect.element(message).toBeInViewport({ ratio: 0.99 });
  const next = page.getByRole("button", { name: button }).element().getBoundingClientRect();
  expect(message.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(next.top);
});
