/*
 * Renders the attention panel and the two bands of highlighted notes together in a real browser,
 * and checks what staff see while reads and changes succeed, fail or are still waiting. Tests put
 * notes, alerts and bookings in through show, which swaps the clinic's database calls for mocks,
 * then read the rows back from the page by their data-role attributes. The faked date, the
 * device's storage, the notes store and one profile callback are shared by the tests, so they are
 * set or reset around each one. Storage that decides whether something starts open has to be
 * written before show is called.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { cleanup } from "vitest-browser-react";
import { notesStore } from "../../../data/clinic-data/notes-store.ts";
import type { Notification } from "../../../data/records/alerts.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Note } from "../../../data/records/chart.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { restMovedRows } from "../../../kit/moved-rows.ts";
import { notification } from "../../workspace/notifications/notification-fixture.ts";
import { type Given, renderStaff } from "../../workspace/staff-fixture.tsx";
import { groupHomeAttention } from "./attention-items.ts";
import { HomeAttention } from "./HomeAttention.tsx";
import { HomeAttentionList } from "./HomeAttentionList.tsx";
import { HomeHighlights } from "./HomeHighlights.tsx";

/**
 * Noon in UTC is 15:00 in Baghdad, the time zone given to the panel, so both clocks are on 9
 * March.
 */
const NOW = "2026-03-09T12:00:00.000Z";
/** Almost: the clock goes on while the bands are opened. */
const WEEK_AGO = "2026-03-02T12:01:00.000Z";

/**
 * The patient's id is built from the note's id, so a test can tell which note was opened: note "2"
 * leads to "patient of 2". The author "me" stands for the signed-in person, who gets a Close
 * button on these notes.
 */
const note = (id: string, given: Partial<Note> = {}) =>
  ({
    id,
    patientId: `patient of ${id}`,
    authorId: "me",
    authorName: "Dr. Zainab Karim",
    body: `Note ${id}`,
    visibility: "shared",
    createdAt: NOW,
    ...given,
  }) as Note;

/**
 * homeAttentionItems drops alerts that are not urgent, so the flag is needed for one to reach the
 * panel at all. What is given comes last and can replace these defaults.
 */
const urgent = (id: string, given: Partial<Notification> = {}) =>
  notification(id, { urgent: true, toStaffId: "me", ...given });

/**
 * Without a patientId the row of a booking is plain text, not a button. The slot at 08:05 UTC
 * reads 11:05 in Baghdad, three hours ahead.
 */
const booking = (id: string, given: Partial<Reservation> = {}) =>
  ({
    id,
    patientId: null,
    name: `Guest ${id}`,
    nameAr: "",
    slotStart: "2026-03-09T08:05:00.000Z",
    ...given,
  }) as Reservation;

/**
 * One mock serves the panel and the bands. It is reset before each test, so calls from an earlier
 * test don't count.
 */
const onOpenProfile = vi.fn();

/** The panel and the bands, as the home screen shows them. */
async function show(
  notes: Note[] | Error,
  given: Given = {},
  bookings: Partial<Record<"overdue" | "noShows" | "reservations", Reservation[]>> = {},
) {
  // An Error given as the notes makes the read fail. The mock is handed back to the test, which
  // can change its answer before a second read.
  const getAllAnnotations = vi.fn(async () => {
    if (notes instanceof Error) throw notes;
    return notes;
  });
  // The bookings are known and no more are coming, so an alert about an absent booking gets no
  // link instead of one that waits for it. In the options, db comes after given because it is a
  // merge: placed before, it would be replaced by given.db and lose the notes.
  const view = await renderStaff(
    <div ref={restMovedRows}>
      <HomeAttention
        overdue={[]}
        noShows={[]}
        reservations={[]}
        {...bookings}
        tz="Asia/Baghdad"
        ofDay="known"
        onRetry={() => {}}
        areMoreComing={false}
        onOpenProfile={onOpenProfile}
      />
      <HomeHighlights onOpenProfile={onOpenProfile} />
    </div>,
    { ...given, db: { getAllAnnotations, ...given.db } },
  );
  return { ...view, getAllAnnotations };
}

/**
 * A string matches a part of the name too, so the tests use nth, first, last or an anchored
 * pattern where several buttons could answer.
 */
const button = (name: string | RegExp) => page.getByRole("button", { name });
/**
 * Looked up at the time of the call, since a new render makes a new element. The panel must
 * already be on the page.
 */
const panel = () => page.elementLocator(document.querySelector("[data-role='home-alerts-strip']") as Element);
/**
 * The place keeps the rows of the panel apart from those of the window, which can be on the page
 * together. Booking rows have no toggle, so they would come out as undefined here.
 */
const rowsIn = (place: string) =>
  [...document.querySelectorAll(`[data-role="${place}"] [data-role="home-attn-row"]`)].map(
    (row) => row.querySelector("[data-attn-toggle] > span > span")?.textContent,
  );
const panelRows = () => rowsIn("home-attn-rows");

beforeEach(() => {
  // Only Date is faked. Timers stay real, because polling and waiting for elements depend on them.
  vi.useFakeTimers({ now: Date.parse(NOW), toFake: ["Date"] });
  // The panel starts unfolded. A test that needs it folded writes "0" over this before it renders.
  localStorage.setItem("dc_home_attn_open", "1");
  onOpenProfile.mockReset();
});
afterEach(async () => {
  // Unmounting comes first, so that no component is still on the page when the store and the
  // storage are emptied.
  await cleanup();
  // The store belongs to its module and outlives a render, so unmounting alone doesn't give the
  // next test a new one.
  notesStore.open(null);
  localStorage.clear();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("alerts that say the same share a row, but each has its own link and is cleared by its own request", async () => {
  // Clearing "b" fails while "a" and "c" succeed, which leaves one alert of the three in the row.
  const clearNotification = vi.fn(async (id: string) => {
    if (id === "b") throw new Error("→ 500");
    return notification(id);
  });
  const body = "Sara ·  · has arrived"; // a part of it is empty
  const shown = "Sara · has arrived";
  const { history } = await show(
    [],
    {
      db: { clearNotification },
      notifications: [
        urgent("a", { body, ref: "r1" }),
        urgent("b", { body, ref: "r2" }),
        urgent("c", { body, ref: "gone" }),
      ],
    },
    { reservations: [booking("r1"), booking("r2", { dayKey: "2026-03-10" })] },
  );
  await expect.poll(panelRows).toEqual([shown]);
  await expect.element(page.getByRole("img", { name: "Repeated 3 times" })).toMatchTextContent("×3");
  await button(/^Sara · has arrived/).click();
  // The alert about "gone" matches no reservation, so alertTarget returns null for it and it can
  // only be read here.
  await expect.element(page.getByText("No linked screen — read it here. · Today · 8:00 AM")).toBeVisible();
  // The second link belongs to "r2". Its dayKey of 10 March shows up in the address, which proves
  // that the link wasn't taken from the first alert of the row.
  await button("Open booking").nth(1).click();
  expect(history?.at(-1)).toBe("/app/reservations?date=2026-03-10&res=r2");

  await button("Got it (3)").click();
  expect(clearNotification.mock.calls.map(([id]) => id)).toEqual(["a", "b", "c"]);
  await expect.element(page.getByText("Could not complete this action")).toBeVisible();
  // With one alert left, both the number on the button and the repeat mark go away, but the row
  // stays.
  await expect.element(button("Got it")).toBeVisible();
  expect(panelRows()).toEqual([shown]);
  await expect.element(page.getByRole("img", { name: /Repeated/ })).not.toBeInTheDocument();
});

test("a row stays open when its alert is repeated", async () => {
  // The list is rendered without the panel, so the test decides which alert comes first in the
  // group.
  const list = (...alerts: Notification[]) => (
    <HomeAttentionList
      groups={groupHomeAttention(alerts.map((alert) => ({ kind: "alert", alert })))}
      isUnread={false}
      onRetry={() => {}}
      alertTarget={() => ({ kind: "chat", path: "/app/chats" })}
      onOpenProfile={onOpenProfile}
      tz="Asia/Baghdad"
    />
  );
  const [first, again] = ["a", "b"].map((id) => urgent(id, { body: "Call the lab" })) as [
    Notification,
    Notification,
  ];
  const { show } = await renderStaff(list(first), { db: { getAllAnnotations: async () => [] } });
  await button(/^Call the lab/).click();
  // The new alert comes first, so the key of the row changes from "n-a" to "n-b" while the list
  // still remembers "n-a". The row stays open because "a" is among its members.
  await show(list(again, first));
  await expect.element(button(/^Open chat/).nth(1)).toBeVisible();
  // Closing has to work under the new key too: one press must clear the remembered key, not open
  // the row afresh.
  await button(/^Call the lab/).click();
  await expect.element(button(/^Open chat/)).not.toBeInTheDocument();
});

test("the panel shows five rows and the window all; folded, it still shows what a colleague warns of, and since when", async () => {
  const notes = ["1", "2", "3", "4"].map((id) => note(id));
  // The chat to everyone counts as a warning and goes above the notes. "y" and "z" share a type
  // and a text, so they fold into one row.
  const notifications = [
    urgent("x", { type: "chat", audience: "everyone", createdAt: "2026-03-06T08:28:00" }),
    urgent("y", { type: "password" }),
    urgent("z", { type: "password", body: "About y" }),
  ];
  const { history } = await show(notes, { notifications });
  await expect.poll(panelRows).toEqual(["About x", "Note 1", "Note 2", "Note 3", "Note 4"]);
  await button("Note 1").click();
  await button("Note 2").click();
  // With two rows open the locator would find two buttons and fail, so this also proves that "Note
  // 1" has closed.
  await expect.element(button(/^Open profile/)).toBeVisible(); // only the last opened row is open

  await button("See all (6)").click();
  const dialog = page.getByRole("dialog", { name: "All alerts" });
  // One warning, four notes and one shared row make 6 rows. The shared row holds two alerts, so 7
  // notifications are counted.
  await expect.element(dialog).toMatchTextContent("6 rows · 7 notifications");
  await expect.element(dialog.getByRole("button", { name: "Close" }).first()).toHaveFocus();
  expect(rowsIn("home-alerts-window-rows")).toHaveLength(6);
  // The window has its own list with its own open row, so "Note 2", open in the panel behind it,
  // is not open here.
  expect(dialog.getByRole("button", { expanded: true }).elements()).toHaveLength(0);
  await dialog.getByRole("button", { name: "About x" }).click();
  await dialog.getByRole("button", { name: /^Open chat/ }).click();
  expect(history?.at(-1)).toBe("/app/chats?thread=all");
  await expect.element(dialog).not.toBeInTheDocument();

  // The row of "Note 2" is still open after the window has come and gone.
  await button(/^Open profile/).click();
  expect(onOpenProfile).toHaveBeenCalledWith("patient of 2", "notes");
  expect(panelRows()).toHaveLength(5);
  // Folding leaves the warning on show and hides the notes and the password alerts.
  await button("Hide alerts").last().click();
  expect(panelRows()).toEqual(["About x"]);
  await expect.element(page.getByText("06/03/2026 · 8:28 AM")).toBeVisible();
  await expect.element(button("Show alerts")).toHaveFocus();
  expect(localStorage.getItem("dc_home_attn_open")).toBe("0");
});

test("closing a note can be undone, also before the clinic has answered", async () => {
  // The answer to closing is held back until the test releases it, so the undo is pressed while
  // the first request is still on its way.
  const closed = Promise.withResolvers<Note>();
  // Making the note private waits, and sharing it again fails. The test can so follow the undo
  // through to its failure.
  const setAnnotationVisibility = vi.fn(async (_id: string, visibility: Note["visibility"]) => {
    if (visibility === "private") return closed.promise;
    throw new Error("→ 500");
  });
  vi.spyOn(console, "error").mockImplementation(() => {});
  const pinned = note("mine", { visibility: "pinned" });
  await show([pinned], { db: { setAnnotationVisibility } });
  (panel().getByRole("button", { name: "Close" }).element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByText("The note is private now")).toBeVisible();
  await expect.element(button("Undo")).toHaveFocus();
  // Enter is pressed again on every poll until the undo is accepted and the note is back in the
  // panel.
  const press = () => userEvent.keyboard("{Enter}").then(panelRows);
  // Not at once: that would be a slow second press.
  await expect.poll(press).toEqual(["Note mine"]);
  // The note is back on the screen, but the request to pin it has not been sent: it waits for the
  // answer to the first one.
  expect(setAnnotationVisibility.mock.calls).toEqual([["mine", "private"]]);
  closed.resolve({ ...pinned, visibility: "private" });
  await expect.element(page.getByText(/could not be shared again/)).toBeVisible();
  expect(setAnnotationVisibility).toHaveBeenLastCalledWith("mine", "pinned");
  // The server kept the note private, so the row that the undo had brought back goes away again.
  expect(panelRows()).toEqual([]);
});

test("only the person who wrote a note can close it, and it comes back when the server refuses", async () => {
  const answer = Promise.withResolvers<Note>();
  const setAnnotationVisibility = vi.fn(() => answer.promise);
  vi.spyOn(console, "error").mockImplementation(() => {});
  await show([note("mine"), note("theirs", { authorId: "s1" })], { db: { setAnnotationVisibility } });
  await expect.poll(panelRows).toEqual(["Note mine", "Note theirs"]);
  // The locator must find exactly one button, so the click would fail if the note of "s1" could be
  // closed too.
  await panel().getByRole("button", { name: "Close" }).click();
  // The row goes before the server has answered, as the promise is still open at this point.
  expect(panelRows()).toEqual(["Note theirs"]);
  expect(setAnnotationVisibility).toHaveBeenCalledWith("mine", "private");
  answer.reject(new Error("→ 403"));
  // After the refusal the note returns to its old place, above the other one.
  await expect.poll(panelRows).toEqual(["Note mine", "Note theirs"]);
  await expect.element(page.getByText("The note could not be made private")).toBeVisible();
});

test("a double click takes one note off the highlights, not the next one too", async () => {
  const setAnnotationVisibility = vi.fn(async (id: string) => note(id, { visibility: "private" }));
  await show([note("1"), note("2")], { db: { setAnnotationVisibility } });
  // The first click removes "Note 1" and "Note 2" moves up to its place, where the second click of
  // the pair lands.
  await panel().getByRole("button", { name: "Close" }).first().dblClick({ delay: 80 });
  expect(panelRows()).toEqual(["Note 2"]);
  expect(setAnnotationVisibility).toHaveBeenCalledOnce();
});

test("one band has the notes of the last seven days, the other the older ones, and both stay open on this device", async () => {
  // Seven days before NOW is 2 March, 12:00:00.000, so this is one millisecond too old for the
  // first band. WEEK_AGO is a minute inside it.
  const older = { createdAt: "2026-03-02T11:59:59.999Z" };
  const notes = [
    note("new"),
    note("older", older),
    note("a week", { createdAt: WEEK_AGO }),
    note("pinned", { ...older, visibility: "pinned" }),
  ];
  await show(notes);
  await button(/^This week/).click();
  await button(/^Previous week/).click();
  // Gives a list for each band, with the ids of its notes in the order shown and whether they
  // carry the mark for older notes.
  const bands = () =>
    [...document.querySelectorAll("[data-role='home-week-band']")].map((band) =>
      [...band.querySelectorAll("[data-note-id]")].map((found) => {
        const isMarked = found.querySelector("[data-note-older-tag]") !== null;
        return `${found.getAttribute("data-note-id")}${isMarked ? ", older" : ""}`;
      }),
    );
  // The pinned note was given after "older" but is expected above it.
  const parted = [
    ["new", "a week"],
    ["pinned, older", "older, older"],
  ];
  await expect.poll(bands).toEqual(parted);
  await cleanup();
  // No band is clicked this time. They are open because the device's storage was not cleared
  // between the two renders.
  await show(notes);
  await expect.poll(bands).toEqual(parted);
});

test("a note in a band has the day and time of the clinic", async () => {
  localStorage.setItem("dc_home_band_current_open", "1");
  // 21:30 UTC on 8 March is 00:30 on 9 March in Baghdad, so a date taken from UTC would be a day
  // behind.
  await show([note("late", { createdAt: "2026-03-08T21:30:00.000Z" })]);
  await expect.element(page.getByText("09/03/2026 · 12:30 AM")).toBeVisible();
});

test("a note names its patient, in the panel and in its band", async () => {
  localStorage.setItem("dc_home_band_current_open", "1");
  // The id is the one that note("a") makes for its patient, which is how the name is found.
  const patient = { id: "patient of a", fullName: "Sara Ali", fullNameAr: "" } as Patient;
  await show([note("a")], { db: { listPatients: async () => [patient] } });
  // One name is in the panel's row and one in the band, which must be open for its notes to be
  // drawn.
  await expect.poll(() => page.getByText("Sara Ali").elements().length).toBe(2);
});

test("late and missed bookings show the patient's name and open the visits", async () => {
  const overdue = [booking("late", { patientId: "p1", name: "Sara Ali", nameAr: "سارة علي" })];
  // This booking has no patient and an empty Arabic name, so its row shows the plain name and
  // can't be pressed.
  const noShows = [booking("missed")];
  await show([], { lang: "ar" }, { overdue, noShows });
  await expect.element(panel().element()).toMatchTextContent("لم يحضرGuest missed11:05 ص");
  await panel().getByRole("button", { name: "تأخّر سارة علي 11:05 ص" }).click();
  expect(onOpenProfile).toHaveBeenCalledWith("p1", "visits");
});

test("when the notes can't be read, the panel doesn't say that there are none", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { getAllAnnotations } = await show(new Error("→ 500"));
  await expect.element(panel().element()).toMatchTextContent("This list could not be loaded");
  await expect.element(page.getByText("All clear.")).not.toBeInTheDocument();
  getAllAnnotations.mockResolvedValue([]);
  // The panel comes before the bands on the page, so the first of these buttons is the panel's.
  await button("Try again").first().click();
  await expect.element(page.getByText("All clear.")).toBeVisible();
});

test("before the alerts have been read, the panel doesn't say that all is clear", async () => {
  localStorage.setItem("dc_home_band_current_open", "1");
  const told = Promise.withResolvers<Notification[]>();
  await show([], { db: { getNotifications: () => told.promise } });
  // The empty line of the open band shows that the notes have been read, so the alerts alone hold
  // back "All clear."
  await expect.element(page.getByText("Nothing scheduled.").first()).toBeVisible();
  await expect.element(page.getByText("All clear.")).not.toBeInTheDocument();
  told.resolve([]);
  await expect.element(page.getByText("All clear.")).toBeVisible();
});

test("when the alerts can't be read, the folded panel doesn't look empty, and they can be read again", async () => {
  localStorage.setItem("dc_home_attn_open", "0");
  const getNotifications = vi.fn().mockRejectedValue(new Error("→ 500"));
  await show([], { db: { getNotifications } });
  // A folded panel has no room for the error, so a question mark stands where a number would
  // suggest that the count is known.
  await expect.element(button("Show alerts")).toMatchTextContent("?");
  await button("Show alerts").click();
  await expect.element(panel().element()).toMatchTextContent("This list could not be loaded");
  getNotifications.mockResolvedValue([urgent("a")]);
  await panel().getByRole("button", { name: "Try again" }).click();
  await expect.poll(panelRows).toEqual(["About a"]);
});

test("coming back to the home screen shows what colleagues have written since", async () => {
  await show([note("old")]);
  await expect.poll(panelRows).toEqual(["Note old"]);
  // Unmounting stands for leaving the home screen. The notes store is not reset here, so the
  // second render has to read the notes again to find "new".
  await cleanup();
  await show([note("old"), note("new")]);
  await expect.poll(panelRows).toEqual(["Note old", "Note new"]);
});
