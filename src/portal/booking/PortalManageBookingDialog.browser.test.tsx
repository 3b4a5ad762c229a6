/*
 * Each test mounts the dialog over the live portal data, with `openClinic` answering the requests,
 * then presses buttons and checks what was sent and what `onDone` and `onClose` received. The
 * answers are given per test as functions, so one request can be refused, held back or failed
 * while the rest get the fixture's usual times. The clock has to be set before a dialog opens,
 * because the day chips and the offsets sent are both counted from it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { createLivePatientPortalData } from "../../data/api/portal/portal-data.ts";
import { json, status } from "../../data/requests/fetch-fixture.ts";
import { texts as t } from "../dictionary/en.ts";
import { bodies, NOW, openClinic, showDialog, slotRequests, ZONE } from "./booking-fixture.tsx";
import { PortalManageBookingDialog } from "./PortalManageBookingDialog.tsx";

beforeEach(() => {
  // Timers stay real, since `expect.poll` and the retrying element checks wait on them. A fixed
  // date keeps the chips and day offsets the same on every run.
  vi.useFakeTimers({ now: NOW, toFake: ["Date"] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const ID = "0f8fad5b-d9cb-469f-a165-708677289501";
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });

/** The browser shows alerts with these tags. Answers those that it still shows. */
function showAlerts(...tags: string[]): Set<string> {
  // The set is live: each `close` deletes its tag, so the caller can read from it afterwards which
  // alerts are left.
  const shown = new Set(tags);
  const getNotifications = async () => [...shown].map((tag) => ({ tag, close: () => shown.delete(tag) }));
  const worker = { getNotifications } as unknown as ServiceWorkerRegistration;
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue(worker);
  return shown;
}

/**
 * The default length applies to an omitted argument only, so a test can pass null on purpose and
 * have it reach the dialog.
 */
async function open(mode: "cancel" | "reschedule", slotMinutes: number | null = 20, dateKey = "2026-01-06") {
  const calls = { onClose: vi.fn(), onDone: vi.fn() };
  const { getBookingSlotsQ, manageBooking } = createLivePatientPortalData();
  await showDialog(
    false,
    <PortalManageBookingDialog
      mode={mode}
      item={{ id: ID, title: "First visit", slotMinutes, dateKey, time: "12:00" }}
      isAr={false}
      t={t}
      timezone={ZONE}
      getSlotsQ={getBookingSlotsQ}
      manage={manageBooking}
      {...calls}
    />,
  );
  return calls;
}

test("a booking moves to the day that its chip names, also when midnight has passed or a day is refused", async () => {
  // One refused day, at offset 6, must not spoil the choice of the others. Returning undefined
  // leaves a request to the fixture.
  const sent = openClinic(({ method, url }) =>
    method === "POST" ? json({ ok: true }) : url.includes("dayOffset=6&") ? status(429) : undefined,
  );
  const shown = showAlerts(ID, "another visit");
  const { onDone } = await open("reschedule");
  const save = button("Confirm new time");
  await button("Pick 10:15").click();
  // Changing the day drops the 10:15 that was picked on the first day, so the save button is
  // disabled until a time is picked again.
  await button(/^Sat\s*3\s*Jan$/).click();
  await expect.element(save).toHaveAttribute("aria-disabled", "true");
  await button("Pick 10:15").click();
  // The clock goes from 1 to 2 January while the dialog is open, and the focus event makes the
  // dialog notice it.
  vi.setSystemTime(NOW.getTime() + 24 * 60 * 60_000);
  window.dispatchEvent(new Event("focus"));
  // Waiting for the new first chip ensures that the days have been counted anew before saving.
  await expect.element(button(/^Fri\s*2\s*Closed$/)).toBeDisabled();
  await save.click();
  await expect.poll(() => onDone.mock.calls).toEqual([[{ ok: true }]]);
  // Saturday was two days ahead when its chip was pressed and is one day ahead now. The date stays
  // the same and the offset follows the clock.
  const slot = { dateKey: "2026-01-03", dayOffset: 1, hour: 10, minute: 15 };
  expect(bodies(sent)).toEqual([{ op: "reschedule", reservationId: ID, ...slot }]);
  // The reminder of the old time is gone.
  await expect.poll(() => [...shown]).toEqual(["another visit"]);
  // The visit's 20 minutes are asked for as they are, and its own id goes along as `exclude`.
  expect(slotRequests(sent)[0]?.url).toBe(`/api/site/slots?dayOffset=0&q=1&minutes=20&exclude=${ID}`);
});

// Null falls back to the default length of 60. Zero isn't nullish, so it passes `??` and is then
// raised to the minimum of 15.
test.each([
  [null, "minutes=60"],
  [0, "minutes=15"],
])("a booking of %s minutes asks for %s", async (minutes, query) => {
  const sent = openClinic();
  await open("reschedule", minutes);
  await expect.poll(() => slotRequests(sent)[0]?.url).toContain(query);
});

test.each([
  ["every day is full", 20, () => json([]), t.manageNoSlots],
  ["the booking is too long to be moved online", 500, () => undefined, /too long to be moved/],
])("when %s, the dialog says so, and the booking can only be kept", async (_, minutes, answer, text) => {
  openClinic(answer);
  const { onClose } = await open("reschedule", minutes);
  await expect.element(page.getByText(text)).toBeVisible();
  // The button is absent here, not merely disabled as it is while no time is picked.
  expect(button("Confirm new time").query()).toBeNull();
  await page.getByText("Keep it").click();
  expect(onClose).toHaveBeenCalledOnce();
});

// Today is 1 January and 14 days can be chosen, so 14 January is the last of them and 15 January
// the first beyond.
test.each([
  ["on the last day that can be chosen", "2026-01-14", 0],
  ["a day later", "2026-01-15", 1],
])(
  "whoever moves a visit %s reads why no day near it is offered only where none is",
  async (_, day, count) => {
    openClinic();
    await open("reschedule", 20, day);
    // The count below doesn't retry, so the times must be on screen first. Otherwise an expected 0
    // could pass before anything is shown.
    await expect.element(button("Pick 10:00")).toBeVisible();
    const text = "Only the next two weeks can be chosen here. For a later day, please call the clinic.";
    expect(page.getByText(text).elements()).toHaveLength(count);
  },
);

test("without a connection the dialog doesn't say that the clinic is full", async () => {
  // The answer function reads this flag at each request, so the same open dialog can recover
  // through “Retry”.
  let isOnline = false;
  openClinic(() => (isOnline ? undefined : Promise.reject(new TypeError("failed"))));
  await open("reschedule");
  await expect.element(page.getByText("Times could not be loaded")).toBeVisible();
  isOnline = true;
  await button("Retry").click();
  await expect.element(button("Pick 10:00")).toBeVisible();
});

// A refusal's reason is passed on, even from a 409 response. A 429 arrives as a failure without
// one.
test.each([
  [() => json({ ok: false, reason: "limit" }), { ok: false, reason: "limit" }],
  [() => json({ ok: false, reason: "slot_taken" }, 409), { ok: false, reason: "slot_taken" }],
  [() => status(429), { ok: false }],
])(
  "canceling sends one request, can't be left meanwhile, and reports the outcome",
  async (answer, outcome) => {
    // The unresolved answer keeps the request under way, so the second click, Escape and “Keep it”
    // all fall into the busy time.
    const held = Promise.withResolvers<Response>();
    const sent = openClinic(() => held.promise);
    const { onClose, onDone } = await open("cancel");
    await expect.element(page.getByText("Tuesday 6 January · 12:00")).toBeVisible();
    await button("Yes, cancel it").dblClick();
    await userEvent.keyboard("{Escape}");
    // `force` skips the wait for the button to become clickable, which would not end while the
    // request is held.
    await page.getByText("Keep it").click({ force: true });
    held.resolve(answer());
    await expect.poll(() => onDone.mock.calls).toEqual([[outcome]]);
    expect(bodies(sent)).toEqual([{ op: "cancel", reservationId: ID }]);
    // This counts requests of every kind, so it also shows that canceling loads no free times.
    expect(sent).toHaveLength(1);
    expect(onClose).not.toHaveBeenCalled();
  },
);
