/*
 * Runs the booking dialog in a real browser against a made-up clinic. `openClinic` takes a handler
 * that may answer a request itself or return undefined to leave it to the fixture, and hands back
 * the list of what was sent; `openBooking` then renders the dialog and returns its callbacks. So
 * the clinic has to be opened first. Tests change what it answers through variables that their
 * handler reads, and judge by what is on the page and by the requests in the list. Dates count
 * from Thursday 1 January 2026, which is day offset 0.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { json, status } from "../../data/requests/fetch-fixture.ts";
import { mayBeForSomebodyElse } from "../../data/tables/for-somebody-else.ts";
import { bodies, NOW, openBooking, openClinic, slotRequests } from "./booking-fixture.tsx";

// Only `Date` is faked. Timeouts keep running, because the waiting in `expect.element` and
// `expect.poll` needs time to pass.
beforeEach(() => {
  vi.useFakeTimers({ now: NOW, toFake: ["Date"] });
});
// Keeps one test's clock and stubbed globals out of the next.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * With a string, `exact` asks for the whole name in the same case. Otherwise "Retry" would also
 * find a day whose label ends in "retry".
 */
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const reason = page.getByRole("textbox", { name: "Reason for visit" });
const sendButton = button("Send booking request");
/**
 * Spread into a search by role, it finds only buttons with `aria-pressed="true"`.
 */
const chosen = { pressed: true } as const;

/**
 * Gives what a request needs: a service, a time and a reason. The day stays the one already
 * chosen, Friday 2 January, and the dentist stays open. The blanks around the reason are on
 * purpose, as they must not be sent.
 */
async function fillIn() {
  await button("Check-up").click();
  await button("Pick 10:00").click();
  await reason.fill("  Toothache ");
}

/** Books the time that is asked for, or the one that its first request had. */
const booked = (body: { dateKey: string; time: string }) => json({ id: "b", ref: "BK-7", ...body });
/**
 * A request without a body becomes the text "undefined", which `JSON.parse` refuses, so the test
 * fails there and not later.
 */
const bodyOf = ({ init }: { init?: RequestInit | undefined }) => JSON.parse(String(init?.body));

test("the day stays that of the clinic, on a phone that has another one and past midnight", async () => {
  // The answer repeats the day and time of the request, so the confirmation shows what was really
  // sent.
  const sent = openClinic((request) => (request.method === "POST" ? booked(bodyOf(request)) : undefined));
  const { onDone } = await openBooking();
  // The name is put together from weekday, date and a third line; `\s*` leaves open whether blanks
  // stand between them.
  await expect.element(button(/^Thu\s*1\s*Closed$/)).toBeDisabled();
  await expect.element(button(/^Fri\s*2\s*Jan$/)).toHaveAttribute("aria-pressed", "true");
  // One request for each of the 14 days, offsets 0 to 13, so the last has index 13.
  expect(slotRequests(sent)).toHaveLength(14);
  expect(slotRequests(sent)[13]?.url).toBe("/api/site/slots?dayOffset=13&q=1&minutes=15");

  await button("Check-up").click();
  await button(/^Sat\s*3\s*Jan$/).click();
  await button("Pick 10:15").click();
  // Saturday the 3rd has offset 2 from the 1st. Counted from the new today, the same offset would
  // mean the 4th, so the form has to keep the date and not the offset.
  vi.setSystemTime(NOW.getTime() + 24 * 60 * 60_000);
  // Blanks alone are no reason, so the press that follows may send nothing.
  await reason.fill("   ");
  // The button is only `aria-disabled`. A plain click would wait until it is enabled; `force`
  // presses it as it is.
  await sendButton.click({ force: true });
  expect(bodies(sent)).toEqual([]);
  await reason.fill(" Toothache ");
  await sendButton.click();
  await expect.element(page.getByText("Saturday 3 January · 10:15")).toBeVisible();
  await expect.element(page.getByText("BK-7")).toBeVisible();
  // `teamId` null means any dentist, and the note has lost its blanks.
  const draft = { serviceId: "check", teamId: null, dateKey: "2026-01-03", time: "10:15", note: "Toothache" };
  // Comparing the whole list also proves that exactly one request went out.
  expect(bodies(sent)).toEqual([{ op: "create", ...draft, clientRef: expect.any(String) }]);
  await expect.element(button("Done")).toHaveFocus();
  await button("Done").click();
  expect(onDone).toHaveBeenCalledOnce();
});

test.each([
  [false, "This visit is for Ahmed Ali. If it is for somebody else, write who they are: “for my son Yusuf”."],
  [true, "هذه الزيارة باسم: أحمد علي. إن كانت لشخص آخر فاكتب لمن هي، مثل: «لابني يوسف»."],
])("the form says whose visit it is, with an example that the clinic recognises: %s", async (isAr, told) => {
  openClinic();
  await openBooking(isAr);
  const field = page.getByRole("textbox");
  await expect.element(field).toHaveAccessibleDescription(expect.stringContaining(told));
  // Takes the example out of the text itself, from between either kind of quotation marks. If
  // somebody rewords the text with an example that `mayBeForSomebodyElse` doesn't know, this
  // fails.
  const example = /[“«](.+)[”»]/.exec(told)?.[1] ?? "";
  expect(mayBeForSomebodyElse(example)).toBe(true);
  const above = page.getByText(told).element();
  // The hint has to stand above the field, where it is read before typing.
  expect(above.getBoundingClientRect().bottom).toBeLessThan(field.element().getBoundingClientRect().top);
});

test("a press on the pale button says what is still missing, until it is there", async () => {
  const sent = openClinic();
  await openBooking();
  await sendButton.click({ force: true });
  const said = page.getByText(/^Before you send it/);
  // The three parts drop out one by one: with service and reason given, only the time is still
  // named.
  const all = "choose what you need, pick a time and write the reason for your visit";
  await expect.element(said).toHaveTextContent(`Before you send it: ${all}.`);
  await button("Check-up").click();
  await reason.fill("Toothache");
  await expect.element(said).toHaveTextContent("Before you send it: pick a time.");
  await button("Pick 10:00").click();
  await expect.poll(() => said.query()).toBeNull();
  // The forced press at the start sent nothing either.
  expect(bodies(sent)).toEqual([]);
});

test.each([
  ["another service", false, "Filling", "Before you send it: pick a time again."],
  ["a dentist", true, "د. عمر", "قبل الإرسال، اختر الموعد من جديد."],
])("whoever chooses %s after the time reads that the time has gone", async (_, isAr, choice, text) => {
  // The time is picked first and the choice changed after it, which takes the time away. The text
  // says "again", unlike the one for a time never picked, and goes once a time is pressed anew.
  openClinic();
  await openBooking(isAr);
  const time = button(isAr ? "اختيار ١٠:٠٠" : "Pick 10:00");
  await button(isAr ? "فحص" : "Check-up").click();
  await time.click();
  await button(choice).click();
  await expect.element(page.getByText(text, { exact: true })).toBeVisible();
  await time.click();
  await expect.poll(() => page.getByText(text).query()).toBeNull();
});

test.each([
  ["somebody else took", 409, /^That time was just booked/],
  ["has passed meanwhile", 410, /^That time has passed/],
])("a time that %s is read anew, and everything else stays for another try", async (_, code, error) => {
  // Turned by the first request to book. From then on 10:00 is reported as taken and the next
  // request is accepted.
  let isTaken = false;
  const sent = openClinic((request) => {
    if (request.method === "POST") {
      if (isTaken) return booked(bodyOf(request));
      isTaken = true;
      return status(code);
    }
    const quarters = ["10:00", "10:15"].map((t) => ({ t, taken: isTaken && t === "10:00" }));
    // Offset 3 is Sunday 4 January; the other days are left to the fixture.
    return request.url.includes("dayOffset=3&") ? json([{ key: "2026-01-04", quarters }]) : undefined;
  });
  /** Whoever is slow to choose the dentist is also shown the times of all others first. */
  const readsOfOmar = () => slotRequests(sent).filter(({ url }) => url.includes("omar")).length;
  await openBooking();
  await button("Check-up").click();
  await button("Dr Omar").click();
  await button(/^Sun\s*4\s*Jan$/).click();
  await button("Pick 10:00").click();
  await reason.fill("Toothache");
  // Waits for the first full reading. Sent earlier, the request could overlap with it, and 28
  // below would no longer stand for one reading before and one after.
  await expect.poll(readsOfOmar).toBe(14);
  await sendButton.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent(error);
  await expect.element(button("10:00 — Taken")).toBeDisabled();
  // The taken time is no longer chosen, so the request is incomplete again.
  await expect.element(sendButton).toHaveAttribute("aria-disabled", "true");
  await expect.poll(readsOfOmar).toBe(28);
  // Service, dentist and day are still pressed, so only a new time is needed.
  for (const name of ["Check-up", "Dr Omar", /^Sun\s*4\s*Jan$/])
    await expect.element(page.getByRole("button", { name, exact: true, ...chosen })).toBeVisible();

  await button("Pick 10:15").click();
  await sendButton.click();
  await expect.element(page.getByText("Sunday 4 January · 10:15")).toBeVisible();
  // The reason was typed once and sent twice.
  expect(bodies(sent).map(({ note }) => note)).toEqual(["Toothache", "Toothache"]);
});

test("a time that the patient's own lost request has taken can be sent again", async () => {
  // Used up in order: the first request meets a taken time, the second gets a gateway's error, the
  // third is booked.
  const tries = [status(409), status(502)];
  const { promise: lateTimes, resolve: answerTimes } = Promise.withResolvers<Response>();
  const sent = openClinic((request) => {
    if (request.method === "POST") return tries.shift() ?? booked(bodyOf(request));
    // The `&` keeps offsets 10 to 13 out. Once the first try is used up, tomorrow's times hang
    // until `answerTimes`, so that they arrive after the second request has been lost.
    return tries.length < 2 && request.url.includes("dayOffset=1&") ? lateTimes : undefined;
  });
  await openBooking();
  await fillIn();
  await sendButton.click();
  await button("Pick 10:15").click();
  await sendButton.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent(/clinic may have your request/);
  // 14 readings on opening and 14 after the 409.
  await expect.poll(() => slotRequests(sent).length).toBe(28);
  // Times of equal length compare properly as text: 10:00 and 10:15 are taken, 10:30 is free.
  const quarters = ["10:00", "10:15", "10:30"].map((t) => ({ t, taken: t < "10:30" }));
  answerTimes(json([{ key: "2026-01-02", quarters }]));
  await expect.element(button("Pick 10:30")).toBeVisible();
  // 10:15 is still chosen although it now counts as taken: the patient's own lost request may hold
  // it. Dropping it here would keep them from learning that they are booked.
  await sendButton.click();
  await expect.element(page.getByText("Friday 2 January · 10:15")).toBeVisible();
});

test("nobody waits for a call from a clinic that takes bookings without looking at them first", async () => {
  openClinic((request) => {
    if (request.method !== "POST") return undefined;
    // The status is what tells this clinic from the others: with "booked" the dialog has another
    // title and promises no call.
    return json({ id: "b", ref: "BK-7", status: "booked", ...bodyOf(request) });
  });
  const { onDone } = await openBooking();
  await fillIn();
  await sendButton.click();
  const dialog = page.getByRole("dialog", { name: "Your appointment is booked" });
  await expect.element(dialog).toMatchTextContent(/Nakhla Dental is expecting you .* no confirmation call/);
  await button("Done").click();
  // The callback gets the dialog's title, so the page behind can repeat it.
  expect(onDone).toHaveBeenCalledWith("Your appointment is booked");
});

test("a refused request shows what the clinic offers by now, and the reason stays for another try", async () => {
  // Turned by the refusal, which stands for a clinic that changed its offer while the form was
  // open.
  let isChanged = false;
  const sent = openClinic((request) => {
    const { method, url } = request;
    if (method === "POST" && isChanged) return booked(bodyOf(request));
    if (method === "POST") {
      isChanged = true;
      return status(400);
    }
    if (!isChanged) return undefined;
    // From here on there is one service, one dentist and no free time on Friday the 2nd. What had
    // been chosen is gone from each of the three lists.
    if (url.endsWith("/services"))
      return json([{ id: "filling", nameEn: "Filling", nameAr: "حشوة", mins: 50 }]);
    if (url.endsWith("/team")) return json({ members: [{ id: "omar", nameEn: "Dr Omar", bookable: true }] });
    return url.includes("dayOffset=1&") ? json([]) : undefined;
  });
  await openBooking();
  await button("Check-up").click();
  await button("Dr Sara").click();
  await button("Pick 10:00").click();
  await reason.fill("Toothache");
  await sendButton.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent(/^The clinic has changed/);
  for (const gone of ["Check-up", "Dr Sara"]) await expect.element(button(gone)).not.toBeInTheDocument();
  await expect.element(button(/^Fri\s*2\s*Closed$/)).toBeDisabled();
  // Service and time went with the old offer, so nothing can be sent until both are chosen again.
  await expect.element(sendButton).toHaveAttribute("aria-disabled", "true");

  await button("Filling").click();
  await button("Pick 10:00").click();
  await sendButton.click();
  // Nobody pressed a day: with Friday closed, the next one with free times is chosen.
  await expect.element(page.getByText("Saturday 3 January · 10:00")).toBeVisible();
  // Dr Sara is no longer offered, so the dentist falls back to anybody instead of sending an id
  // the clinic doesn't list.
  expect(bodies(sent)[1]).toMatchObject({ serviceId: "filling", teamId: null, note: "Toothache" });
});

/**
 * Two endings that leave open whether the request arrived: `fetch` rejects with a `TypeError` when
 * the connection fails, and a 502 comes from a server in between.
 */
const lostAnswers = [
  ["is lost", () => Promise.reject(new TypeError("failed"))],
  ["is a gateway's", () => status(502)],
] as const;
// Each row adds a change and what may be said of it. After 10:15 was sent, an answer with 10:00
// proves that the first request counted. A changed reason leaves the time the same, so the text
// can only say "may".
test.each([
  [...lostAnswers[0], () => button("Pick 10:15").click(), /^Your first request had already reached/],
  [...lostAnswers[1], () => reason.fill("Check-up"), /^Your first request may have reached/],
])(
  "when the answer %s, another try finds the booking, and says that it may be without the latest changes",
  async (_, lost, change, notice) => {
    let first: { dateKey: string; time: string } | undefined;
    const sent = openClinic((request) => {
      if (request.method !== "POST") return undefined;
      // Later requests get the first one's booking, as from a clinic that has seen their
      // `clientRef` before.
      if (first) return booked(first);
      first = bodyOf(request);
      return lost();
    });
    const { onClose, onMaybeBooked } = await openBooking();
    await fillIn();
    await sendButton.click();
    await expect.element(page.getByRole("alert")).toMatchTextContent(/clinic may have your request/);
    await change();
    await sendButton.click();
    await expect.element(page.getByText("Friday 2 January · 10:00")).toBeVisible();
    await expect.element(page.getByText(notice)).toBeVisible();
    const [one, two] = bodies(sent);
    // Both tries carry the same reference. With a new one, the clinic couldn't tell a second try
    // from a second visit.
    expect(one.clientRef).toBe(two.clientRef);
    await userEvent.keyboard("{Escape}");
    // Escape closes without a question once the confirmation is shown, and the parent hears of a
    // possible booking too.
    expect([onClose, onMaybeBooked].map((call) => call.mock.calls.length)).toEqual([1, 1]);
  },
);

test("after a lost answer nobody reads that the request wasn't sent, until the clinic says so", async () => {
  // Exchanged as the test goes on; the handler calls whichever is current.
  let answer = (): Promise<Response> | Response => Promise.reject(new TypeError("failed"));
  openClinic(({ method }) => (method === "POST" ? answer() : undefined));
  const isOnline = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const { onMaybeBooked } = await openBooking();
  await fillIn();
  // Sends, compares the alert, then tries to close and compares the question. Both have to tell
  // the same story. It ends with the question open, so `goOn` must come before the next round.
  const says = async (text: RegExp, question: RegExp) => {
    await sendButton.click();
    await expect.element(page.getByRole("alert")).toMatchTextContent(text);
    await userEvent.keyboard("{Escape}");
    await expect.element(page.getByRole("alertdialog")).toMatchTextContent(question);
  };
  const goOn = () => button("Keep writing").click();
  // Offline and without an earlier try, it is certain that nothing was sent.
  await says(/request was not sent/, /^Close without sending/);
  await goOn();
  isOnline.mockReturnValue(true);
  await says(/may have your request/, /may have your request/);
  await goOn();
  // This try can't have left the phone, but the one before it may have arrived, so the doubt has
  // to stay.
  isOnline.mockReturnValue(false);
  await says(/may have your request/, /may have your request/);
  await goOn();
  isOnline.mockReturnValue(true);
  // An answer from the clinic that turns the request down ends the doubt.
  answer = () => status(429);
  await says(/request was not sent/, /^Close without sending/);
  await goOn();
  answer = () => status(502);
  await says(/may have your request/, /may have your request/);
  // Looked up inside the question, so that no other button named "Close" is meant.
  await page.getByRole("alertdialog").getByRole("button", { name: "Close" }).click();
  const when = { dateKey: "2026-01-02", time: "10:00" };
  // The brackets are calls, arguments and the argument's own list: one call with one time,
  // although several tries were made for it.
  expect(onMaybeBooked.mock.calls).toEqual([[[expect.objectContaining(when)]]]);
});

test("closing or reloading asks first over a typed reason; while the request is on its way, nothing closes or changes", async () => {
  const answer = Promise.withResolvers<Response>();
  openClinic(({ method }) => (method === "POST" ? answer.promise : undefined));
  const { onClose, onMaybeBooked } = await openBooking();
  await fillIn();
  // `dispatchEvent` returns false when a listener has prevented the default, which is how a page
  // asks before it is left.
  expect(dispatchEvent(new Event("beforeunload", { cancelable: true }))).toBe(false);
  await userEvent.keyboard("{Escape}");
  await button("Keep writing").click();
  // Back in the field, so that the patient can type on at once.
  await expect.element(reason).toHaveFocus();
  expect(onClose).not.toHaveBeenCalled();

  await sendButton.click();
  await expect.element(button("Sending…")).toBeVisible();
  // The answer is still held back, so Escape may neither close the dialog nor ask.
  await userEvent.keyboard("{Escape}");
  expect(page.getByRole("alertdialog").query()).toBeNull();
  // `force` gets past a button that can't be pressed now. Whether the press had an effect shows
  // further down, where 10:00 is still the chosen time.
  await button("Pick 10:15").click({ force: true });
  answer.resolve(status(429));
  await expect.element(page.getByRole("alert")).toMatchTextContent(/^Too many attempts/);
  await expect.element(button("Pick 10:00")).toHaveAttribute("aria-pressed", "true");
  await userEvent.keyboard("{Escape}");
  await page.getByRole("alertdialog").getByRole("button", { name: "Close" }).click();
  // A 429 leaves no doubt that nothing was booked, so the parent is told only of the closing.
  expect([onClose, onMaybeBooked].map((call) => call.mock.calls.length)).toEqual([1, 0]);
});

test("days that can't be read aren't closed: one is read again by a press, and all of them by Retry", async () => {
  // Offset 4 is Monday 5 January. The function is exchanged to let more or fewer days fail.
  let failing = (url: string) => url.includes("dayOffset=4&");
  const sent = openClinic(({ url }) => (url.includes("/slots") && failing(url) ? status(500) : undefined));
  await openBooking();
  // This name is the `aria-label` of a day that couldn't be read; one that is read is named by its
  // visible parts.
  const fifth = button(/^Monday 5 January — times could not be loaded, retry$/);
  await fifth.click();
  // Not the times of another day in their place.
  await expect.element(page.getByText("Times could not be loaded", { exact: true })).toBeVisible();
  // It may be the clinic's server, so nobody is sent to look for a fault in their connection.
  await expect.element(page.getByText(/^The clinic’s system didn’t answer/)).toBeVisible();
  await expect.element(fifth).toHaveAttribute("aria-pressed", "true");
  failing = () => false;
  await button("Retry").click();
  await expect.element(button(/^Mon\s*5\s*Jan$/)).toHaveAttribute("aria-pressed", "true");
  await expect.element(button("Pick 10:00")).toBeVisible();

  failing = () => true;
  // Another service needs times of its own, so the days are asked for again, and now they all
  // fail.
  await button("Filling").click();
  await expect.element(page.getByText("Times could not be loaded")).toBeVisible();
  failing = (url) => url.includes("dayOffset=4&");
  await button("Retry").click();
  await expect.element(button("Pick 10:00")).toBeVisible();
  const before = slotRequests(sent).length;
  await fifth.click();
  // A press on one day reads that day alone; Retry would have added 14.
  await expect.poll(() => slotRequests(sent).length).toBe(before + 1);
});

test("too many requests and a visit that is too long are told apart from a clinic without free times", async () => {
  let code = 429;
  // Two days of the 14 are refused, and that is enough for the notice. With `code` at 0 the
  // handler steps aside.
  const sent = openClinic(({ url }) => (/dayOffset=[67]&/.test(url) && code ? status(code) : undefined));
  await openBooking();
  await expect.element(page.getByText("Try again in a moment")).toBeVisible();
  code = 0;
  await button("Retry").click();
  await expect.element(button("Pick 10:00")).toBeVisible();
  const before = slotRequests(sent).length;
  await button("Implant").click();
  await expect.element(page.getByText(/^This visit is longer than in-app booking accepts/)).toBeVisible();
  // The length is known from the service, so the dialog says so without asking for times.
  expect(slotRequests(sent)).toHaveLength(before);
});

test("dentists follow the service, and only the last of several quick choices is asked for, once", async () => {
  const sent = openClinic();
  await openBooking();
  await expect.element(button("Pick 10:00")).toBeVisible();
  expect(button("Huda").query()).toBeNull();
  // Keeps what follows `q=1`, and a `Set` drops the repeats for the 14 days.
  const asked = () => new Set(slotRequests(sent).map(({ url }) => url.replace(/.*q=1/, "")));
  await button("Check-up").click();
  // Clicked directly on the elements, without the waiting of `click()`, so the second choice comes
  // before the first has been asked for.
  for (const name of ["Dr Omar", "Dr Sara"]) (button(name).element() as HTMLElement).click();
  await expect.element(button("Pick 10:00")).toBeVisible();
  await button("Filling").click();
  // Dr Sara isn't offered for a filling, so the choice falls back to anybody.
  await expect.element(page.getByRole("button", { name: "Any available dentist", ...chosen })).toBeVisible();
  await expect.element(button("Pick 10:00")).toBeVisible();
  await button("Check-up").click();
  // Her name comes back with the service: the choice was set aside, not forgotten.
  await expect.element(page.getByRole("button", { name: "Dr Sara", ...chosen })).toBeVisible();
  await expect.element(button("Pick 10:00")).toBeVisible();
  // In the order first asked. Dr Omar is missing because he was passed over, and returning to Dr
  // Sara adds nothing.
  expect([...asked()]).toEqual(["&minutes=15", "&team=sara&minutes=15", "&minutes=60&service=filling"]);
  expect(slotRequests(sent)).toHaveLength(3 * 14);
});

test("services that can't be read are read again", async () => {
  // Only the first reading fails, so Retry finds the services.
  openClinic(({ url, before }) => (url.endsWith("/services") && before === 0 ? status(503) : undefined));
  await openBooking();
  await button("Retry").click();
  await expect.element(button("Check-up")).toBeVisible();
});

test("a team that can't be read isn't one without dentists", async () => {
  // Fails once, like the services above. The notice has to name the failure, and must go when the
  // dentists appear.
  openClinic(({ url, before }) => (url.endsWith("/team") && before === 0 ? status(503) : undefined));
  await openBooking();
  const unread = page.getByText(/^The clinic’s dentists could not be loaded/);
  await expect.element(unread).toBeVisible();
  await button("Retry").click();
  await expect.element(button("Dr Omar")).toBeVisible();
  expect(unread.query()).toBeNull();
});

test("whoever comes back to the form later finds the times that are free by now", async () => {
  let taken = false;
  openClinic(({ url }) => {
    const quarters = ["10:00", "10:15"].map((t) => ({ t, taken: taken && t === "10:00" }));
    return url.includes("dayOffset=1&") ? json([{ key: "2026-01-02", quarters }]) : undefined;
  });
  await openBooking();
  await button("Pick 10:00").click();
  taken = true;
  // An hour passes and the window gets the focus, as when somebody returns to the tab. Nothing is
  // pressed, so the new times come from that alone.
  vi.setSystemTime(NOW.getTime() + 60 * 60_000);
  window.dispatchEvent(new Event("focus"));
  await expect.element(button("10:00 — Taken")).toBeDisabled();
});

test.each([false, true])(
  "the first day with a free time is in view, however far it is (Arabic: %s)",
  async (isAr) => {
    // Offsets 0 to 10 have no times, so the first free day is 11, Monday 12 January. In Arabic the
    // strip runs from right to left and has to scroll the other way.
    openClinic(({ url }) => (/dayOffset=(\d|10)&/.test(url) ? json([]) : undefined));
    await openBooking(isAr);
    const chip = page.getByRole("button", { pressed: true }).filter({ hasText: isAr ? "الاثنين" : "Mon" });
    // Slightly under 1, as a chip may lose a fraction of a pixel at the edge.
    await expect.element(chip).toBeInViewport({ ratio: 0.99 });
  },
);

test("when the last time of a day is taken, the day that is shown instead is in view", async () => {
  let taken = false;
  openClinic(({ method, url }) => {
    // Set by the first request to book and never unset, so the next reading shows 18:00, the day's
    // only time, as taken.
    taken ||= method === "POST";
    if (method === "POST") return status(409);
    const late = [{ key: "2026-01-12", quarters: [{ t: "18:00", taken }] }];
    return url.includes("dayOffset=11&") ? json(late) : undefined;
  });
  await openBooking();
  await button("Check-up").click();
  await button(/^Mon\s*12\s*Jan$/).click();
  await button("Pick 18:00").click();
  await reason.fill("Toothache");
  await sendButton.click();
  // The choice jumps from the 12th back to the 2nd, so the strip, scrolled far along by then, has
  // to come back with it.
  const chip = page.getByRole("button", { name: /^Fri\s*2\s*Jan$/, ...chosen });
  await expect.element(chip).toBeInViewport({ ratio: 0.99 });
});
