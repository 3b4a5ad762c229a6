/*
 * Runs the archive in a browser, inside the real `StaffProvider`, with a fake `db` in place of the
 * clinic's data. Each test decides what `listNotificationArchive` answers, renders `screen` and
 * compares the rows through `bodies`. Where the order of answers matters, `answerByHand` holds
 * every call open until the test settles it.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { NotificationPage } from "../../../data/api/clinic/alerts.ts";
import type { Notification } from "../../../data/records/alerts.ts";
import { loadTexts } from "../dictionary/dictionary.ts";
import { StaffProvider } from "../staff-context.tsx";
import { NotificationArchive } from "./NotificationArchive.tsx";
import { notification } from "./notification-fixture.ts";

/**
 * `vi.mock` is lifted above the imports, so its factory can only use what is lifted as well.
 */
const db = vi.hoisted(() => ({
  getSession: async () => ({ clinic: { id: "c1" }, clinician: { id: "me" } }),
  getNotifications: vi.fn(),
  listNotificationArchive: vi.fn<(cursor?: string) => Promise<NotificationPage>>(),
  getStaff: vi.fn(),
}));
vi.mock("../../../data/clinic-data/clinic-data.ts", () => ({ getClinicData: () => db }));

/**
 * Only counts the calls. The archive stays open until a test renders `screen(false)` itself.
 */
const onClose = vi.fn();
/**
 * The button comes before the archive, so it is the first in the document; the focus test relies
 * on that.
 */
const screen = (open: boolean) => (
  <StaffProvider initialLang="en">
    <button type="button">Behind</button>
    <NotificationArchive open={open} onClose={onClose} />
  </StaffProvider>
);

const pageOf = (items: Notification[], nextCursor: string | null = null): NotificationPage => ({
  items,
  nextCursor,
});
/**
 * Reads the page at once, without waiting. After an answer it has to be polled; after a choice in
 * a filter it can be compared directly.
 */
const bodies = () => [...document.querySelectorAll("[data-notif-archive-row] p")].map((p) => p.textContent);
const older = page.getByRole("button", { name: "Load older" });

const rana = notification("from Rana", { type: "chat", toStaffId: "rana", archiveReason: "dismissed" });
/**
 * Nobody in the staff list has this id, so the sender's label is a dash.
 */
const gone = notification("from nobody known", { type: "note", toStaffId: "gone", archiveReason: "closed" });
/**
 * Has a `toStaffId` too, but counts as having no sender: it must not show when Rana is chosen.
 */
const arrived = notification("an arrival", { toStaffId: "rana", archiveReason: "closed" });

beforeEach(async () => {
  await loadTexts("en");
  onClose.mockReset();
  db.getNotifications.mockResolvedValue([]);
  db.getStaff.mockResolvedValue([{ id: "rana", fullName: "Rana Aziz", fullNameAr: "" }]);
  // The reset also drops what an earlier test put in place, such as the open promises of
  // `answerByHand`. An empty last page is the default.
  db.listNotificationArchive.mockReset().mockResolvedValue(pageOf([]));
});

/** The test answers each call itself, in any order. */
function answerByHand() {
  // In the order of the calls: `answers[0]` settles the first. The array is returned while still
  // empty and grows with each call.
  const answers: ((page: NotificationPage | Error) => void)[] = [];
  db.listNotificationArchive.mockImplementation(
    () =>
      new Promise((resolve, reject) => {
        answers.push((given) => (given instanceof Error ? reject(given) : resolve(given)));
      }),
  );
  return answers;
}

test("the loaded notifications can be filtered by type and by sender", async () => {
  db.listNotificationArchive.mockResolvedValue(pageOf([rana, gone, arrived], "next"));
  await render(screen(true));
  await expect.poll(bodies).toEqual([rana.body, gone.body, arrived.body]);
  const sender = page.getByLabelText("Sender");
  expect([...sender.element().querySelectorAll("option")].map((o) => o.textContent)).toEqual([
    "All senders",
    "—",
    "Rana Aziz",
  ]);

  // The filters add up: `rana` is a chat and the only note is from somebody else, so Rana with
  // "Note" leaves nothing.
  await sender.selectOptions("Rana Aziz");
  expect(bodies()).toEqual([rana.body]);
  await page.getByLabelText("Type").selectOptions("Note");
  await expect.element(page.getByText("Nothing archived yet.")).toBeVisible();
  // older pages may have some
  await expect.element(older).toBeVisible();
});

test("an empty archive says so and offers nothing older", async () => {
  await render(screen(true));
  await expect.element(page.getByText("Nothing archived yet.")).toBeVisible();
  await expect.element(page.getByLabelText("Sender")).toBeDisabled();
  await expect.element(older).not.toBeInTheDocument();
});

test("a second press doesn't load an older page twice, and after a failure it can be loaded again", async () => {
  const answers = answerByHand();
  await render(screen(true));
  answers[0]?.(pageOf([rana], "c1"));
  await older.click();
  // The button is `aria-disabled` while it loads. Without `force` the click would wait for it to
  // be enabled.
  await page.getByRole("button", { name: "Loading…" }).click({ force: true });
  // The first page and one older page; the second press asked for nothing.
  expect(answers).toHaveLength(2);
  answers[1]?.(new Error("→ 500"));
  await older.click();
  // The failure left the cursor as it was, so the same page is asked for again.
  expect(db.listNotificationArchive).toHaveBeenLastCalledWith("c1");
  // `rana` comes a second time but must show once. Without a cursor this is the last page, and the
  // button goes.
  answers[2]?.(pageOf([rana, gone]));
  await expect.poll(bodies).toEqual([rana.body, gone.body]);
  await expect.element(older).not.toBeInTheDocument();
});

test("after a failure the person can try again", async () => {
  db.listNotificationArchive.mockRejectedValueOnce(new Error("→ 500"));
  await render(screen(true));
  await expect.element(page.getByRole("alert")).toMatchTextContent("Could not load the archive.");
  db.listNotificationArchive.mockResolvedValue(pageOf([rana]));
  await page.getByRole("button", { name: "Retry" }).click();
  await expect.poll(bodies).toEqual([rana.body]);
});

test("late answers from before the archive was closed and opened again are ignored", async () => {
  const answers = answerByHand();
  const { rerender } = await render(screen(true));
  const openAnew = async () => {
    await rerender(screen(false));
    await rerender(screen(true));
  };
  await openAnew();
  // Call 0 belongs to the first opening, call 1 to the second.
  answers[1]?.(pageOf([gone], "c1"));
  await expect.poll(bodies).toEqual([gone.body]);
  // Has no cursor: if this late answer were accepted, the button for older pages would vanish and
  // the next click would fail.
  answers[0]?.(pageOf([rana]));
  await older.click();

  await openAnew();
  answers[3]?.(pageOf([arrived], "c2"));
  await expect.poll(bodies).toEqual([arrived.body]);
  // Call 2 asked for an older page before the archive was closed. Accepted now, it would add
  // `rana` and move the cursor to "c3"; the next request must still use "c2".
  answers[2]?.(pageOf([rana], "c3"));
  await older.click();
  expect(db.listNotificationArchive).toHaveBeenLastCalledWith("c2");
  expect(bodies()).toEqual([arrived.body]);
});

test("takes the focus, keeps it and gives it back; Escape and a click beside it close it", async () => {
  const behind = page.getByRole("button", { name: "Behind" });
  const { rerender } = await render(screen(false));
  // Gives the archive a place to return the focus to.
  (behind.element() as HTMLElement).focus();
  await rerender(screen(true));
  const dialog = page.getByRole("dialog", { name: "Archive" }).element();
  await expect.element(page.getByText("Nothing archived yet.")).toBeVisible();
  // An empty archive has few places to stop at, so six presses are there to go past the last one.
  for (let presses = 0; presses < 6; presses++) {
    await userEvent.keyboard("{Tab}");
    expect(document.querySelector("button")?.matches(":focus")).toBe(false);
  }
  expect(document.body.style.position).toBe("fixed");

  await userEvent.keyboard("{Escape}");
  expect(onClose).toHaveBeenCalledOnce();
  // Counted from the upper left corner of the dialog's element. `onClose` hasn't closed anything,
  // so the same dialog can take this second try.
  await userEvent.click(dialog, { position: { x: 20, y: 40 } });
  expect(onClose).toHaveBeenCalledTimes(2);

  await rerender(screen(false));
  await expect.element(behind).toHaveFocus();
  expect(document.body.style.position).toBe("");
});
