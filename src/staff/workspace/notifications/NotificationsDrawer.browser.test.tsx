/*
 * Runs the drawer in a browser on top of mocked clinic data, and checks both what a person sees
 * and which calls go out. A test sets the answers of `db`, opens the drawer with its own
 * notifications, and then acts through buttons and keys. Where the state before an answer matters,
 * the test holds the answer back with `Promise.withResolvers`. The mocks are shared by the tests,
 * so their answers and recorded calls are wiped before each one.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { PasswordRequest } from "../../../data/records/administration.ts";
import type { Notification } from "../../../data/records/alerts.ts";
import { pressIfThere } from "../../../kit/press-fixture.ts";
import { useStaff } from "../staff-context.tsx";
import { type Given, renderStaff } from "../staff-fixture.tsx";
import { NotificationsDrawer } from "./NotificationsDrawer.tsx";
import { notification } from "./notification-fixture.ts";

/**
 * Being async, it gives a rejected promise, as a failed request does, and doesn't throw at the
 * caller.
 */
const refuse = async () => {
  throw new Error("→ 500");
};
const onClose = vi.fn();

/**
 * Typed by `ClinicData`, so a changed signature there shows up here as a type error.
 * `getNotifications` isn't among them: tests that need it spread this object and add their own.
 */
const db = {
  getPasswordRequests: vi.fn<ClinicData["getPasswordRequests"]>(),
  decidePasswordRequest: vi.fn<ClinicData["decidePasswordRequest"]>(),
  markNotificationRead: vi.fn<ClinicData["markNotificationRead"]>(),
  markNotificationDone: vi.fn<ClinicData["markNotificationDone"]>(),
  markNotificationPinned: vi.fn<ClinicData["markNotificationPinned"]>(),
  clearNotification: vi.fn<ClinicData["clearNotification"]>(),
  listNotificationsPage: vi.fn<ClinicData["listNotificationsPage"]>(),
  addComms: vi.fn<ClinicData["addComms"]>(),
};

// `mockReset` also drops answers that an earlier test queued but didn't use up. The empty list has
// to be set after the loop, which would otherwise overwrite it with `undefined`.
beforeEach(() => {
  for (const method of Object.values(db)) method.mockReset().mockResolvedValue(undefined as never);
  db.getPasswordRequests.mockResolvedValue([]);
});

/**
 * `given` is spread last, so a `db` in it replaces the shared one as a whole. Tests that change
 * one method therefore pass `{ ...db, … }`.
 */
const open = (notifications: Notification[], given: Given = {}) =>
  renderStaff(<NotificationsDrawer open onClose={onClose} />, { db, notifications, ...given });

/**
 * Matches any list item that contains the text. The row of an unfolded group lies inside the
 * group's own `li`, so for such a row this finds two items.
 */
const rowOf = (body: string) => page.getByRole("listitem").filter({ hasText: body });
const toast = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible();
const isIn = (section: string, body: string) =>
  expect.element(page.getByTestId(section).getByText(body)).toBeVisible();

test("“done” and “pinned” show at once, and a refusal undoes only its own change", async () => {
  await open([notification("a", { body: "Sara has arrived" })]);
  const row = rowOf("Sara has arrived");
  const done = row.getByRole("checkbox");
  await expect.element(row).toHaveAttribute("data-new");

  // The answer stays open, so the checked box below can only come from the screen's own change and
  // not from the server.
  const answer = Promise.withResolvers<void>();
  db.markNotificationDone.mockReturnValue(answer.promise);
  await done.click();
  await expect.element(done).toBeChecked();
  // Pinned while “done” is still unanswered: if the refusal put the whole old notification back,
  // the pin would be lost with it.
  await row.getByRole("button", { name: "Pin notification" }).click();
  await isIn("notif-pinned", "Sara has arrived");
  answer.reject(new Error("→ 500"));
  await toast("Could not save that");
  await expect.element(done).not.toBeChecked();
  await isIn("notif-pinned", "Sara has arrived");
  // The refused “done” must not leave the notification read either, so it still counts as new.
  await expect.element(row).toHaveAttribute("data-new");

  // The second argument of the call is the wanted state: `true` came from pinning above, `false`
  // comes from this unpinning. After the refusal the row has to be back among the pinned ones.
  db.markNotificationPinned.mockImplementation(refuse);
  await row.getByRole("button", { name: "Unpin notification" }).click();
  await toast("Could not save the pin");
  await isIn("notif-pinned", "Sara has arrived");
  expect(db.markNotificationPinned.mock.calls).toEqual([
    ["a", true],
    ["a", false],
  ]);
  db.markNotificationPinned.mockResolvedValue(undefined);
  await row.getByRole("button", { name: "Unpin notification" }).click();
  // At once: after some seconds it would go by itself.
  expect(page.getByText("Could not save the pin").query()).toBeNull();
});

test("a press marks a notification as read, and so does “done”, even when that is undone", async () => {
  await open([notification("a", { body: "Room 2" }), notification("b", { body: "Room 3" })]);
  // Only the first press is refused, and the row stays new. The second press gets the default
  // answer and the mark goes. The third finds the notification already read and sends nothing, so
  // two calls remain.
  db.markNotificationRead.mockImplementationOnce(refuse);
  const text = rowOf("Room 2").getByRole("button", { name: "Room 2" });
  await text.click();
  await expect.element(rowOf("Room 2")).toHaveAttribute("data-new");
  await text.click();
  await expect.element(rowOf("Room 2")).not.toHaveAttribute("data-new");
  await text.click();
  expect(db.markNotificationRead).toHaveBeenCalledTimes(2);

  const done = rowOf("Room 3").getByRole("checkbox");
  await done.click();
  // Polled, because the call that marks it as read need not have been made yet when the click
  // returns.
  await expect.poll(() => db.markNotificationRead.mock.lastCall).toEqual(["b"]);
  // Taking “done” back clears the checkbox but not the reading: the row doesn't become new again.
  await done.click();
  await expect.element(done).not.toBeChecked();
  await expect.element(rowOf("Room 3")).not.toHaveAttribute("data-new");
});

// The last column is the link's text, a space and the address that a click leads to. `undefined`
// stands for an alert without a link.
test.each<[string, Partial<Notification>, string | undefined]>([
  ["a patient", { type: "change", ref: "p3", refKind: "patient" }, "Open profile /app/profiles?id=p3"],
  [
    "a message to this person alone",
    { type: "chat", toStaffId: "hala", writer: "هالة · Hala", urgent: true },
    "Open chat /app/chats?thread=team:hala",
  ],
  ["a family’s request", { type: "username" }, "Open requests /app/settings?section=team"],
  ["a message to all", { type: "chat", audience: "everyone" }, undefined],
  ["a booking", { type: "change", ref: "b3" }, undefined],
])("an alert about %s leads there: %j", async (_about, given, expected) => {
  const { history } = await open([notification("a", given)]);
  await expect.element(rowOf("About a")).toMatchTextContent(given.writer ? "UrgentHala" : "About a");
  // `query` looks once and doesn't wait, so the row must already be on the screen, which the line
  // above makes sure of. Without a link it gives null, and the comparison below is then null
  // against null.
  const link = rowOf("About a").getByRole("link").query() as HTMLElement | null;
  link?.click();
  expect(link && `${link.textContent} ${history.at(-1)}`).toBe(expected ?? null);
});

test("the clear button's label depends on the addressee, and a notification that can't be cleared comes back", async () => {
  db.clearNotification.mockImplementation(refuse);
  // The label follows from two things. Addressed to “me” gives “Got it”, or “Close” if the type is
  // “change”; a notification that isn't addressed to “me” gets “Archive”.
  await open([
    notification("a", { body: "Mine", toStaffId: "me" }),
    notification("b", { body: "My change", toStaffId: "me", type: "change" }),
    notification("c", { body: "Another’s" }),
  ]);
  await expect.element(rowOf("My change").getByRole("button", { name: "Close" })).toBeVisible();
  await expect.element(rowOf("Another’s").getByRole("button", { name: "Archive" })).toBeVisible();
  await rowOf("Mine").getByRole("button", { name: "Got it" }).click();
  await toast("Could not complete this action");
  await expect.element(rowOf("Mine")).toBeVisible();
});

test("clearing all says how many were not cleared, and brings back those that the server refused to clear", async () => {
  const types = ["note", "chat", "change"] as const;
  // The types take turns, so `n4` and `n7` are both chats (4 % 3 and 7 % 3 are 1). Only `n4` is
  // pinned, so the two that come back belong in different sections.
  const all = Array.from({ length: 10 }, (_, i) =>
    notification(`n${i}`, { body: `Alert ${i}`, type: types[i % 3], pinned: i === 4 }),
  );
  // Two ways of not being cleared: `n4` and `n7` are refused, while `n1` gets null, the answer for
  // a notification that the server doesn't know. All three count, which makes the “3 of 10” in the
  // message.
  db.clearNotification.mockImplementation(async (id) => {
    if (id === "n4" || id === "n7") throw new Error("→ 500");
    return id === "n1" ? null : notification(id);
  });
  await open(all, { lang: "ar" });
  await page.getByRole("button", { name: "مسح الكل" }).click();
  await page.getByRole("button", { name: "نعم، امسح" }).click();
  await toast("تعذّر مسح 3 من 10");
  // Pinned notifications are cleared first, so `n4` goes out ahead of `n0`.
  expect(db.clearNotification.mock.calls[0]).toEqual(["n4"]);
  await isIn("notif-pinned", "Alert 4");
  await isIn("notif-rest", "Alert 7");
  // `n1` was counted as not cleared but stays away, since only refused ones are brought back.
  expect(document.querySelectorAll("[data-notif-row]")).toHaveLength(2);

  db.clearNotification.mockImplementation(async (id) => notification(id));
  await page.getByRole("button", { name: "مسح الكل" }).click();
  await page.getByRole("button", { name: "نعم، امسح" }).click();
  await toast("تم مسح كل الإشعارات");
  await expect.element(page.getByRole("button", { name: "مسح الكل" })).not.toBeInTheDocument();
});

/**
 * For a chat, `toStaffId` holds the colleague who wrote it, so `id` serves as both notification
 * and sender. Fewer than three of these stay separate rows.
 */
const chat = (id: string, given: Partial<Notification> = {}) =>
  notification(id, { body: `From ${id}`, type: "chat", toStaffId: id, audience: "everyone", ...given });

// Three failures in a row with three different messages, then a success. The same text has to
// survive all of them, and also closing the drawer.
test("a reply goes to the sender, and its text stays when sending fails", async () => {
  const { show } = await open([chat("rana"), chat("me")]);
  await expect.element(rowOf("From me").getByRole("button", { name: "Reply" })).not.toBeInTheDocument();
  await rowOf("From rana").getByRole("button", { name: "Reply" }).click();
  const field = page.getByPlaceholder("Write a reply…");
  // The keys go to whatever has the focus, so this relies on the reply box having taken it. An
  // empty reply isn't sent.
  await userEvent.keyboard("{Enter}");
  expect(db.addComms).not.toHaveBeenCalled();

  // The error is told apart by its `name`: here nobody knows whether the reply arrived. The 403 is
  // a plain refusal, and `isUnsent` further down marks a reply that never left.
  const lost = Object.assign(new Error(), { name: "OfflineStoreUnavailableError" });
  db.addComms.mockRejectedValueOnce(lost).mockRejectedValueOnce(new Error("→ 403"));
  await userEvent.keyboard(" On my way {Enter}");
  await toast("The clinic hasn’t confirmed this. Check the connection and try again: it is saved only once.");
  await userEvent.keyboard("{Enter}");
  await toast("Could not send the reply");
  db.addComms.mockRejectedValueOnce(Object.assign(new Error(), { isUnsent: true }));
  await userEvent.keyboard("{Enter}");
  await toast("Could not send the reply — not recorded, not queued; try again when the connection is back");
  await expect.element(field).toHaveValue(" On my way ");

  // The drawer is rendered closed, not unmounted. That removes the field but keeps the text.
  await show(<NotificationsDrawer open={false} onClose={onClose} />);
  await expect.element(field).not.toBeInTheDocument();
  await show(<NotificationsDrawer open onClose={onClose} />);
  await expect.element(field).toHaveValue(" On my way ");
  // The row's own button and the send button are both called “Reply”; the send button comes last
  // in the document.
  await page.getByRole("button", { name: "Reply" }).last().click();
  await toast("Reply sent");
  // The sender's id is the addressee. The spaces around the text are trimmed for sending only:
  // until then the field keeps “ On my way ” as it was typed.
  expect(db.addComms).toHaveBeenLastCalledWith(
    expect.objectContaining({ audience: "direct", toId: "rana", ref: "rana", body: "On my way" }),
  );
  await expect.element(field).not.toBeInTheDocument();
});

test("of a very long message a notification shows the beginning", async () => {
  // Five characters, 20,000 times, make 100,000. The row shows the first 2000 of them, which is
  // 400 words, followed by an ellipsis.
  const body = "كلمة ".repeat(20_000);
  await open([notification("a", { type: "chat", body })]);
  expect(document.querySelector("[data-notif-row] [dir=auto]")?.textContent).toBe(`${body.slice(0, 2000)}…`);
});

test("only one reply box is open, and it can't be changed for another while its reply is being sent", async () => {
  await open([chat("rana"), chat("ali")]);
  const field = page.getByPlaceholder("Write a reply…");
  await rowOf("From rana").getByRole("button", { name: "Reply" }).click();
  await field.fill("Yes");
  // Opening the second box closes the first, and “Yes” isn't carried over to another person.
  await rowOf("From ali").getByRole("button", { name: "Reply" }).click();
  expect(field.elements()).toHaveLength(1);
  await expect.element(rowOf("From ali").getByPlaceholder("Write a reply…")).toHaveValue("");

  // While this is unanswered, the second Enter must not send again, and the press on the other
  // row's “Reply” must not move the box. Otherwise the failed text would be lost or stand under
  // the wrong message.
  const answer = Promise.withResolvers<never>();
  db.addComms.mockReturnValue(answer.promise);
  await field.fill("No");
  await userEvent.keyboard("{Enter}{Enter}");
  await rowOf("From rana").getByRole("button", { name: "Reply" }).click();
  answer.reject(new Error("→ 400"));
  await toast("Could not send the reply");
  await expect.element(rowOf("From ali").getByPlaceholder("Write a reply…")).toHaveValue("No");
  expect(db.addComms).toHaveBeenCalledOnce();
});

/**
 * Set by `RefreshedDrawer` at every render, so that a test can start the refresh of the staff
 * context from outside the components.
 */
let refresh = async () => {};
function RefreshedDrawer() {
  refresh = useStaff().refreshNotifications;
  return <NotificationsDrawer open onClose={onClose} />;
}

test("the reply box stays open when new notifications put its row into a group", async () => {
  // Two chats are separate rows. The third, which the refresh brings, turns them into a group, and
  // groups start folded.
  const list = [chat("rana"), chat("ali")];
  const getNotifications = vi.fn(async () => list);
  await renderStaff(<RefreshedDrawer />, { db: { ...db, getNotifications }, notifications: list });
  await rowOf("From rana").getByRole("button", { name: "Reply" }).click();
  await userEvent.keyboard("On my");
  getNotifications.mockResolvedValue([chat("sara"), ...list]);
  await refresh();
  // “Collapse” in the name means that the group is already unfolded, though nobody pressed it.
  await expect.element(page.getByRole("button", { name: "Team chat 3 Collapse" })).toBeVisible();
  // Typed without a click in between: the field must still have the focus after its row has moved
  // into the group.
  await userEvent.keyboard(" way");
  const field = page.getByPlaceholder("Write a reply…");
  await expect.element(field).toHaveValue("On my way");

  // and the reply box doesn't take the focus from another control
  const elsewhere = page.getByRole("button", { name: "Clear all" });
  (elsewhere.element() as HTMLElement).focus();
  // Back to two chats, so the group dissolves and the row moves once more. The text has to come
  // along, but the focus must stay on “Clear all”.
  getNotifications.mockResolvedValue(list);
  await refresh();
  await expect.element(page.getByText("From sara")).not.toBeInTheDocument();
  await expect.element(field).toHaveValue("On my way");
  await expect.element(elsewhere).toHaveFocus();
});

test("people who use the keyboard keep their place", async () => {
  // Three plain notifications of one type would be folded into a group; the urgent ones stay rows
  // of their own.
  await open([...["a", "b", "c"].map((id) => notification(id, { urgent: true })), chat("rana")]);
  // Without `exact`, “Pin notification” would also match “Unpin notification”.
  const control = (row: string, name: string) => rowOf(row).getByRole("button", { name, exact: true });
  // Sets the focus directly and uses only keys, so that no mouse click has a part in where the
  // focus ends up.
  const press = async (row: string, name: string, key = "{Enter}") => {
    (control(row, name).element() as HTMLElement).focus();
    await userEvent.keyboard(key);
  };
  // a key that is held down must not clear one row after another
  await press("About b", "Archive", "{Enter>5/}");
  // The cleared row took the focused button with it. The focus goes on to the text of the next
  // row, where the repeated Enter must not clear anything.
  await expect.element(rowOf("About c").getByRole("button", { name: "About c" })).toHaveFocus();
  expect(db.clearNotification.mock.calls).toEqual([["b"]]);
  await press("From rana", "Pin notification");
  await expect.element(control("From rana", "Unpin notification")).toHaveFocus();
  await press("From rana", "Reply");
  await userEvent.keyboard("Yes{Enter}");
  // Sending closes the reply box, and the focus returns to the button that opened it.
  await expect.element(control("From rana", "Reply")).toHaveFocus();

  const clearAll = page.getByRole("button", { name: "Clear all" });
  await clearAll.click();
  await page.getByRole("button", { name: "Cancel" }).click();
  await expect.element(clearAll).toHaveFocus();
});

test("a double click changes only one row, even when the next one moves to its place", async () => {
  // Plays the server's list: each decision takes out the first request and is `ok` while there was
  // one. A second decision would thus succeed for the next person, and would be seen in the calls
  // below.
  const waiting = ["Rand", "Ali"].map((id) => request(id));
  db.getPasswordRequests.mockImplementation(async () => [...waiting]);
  db.decidePasswordRequest.mockImplementation(async () => ({ ok: waiting.splice(0, 1).length > 0 }));
  await open(["a", "b", "c", "d", "e"].map((id) => notification(id, { urgent: true })));
  // The delay gives the page time to redraw within the double click, so that the second click can
  // land on whatever has moved under the pointer.
  const twice = (row: string, name: string) =>
    rowOf(row).getByRole("button", { name }).dblClick({ delay: 80 });
  await twice("About a", "Archive");
  await twice("About b", "Pin notification");
  await twice("Dr. Rand", "Approve");
  await toast("Request approved");
  // One call for each double click. A second click that counted would add `b` here, or a `false`
  // for the pin below.
  expect(db.clearNotification.mock.calls).toEqual([["a"]]);
  expect(db.markNotificationPinned.mock.calls).toEqual([["b", true]]);
  expect(db.decidePasswordRequest.mock.calls).toEqual([["Rand", true]]);
});

test("three notifications of a type are folded, and stay unfolded when the drawer is opened again", async () => {
  const { show } = await open([1, 2, 3].map((i) => notification(`b${i}`, { type: "new_booking" })));
  // The button's name is made of the type's label, the number of notifications and what a press
  // does.
  const toggle = page.getByRole("button", { name: "New booking 3 Show all" });
  // Folded rows aren't just hidden: they are not in the document.
  await expect.element(page.getByText("About b1")).not.toBeInTheDocument();
  await toggle.click();
  await expect.element(page.getByText("About b1")).toBeVisible();
  await show(<NotificationsDrawer open={false} onClose={onClose} />);
  await show(<NotificationsDrawer open onClose={onClose} />);
  await expect.element(page.getByText("About b1")).toBeVisible();
  await page.getByRole("button", { name: "Collapse" }).click();
  await expect.element(page.getByText("About b1")).not.toBeInTheDocument();
});

test("a drawer without notifications says so once, and never before the clinic has answered", async () => {
  // As long as this is open, the drawer can't know whether there are notifications, and shows a
  // dash in place of “No notifications”.
  const answer = Promise.withResolvers<Notification[]>();
  await open([], { db: { ...db, getNotifications: () => answer.promise } });
  const section = page.getByTestId("notif-rest");
  await expect.element(section).toMatchTextContent("All notifications—");
  answer.resolve([]);
  await expect.element(section).toMatchTextContent("All notificationsNo notifications");
  // With nothing to show, the pinned section is left out altogether, so that emptiness is stated
  // in one place.
  await expect.element(page.getByTestId("notif-pinned")).not.toBeInTheDocument();
});

// Each case names the read that fails, the section that depends on it, and the text which that
// section may show only after a successful read.
test.each([
  ["notifications", "getNotifications", "notif-rest", "All notificationsNo notifications"],
  ["password requests", "getPasswordRequests", "pw-approvals", "No pending password requests."],
] as const)(
  "%s that couldn't be read aren't called none, and can be tried again",
  async (_, name, section, none) => {
    const read = vi.fn(async () => []).mockImplementation(refuse);
    await open([], { db: { ...db, [name]: read } });
    await expect.element(page.getByText(/^Not everything could be loaded/)).toBeVisible();
    await expect.element(page.getByTestId(section)).toMatchTextContent("—");
    // The new answer has to be in place before the retry, which would otherwise fail again.
    read.mockImplementation(async () => []);
    pressIfThere(page.getByRole("button", { name: "Retry" }));
    await expect.element(page.getByTestId(section)).toMatchTextContent(none);
    await expect.element(page.getByText(/^Not everything could be loaded/)).not.toBeInTheDocument();
  },
);

test("older notifications can be loaded when there are 200, and again after a failure", async () => {
  // Only `n0` is urgent. Without it, the other 199 form a single folded group, whose count is the
  // “199” looked for below.
  const list = Array.from({ length: 200 }, (_, i) => notification(`n${i}`, { urgent: i === 0 }));
  const { unmount } = await open(list.slice(1));
  const older = page.getByRole("button", { name: "Load older" });
  await expect.element(page.getByText("199")).toBeVisible();
  await expect.element(older).not.toBeInTheDocument();
  await unmount();

  await open(list);
  // Refused once: the button must remain after the failure, so that the second click can load the
  // page.
  db.listNotificationsPage.mockImplementationOnce(refuse);
  await older.click();
  await toast("Could not load older notifications");
  // Urgent, so that it appears as its own row and not inside the folded group. `nextCursor: null`
  // says that nothing older is left, and the button goes.
  const last = notification("last", { urgent: true, createdAt: "2026-01-01T00:00:00.000Z" });
  db.listNotificationsPage.mockResolvedValue({ items: [last], nextCursor: null });
  await older.click();
  await expect.element(page.getByText("About last")).toBeVisible();
  await expect.element(older).not.toBeInTheDocument();
});

/**
 * A pending request by a colleague, made five minutes ago, which the list shows as “5m ago”. The
 * id is also the requester's staff id, so `request("me")` is one's own.
 */
const request = (id: string, given: Partial<PasswordRequest> = {}): PasswordRequest => ({
  id,
  requesterKind: "staff",
  requesterStaffId: id,
  requesterLabel: `Dr. ${id}`,
  status: "pending",
  createdAt: new Date(Date.now() - 5 * 60_000).toISOString(),
  ...given,
});

test("colleagues’ password requests can be decided, one’s own can’t", async () => {
  // One to decide, one's own, and one that has already been rejected. The last is left out, which
  // makes two rows.
  db.getPasswordRequests.mockResolvedValue([
    request("Rand"),
    request("me"),
    request("x", { status: "rejected" }),
  ]);
  // Other parts of the page learn of a decision through this window event. It must not be sent for
  // a refused one.
  const heard = vi.fn();
  window.addEventListener("dc-password-requests-changed", heard, { once: true });
  const getNotifications = vi.fn(async () => [notification("the request", { type: "password" })]);
  await open([], { db: { ...db, getNotifications } });
  await expect.element(page.getByText("About the request")).toBeVisible();
  const rows = page.getByTestId("pw-approval-row");
  await expect.element(rows.nth(0)).toMatchTextContent("Dr. Rand5m ago");
  expect(rows.elements()).toHaveLength(2);
  await expect.element(rows.nth(1)).toMatchTextContent("Ask a colleague to approve this.");
  await expect.element(rows.nth(1).getByRole("button")).not.toBeInTheDocument();

  const approve = page.getByRole("button", { name: "Approve" });
  db.decidePasswordRequest.mockImplementationOnce(refuse);
  await approve.click();
  await toast("Could not action the request — please try again");
  expect(heard).not.toHaveBeenCalled();

  // It is approved, also when the requests can't be read again.
  db.decidePasswordRequest.mockResolvedValueOnce({ ok: true });
  db.getPasswordRequests.mockImplementationOnce(refuse);
  // The decision also has to refresh the notifications: the alert about the request goes once this
  // empty list is read.
  getNotifications.mockResolvedValue([]);
  await approve.click();
  await toast("Request approved");
  expect(heard).toHaveBeenCalledOnce();
  await expect.element(page.getByText("About the request")).not.toBeInTheDocument();

  // `ok: false` is an answer, not a failure: the request was no longer open. Rand's row could
  // still be pressed because reading the list again had failed after the approval.
  db.decidePasswordRequest.mockResolvedValueOnce({ ok: false });
  db.getPasswordRequests.mockResolvedValue([]);
  await page.getByRole("button", { name: "Reject" }).click();
  await toast("That request is no longer open — the list is now up to date.");
  expect(db.decidePasswordRequest.mock.calls).toEqual([
    ["Rand", true],
    ["Rand", true],
    ["Rand", false],
  ]);
  await expect.element(page.getByText("No pending password requests.")).toBeVisible();
});
