/*
 * Draws a small component around `useSlotGrid` and reads its state as text, while scripted answers
 * stand in for the server. The tests change the wish, the answer, the network or the clock, and
 * then look at the text and at how many requests went out. Sync status, globals and timers are
 * shared, so they are reset after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { SlotWish } from "../../../data/api/staff-slots.ts";
import { markReachable, markUnreachable } from "../../../data/offline/sync-status.ts";
import { json, type Sent, scriptFetch, status } from "../../../data/requests/fetch-fixture.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { slotGrid } from "./slot-grid-fixture.ts";
import { useSlotGrid } from "./use-slot-grid.ts";

function Shown({ wish }: { wish: SlotWish | null }) {
  const { grid, isLoading, hasFailed, readAgain } = useSlotGrid(wish);
  // Loading comes first, so a failure shows only once no read is under way.
  const state = isLoading ? "loading" : hasFailed ? "failed" : "still";
  return (
    <button type="button" data-testid="shown" onClick={readAgain}>
      {`${state} ${grid?.hours[0]?.time ?? "nothing"}`}
    </button>
  );
}

const shown = () => expect.element(page.getByTestId("shown"));
const wish = (dayOffset: number) => <Shown wish={{ dayOffset, minutes: 30 }} />;

/**
 * Looked up at every request, so a test can assign a new one halfway and change only the later
 * answers.
 */
let answer: (sent: Sent) => Response | Promise<Response>;
let sent: Sent[];
beforeEach(() => {
  sent = scriptFetch((request) => answer(request));
});
afterEach(() => {
  markReachable();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test("only the answer to the present wish counts, and without a wish the last one stays", async () => {
  // Holds back the answer for day 0 until day 1 has been shown. If it still counted, 09:00 would
  // replace 11:00.
  const late = Promise.withResolvers<Response>();
  answer = ({ url }) => (url.includes("dayOffset=0") ? late.promise : json(slotGrid("11:00")));
  const { show } = await renderStaff(wish(0));
  await shown().toMatchTextContent("loading nothing");
  await show(wish(1));
  await shown().toMatchTextContent("still 11:00");
  late.resolve(json(slotGrid("09:00")));
  await late.promise;
  await show(<Shown wish={null} />);
  await shown().toMatchTextContent("still 11:00");
  expect(sent).toHaveLength(2);

  // A wish that was answered before is read anew when it returns, which makes the third request.
  await show(wish(1));
  await vi.waitFor(() => expect(sent).toHaveLength(3));
});

test.each([
  ["nobody answered", () => new Promise<Response>(() => {})],
  ["the connection broke", () => Promise.reject(new TypeError("Failed to fetch"))],
])("when %s, the times are read again as soon as there is a network", async (_, none) => {
  answer = none;
  // The first case never settles, so only the time limit of `useSlotGrid` can end it. Faking these
  // timers lets its 15 seconds pass at once.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  await renderStaff(wish(0));
  await vi.advanceTimersByTimeAsync(15_000);
  vi.useRealTimers();
  await shown().toMatchTextContent("failed nothing");
  answer = () => json(slotGrid("09:00"));
  // The change from unreachable to reachable is what sets off the new read; nobody presses
  // anything here.
  markUnreachable();
  markReachable();
  await shown().toMatchTextContent("still 09:00");
});

test("times that can't be read again stay, but not those of another day", async () => {
  answer = () => json(slotGrid("09:00"));
  const { show } = await renderStaff(wish(0));
  await shown().toMatchTextContent("still 09:00");
  // After a failure the hook shows only what was read for the same wish. So 09:00 stays for day 0,
  // but day 1 has nothing of its own to show.
  answer = () => status(503);
  comeBack();
  await shown().toMatchTextContent("failed 09:00");
  await show(wish(1));
  await shown().toMatchTextContent("failed nothing");
});

test("at midnight the times of the new day are read, although nobody touches the form", async () => {
  answer = () => json(slotGrid("09:00"));
  // It is 23:59:30 there, so the minute that passes below crosses midnight. The wish stays at day
  // 0, but today is part of the read's key, so a second request follows.
  const now = Date.parse("2026-03-09T20:59:30.000Z"); // in Baghdad it is nearly Tuesday
  vi.useFakeTimers({ now, toFake: ["Date", "performance", "setTimeout", "clearTimeout"] });
  await renderStaff(wish(0));
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  await vi.advanceTimersByTimeAsync(60_000);
  await vi.waitFor(() => expect(sent).toHaveLength(2));
});

test("what the server refused is read again when somebody asks for it", async () => {
  // Otherwise the press below brings somebody back to the page, who has it read again too.
  window.focus();
  answer = () => status(500);
  await renderStaff(wish(0));
  await shown().toMatchTextContent("failed nothing");
  answer = () => json(slotGrid("09:00"));
  // A 500 is an answer and not a network error, so the return of the network reads nothing. Only
  // the press does, which makes two requests in all.
  markUnreachable();
  markReachable();
  await shown().toMatchTextContent("failed nothing");
  await page.getByRole("button").click();
  await shown().toMatchTextContent("still 09:00");
  expect(sent).toHaveLength(2);
});
