// The home screen's alerts lead to where somebody can deal with them, and don't come back afterwards.
import { raiseAlert } from "../platform/areas/alerts/alerts.ts";
import { clinics, seats } from "../platform/seed/people.ts";
import type { Reservation } from "../src/data/records/bookings.ts";
import type { Note } from "../src/data/records/chart.ts";
import { expect, openAs, test } from "./clinic.ts";

test("the owner opens the booking of an arrival, clears the alert and removes a note from the highlights", async ({
  page,
  clinic,
}) => {
  const { platform } = clinic;
  // Nothing else needs attention, whatever the time of day.
  platform.store.run("update reservations set status = 'completed'");
  // Has to come before the new alert is raised, or it would close that one too.
  platform.store.run("update alerts set closedAt = ?", platform.clock.iso());
  // The first ten characters are the date in UTC. Times are compared as text, and "2025-01-01"
  // sorts before "2025-01-01T07:00", so each booking from the start of that day on is found.
  const today = platform.clock.iso().slice(0, 10);
  const booking = platform.store.get<Reservation>(
    "select id from reservations where clinicId = ? and slotStart >= ?",
    clinics.nakhla.id,
    today,
  );
  if (!booking) throw new Error("the clinic has no booking to arrive for");
  // The alert carries the booking's id, and the button in the alert must lead to exactly that
  // booking.
  raiseAlert(platform, clinics.nakhla.id, seats.reception.id, {
    type: "arrived",
    body: "سارة علي · وصل",
    ref: booking.id,
    toStaffId: seats.owner.id,
    audience: "direct",
    urgent: true,
  });

  await openAs(page, "owner", "/app");
  const panel = page.locator("[data-role=home-alerts-strip]");
  const arrival = panel.locator("[data-attn-kind=alert]");
  const body = "باقي عليه من الجسر، ممكن يكمّل بأقساط شهرية";
  const note = panel.locator("[data-attn-kind=note]", { hasText: body });

  await panel.getByRole("button", { name: "إظهار التنبيهات" }).click();
  await arrival.getByRole("button", { name: "سارة علي · وصل" }).click();
  await arrival.getByRole("button", { name: /فتح الحجز/ }).click();
  await expect(page.locator(`[data-role=res-day-item][data-res-id="${booking.id}"]`)).toBeInViewport();

  await page.goBack();
  await arrival.getByRole("button", { name: "فهمت" }).click();
  // Asks the clinic again and again until the note has this visibility, since a click on the page
  // is stored a little later.
  const expectVisibility = (visibility: string) =>
    expect
      .poll(async () => {
        const notes: Note[] = await clinic.ask("owner", "GET", "/annotations");
        return notes.find((each) => each.body === body)?.visibility;
      })
      .toBe(visibility);
  // Makes sure of the starting point. Without it, the change to "private" below would prove
  // nothing.
  await expectVisibility("shared");
  await note.getByRole("button", { name: "إغلاق" }).click();
  await expectVisibility("private");
  await page.getByRole("button", { name: "تراجع" }).click();
  await expect(note).toBeVisible();
  // Undoing must reach the clinic too, not just bring the note back on the screen.
  await expectVisibility("shared");
  await note.getByRole("button", { name: "إغلاق" }).click();
  await expect(arrival.or(note)).toHaveCount(0);
  // Waits until the clinic has stored the change. A reload before that could show the note again.
  await expectVisibility("private");

  await page.reload();
  // The three other notes prove that the panel has loaded. On a page that is still empty, the next
  // check would pass for the wrong reason.
  await expect(panel.locator("[data-attn-kind=note]")).toHaveCount(3);
  await expect(arrival.or(note)).toHaveCount(0);
});
