/*
 * Drives the chats screen through a real browser with a fake clinic behind it, and checks which
 * conversation is open, where the focus goes, and what survives late, old or failed answers.
 * `open` renders the screen with the shared `db`, and a test replaces single calls in it to delay,
 * change or refuse an answer. New data comes in through `reloadScreen`, `comeBack`, the Bell
 * button or an announced revalidation. Several tests first wait for a visible sign that an answer
 * has arrived, because checking that something stayed the same proves nothing before that.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { notesStore } from "../../data/clinic-data/notes-store.ts";
import { noteCacheServe } from "../../data/offline/reads/read-signals.ts";
import { announceRevalidated } from "../../data/offline/reads/revalidation.ts";
import { forgetPageMemory } from "../../data/page-memory.ts";
import type { Notification } from "../../data/records/alerts.ts";
import type { Note } from "../../data/records/chart.ts";
import type { CommsMessage, PatientQuery } from "../../data/records/messages.ts";
import type { Patient } from "../../data/records/patients.ts";
import type { StaffMember } from "../../data/records/session.ts";
import { notification } from "../workspace/notifications/notification-fixture.ts";
import { reloadScreen } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { type Given, renderStaff, SESSION } from "../workspace/staff-fixture.tsx";
import "../../shell/boot/global.css";
import { comeBack } from "../../kit/come-back-fixture.ts";
import { keepMovedRowsResting } from "../../kit/moved-rows-fixture.ts";
import { ChatsScreen } from "./ChatsScreen.tsx";

beforeEach(async () => {
  // Without this, what one test leaves in the page's memory could decide what the next one opens.
  forgetPageMemory();
  await page.viewport(1280, 800);
});

/**
 * Takes a single digit only; 10 would give "T010", which is no valid time.
 */
const at = (hour: number) => `2025-03-09T0${hour}:00:00.000Z`;

/**
 * The id contains the hour, so a later question of the same patient counts as a new one.
 */
const question = (patientId: string, hour: number) =>
  ({
    ...{ id: `${patientId} ${hour}`, patientId, body: `${patientId} asks`, bodyAr: "", replyTo: null },
    ...{ authorRole: "patient", status: "open", createdAt: at(hour) },
  }) as PatientQuery;

/**
 * The body doubles as the id, so two messages in one test need different texts. By default Hala
 * writes to everyone.
 */
const message = (body: string, hour: number) =>
  ({
    ...{ id: body, clinicId: "c", fromId: "hala", toId: null, audience: "everyone", recipients: [] },
    ...{ patientId: null, topic: "general", body, bodyAr: "", urgent: false, resolved: false, ref: "" },
    ...{ replyTo: null, createdAt: at(hour) },
  }) as CommsMessage;

/**
 * Sara's question is the newer one, so hers is the conversation that a wide screen opens. Noor has
 * no question and stands for an empty conversation. `satisfies` checks the calls yet keeps their
 * exact types, which the `vi.fn` wrappers rely on.
 */
const db = {
  getAllPatientQueries: async () => [question("ali", 1), question("sara", 2)],
  getPatientQueries: async (id) => [question(id, id === "ali" ? 1 : 2)],
  listPatients: async () =>
    ["Ali", "Sara", "Noor"].map((name) => ({
      ...{ id: name.toLowerCase(), fullName: name, fullNameAr: "" },
    })) as Patient[],
  getComms: async () => [message("Lunch is here", 1)],
  getOlderComms: async () => [],
  getStaff: async () => [{ id: "hala", fullName: "Hala", fullNameAr: "" }] as StaffMember[],
  getAllAnnotations: async () => [],
} satisfies Given["db"];

/**
 * `calls` is spread over `db`, so a test's own answer wins. Bell sits beside the screen to share
 * its staff context.
 */
const open = (path = "/app/chats", calls: Given["db"] = {}, notifications: Notification[] = []) =>
  renderStaff(
    <>
      <Bell />
      <ChatsScreen />
    </>,
    { path, notifications, db: { ...db, ...calls } },
  );
/** Reads the notifications, as opening their drawer does. */
const Bell = () => (
  <button type="button" onClick={useStaff().refreshNotifications}>
    Bell
  </button>
);
/** The conversation that is open. */
const pane = (name: string) => page.getByRole("heading", { name });
const said = (text: string) => page.getByRole("listitem").filter({ hasText: text });
/**
 * Matches a part of the name too, so a row is still found when its button holds more text, such as
 * the last message.
 */
const row = (name: string) => page.getByRole("button", { name });

test("by keyboard, the notes are one press away and lead back to their button", async () => {
  await open();
  await expect.element(pane("Sara")).toBeVisible();
  row("All notes").element().focus();
  await userEvent.keyboard("{Tab}");
  await expect.element(row("Write a note")).toHaveFocus();
  // Opening the notes moves the focus into them, and so a single Tab reaches Close.
  await userEvent.keyboard("{Enter}{Tab}");
  await expect.element(row("Close")).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  await expect.element(row("Write a note")).toHaveFocus();
});

// The two widths lay the columns out differently: at 1000 the notes come before the conversation
// in the focus order, at 1280 they don't.
test.each([1280, 1000])(
  "by keyboard, the conversation follows what stands before it, %i px wide",
  async (width) => {
    await page.viewport(width, 800);
    await open();
    await expect.element(pane("Sara")).toBeVisible();
    const link = page.getByRole("link", { name: "Open profile: Sara" });
    // Hala's is the last row of the list, so the next stop has to be the conversation itself.
    row("Hala").element().focus();
    await userEvent.keyboard("{Tab}");
    await expect.element(link).toHaveFocus();

    await row("Write a note").click();
    const notes = page.getByRole("region", { name: "New note" });
    await expect.element(notes).toHaveFocus();
    link.element().focus();
    await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
    // Going backwards from the conversation's first link enters the notes only where they stand
    // before it.
    expect(notes.element().contains(document.activeElement)).toBe(width === 1000);
  },
);

test("an answer that is older than a message just sent doesn't remove it", async () => {
  const late = Promise.withResolvers<CommsMessage[]>();
  // Written by the signed-in person, as the answer to sending would be.
  const sent = { ...message("On my way", 3), fromId: SESSION.clinician.id };
  const getComms = vi.fn(db.getComms);
  const getStaff = vi.fn(db.getStaff);
  await open("/app/chats?thread=all", { getComms, getStaff, addComms: async () => sent });
  await expect.element(page.getByText("Lunch is here")).toBeVisible();

  // The standing answer never comes, and the one queued below is used up first. So the reload gets
  // the late list, and no further read can bring the sent message back and hide a loss.
  getComms.mockReturnValue(new Promise(() => {}));
  getComms.mockReturnValueOnce(late.promise);
  const omar = { id: "omar", fullName: "Omar", fullNameAr: "" } as StaffMember;
  // Arrives together with the late messages, so that Omar's row can tell when they are in.
  getStaff.mockReturnValueOnce(late.promise.then(() => [omar]));
  reloadScreen();
  await userEvent.type(page.getByPlaceholder("Message…"), "On my way{Enter}");
  await expect.element(page.getByText("Sent", { exact: true })).toBeVisible();
  // This list was read before the message was sent and therefore lacks it.
  late.resolve([message("Lunch is here", 1)]);
  // Must come before the next check, which would otherwise pass while the old answer is still on
  // its way.
  await expect.element(row("Omar")).toBeVisible();
  await expect.element(page.getByText("On my way")).toBeVisible();
});

test("a wide screen opens the newest question, and stays with it when another patient writes", async () => {
  const getAllPatientQueries = vi.fn(db.getAllPatientQueries);
  const { history } = await open("/app/chats", { getAllPatientQueries });
  await expect.element(pane("Sara")).toBeVisible();
  // Ali now has the newest question, at hour 3 against Sara's 2.
  getAllPatientQueries.mockResolvedValue([question("sara", 2), question("ali", 3)]);
  reloadScreen();
  // Waits until the list has the new order. Only then does it mean anything that Sara's
  // conversation is still open.
  await expect
    .element(
      page
        .getByRole("button")
        .filter({ hasText: /Ali|Sara/ })
        .first(),
    )
    .toMatchTextContent("Ali");
  await expect.element(pane("Sara")).toBeVisible();

  await row("Ali").click();
  await expect.element(pane("Ali")).toBeVisible();
  // The second conversation opened by hand. The history below still has a single entry, so
  // choosing a conversation replaces the address instead of adding to it.
  await row("Hala").click();
  await expect.element(pane("Hala")).toBeVisible();
  // One step back leads out of the chats.
  expect(history).toEqual(["/app/chats?thread=team%3Ahala"]);
});

test("a wide screen that shows this device's copy goes on to the newest question, unless somebody works there already", async () => {
  // Marks the answer as served from the device's copy, which has to happen while the read is
  // running.
  const copied = async () => {
    noteCacheServe();
    return db.getAllPatientQueries();
  };
  // Delivers the clinic's own, newer answer to the same read, with Ali on top.
  const news = () =>
    announceRevalidated("getAllPatientQueries", {
      ok: true,
      value: [question("sara", 2), question("ali", 3)],
    });
  const first = await open("/app/chats", { getAllPatientQueries: copied });
  await expect.element(pane("Sara")).toBeVisible();
  news();
  await expect.element(pane("Ali")).toBeVisible();
  // Otherwise two screens would be on the page and the locators would match twice.
  await first.unmount();

  await open("/app/chats", { getAllPatientQueries: copied });
  // A started reply counts as working there, so the same news may reorder the list but neither
  // switch the conversation nor clear the text.
  await userEvent.type(page.getByPlaceholder("Reply…"), "Tomorrow");
  news();
  await expect.element(page.getByRole("button", { name: /^(Ali|Sara)/ }).first()).toMatchTextContent("Ali");
  await expect.element(pane("Sara")).toBeVisible();
  await expect.element(page.getByPlaceholder("Reply…")).toHaveValue("Tomorrow");
});

test("a note begun while the conversations load stays when one opens by itself, and an opened one brings its patient", async () => {
  // Holds the conversations back long enough to begin a note.
  const late = Promise.withResolvers<CommsMessage[]>();
  await open("/app/chats", { getComms: () => late.promise });
  await row("Write a note").click();
  const note = page.getByRole("textbox", { name: "Write a note…" });
  await note.fill("Call the lab");
  // With this the list is complete and Sara's conversation opens by itself, which must not touch
  // the note.
  late.resolve([]);
  await expect.element(pane("Sara")).toBeVisible();
  await expect.element(note).toHaveValue("Call the lab");
  // Opening by hand is different: the note form changes to that patient, and the text begun before
  // is not carried over to him.
  await row("Ali").click();
  await expect.element(page.getByRole("combobox", { name: "For patient" })).toHaveValue("Ali");
  await expect.element(note).toHaveValue("");
});

test("what others have written shows to somebody who comes back, opens another conversation, or gets an alert", async () => {
  const getComms = vi.fn(db.getComms);
  const getNotifications = vi.fn(async (): Promise<Notification[]> => []);
  await open("/app/chats?thread=all", { getComms, getNotifications });
  await expect.element(said("Lunch is here")).toBeVisible();
  // The new message is only in the answer, so it shows only if coming back reads again.
  getComms.mockResolvedValue([message("Sara is late", 2), message("Lunch is here", 1)]);
  comeBack();
  await expect.element(said("Sara is late")).toBeVisible();

  const direct = { ...message("Only for you", 3), audience: "direct", toId: SESSION.clinician.id } as const;
  // Nothing but the press on Hala's row follows, so opening a conversation must itself ask for
  // messages.
  getComms.mockResolvedValue([direct]);
  await row("Hala").click();
  await expect.element(said("Only for you")).toBeVisible();

  getComms.mockResolvedValue([{ ...direct, id: "next", body: "And this" }, direct]);
  // The alert carries no text of the message; its type is what makes the chats read again.
  getNotifications.mockResolvedValue([{ id: "alert", type: "chat" } as Notification]);
  await row("Bell").click();
  await expect.element(said("And this")).toBeVisible();
});

test("whoever sees a colleague’s message has read its alert, once they look at the page", async () => {
  // The message is on screen while the page lacks the focus, which must not count as having seen
  // it.
  const hasFocus = vi.spyOn(document, "hasFocus").mockReturnValue(false);
  // `ref` is the id of the message, which in these tests equals its body.
  const ofChat = (ref: string, toStaffId: string, given: Partial<Notification> = {}) =>
    notification(`about ${ref}`, { type: "chat", ref, toStaffId, ...given });
  // Only the first alert may be marked as read. The second is about a message that hasn't arrived,
  // the third about one to everyone, and the fourth belongs to the conversation with Omar, which
  // isn't open.
  const notifications = [
    ofChat("Latex allergy", "hala"),
    ofChat("Not here yet", "hala"),
    ofChat("To all", "hala", { audience: "everyone" }),
    ofChat("Another’s", "omar"),
  ];
  const toMe = { audience: "direct", toId: SESSION.clinician.id } as const;
  const getComms = async () => [
    { ...message("Latex allergy", 3), ...toMe },
    { ...message("Another’s", 2), ...toMe, fromId: "omar" },
    message("To all", 1),
  ];
  // The clinic refuses it, and isn't asked for ever.
  const markNotificationRead = vi.fn(() => Promise.reject(new Error("→ 500")));
  await open("/app/chats?thread=team:hala", { getComms, markNotificationRead }, notifications);
  await expect.element(said("Latex allergy")).toBeVisible();
  expect(markNotificationRead).not.toHaveBeenCalled();
  // The focus has to be real again before `comeBack`, since that is when the page looks once more.
  hasFocus.mockRestore();
  comeBack();
  await expect.poll(() => markNotificationRead.mock.calls).toEqual([["about Latex allergy"]]);
  await row("All staff").click();
  await expect.element(said("To all")).toBeVisible();
  // Covers two rules: the alert of a message to everyone isn't marked here, and the refused one
  // isn't sent again.
  expect(markNotificationRead).toHaveBeenCalledOnce();
});

// A phone shows one thing at a time: the list, a conversation or the notes. Each step therefore
// also checks that the previous one is gone.
test("on a phone a link leads from wherever one is to its conversation, also to one that is still empty", async () => {
  await page.viewport(390, 800);
  const { navigate } = await open();
  await row("Ali").click();
  await expect.element(pane("Ali")).toBeVisible();
  await expect.element(row("Hala")).not.toBeInTheDocument();
  await row("Write a note").click();
  await expect.element(pane("New note")).toBeVisible();
  await expect.element(pane("Ali")).not.toBeInTheDocument();

  // The address changes while the notes are open, and they have to give way.
  navigate("/app/chats?patient=noor");
  await expect.element(pane("Noor")).toBeVisible();
  await expect.element(pane("New note")).not.toBeInTheDocument();
  // Noor has never asked anything, yet one can write to her.
  await expect.element(page.getByPlaceholder("Reply…")).toBeVisible();
  await row("Conversations").click();
  await expect.element(row("Hala")).toBeVisible();
  await expect.element(pane("Noor")).not.toBeInTheDocument();
});

test("on a phone the conversations take no press while the notes that come late push them down", async () => {
  await page.viewport(390, 800);
  notesStore.open(null);
  // Held back so that the pinned note appears above rows that are already visible.
  const notes = Promise.withResolvers<Note[]>();
  await open("/app/chats", { getAllAnnotations: () => notes.promise });
  await expect.element(row("Ali")).toBeVisible();
  // Keeps the rest period after a move going until `letGo` is called, so the test doesn't race
  // against a timer.
  const letGo = keepMovedRowsResting();
  const note = { id: "n", patientId: "ali", authorId: "hala", authorName: "Hala", createdAt: at(1) };
  notes.resolve([{ ...note, body: "Call him", visibility: "pinned", forReception: false, sharedWith: [] }]);
  await expect.element(page.getByText("Call him")).toBeVisible();
  // `force` skips the wait for the row to accept presses; without it the click would wait for the
  // very state this test wants to press in.
  await row("Sara").click({ force: true });
  expect(pane("Sara").elements()).toEqual([]);
  await letGo();
  // The same press works after the rest, so the one before was ignored because of the move.
  await row("Sara").click();
  await expect.element(pane("Sara")).toBeVisible();
});

test("on a slow line the conversations stay where they are when the list says so", async () => {
  await page.viewport(390, 800);
  const copied = async () => {
    noteCacheServe();
    return db.getAllPatientQueries();
  };
  await open("/app/chats", { getAllPatientQueries: copied });
  // Measured in the viewport, so a line inserted above the row would change it.
  const top = () => row("Sara").element().getBoundingClientRect().top;
  await expect.element(row("Sara")).toBeVisible();
  const before = top();
  // The notice has to be there before measuring again, as it is what could push the rows down.
  await expect.element(page.getByText(/^Slow connection/)).toBeVisible();
  expect(top()).toBe(before);
});

test("whoever became a patient or a colleague after the chats were opened has a name there", async () => {
  const calls = { ...db, listPatients: vi.fn(db.listPatients), getStaff: vi.fn(db.getStaff) };
  const getAllPatientQueries = vi.fn(db.getAllPatientQueries);
  await open("/app/chats", { ...calls, getAllPatientQueries });
  await expect.element(row("Hala")).toBeVisible();
  // Reads the plain `db`, not the mocks, so these calls don't count in the numbers checked below.
  const [patients, staff] = [await db.listPatients(), await db.getStaff()];
  const joined = { fullNameAr: "" };
  calls.listPatients.mockResolvedValue([...patients, { ...joined, id: "huda", fullName: "Huda" } as Patient]);
  calls.getStaff.mockResolvedValue([...staff, { ...joined, id: "omar", fullName: "Omar" } as StaffMember]);
  // Huda and Omar are new, while "gone" has a question but appears in no list of patients.
  getAllPatientQueries.mockResolvedValue([question("sara", 2), question("gone", 3), question("huda", 4)]);
  comeBack();
  await expect.element(row("Huda")).toBeVisible();
  await expect.element(row("Omar")).toBeVisible();
  // Somebody without a file any more isn't looked for again and again.
  const times = calls.listPatients.mock.calls.length;
  comeBack();
  // Three reads of the questions: on opening, and on each of the two returns. Waiting for the
  // third to settle gives a repeated search for "gone" the chance to show.
  await expect.poll(() => getAllPatientQueries.mock.settledResults.length).toBe(3);
  // The second return reads the patients once, as any return does, and not once more for the
  // missing name.
  expect(calls.listPatients).toHaveBeenCalledTimes(times + 1);
});

test("conversations don't wait for the clinic's patients, and the open one has its name at once", async () => {
  // Stays open until the end, so everything before that must work without the full list.
  const all = Promise.withResolvers<Patient[]>();
  const [, sara] = await db.listPatients();
  // The single patient is answered at once, which is where the heading gets Sara's name from.
  await open("/app/chats", { listPatients: () => all.promise, getPatient: async () => sara as Patient });
  await expect.element(page.getByText("sara asks")).toBeVisible();
  await expect.element(pane("Sara")).toBeVisible();
  // A search does need all patients, so it says that it is loading rather than that nobody was
  // found.
  await userEvent.type(page.getByRole("searchbox"), "Ali{Enter}");
  await expect.element(page.getByText("Loading…")).toBeVisible();
  all.resolve(await db.listPatients());
  await expect.element(row("Ali")).toBeVisible();
});

test("conversations that could not be read are never an empty inbox, and missing names and news are told", async () => {
  // Only the first call fails; after that the mock falls back to the real answer, which "Try
  // again" then gets.
  const getComms = vi.fn(db.getComms).mockRejectedValueOnce(new Error("/comms → 500"));
  const listPatients = vi.fn(db.listPatients).mockRejectedValue(new Error("/patients → 500"));
  await open("/app/chats", { getComms, listPatients });
  await expect.element(page.getByRole("alert")).toMatchTextContent("NOT an empty inbox");
  await expect.element(row("All staff")).not.toBeInTheDocument();
  // Notes don't depend on the conversations and stay usable.
  await expect.element(row("Write a note")).toBeVisible();
  await row("Try again").click();
  await expect.element(row("All staff")).toBeVisible();
  await expect.element(page.getByText("sara asks")).toBeVisible();
  // The conversation opens although no name is known, with a dash in its place.
  await expect.element(pane("—")).toBeVisible();
  await expect.element(page.getByText("Some names could not be loaded")).toBeVisible();
  // Replaces the standing refusal, so the next Retry succeeds.
  listPatients.mockImplementation(db.listPatients);
  await row("Retry").click();
  await expect.element(pane("Sara")).toBeVisible();
  await expect.element(page.getByText("Some names could not be loaded")).not.toBeInTheDocument();

  getComms.mockRejectedValue(new Error("/comms → 500"));
  listPatients.mockRejectedValue(new Error("/patients → 500"));
  reloadScreen();
  // The calls are the failed first one, "Try again" and this reload. Retrying the names must not
  // have read the messages as well, or the count would be past 3.
  await vi.waitFor(() => expect(getComms).toHaveBeenCalledTimes(3));
  await expect.element(page.getByText("The newest messages could not be loaded")).toBeVisible();
  // One message for all that is missing.
  await expect.poll(() => listPatients.mock.settledResults.at(-1)?.type).toBe("rejected");
  // The locator fails on more than one match, so this also proves that there is a single Retry. It
  // is checked only after the patients were refused too.
  await expect.element(row("Retry")).toBeVisible();
  // A failed reload keeps the conversations that were already there, unlike the failed first read.
  await expect.element(row("All staff")).toBeVisible();
});

// On a phone the notes take the place of the list, so a notice shown only in the list would go
// unseen here.
test("on a phone the notes say too that names are missing", async () => {
  await page.viewport(390, 800);
  await open("/app/chats", { listPatients: () => Promise.reject(new Error("/patients → 503")) });
  await row("Write a note").click();
  await expect.element(page.getByText("Some names could not be loaded")).toBeVisible();
});
