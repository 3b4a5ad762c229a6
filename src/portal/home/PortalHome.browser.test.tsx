/*
 * Renders the patient's home in a real browser against a pretended clinic, and checks what
 * patients see and can do when reads fail, answers get lost or time passes. A test builds its
 * clinic with `clinicWith`, hands it to `openHome`, and then changes `platform.clinic`,
 * `platform.failing` or single functions of `platform.db` while the page is open. Events on the
 * window or document make the home read again, so such a change has to come before the event.
 * Requests that don't go through `db` are answered by `scriptFetch`. The clock stands at a fixed
 * moment, and tests move it by hand.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { installDesktop } from "../../../doubles/desktop.ts";
import type { ClinicBrand, PortalUser, PortalVisit } from "../../data/records/portal.ts";
import { ApiNetworkError } from "../../data/requests/api-fetch.ts";
import { json, lines, scriptFetch } from "../../data/requests/fetch-fixture.ts";
import { showLang } from "../../shell/boot/language.ts";
import { showNewPages } from "../../shell/updates/NewPagesBanner.tsx";
import { UpdateBanner } from "../../shell/updates/UpdateBanner.tsx";
import "../../shell/boot/global.css";
import { texts as t } from "../dictionary/en.ts";
import { PortalContext, type PortalContextValue } from "../portal-context.ts";
import { PortalGround } from "../provider/PortalGround.tsx";
import { alert, clinicWith, message, visit } from "./home-fixture.ts";
import { PortalHome } from "./PortalHome.tsx";

/**
 * The phone number is what the test about calling the clinic expects in the `tel:` link.
 */
const brand = { nameAr: "عيادة النخلة", nameEn: "Nakhla Dental", phone: "0700" } as ClinicBrand;
const sessionUser: PortalUser = { id: "user", patientId: "sara", username: "sara101", status: "active" };

// Just `Date` is faked, so the timers of the page and of `expect.poll` keep running. 12:00 UTC is
// 15:00 in the times that the home shows, which decides whether a visit at 14:59 or 15:01 has
// begun.
beforeEach(() => {
  showLang("en");
  vi.useFakeTimers({ now: Date.parse("2025-03-08T12:00:00Z"), toFake: ["Date"] });
  // The consent isn't asked for.
  scriptFetch(() => json({ needed: false }));
});

// One test also fakes timeouts and intervals. Without this they would stay faked for the tests
// after it.
afterEach(() => {
  vi.useRealTimers();
});

/**
 * What a test passes in `known` is spread last and so wins over the defaults, for instance
 * `sessionUser: null` or its own `logout`. `banner` is taken out first because it isn't part of
 * the portal's context.
 */
async function openHome(
  platform: ReturnType<typeof clinicWith>,
  { banner = false, ...known }: Partial<PortalContextValue> & { banner?: boolean } = {},
) {
  // With `record`, the location keeps each path it has been led to, so `history.at(-1)` is where
  // the patient is now.
  const { hook, history } = memoryLocation({ path: "/portal", record: true });
  // The cast is needed because the object holds just a part of the context's fields. A component
  // that starts to use another field finds it undefined here until it is added.
  const portal = {
    ...{ lang: "en", isAr: false, t, db: platform.db, brand, sessionUser, loaded: true, platformDoor: false },
    ...{ toggleLang: vi.fn(), logout: vi.fn(async () => true) },
    ...known,
  } as unknown as PortalContextValue;
  await render(
    <Router hook={hook}>
      <PortalContext value={portal}>
        <PortalGround lang="en">
          {banner && <div data-portal-impersonation="" style={{ height: 60.4 }} />}
          <PortalHome />
        </PortalGround>
      </PortalContext>
    </Router>,
  );
  // `portal` is returned so that a test can look at the default `logout` mock without making one
  // itself.
  return { history, portal };
}

/**
 * The home takes a focus on the window as somebody coming back, and reads its data again.
 */
const comeBack = () => window.dispatchEvent(new Event("focus"));
/**
 * Looks once and doesn't wait. For something that is still to appear it has to stand inside
 * `expect.poll`.
 */
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * The name must match exactly, because otherwise "Sign out" would also match the button "Delete
 * and sign out".
 */
const press = (name: string) => page.getByRole("button", { name, exact: true }).click();

// `asked` lists the reads the clinic has received, so an empty list shows that the redirect came
// before any of them.
test("who isn't signed in is led to the sign-in, and nothing is read", async () => {
  const platform = clinicWith({});
  const { history } = await openHome(platform, { sessionUser: null });
  expect(history.at(-1)).toBe("/portal/login");
  expect(platform.asked).toEqual([]);
});

test("each visit has only its own buttons", async () => {
  const upcoming = [
    visit("booked"),
    visit("begun", { dateKey: "2025-03-08", time: "14:59" }),
    visit("here", { status: "arrived" }),
    visit("requested", { status: "requested" }),
    visit("declined", { status: "canceled", declineReason: "We are closed that day." }),
  ];
  await openHome(clinicWith({ upcoming }));
  await expect.element(page.getByRole("heading", { name: "Hi Sara" })).toBeVisible();
  // Gathers the buttons of every visit in that state. If the visit that began at 14:59 or the
  // patient who has arrived were shown as "booked" too, any buttons of theirs would lengthen the
  // first list and fail the test.
  const buttons = (state: string) =>
    [...document.querySelectorAll(`[data-portal-visit-state=${state}] button`)].map((one) => one.textContent);
  expect(buttons("booked")).toEqual(["Reschedule", "Cancel booking"]);
  expect(buttons("requested")).toEqual(["Cancel request"]);
  expect(buttons("declined")).toEqual(["Book a new visit"]);
  expect(find("[data-portal-decline-reason]")?.textContent).toBe(
    "The clinic’s reason: We are closed that day.",
  );
});

test.each(["Reschedule", "Cancel booking"])(
  "a father reads on the card, and when he presses “%s”, which child's visit it is",
  async (name) => {
    // The note has 16 + 20 × 18 = 376 characters, far more than two lines hold, so the cards and
    // the dialog have to cut it short.
    const note = `For my son Ali, ${"whose tooth hurts ".repeat(20)}`;
    const upcoming = [
      visit("nour", { note: "For my daughter", forEn: "Nour Ahmed", forAr: "نور أحمد" }),
      visit("ali", { note }),
    ];
    await openHome(clinicWith({ upcoming }));
    const cards = page.getByRole("listitem");
    await expect.element(cards.first()).toMatchTextContent(/For: Nour Ahmed.*“For my daughter”/);
    await expect.element(cards.last()).toMatchTextContent("“For my son Ali, whose tooth");
    await cards.last().getByRole("button", { name }).click();
    const dialog = page.getByRole("dialog");
    await expect.element(dialog).toMatchTextContent("“For my son Ali, whose tooth");
    const notes = [...document.querySelectorAll("[data-portal-note]")];
    // Two notes are on the cards and the third is in the dialog, so the check of the height below
    // covers both places.
    expect(notes).toHaveLength(3);
    for (const each of notes) {
      // The height divided by the height of one line gives the number of lines. With lines of
      // 20px, a note 40px high gives 2 and passes, and one of 60px gives 3 and fails. The extra
      // 0.1 leaves room for rounding.
      const lines = each.clientHeight / Number.parseFloat(getComputedStyle(each).lineHeight);
      expect(lines).toBeLessThan(2.1);
    }
    await dialog.getByRole("button", { name: t.manageKeep }).last().click();
    // Opening the dialog for the other child shows that it takes its note from the visit pressed
    // now, not from the one before.
    await cards.first().getByRole("button", { name }).click();
    await expect.element(dialog).toMatchTextContent(/For: Nour Ahmed.*“For my daughter”/);
  },
);

test("on a page that stays open, a request waits until its time has come and the clinic hasn't accepted it", async () => {
  // The request is for 15:01 and the clock stands at 15:00, so it is still waiting when the home
  // opens.
  const request = visit("1", { dateKey: "2025-03-08", time: "15:01", status: "requested" });
  const platform = clinicWith({ upcoming: [request] });
  await openHome(platform);
  const waits = page.getByText(t.w3ReqPill);
  await expect.element(waits).toBeVisible();
  // Five minutes at a time: the first call makes it 15:05, when the request's time has passed, and
  // the second 15:10. The event is needed because moving the faked clock doesn't itself tell the
  // page anything.
  const letPass = () => {
    vi.setSystemTime(Date.now() + 5 * 60_000);
    document.dispatchEvent(new Event("visibilitychange"));
  };
  // While the clinic can't be asked, nobody knows whether it has accepted the request in time.
  platform.failing.add("getUpcoming");
  letPass();
  // The "as of" line shows that the reading has failed by now. Without waiting for it, the next
  // check could pass before the page has reacted at all.
  await expect.poll(() => find("[data-portal-as-of]")).toBeTruthy();
  await expect.element(waits).toBeVisible();

  platform.failing.clear();
  // This time the clinic answers, and the visit still has the status `requested`. That is what
  // turns the waiting request into one that wasn't answered in time.
  letPass();
  await expect.element(page.getByText("The clinic didn’t answer in time")).toBeVisible();
  const row = find("[data-portal-visit]");
  expect([...(row?.querySelectorAll("button") ?? [])].map((one) => one.textContent)).toEqual([t.w3Rebook]);
  expect(row?.textContent).not.toContain(t.w3ReqCancelOnly);
});

// Each row gives the expected kind of failure, how far the clock moves during the read, the error,
// and a piece of the text. An error that isn't an `ApiNetworkError` counts as `refused`.
test.each([
  ["offline", 0, new ApiNetworkError("/api/portal/upcoming", true, null), /no connection/],
  ["silent", 20_000, new ApiNetworkError("/api/portal/upcoming", false, null), /system didn’t answer/],
  ["refused", 0, new Error("500"), /call the clinic/],
])("a first reading that fails says so, %s, and can be tried again", async (why, afterMs, error, text) => {
  const platform = clinicWith({ upcoming: [visit("1")] });
  // The working read is kept so that it can be put back before "Retry" is pressed.
  const { getUpcoming } = platform.db;
  platform.db.getUpcoming = async () => {
    // The read moves the clock itself, so 20 seconds pass for the page while the test doesn't have
    // to wait for them.
    vi.setSystemTime(Date.now() + afterMs);
    throw error;
  };
  await openHome(platform);
  // The first click gives the page the focus, and the home is read again then too.
  await page.getByRole("alert").click();
  await expect.element(page.getByRole("alert")).toMatchTextContent(text);
  // The attribute tells the kinds apart even if their texts should become alike.
  expect(find("[data-portal-load-failed]")?.dataset.portalLoadFailed).toBe(why);
  platform.db.getUpcoming = getUpcoming;
  await press("Retry");
  await expect.element(page.getByText("Cleaning")).toBeVisible();
});

test("whoever waits in vain for their visits soon reads that, and sees the visits when they come after all", async () => {
  // With real intervals the page would believe that the device has slept (`on-wake.ts`).
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout", "setInterval", "clearInterval"] });
  const platform = clinicWith({});
  // Each read stays open, and the function that would answer it is collected here in the order of
  // asking. The test can thus choose which read is answered, and when.
  const answers: ((upcoming: PortalVisit[]) => void)[] = [];
  platform.db.getUpcoming = () => new Promise((resolve) => answers.push(resolve));
  await openHome(platform);
  const openedAt = Date.now();
  // After 15 seconds without an answer the notice has to be there, although the read itself has
  // neither failed nor ended.
  await vi.advanceTimersByTimeAsync(15_000);
  const notice = page.getByText(/system didn’t answer/);
  await expect.element(notice).toBeVisible();
  // The time also goes on while Vitest waits.
  expect(Date.now() - openedAt).toBeLessThan(25_000);

  // The clinic is asked again, and nobody has to wait for the same notice once more.
  while (answers.length < 3) {
    // Goes on in steps of five seconds until the clinic has been asked three times. The notice is
    // checked after each step, so a return to the skeleton between two attempts would fail here.
    await vi.advanceTimersByTimeAsync(5000);
    expect(notice.query()).toBeTruthy();
  }
  // The oldest of the three reads is answered while the later ones are still open. Its visits must
  // be shown all the same, not dropped as outdated.
  answers[0]?.([visit("1")]);
  await expect.element(page.getByText("Cleaning")).toBeVisible();
});

test("whoever still waits for their visits, or can't get them, can sign out and call the clinic", async () => {
  const platform = clinicWith({});
  // The one promise stands for the whole wait: while it is open the skeleton shows, and rejecting
  // it later brings the failure.
  const answer = Promise.withResolvers<never>();
  platform.db.getUpcoming = () => answer.promise;
  // Signing out fails, so the patient stays on the page and the same check can be made again in
  // the second state.
  const logout = vi.fn(async () => false);
  await openHome(platform, { logout });
  const offersBoth = async () => {
    await expect.element(page.getByRole("link", { name: "0700" })).toHaveAttribute("href", "tel:0700");
    await press("Sign out");
    await expect.element(page.getByText(/still signed in/)).toBeVisible();
  };
  expect(find("[data-portal-skeleton]")).toBeTruthy();
  await offersBoth();
  answer.reject(new Error("500"));
  await expect.poll(() => find("[data-portal-load-failed]")).toBeTruthy();
  await offersBoth();
  // One call for each state. The message from the first press could still be on screen during the
  // second check, so the count proves that the second press worked too.
  expect(logout).toHaveBeenCalledTimes(2);
});

test("a patient who closed the form after a lost answer hears when the visit appears", async () => {
  const platform = clinicWith({ upcoming: [visit("1")] });
  const { clinic, db, failing } = platform;
  db.getServices = async () => [{ id: "check", nameEn: "Check-up", nameAr: "فحص", mins: 15 }];
  db.getBookingSlotsQ = async () => [{ key: "2025-03-10", quarters: [{ t: "10:00", taken: false }] }];
  // As soon as the booking is sent, the visits can't be read any more, and the answer is a 502.
  // The home therefore can't find out for itself whether the request arrived, and has to say that
  // it may have.
  scriptFetch(({ url }) => {
    if (url.endsWith("/team")) return json({ members: [] });
    if (!url.endsWith("/booking")) return json({ needed: false });
    failing.add("getUpcoming");
    return json({}, 502);
  });
  await openHome(platform);
  await press("Book an appointment");
  await press("Check-up");
  await press("Pick 10:00");
  await page.getByRole("textbox").fill("Toothache");
  await press("Send booking request");
  await expect.element(page.getByRole("alert")).toMatchTextContent(/may have your request/);
  // Escape doesn't close this form at once but leads to a question, which has to be answered with
  // "Close".
  await userEvent.keyboard("{Escape}");
  await page.getByRole("alertdialog").getByRole("button", { name: "Close" }).click();
  const news = page.getByText("Your booking request did reach the clinic.");
  await expect.poll(() => find("[role=dialog]")).toBeNull();
  // While the visits can't be read, nothing may be claimed about the request.
  expect(news.query()).toBeNull();

  // The second visit has the day and time of the slot picked above. It must be in place before the
  // reads work again and the window gets its focus.
  clinic.upcoming = [visit("1"), visit("2", { dateKey: "2025-03-10", time: "10:00", status: "requested" })];
  failing.clear();
  comeBack();
  await expect.element(news).toBeVisible();
});

test("the home is read again when somebody comes back, but not while they fill in a form", async () => {
  const platform = clinicWith({ upcoming: [visit("1")] });
  platform.db.getServices = async () => [];
  platform.db.getBookingSlotsQ = async () => [];
  await openHome(platform);
  await press("Book an appointment");
  await expect.element(page.getByRole("dialog")).toBeVisible();
  // Counts one kind of read, as the home asks the clinic for several things at a time.
  const reads = () => platform.asked.filter((what) => what === "getUpcoming").length;
  const before = reads();
  comeBack();
  // Coming back with the form open adds no read. Closing the form then makes up for it with one,
  // and the next return adds another: if `before` is 1, the counts are 1, 2 and 3.
  expect(reads()).toBe(before);
  await userEvent.keyboard("{Escape}");
  await expect.poll(reads).toBe(before + 1);
  comeBack();
  await expect.poll(reads).toBe(before + 2);
});

test("once the network is back the home is read again, but not in a window that nobody sees", async () => {
  const platform = clinicWith({});
  await openHome(platform);
  const reads = () => platform.asked.filter((what) => what === "getUpcoming").length;
  const before = reads();
  // The window can't really be hidden during a test, so the getter of `document.hidden` says so
  // instead. It is restored before the second event, which has to lead to exactly one more read.
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  window.dispatchEvent(new Event("online"));
  expect(reads()).toBe(before);
  hidden.mockRestore();
  window.dispatchEvent(new Event("online"));
  // There is no polling here, so the read has to start during the event itself.
  expect(reads()).toBe(before + 1);
});

test("a question about a visit shows when it is by now, and its answer that the clinic has canceled it", async () => {
  const platform = clinicWith({ upcoming: [visit("1")] });
  await openHome(platform);
  await press("Cancel booking");
  const dialog = page.getByRole("dialog");
  await expect.element(dialog).toMatchTextContent("Sunday 9 March · 09:30");
  // Unlike the booking form, an open question about a visit doesn't hold the reading back. The
  // dialog follows the visit from 09:30 to 11:00 without being closed.
  platform.clinic.upcoming = [visit("1", { time: "11:00" })];
  comeBack();
  await expect.element(dialog).toMatchTextContent("Sunday 9 March · 11:00");
  platform.clinic.upcoming = [visit("1", { status: "canceled" })];
  platform.db.manageBooking = async () => ({ ok: false });
  comeBack();
  // The card behind the dialog shows when the cancellation has been read. Pressing earlier would
  // test the answer against the old visit.
  await expect.poll(() => find("[data-portal-visit-state=declined]")).toBeTruthy();
  await press(t.manageCancelYes);
  await expect.element(page.getByRole("alert")).toMatchTextContent(/visit was changed or canceled meanwhile/);
});

/**
 * 3,600,000 milliseconds.
 */
const HOUR_MS = 60 * 60_000;

test("while an old visit is read again, it isn't called confirmed; when it can't be, it says since when it is known", async () => {
  const platform = clinicWith({ upcoming: [visit("1")], queries: [message("1")], alertItems: [alert("1")] });
  await openHome(platform);
  const says = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible();
  await says("Confirmed");
  // Three hours later it is 18:00 for the clinic, which is the time the "as of" texts below have
  // to name.
  vi.setSystemTime(Date.now() + 3 * HOUR_MS);
  // `slowly` holds back the reads that `comeBack` starts until `arrive` is called, so the state in
  // between can be looked at.
  const { arrive } = platform.slowly(comeBack);
  await says("Updating…");
  // Nothing moves for that moment.
  expect(find("[data-portal-as-of]")).toBeNull();
  arrive();
  await says("Confirmed");

  const whereIs = (selector: string) => find(selector)?.getBoundingClientRect().top;
  // A card that is still moving would give a position that changes by itself, so the animations
  // have to end before it is measured.
  await expect.poll(() => document.getAnimations().length).toBe(0);
  const place = whereIs("[data-portal-visit]");
  // These are the reads behind the plan, the alerts and the visits. All three fail, so each of
  // those pages has to show how old its data is.
  for (const read of ["getAdvice", "getNotifications", "getUpcoming"]) platform.failing.add(read);
  comeBack();
  const asOf = page.getByText("As of 8 Mar · 18:00. It may have changed since.");
  await expect.element(asOf).toBeVisible();
  // The line with the time must not push the visits down when it appears.
  expect(whereIs("[data-portal-visit]")).toBe(place);
  for (const part of ["plan", "alerts", "visits"]) {
    // The check comes before the press, so the three rounds look at the visits, the plan and the
    // alerts in turn. The last press leads back to the visits for the check after the loop.
    await expect.element(asOf).toBeVisible();
    find(`[data-portal-nav-item=${part}]`)?.click();
  }
  await says("Confirmed · as of 8 Mar · 18:00");
  platform.failing.clear();
  find("[data-portal-as-of] button")?.click();
  await says("Confirmed");
  expect(asOf.query()).toBeNull();
});

test("when the answer to a change is lost, the visits tell whether it was made", async () => {
  const platform = clinicWith({ upcoming: [visit("1")] });
  const { clinic, db, failing } = platform;
  // The change is made at the clinic first, and then the answer says `unclear`. What really
  // happened can be seen only by reading the visits again.
  const losingAnswers = (change: () => void) => async () => {
    change();
    return { ok: false, reason: "unclear" } as const;
  };
  await openHome(platform);
  // Nothing changes at the clinic, so the visit is still there as before and the home can say that
  // the cancellation failed.
  db.manageBooking = losingAnswers(() => {});
  await press("Cancel booking");
  await press(t.manageCancelYes);
  await expect.element(page.getByText(t.manageActionFail)).toBeVisible();

  // Now the visits can't be read either. The home can't decide between done and not done, and has
  // to leave it open.
  failing.add("getUpcoming");
  await press("Cancel booking");
  await press(t.manageCancelYes);
  await expect.element(page.getByRole("alert")).toMatchTextContent(/clinic may have made this change/);
  failing.clear();

  db.getBookingSlotsQ = async () => [{ key: "2025-03-10", quarters: [{ t: "10:00", taken: false }] }];
  // The visit moves to the very slot that is picked below. Finding it there on the next reading is
  // what counts as success.
  db.manageBooking = losingAnswers(() => {
    clinic.upcoming = [visit("1", { dateKey: "2025-03-10", time: "10:00" })];
  });
  await press("Reschedule");
  await page.getByRole("button", { name: /10:00/ }).click();
  await press(t.manageRescheduleSave);
  await expect.element(page.getByText(t.manageRescheduledOk)).toBeVisible();

  // The visit is gone from the list, which confirms the cancellation although its answer was lost.
  db.manageBooking = losingAnswers(() => {
    clinic.upcoming = [];
  });
  await press("Cancel booking");
  await press(t.manageCancelYes);
  await expect.element(page.getByText(t.manageCanceledOk)).toBeVisible();
  await expect.element(page.getByText(t.upcomingEmpty)).toBeVisible();
  // Whoever works by keys goes on here, although the button has gone with its visit.
  expect(find("[data-portal-page=visits]")?.contains(document.activeElement)).toBe(true);
});

test("a question whose answer is lost makes one message, and what is typed meanwhile stays", async () => {
  const platform = clinicWith({ queries: [message("1")] });
  const sent: [string, string][] = [];
  // Each send replaces this with a function that ends that send. A test must therefore wait until
  // the send has been recorded before it calls `settle`, or it would end the one before.
  let settle = (_isAnswered: boolean) => {};
  platform.db.sendQuery = (_id, body, clientRef) => {
    sent.push([body, clientRef]);
    const stored = message("2", "May I eat?", "patient");
    return new Promise((resolve, reject) => {
      settle = (isAnswered) => {
        // The clinic has the message in both cases, and just the answer differs. A rejection thus
        // stands for a message that arrived without the patient's device learning of it.
        platform.clinic.queries = [message("1"), stored];
        if (isAnswered) resolve(stored);
        else reject(new TypeError("no answer"));
      };
    });
  };
  await openHome(platform);
  await press(t.navChat);
  const field = page.getByRole("textbox");
  await field.fill("May I eat?");
  await userEvent.keyboard("{Enter}");
  // Typed while the first send is still open. The field must be free for it, without the text that
  // is on its way.
  await userEvent.keyboard("And drink?");
  await expect.element(field).toHaveValue("And drink?");
  // With the messages unreadable, the home can't look up whether the first one arrived.
  platform.failing.add("getQueries");
  settle(false);
  const unclear = page.getByText("We don’t know yet whether your message has arrived.");
  await expect.element(unclear).toBeVisible();
  // The unsent text comes back in front of what was typed meanwhile, so neither is lost.
  await expect.element(field).toHaveValue("May I eat? And drink?");
  const heard = page.getByRole("status").filter({ hasText: "Message sent" });
  expect(heard.elements()).toEqual([]);

  platform.failing.clear();
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => sent.length).toBe(2);
  await expect.element(unclear).not.toBeInTheDocument();
  settle(true);
  await expect.element(field).toHaveValue("And drink?");
  // The second send carries the same `clientRef` as the first, which marks it as the same message.
  expect(sent[0]?.[1]).toBe(sent[1]?.[1]);
  // The message from the start and the one sent twice make two. A third would mean that the
  // repeated send is shown as a message of its own.
  await expect.poll(() => document.querySelectorAll("[data-msg-id]").length).toBe(2);

  await userEvent.keyboard("{Enter}");
  await expect.poll(() => sent.length).toBe(3);
  // The third send has left but isn't answered, so success mustn't be announced yet.
  expect(heard.elements()).toEqual([]);
  settle(true);
  await expect.element(heard).toBeInTheDocument();
});

test("the badge of the alerts goes as soon as they are opened", async () => {
  // The second alert, which is given a date, isn't counted, so three alerts make a badge of 2.
  await openHome(clinicWith({ alertItems: [alert("1"), alert("2", "2025-03-01"), alert("3")] }));
  await expect.poll(() => find("[data-portal-nav-badge=alerts]")?.textContent).toBe("2");
  await expect
    .element(page.getByRole("button", { name: t.navAlerts }))
    .toHaveAccessibleDescription("Unread: 2");
  await press(t.navAlerts);
  // Looks at once after the press, without polling: the badge mustn't wait for the clinic's
  // answer.
  expect(find("[data-portal-nav-badge]")).toBeNull();
});

test("signing out that doesn't reach the platform says so and stays; then it leads to where the patient came in", async () => {
  const logout = vi.fn(async () => false);
  // With `platformDoor` the way out ends at `/go`. The tests that leave it false end at
  // `/portal/login`.
  const { history } = await openHome(clinicWith({}), { logout, platformDoor: true });
  await press("Sign out");
  await expect.element(page.getByRole("alert")).toMatchTextContent(/still signed in/);
  expect(history.at(-1)).toBe("/portal");
  logout.mockResolvedValue(true);
  await press("Sign out");
  expect(history.at(-1)).toBe("/go");
});

test.each([false, true])(
  "whoever signs out over a half-written question is asked once, but no operator in a preview (%s)",
  async (isPreview) => {
    const { portal, history } = await openHome(clinicWith({}), { isPreview });
    await press(t.navChat);
    const field = page.getByRole("textbox");
    await field.fill("May I eat?");
    // Loads this module beforehand, so that its code is already there when "Sign out" is pressed.
    await import("./HomeExtras.tsx");
    if (!isPreview) {
      await press("Sign out");
      await press("Stay signed in");
      await expect.element(field).toHaveValue("May I eat?");
      // The question comes before the sign-out, so staying must not have called `logout` at all.
      expect(portal.logout).not.toHaveBeenCalled();
    }
    await press("Sign out");
    if (!isPreview) await press("Delete and sign out");
    // In a preview nobody answers a question, and the way leads to the operator's console even
    // though text was left in the field.
    await expect.poll(() => history.at(-1)).toBe(isPreview ? "/app/superadmin" : "/portal/login");
  },
);

test("an operator who signs out in a preview is back at their console", async () => {
  const { history } = await openHome(clinicWith({}), { isPreview: true });
  await press("Sign out");
  expect(history.at(-1)).toBe("/app/superadmin");
});

test("in a preview opened alerts stay unread, nothing is asked of the device, and refusals say why", async () => {
  const platform = clinicWith({ alertItems: [alert("1")], upcoming: [visit("1")] });
  platform.db.markNotificationsRead = vi.fn(async () => 1);
  platform.db.manageBooking = async () => ({ ok: false });
  // Replaces the answers set up before each test and keeps the requests, so that they can be
  // listed at the end.
  const asked = scriptFetch(() => json({ error: "preview" }, 403));
  await openHome(platform, { isPreview: true });
  const saysWhy = () => expect.element(page.getByRole("alert")).toMatchTextContent(/only a preview/);
  await press("Cancel booking");
  await press(t.manageCancelYes);
  await saysWhy();

  await press(t.navAlerts);
  // The alerts page is fetched late. Waiting for its button makes sure that the page is there
  // before the test claims that the cards about the device are not.
  await expect.poll(() => find("[data-delete-account-open]")).toBeTruthy();
  expect(find("[data-portal-nav-badge=alerts]")?.textContent).toBe("1");
  expect(platform.db.markNotificationsRead).not.toHaveBeenCalled();
  expect(find("[data-push-card], [data-notify-card], [data-push-prompt], [data-install-invite]")).toBeNull();
  await press("Send a deletion request");
  await press("Yes, send the request");
  await saysWhy();
  // The list holds each request the page sent through `fetch`, so nothing besides the deletion,
  // not even the question about consent, may have been asked.
  expect(lines(asked)).toEqual(["POST /api/portal/account/delete"]);
});

test("the home fills what the operator's banner leaves, and only its page scrolls, never sideways", async () => {
  // The 120 letters at the end have no space to break at, so they would widen the page if the card
  // didn't wrap them. Twenty such visits also make it higher than the window.
  const declineReason = `https://clinic.example/${"long".repeat(30)}`;
  const upcoming = Array.from({ length: 20 }, (_, at) =>
    visit(`${at}`, { status: "canceled", declineReason }),
  );
  await openHome(clinicWith({ upcoming }), { banner: true });
  // The banner is 60.4px high and `offsetHeight` is a whole number. In a window of 800px, 739.6px
  // remain, which are reported as 740, that is 800 − 60.
  await expect.poll(() => find("[data-screen-label]")?.offsetHeight).toBe(window.innerHeight - 60);
  const content = find("[data-portal-page]");
  expect(content?.scrollHeight).toBeGreaterThan(content?.clientHeight ?? 0);
  expect(content?.scrollWidth).toBe(content?.clientWidth);
  expect(find("[data-portal-nav]")?.getBoundingClientRect().bottom).toBeCloseTo(window.innerHeight, 0);
});

test.each([390, 1280])(
  "in an installed app, %s pixels wide, the offer of an update hides nothing",
  async (width) => {
    await page.viewport(width, 800);
    // The installed version is lower than the `1.1.0` in the release below, so there is an update
    // to offer.
    installDesktop({ version: "1.0.0" });
    // The pretended app leaves a global and attributes on the root element. They are removed
    // afterwards because the later tests expect a plain browser.
    onTestFinished(() => {
      delete window.TavrinDesktop;
      for (const name of ["shell", "shellVersion"]) delete document.documentElement.dataset[name];
    });
    const release = {
      versionName: "1.1.0",
      versionCode: 2,
      exeVersionName: "1.1.0",
      exeUrl: "/app.exe",
      notes: {},
    };
    scriptFetch(({ url }) => json(url.endsWith("/latest.json") ? release : { needed: false }));
    const queries = Array.from({ length: 20 }, (_, at) => message(`${at}`));
    await openHome(clinicWith({ queries }));
    await render(<UpdateBanner />);
    // An element that isn't there gives a rectangle of zeros, whose bottom edge would lie above
    // nearly anything. That is why the banner's height is awaited before any edges are compared.
    const box = (selector: string) => find(selector)?.getBoundingClientRect() ?? new DOMRect();
    await expect.poll(() => box("[data-update-banner]").height).toBeGreaterThan(0);
    expect(box("[data-update-banner]").bottom).toBeLessThanOrEqual(box("[data-portal-nav]").top);

    find("[data-portal-nav-item=chat]")?.click();
    await expect.poll(() => find("textarea")).toBeTruthy();
    const isFree = () => box("[data-update-banner]").bottom <= box("textarea").top;
    await expect.poll(isFree).toBe(true);
    // Twenty messages are more than the view holds, and the newest of them is the one closest to
    // the banner. It has to end above it.
    const newest = [...document.querySelectorAll("[data-msg-id]")].at(-1)?.getBoundingClientRect();
    expect(newest?.bottom).toBeLessThanOrEqual(box("[data-update-banner]").top);
  },
);

test("whoever loads the page anew for an update is asked about a half-written question, in the clinic's colours", async () => {
  await openHome(clinicWith({}));
  await expect.poll(() => find("[data-portal-nav-item=chat]")).toBeTruthy();
  find("[data-portal-nav-item=chat]")?.click();
  const field = page.getByRole("textbox");
  await field.fill("May I eat?");
  showNewPages("/assets/build-3.json");
  await press("Reload");
  const question = page.getByRole("dialog", { name: "Something you entered isn’t saved yet" });
  await expect.element(question).toBeVisible();
  // The question must lie inside the portal's surface to get the clinic's colours, rather than
  // somewhere else in the document.
  expect(question.element().closest("[data-surface=portal]")).toBeTruthy();
  await press("Stay on this page");
  await expect.element(field).toHaveValue("May I eat?");
});

test("in a browser the offer of an update lies under the dialogs", async () => {
  await page.viewport(390, 800);
  await openHome(clinicWith({}));
  find("[data-portal-nav-item=alerts]")?.click();
  await press("Send a deletion request");
  showNewPages("/assets/build-2.json");
  await expect.poll(() => find("[data-update-banner]")).toBeTruthy();
  const banner = find("[data-update-banner]") as HTMLElement;
  // The browser passes over inert elements when it looks for what lies at a point. Without this
  // step the banner would be skipped even if it lay above the dialog, and the test would prove
  // nothing.
  for (const inert of document.querySelectorAll<HTMLElement>("[inert]")) inert.inert = false;
  const { x, y, width, height } = banner.getBoundingClientRect();
  // Takes the topmost element at the middle of the banner, which has to belong to a dialog.
  expect(document.elementFromPoint(x + width / 2, y + height / 2)?.closest("[role=dialog]")).toBeTruthy();
});

// A 400 is a plain refusal, while a 503 leaves open whether the request got through, so the two
// need different texts.
test.each([
  [400, "Couldn’t send the request"],
  [503, "the clinic may have your request"],
])(
  "a deletion request that is answered with %s leaves the buttons for another try in sight; then only its success is read",
  async (refusal, text) => {
    await page.viewport(390, 700);
    // The scripted answer reads this flag at each request. Setting it to false later lets the next
    // try succeed without a new script.
    let fails = true;
    scriptFetch(({ url }) =>
      url.endsWith("/account/delete") ? json({}, fails ? refusal : 200) : json({ needed: false }),
    );
    await openHome(clinicWith({}));
    await expect.poll(() => find("[data-portal-nav-item=alerts]")).toBeTruthy();
    find("[data-portal-nav-item=alerts]")?.click();
    await press("Send a deletion request");
    await press("Yes, send the request");
    const failure = page.getByText(text);
    await expect.element(failure).toBeVisible();
    const buttons = find("[data-delete-account-confirm]")?.getBoundingClientRect();
    // On this low screen the text must end above the buttons, or it would cover them or push them
    // out of order.
    expect(failure.element().getBoundingClientRect().bottom).toBeLessThan(buttons?.top ?? 0);
    fails = false;
    await press("Yes, send the request");
    await expect.element(page.getByText("Your clinic has your request"), { timeout: 2000 }).toBeVisible();
    expect(failure.query()).toBeNull();
  },
);
