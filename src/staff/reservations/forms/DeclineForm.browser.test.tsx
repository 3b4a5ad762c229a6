import { expect, test } from "vitest";
import { page } from "vitest/browser";
import type { Reservation } from "../../../data/records/bookings.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { DeclineForm } from "./DeclineForm.tsx";

const CARD = "The patient sees this on their booking card — it helps them pick another time.";
const MESSAGE = "The patient gets this in a message.";
const [ahead, passed] = [60_000, -60_000];

test.each<[Pick<Reservation, "reasonGoesTo" | "channel">, fromNow: number, description: string]>([
  [{ reasonGoesTo: "portal" }, ahead, CARD],
  [{ reasonGoesTo: "portal" }, passed, ""],
  [{ reasonGoesTo: "portal", channel: "website" }, passed, MESSAGE],
  [{ reasonGoesTo: "phone", channel: "website" }, ahead, MESSAGE],
  [{ reasonGoesTo: null, channel: "website" }, ahead, ""],
])(
  "who cancels a visit is told truly whether the patient reads why: %j",
  async (row, fromNow, description) => {
    const booking = { ...row, slotStart: new Date(Date.now() + fromNow).toISOString() } as Reservation;
    const nothing = () => {};
    await renderStaff(
      <DeclineForm
        {...{ booking, reason: "", busy: false }}
        onReason={nothing}
        onConfirm={nothing}
        onKeep={nothing}
      />,
    );
    await expect.element(page.getByRole("textbox")).toHaveAccessibleDescription(description);
  },
);
