import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { Reservation } from "../../../data/records/bookings.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { DeclineForm } from "./DeclineForm.tsx";

const CARD = "The patient sees this on their booking card — it helps them pick another time.";
const MESSAGE = "The patient gets this in a message.";

/** At the clinic it is 23:30. */
const NOW = "2025-03-09T20:30:00.000Z";
const [ahead, passed, yesterday] = [
  "2025-03-09T20:45:00.000Z",
  "2025-03-09T20:15:00.000Z",
  "2025-03-08T20:45:00.000Z",
];

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse(NOW), toFake: ["Date", "setTimeout", "clearTimeout"] });
});
afterEach(() => {
  vi.useRealTimers();
});

async function open(booking: Partial<Reservation>) {
  const nothing = () => {};
  await renderStaff(
    <DeclineForm
      {...{ booking: booking as Reservation, reason: "", busy: false }}
      onReason={nothing}
      onConfirm={nothing}
      onKeep={nothing}
    />,
  );
  return expect.element(page.getByRole("textbox"));
}

test.each<[Pick<Reservation, "reasonGoesTo" | "channel">, slotStart: string, description: string]>([
  [{ reasonGoesTo: "portal" }, ahead, CARD],
  [{ reasonGoesTo: "portal" }, passed, ""],
  [{ reasonGoesTo: "portal", channel: "website" }, passed, MESSAGE],
  [{ reasonGoesTo: "phone", channel: "website" }, ahead, MESSAGE],
  [{ reasonGoesTo: "phone", channel: "website" }, yesterday, ""],
  [{ reasonGoesTo: null, channel: "website" }, ahead, ""],
])(
  "who cancels a visit is told truly whether the patient reads why: %j",
  async (row, slotStart, description) => {
    await (await open({ ...row, slotStart })).toHaveAccessibleDescription(description);
  },
);

test("a form that stands open tells when the visit's time has come, and when its day is over", async () => {
  const field = await open({ reasonGoesTo: "portal", channel: "website", slotStart: ahead });
  await field.toHaveAccessibleDescription(CARD);
  for (const [now, description] of [
    [ahead, MESSAGE],
    ["2025-03-09T21:00:00.000Z", ""],
  ] as const) {
    vi.setSystemTime(now);
    await vi.advanceTimersByTimeAsync(1000);
    await expect.element(page.getByRole("textbox")).toHaveAccessibleDescription(description);
  }
});
