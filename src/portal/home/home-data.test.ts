/*
 * Runs the home's store against a scripted clinic and checks what is on the screen when readings
 * overlap, fail, or come after the patient has changed something. A typical test opens a home that
 * has been read once, changes what the clinic has or how it answers, calls one method and compares
 * the ids shown. Late answers are made with `slowly`: a reading begun inside it waits for
 * `arrive`, while those begun afterwards overtake it. Tests about age or retries replace the clock
 * and put it back at their end.
 */
import { expect, test, vi } from "vitest";
import type { PatientQuery } from "../../data/records/messages.ts";
import type { PortalVisit } from "../../data/records/portal.ts";
import { homeDataOf, readHome } from "./home-data.ts";
import { alert, clinicWith, message, visit } from "./home-fixture.ts";

/**
 * A timer fires after the promise callbacks that are already waiting, so whatever follows an
 * answer has run by then.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));

/**
 * The home has been read once on return, so later readings have a higher place. A method in
 * `failing` would make `loadHome` throw, but albums that fail don't: `readPictures` catches those
 * and counts them.
 */
async function opened(has: Parameters<typeof clinicWith>[0]) {
  const platform = clinicWith(has);
  const home = homeDataOf(platform.db, "sara");
  await home.loadHome();
  const shown = <Part extends "upcoming" | "queries" | "alertItems">(part: Part) =>
    (home.shown.read()?.[part] ?? []).map(({ id }) => id);
  return { ...platform, home, shown };
}

// The expected numbers are photos of the shown series, photos in the gallery, and failed albums.
// In the last row `one` and `media` fail, which makes 2, and `two` is the first series with a
// photo.
test.each<[string, Record<string, string[] | "fails">, [string | undefined, number, number, number]]>([
  ["the first progress series with photos", { media: ["m"], one: [], two: ["a", "b"] }, ["two", 2, 1, 0]],
  ["the first one when all are empty", { one: [], two: [] }, ["one", 0, 0, 0]],
  ["none when there is only the gallery", { media: ["m"] }, [undefined, 0, 1, 0]],
  ["what could be read, when others fail", { one: "fails", media: "fails", two: ["a"] }, ["two", 1, 0, 2]],
])("the plan shows %s", async (_, albums, [series, photos, gallery, failed]) => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { home, asked } = await opened({ albums });
  const data = home.shown.read();
  expect([
    data?.shownAlbum?.id,
    data?.shownAlbumImages.length,
    data?.galleryImages.length,
    data?.failedAlbumReads,
  ]).toEqual([series, photos, gallery, failed]);
  const reads = asked.filter((what) => what.startsWith("images"));
  // The clinic lists `media` first, yet it is asked for last: `readPictures` puts the gallery
  // behind the series and finds its photos at index `progress.length`.
  if ("media" in albums) expect(reads.at(-1)).toBe("images of media");
});

test("the first reading may have begun before; if it failed, the home is read anew", async () => {
  const { db, clinic, asked } = clinicWith({ upcoming: [visit("early")] });
  // `readHome` asks at once, so this reading holds `early` although the clinic changes before
  // `loadHome` runs.
  const home = homeDataOf(db, "sara", readHome(db));
  clinic.upcoming = [visit("late")];
  await home.loadHome();
  expect(home.shown.read()?.upcoming[0]?.id).toBe("early");
  expect(asked.filter((what) => what === "getUpcoming")).toHaveLength(1);

  // One failed part is enough for `loadHome` to call itself again. `begun` is null by then, so a
  // second failure would be thrown instead of starting another round.
  const rest = Promise.reject(new TypeError("no answer"));
  const other = homeDataOf(db, "sara", { ...readHome(db), rest });
  await other.loadHome();
  expect(other.shown.read()?.upcoming[0]?.id).toBe("late");
});

test("a part that can't be read stays as it is and hides no other, and no older reading replaces a newer one", async () => {
  const { clinic, home, failing, slowly, shown } = await opened({
    upcoming: [visit("old")],
    alertItems: [alert("old")],
  });
  clinic.upcoming = [visit("new")];
  clinic.alertItems = [alert("new")];
  // `getAlbums` belongs to `rest`, and its failure must not keep the new visits back. The alerts
  // fail by themselves and keep their old list.
  failing.add("getAlbums").add("getNotifications");
  await expect(home.loadHome()).rejects.toThrow();
  expect([shown("upcoming"), shown("alertItems")]).toEqual([["new"], ["old"]]);

  failing.clear();
  clinic.upcoming = [visit("old")];
  clinic.albums = { old: [] };
  const { slow, arrive } = slowly(home.loadHome);
  clinic.upcoming = [visit("new")];
  // With no photos in either, the first series is shown, here `new`. The slow reading knows only
  // `old`, so the id tells which reading won.
  clinic.albums = { new: [], old: [] };
  await home.loadHome();
  arrive();
  await slow;
  expect(shown("upcoming")).toEqual(["new"]);
  expect(home.shown.read()?.shownAlbum?.id).toBe("new");
});

test("each part knows when the clinic was asked for it, and whether it was asked again in vain", async () => {
  // Only `Date` is faked. Timers stay real.
  vi.useFakeTimers({ now: 1000, toFake: ["Date"] });
  const { home, failing } = await opened({ queries: [message("1")] });
  vi.setSystemTime(2000);
  await home.pollChat();
  vi.setSystemTime(3000);
  await home.refreshBookings();
  const readAt = Object.entries(home.shown.read()?.known ?? {}).map(([part, known]) => [part, known.readAt]);
  // `pollChat` renews the thread alone, `refreshBookings` the visits and the alerts. `rest` keeps
  // the time of the first reading.
  expect(Object.fromEntries(readAt)).toEqual({ rest: 1000, queries: 2000, upcoming: 3000, alertItems: 3000 });
  failing.add("getAdvice");
  vi.setSystemTime(4000);
  await home.loadHome().catch(() => {});
  const asked = (readAt: number, hasFailed = false) => ({ readAt, hasFailed });
  const others = { queries: asked(4000), upcoming: asked(4000), alertItems: asked(4000) };
  // A failure sets `hasFailed` but leaves `readAt` at 1000, since what is shown still dates from
  // then.
  expect(home.shown.read()?.known).toEqual({ ...others, rest: asked(1000, true) });
  failing.clear();
  await home.loadHome();
  expect(home.shown.read()?.known).toEqual({ ...others, rest: asked(4000) });
  vi.useRealTimers();
});

test("a reading that began before a question was stored neither hides nor doubles it", async () => {
  const { clinic, db, home, slowly, shown } = await opened({ queries: [message("1")] });
  const { slow, arrive } = slowly(() => Promise.all([home.loadHome(), home.pollChat()]));
  let store = (_stored: PatientQuery) => {};
  db.sendQuery = () => new Promise((resolve) => (store = resolve));
  const sent = home.sendQuestion("May I eat?", "ref");
  // Until the clinic has stored the question, it stands in the thread with its `clientRef` as id.
  expect(shown("queries")).toEqual(["1", "ref"]);

  clinic.queries = [message("1"), message("2", "May I eat?", "patient"), message("3", "Yes")];
  store(message("2", "May I eat?", "patient"));
  await sent;
  expect(shown("queries")).toEqual(["1", "2"]);
  // Both held readings began before the question, so their place is below `asOf.queries` and
  // `take` drops them. Message 3 comes from the `pollChat` that `sendQuestion` starts at its end
  // without waiting for it.
  arrive();
  await slow;
  // The thread was read again after the question.
  await expect.poll(() => shown("queries")).toEqual(["1", "2", "3"]);
});

test("a question without an answer leaves the thread, unless the clinic has it", async () => {
  // The same words were asked before. `sendQuestion` notes the ids it knows beforehand, so this
  // older message isn't mistaken for the new one.
  const asked = message("1", "May I eat?", "patient");
  const { clinic, db, home, shown } = await opened({ queries: [asked] });
  db.sendQuery = () => Promise.reject(new TypeError("no answer"));
  await expect(home.sendQuestion("May I eat?", "ref")).rejects.toThrow();
  expect(shown("queries")).toEqual(["1"]);

  // Now the thread has an id that wasn't known before, with the same words by the patient. That
  // counts as stored, though the request itself failed.
  clinic.queries = [asked, message("2", "May I eat?", "patient")];
  expect(await home.sendQuestion("May I eat?", "other")).toMatchObject({ id: "2" });
  expect(shown("queries")).toEqual(["1", "2"]);
});

test("read alerts don't count again because of a reading from before the clinic knew", async () => {
  const { clinic, db, home, slowly } = await opened({ alertItems: [alert("1"), alert("2", "2025-03-01")] });
  const unread = () =>
    home.shown
      .read()
      ?.alertItems.filter(({ readAt }) => !readAt)
      .map(({ id }) => id);
  const marked: unknown[][] = [];
  let answer = (_count: number) => {};
  db.markNotificationsRead = (ids) => {
    marked.push(ids);
    return new Promise((resolve) => (answer = resolve));
  };
  home.markAlertsRead();
  home.markAlertsRead();
  // The second call finds nothing unread and asks nothing. Alert 2 had been read before, so it
  // isn't sent either.
  expect(marked).toEqual([["1"]]);
  expect(unread()).toEqual([]);

  const { slow, arrive } = slowly(home.loadHome);
  answer(1);
  // Lets `told` be set before the slow reading comes. That reading has place 2 and `told` becomes
  // 3, so the mark still covers it.
  await settle();
  arrive();
  await slow;
  expect(unread()).toEqual([]);

  // Whatever is asked afterwards is what the clinic has.
  clinic.alertItems = [alert("3"), ...clinic.alertItems];
  await home.loadHome();
  // This reading has place 4, past `told`, so the mark no longer applies. The fixture never stored
  // it, which is why alert 1 is unread again.
  expect(unread()).toEqual(["3", "1"]);
});

/**
 * Without a minute the slot counts as the full hour: 10 * 60 + 0 minutes gives "10:00".
 */
const toTen = { dateKey: "2025-03-10", dayOffset: 1, hour: 10 };

test("a visit is canceled or moved on the screen at once, and no reading from before undoes that", async () => {
  const { db, home, slowly, shown } = await opened({ upcoming: [visit("1"), visit("2")] });
  db.manageBooking = async () => ({ ok: true });
  // Asked before both changes. Each change raises `asOf.upcoming`, so this answer, which still has
  // both visits at 9:30, is dropped.
  const { slow, arrive } = slowly(home.loadHome);
  await home.manageVisit("cancel", "1");
  await home.manageVisit("reschedule", "2", toTen);
  arrive();
  await slow;
  expect(shown("upcoming")).toEqual(["2"]);
  expect(home.shown.read()?.upcoming[0]).toMatchObject({ dateKey: "2025-03-10", time: "10:00" });
});

test.each([
  ["moved", "10:00", { ok: false, reason: "changed" }, 0],
  ["left alone", "9:30", { ok: true }, 1],
])("a visit that the clinic has %s since the patient saw it hours ago", async (_, time, answer, sent) => {
  vi.useFakeTimers({ now: 0, toFake: ["Date"] });
  const { clinic, db, home } = await opened({ upcoming: [visit("1")] });
  const manage = vi.fn(async () => ({ ok: true }) as const);
  db.manageBooking = manage;
  // After three hours the visits count as old, so `manageVisit` reads them before it asks for
  // anything. A visit at 10:00 instead of 9:30 stops it there, and `manageBooking` isn't called.
  vi.setSystemTime(3 * 60 * 60_000);
  clinic.upcoming = [visit("1", { time })];
  expect(await home.manageVisit("cancel", "1")).toEqual(answer);
  expect(manage).toHaveBeenCalledTimes(sent);
  vi.useRealTimers();
});

// The visits decide when the answer is unclear. A move is done only if day and time both match, so
// 12:00 on the right day isn't enough; a cancellation is done if the visit is gone.
test.each([
  ["moved as asked", toTen, [visit("1", { dateKey: "2025-03-10", time: "10:00" })], true],
  ["moved elsewhere by the clinic", toTen, [visit("1", { dateKey: "2025-03-10", time: "12:00" })], false],
  ["canceled", undefined, [], true],
  ["still there", undefined, [visit("1")], false],
])("when no answer comes, a visit that is %s tells what was done", async (_, slot, upcoming, ok) => {
  const { clinic, db, home } = await opened({ upcoming: [visit("1")] });
  db.manageBooking = async () => ({ ok: false, reason: "unclear" });
  clinic.upcoming = upcoming;
  expect(await home.manageVisit(slot ? "reschedule" : "cancel", "1", slot)).toEqual({ ok });
});

// The limit is given as the reason only while the visit is as the patient saw it. At 12:00 instead
// of 9:30 somebody else has moved it, and "changed" says more.
test.each<[meanwhile: string, answer: object, upcoming: PortalVisit[], reason: string]>([
  ["the clinic has canceled", {}, [visit("1", { status: "canceled" })], "changed"],
  // Who has it in their portal too: then it is gone.
  ["their child has canceled", {}, [], "changed"],
  ["their child has moved", { reason: "limit" }, [visit("1", { time: "12:00" })], "changed"],
  ["they have moved this week", { reason: "limit" }, [visit("1")], "limit"],
])("whoever moves a visit that %s reads why it isn't done", async (_, answer, upcoming, reason) => {
  const { clinic, db, home } = await opened({ upcoming: [visit("1")] });
  db.manageBooking = async () => ({ ok: false, ...answer });
  clinic.upcoming = upcoming;
  expect(await home.manageVisit("reschedule", "1", toTen)).toEqual({ ok: false, reason });
});

// A missing visit proves a cancellation only after an unclear answer. Here the refusal has no
// reason, so it is a clear one.
test("a visit that has left the portal isn't called canceled when the clinic has refused that", async () => {
  const { clinic, db, home } = await opened({ upcoming: [visit("1")] });
  db.manageBooking = async () => ({ ok: false });
  clinic.upcoming = [];
  expect(await home.manageVisit("cancel", "1")).toEqual({ ok: false, reason: "changed" });
});

test("after a change the visits are read again until that works", async () => {
  vi.useFakeTimers();
  const { clinic, home, failing } = await opened({ upcoming: [visit("2")] });

  clinic.upcoming = [visit("2", { time: "10:00" })];
  failing.add("getUpcoming");
  await home.refreshBookings();
  failing.clear();
  // The failed reading has set a timer for 5000 ms, which calls `refreshBookings` again. The async
  // variant also lets the promises in between run.
  await vi.advanceTimersByTimeAsync(5000);
  expect(home.shown.read()?.upcoming).toEqual(clinic.upcoming);

  failing.add("getUpcoming");
  await home.refreshBookings();
  home.leave();
  // `leave` must clear the waiting retry, or a home that is no longer shown would go on asking.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});
