/*
 * Opens the portal in a browser with scripted answers and checks what it shows, sends and keeps on
 * the device. A test first prepares storage and cookies, then the answers, and only then opens the
 * portal. The main element reads "visits of" and a username for somebody signed in, and "nobody"
 * otherwise; `given.portal` holds the portal's functions for a test to call. Two marks decide
 * whose portal it is: `pp.session` in storage names the device's own patient, and the cookie
 * `pp-impersonating` says that an operator is looking.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { json, lines, status } from "../../data/requests/fetch-fixture.ts";
import { dropHeldSession, holdSession } from "../../data/requests/held-session.ts";
import { sessionFixture } from "../../data/requests/session-fixture.ts";
import { DEFAULT_NOTIFICATION_PREFS } from "../../data/tables/notify-detail.ts";
import { writeNotifyPrefs } from "../../shell/notify/preferences.ts";
import { haveAlertsEnded } from "../../shell/notify/shown-alerts.ts";
import { loadTexts } from "../dictionary/dictionary.ts";
import { answerPortal, BRAND, forgetDevice, given, lose, openPortal, SARA } from "./portal-fixture.tsx";

// The spied module keeps its real functions, so texts load as usual except where a test replaces
// one answer of `loadTexts`.
vi.mock("../dictionary/dictionary.ts", { spy: true });

// The tests look for English words, so the language has to be stored before the portal opens.
beforeEach(() => localStorage.setItem("pp.lang", "en"));
afterEach(forgetDevice);

/**
 * The device keeps the id; the patient's record itself has to come from `/api/portal/me`.
 */
const signedIn = () => localStorage.setItem("pp.session", SARA.id);
// biome-ignore lint/suspicious/noDocumentCookie: as the platform writes it
const preview = (value: string) => void (document.cookie = `pp-impersonating=${value}; path=/`);
/**
 * Unlike `preview("1")` alone, this also holds an operator's session, which matters where a test
 * asks whether the way out leads to the console or to the sign-in.
 */
const operatorLooks = () => {
  holdSession(documentCookies, sessionFixture("operator"));
  preview("1");
};
const me = { "GET /api/portal/me": () => json(SARA) };

test.each([
  ["the clinic answers", "main", () => json(BRAND)],
  ["the address belongs to no clinic", "[data-portal-unavailable]", () => status(404)],
  ["the platform is in trouble", "[data-portal-unavailable]", () => status(503)],
  ["no answer comes", "[data-portal-offline]", lose],
])("when %s, the portal shows %s", async (_, shown, answer) => {
  signedIn();
  answerPortal({ ...me, "GET /api/site/brand": answer });
  const { container } = await openPortal();
  // This is read without waiting: the boot page is up before the clinic's answer has been dealt
  // with.
  expect(container.querySelector("[data-pp-boot-door=tenant]")?.textContent).toContain("Patient portal");
  await expect.poll(() => container.querySelector(shown)).not.toBeNull();
  // The boot page must have gone when the outcome appears, so exactly one of the four may be
  // found.
  expect(
    container.querySelectorAll("main, [data-pp-boot], [data-portal-unavailable], [data-portal-offline]"),
  ).toHaveLength(1);
});

test.each([
  ["can’t be read for a moment", () => status(503), /can’t be opened right now/],
  ["is refused without having ended", () => status(403), /can’t be opened right now/],
  ["gets lost", lose, /You are offline/],
])("a patient whose session %s isn't asked to sign in again", async (_, answer, text) => {
  signedIn();
  // `before` counts the earlier requests of the same kind. It is 0 at the first, which fails; the
  // one that "Try again" sends gets the patient.
  answerPortal({ "GET /api/portal/me": ({ before }) => (before ? json(SARA) : answer()) });
  const screen = await openPortal();
  await expect.element(screen.getByText(text)).toBeVisible();
  // Without a main element there is neither a sign-in form nor anybody's visits.
  expect(screen.getByRole("main").query()).toBeNull();
  await screen.getByRole("button", { name: "Try again" }).click();
  await expect.element(screen.getByRole("main")).toMatchTextContent("visits of sara101");
});

test("whoever hands on a phone on which the portal can't be opened can sign out first", async () => {
  signedIn();
  writeNotifyPrefs(DEFAULT_NOTIFICATION_PREFS, SARA.id);
  // The patient can't be read at any time in this test, so the sign-out has to work without their
  // record. Its first request is lost and the second succeeds.
  const sent = answerPortal({
    "GET /api/portal/me": () => status(503),
    "POST /api/portal/logout": ({ before }) => (before ? json({ ok: true }) : lose()),
  });
  const { getByRole } = await openPortal();
  await getByRole("button", { name: "Sign out" }).click();
  await expect.element(getByRole("status")).toMatchTextContent(/still signed in/);
  await getByRole("button", { name: "Sign out" }).click();
  await expect.element(getByRole("main")).toMatchTextContent("nobody");
  expect(lines(sent)).toContain("POST /api/portal/logout");
  // The whole storage is searched, so the notification preferences written under the patient's id
  // must have gone too, not just `pp.session`.
  expect(JSON.stringify(localStorage)).not.toContain(SARA.id);
});

test("after a lost network the patient tries again without loading the page anew", async () => {
  signedIn();
  answerPortal({ ...me, "GET /api/site/brand": ({ before }) => (before ? json(BRAND) : lose()) });
  const screen = await openPortal();
  await screen.getByRole("button", { name: "Try again" }).click();
  await expect.element(screen.getByRole("main")).toMatchTextContent("visits of sara101");
});

test.each<[string, RegExp, (late: Promise<Response>) => Promise<Response>]>([
  ["gets lost", /You are offline/, lose],
  ["is swallowed by the line", /The clinic’s system didn’t answer/, (late) => late],
  [
    "is given up by the browser after a long time",
    /The clinic’s system didn’t answer/,
    () => {
      // The request fails just as a lost one does, but 20 seconds later by the clock. That wait
      // alone makes the portal blame the clinic's system and not the patient's network.
      vi.setSystemTime(Date.now() + 20_000);
      return lose();
    },
  ],
])(
  "when a request %s, the portal says %s, and opens by itself once the clinic answers",
  async (_, text, first) => {
    // Just these are replaced, so that the portal's waiting can be wound forward while promises
    // and the browser's other work go on as usual.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
    onTestFinished(() => void vi.useRealTimers());
    const late = Promise.withResolvers<Response>();
    answerPortal({ "GET /api/site/brand": ({ before }) => (before ? json(BRAND) : first(late.promise)) });
    const { container } = await openPortal();
    const showsInTime = (text: RegExp) =>
      expect
        .poll(() => {
          // Every look at the page moves the clock on by a second, so waits of many seconds pass
          // quickly. The text is read in the same step.
          vi.advanceTimersByTime(1000);
          return container.textContent;
        })
        .toMatch(text);
    await showsInTime(text);
    // This matters to the swallowed request, which still hangs on the promise. The lost ones have
    // failed already, and a later request gets the clinic from `before`.
    late.resolve(json(BRAND));
    await showsInTime(/nobody$/);
  },
);

test.each([
  ["another patient", () => json({ ...SARA, id: "u2" })],
  ["a suspended account", () => json({ ...SARA, status: "suspended" })],
  ["a session that has ended", () => status(401)],
])("the device's session of %s counts as none", async (_, answer) => {
  signedIn();
  answerPortal({ "GET /api/portal/me": answer });
  const screen = await openPortal();
  await expect.element(screen.getByRole("main")).toMatchTextContent("nobody");
  // Showing nobody doesn't clear the stored id; that is left as it was.
  expect(localStorage.getItem("pp.session")).toBe(SARA.id);
});

// Nothing is in `pp.session` here. The platform still answers with Sara, so she is shown and her
// id is stored again.
test("a patient whose browser has emptied the page's storage is still signed in", async () => {
  answerPortal(me);
  const { getByRole } = await openPortal();
  await expect.element(getByRole("main")).toMatchTextContent("visits of sara101");
  expect(localStorage.getItem("pp.session")).toBe(SARA.id);
});

// The cookie counts as a preview when its value is exactly "1". With "12" or "0" the device's own
// session applies: it names Noor while the platform answers with Sara, and such a mismatch shows
// nobody.
test.each([
  ["1", "visits of sara101", true],
  ["12", "nobody", false],
  ["0", "nobody", false],
])("with the preview's cookie %s the page shows %s", async (value, text, hasBanner) => {
  preview(value);
  localStorage.setItem("pp.session", NOOR.id);
  answerPortal(me);
  const { container, getByRole } = await openPortal();
  await expect.element(getByRole("main")).toMatchTextContent(text);
  expect(container.querySelector("[data-portal-impersonation]") !== null).toBe(hasBanner);
});

test("an operator who signs out as the patient has ended the preview, and changed nothing on the device", async () => {
  preview("1");
  localStorage.setItem("pp.session", "u2");
  localStorage.setItem("tvr_push_device", JSON.stringify({ token: "t", session: "u2" }));
  // Taken before the portal opens, so that opening, changing the language and signing out are all
  // covered by the comparison at the end.
  const kept = JSON.stringify(localStorage);
  const sent = answerPortal(me);
  const { container, getByRole } = await openPortal();
  await expect.element(getByRole("main")).toMatchTextContent("visits of sara101");
  await given.portal?.toggleLang();
  await expect.poll(() => given.portal?.lang).toBe("ar");
  await given.portal?.logout();
  expect([document.cookie, container.innerHTML].join()).not.toMatch(/impersonat|sara101/);
  // The operator's exit is the one request that changes anything. A patient's logout or a push
  // registration would show up in this list.
  expect(lines(sent).filter((line) => !line.startsWith("GET"))).toEqual(["POST /api/staff/superadmin/exit"]);
  expect(JSON.stringify(localStorage)).toBe(kept);
});

/**
 * The test above can use this although it stands further down, because its body runs after the
 * module has loaded. A `test.each` table up there couldn't, as it is evaluated at once.
 */
const NOOR = { ...SARA, id: "u2", username: "noor1" };

test("when the preview ends in another window, no request goes out in the name of the device's own patient", async () => {
  operatorLooks();
  localStorage.setItem("pp.session", NOOR.id);
  const sent = answerPortal(me);
  const { container, getByRole, history } = await openPortal();
  await expect.element(getByRole("main")).toMatchTextContent("visits of sara101");
  // Writes `pp-impersonating=; Max-Age=0; path=/`, which deletes the cookie as another window
  // would. This page isn't told of it.
  preview("; Max-Age=0");
  // Without the cookie the platform would take this question as coming from Noor, whose id is in
  // storage. The portal has to notice the change before it sends anything.
  void given.portal?.db.sendQuery("p1", "?", "ref");
  await expect.poll(() => history.at(-1)).toBe("/app/superadmin");
  expect(container.textContent).not.toContain("sara101");
  expect(lines(sent)).not.toContain("POST /api/portal/queries");
});

// In the first case the operator's session is still held, so they return to the console. In the
// second it is gone, and the sign-in is the place left to go.
test.each([
  ["ended their look", () => preview("; Max-Age=0"), "/app/superadmin"],
  ["signed out", () => dropHeldSession(documentCookies), "/portal/login"],
])(
  "when an operator has %s elsewhere, whoever comes back to the portal sees no patient",
  async (_, leave, path) => {
    operatorLooks();
    answerPortal(me);
    const { container, getByRole, history } = await openPortal();
    await expect.element(getByRole("main")).toMatchTextContent("visits of sara101");
    leave();
    dispatchEvent(new Event("focus"));
    // Checked straight after the event, without polling: the patient must have gone by the time
    // the focus has been handled.
    expect(container.textContent).not.toContain("sara101");
    expect(history.at(-1)).toBe(path);
  },
);

test("when a preview begins in another window, a patient's page shows that it is one, and whose", async () => {
  localStorage.setItem("pp.session", NOOR.id);
  answerPortal({ "GET /api/portal/me": () => json(document.cookie.includes("impersonat") ? SARA : NOOR) });
  const { container, getByRole } = await openPortal();
  await expect.element(getByRole("main")).toMatchTextContent("visits of noor1");
  preview("1");
  // No event announces the new cookie. The next request is what makes the portal find it and read
  // anew whose page this is.
  void given.portal?.db.getUpcoming();
  await expect.element(getByRole("main")).toMatchTextContent("visits of sara101");
  expect(container.querySelector("[data-portal-impersonation]")).not.toBeNull();
});

test("a patient's sign-out ends their own session, also when a preview has begun in another window", async () => {
  signedIn();
  let cookies = "none sent";
  // Keeps the cookies as they are at the moment of the request. The starting text stays if no
  // request goes out, and the last check rejects that as well.
  const endSession = () => {
    cookies = document.cookie;
    return json({ ok: true });
  };
  answerPortal({ ...me, "POST /api/portal/logout": endSession });
  const { getByRole } = await openPortal();
  await expect.element(getByRole("main")).toMatchTextContent("visits of sara101");
  preview("1");
  expect(await given.portal?.logout()).toBe(true);
  // With the preview's cookie, the platform would take it for the operator's.
  expect(cookies).not.toMatch(/impersonat|none sent/);
});

test("after a preview that was ended elsewhere, the device's own patient finds their portal", async () => {
  preview("1");
  localStorage.setItem("pp.session", NOOR.id);
  // With the stale cookie the platform refuses. The portal must then ask again without it, which
  // gives Noor and no banner.
  answerPortal({
    "GET /api/portal/me": () => (document.cookie.includes("impersonat") ? status(401) : json(NOOR)),
  });
  const { container, getByRole } = await openPortal();
  await expect.element(getByRole("main")).toMatchTextContent("visits of noor1");
  expect(container.querySelector("[data-portal-impersonation]")).toBeNull();
});

test("whoever leaves the preview is back at the console, without the cookie", async () => {
  preview("1");
  const sent = answerPortal(me);
  const { getByRole, history } = await openPortal();
  await getByRole("button", { name: "Exit" }).click();
  await expect.poll(() => history.at(-1)).toBe("/app/superadmin");
  expect(document.cookie).not.toContain("pp-impersonating");
  expect(lines(sent)).toContain("POST /api/staff/superadmin/exit");
});

test.each([
  ["palm.example", true],
  ["palm.example/login", false],
  ["palm.example@evil.example", false],
  ["javascript:alert(1)", false],
  ["", false],
])(
  "a patient of another clinic, whose host is %j, gets a button that leads there: %s",
  async (ownHost, has) => {
    answerPortal({ "GET /api/site/brand": () => status(404) });
    const { container, getByRole } = await openPortal({ wrongDoor: { ownHost } });
    await expect.element(getByRole("alert")).toMatchTextContent("This account belongs to another clinic");
    expect(container.querySelector("[data-portal-wrong-door-own]") !== null).toBe(has);
    // A host that is turned down isn't passed on in the attribute either.
    expect(container.querySelector("[data-portal-wrong-door]")?.getAttribute("data-own-host")).toBe(
      has ? ownHost : "",
    );
    await expect.element(getByRole("button", { name: "Sign out" })).toBeVisible();
  },
);

test("a clinic without English is shown in Arabic, and its patients can't change that", async () => {
  answerPortal({ "GET /api/site/brand": () => json({ ...BRAND, enDisabled: true }) });
  const { getByRole } = await openPortal();
  await expect.element(getByRole("main")).toBeVisible();
  await given.portal?.toggleLang();
  expect([given.portal?.lang, given.portal?.t.signIn, document.documentElement.dir]).toEqual([
    "ar",
    "تسجيل الدخول",
    "rtl",
  ]);
  // Arabic is imposed by the clinic, not chosen, so the stored "en" isn't overwritten.
  expect(localStorage.getItem("pp.lang")).toBe("en");
});

test("another language is shown and stored only when its texts have loaded", async () => {
  answerPortal();
  const { getByRole } = await openPortal();
  await expect.element(getByRole("main")).toBeVisible();
  // Stands for texts that couldn't be loaded, for one call. The second toggle below reaches the
  // real loader.
  vi.mocked(loadTexts).mockResolvedValueOnce(false);
  await given.portal?.toggleLang();
  expect([given.portal?.lang, localStorage.getItem("pp.lang")]).toEqual(["en", "en"]);
  await given.portal?.toggleLang();
  await expect.poll(() => given.portal?.lang).toBe("ar");
  expect([localStorage.getItem("pp.lang"), document.documentElement.lang]).toEqual(["ar", "ar"]);
});

test("the clinic's colours reach the page, what lies behind it and the browser's bars, which are light on a dark device too", async () => {
  // The bar has a colour of its own beforehand, to show at the end that the portal gives it back.
  const bar = Object.assign(document.createElement("meta"), { name: "theme-color", content: "#0A1A38" });
  document.head.append(bar);
  onTestFinished(() => bar.remove());
  answerPortal({ "GET /api/site/brand": () => json({ ...BRAND, palette: "plum" }) });
  const { container, getByRole, unmount } = await openPortal();
  await expect.element(getByRole("main")).toBeVisible();
  const root = container.querySelector<HTMLElement>("[data-surface=portal][data-app-root]") as HTMLElement;
  const canvas = root.style.getPropertyValue("--site-canvas");
  const { style } = document.documentElement;
  // Reads the live values at each call, so the same function serves while the portal is shown and
  // after it has gone.
  const shown = () => [style.getPropertyValue("--app-ground"), style.colorScheme, bar.content];
  expect(shown()).toEqual([canvas, "light", canvas]);
  expect(root.style.getPropertyValue("--cta")).toBe("var(--site-brand)");
  expect(root.style.getPropertyValue("--site-gold")).toBe("#d39a86");
  await expect.poll(() => document.title).toBe("Nakhla Clinic");
  await unmount();
  // The portal's own settings are removed from the page, and the bar has its first colour again.
  expect(shown()).toEqual(["", "", "#0A1A38"]);
});

/**
 * Returns once Sara's visits are on the screen, so that whatever a test does next happens to a
 * signed-in page. The given answers come after `me` and can therefore replace it.
 */
async function openSarasPortal(answers: Parameters<typeof answerPortal>[0] = {}) {
  signedIn();
  const sent = answerPortal({ ...me, ...answers });
  const screen = await openPortal();
  await expect.element(screen.getByRole("main")).toMatchTextContent("visits of sara101");
  return { ...screen, sent };
}

// A 401 counts as signed out, since there is no session left to end. After a 503 or a lost request
// the session may still be alive, so the patient stays in and their data stays on the device.
test.each([
  ["200", () => json({ ok: true }), true],
  ["401, because the session had ended", () => status(401), true],
  ["503", () => status(503), false],
  ["nothing", lose, false],
])("a sign-out that is answered with %s", async (_, answer, isOut) => {
  localStorage.setItem("tvr_push_device", JSON.stringify({ token: "t", session: SARA.id }));
  writeNotifyPrefs(DEFAULT_NOTIFICATION_PREFS, SARA.id);
  // The endpoint is the same "t" as the token stored above, so the browser's subscription and the
  // device's note of it belong together.
  const subscription = { endpoint: "t", toJSON: () => ({}) };
  const worker = {
    pushManager: { getSubscription: async () => subscription },
    getNotifications: async () => [],
  };
  const registration = vi.spyOn(navigator.serviceWorker, "getRegistration");
  registration.mockResolvedValue(worker as unknown as ServiceWorkerRegistration);
  onTestFinished(() => registration.mockRestore());
  const { getByRole, sent } = await openSarasPortal({ "POST /api/portal/logout": answer });
  // Opening the portal sends requests too. Counting them here lets the comparison below begin with
  // the sign-out.
  const before = sent.length;
  expect(await given.portal?.logout()).toBe(isOut);
  await expect.element(getByRole("main")).toMatchTextContent(isOut ? "nobody" : "visits of sara101");
  expect(JSON.stringify(localStorage).includes(SARA.id)).toBe(!isOut);
  // Whoever is still signed in gets their alerts as before.
  const [register, logout] = ["POST /api/portal/push/register", "POST /api/portal/logout"];
  // The order matters: a registration goes out before the logout, while the session still holds.
  // If the sign-out fails, another one follows it.
  await expect
    .poll(() => lines(sent).slice(before))
    .toEqual([register, logout, ...(isOut ? [] : [register])]);
  await expect.poll(() => haveAlertsEnded("portal")).toBe(isOut);
});

test.each([
  ["a patient", false, "/portal/login"],
  ["an operator in a preview", true, "/app/superadmin"],
])(
  "a request that finds the session ended takes the data away and leads %s to their sign-in",
  async (_, isPreview, path) => {
    // The cookie and the operator's session must be there before the portal opens, or it would
    // open as the patient's own.
    if (isPreview) operatorLooks();
    const { container, history } = await openSarasPortal({ "GET /api/portal/upcoming": () => status(401) });
    void given.portal?.db.getUpcoming();
    await expect.poll(() => history.at(-1)).toBe(path);
    expect(container.textContent).not.toContain("sara101");
  },
);

test.each([
  ["signs out in another window", null, () => new StorageEvent("storage", { key: "pp.session" }), "nobody"],
  [
    "has signed out before the browser's Back",
    null,
    () => new PageTransitionEvent("pageshow", { persisted: true }),
    "nobody",
  ],
  [
    "makes room for another patient",
    "u2",
    () => new StorageEvent("storage", { key: "pp.session" }),
    "visits of noor1",
  ],
])("when the patient %s, their data is gone at once", async (_, nextId, event, text) => {
  const { container, getByRole } = await openSarasPortal({
    "GET /api/portal/me": ({ before }) => {
      // The first answer puts Sara on the screen. Later ones fit whoever the device belongs to by
      // then: Noor, or nobody.
      if (before === 0) return json(SARA);
      return nextId ? json({ ...SARA, id: nextId, username: "noor1" }) : status(401);
    },
  });
  // A browser sends storage events to other windows, not to the one that made the change. The test
  // therefore changes the storage and dispatches the event itself.
  if (nextId) localStorage.setItem("pp.session", nextId);
  else localStorage.removeItem("pp.session");
  dispatchEvent(event());
  // There is no waiting here: Sara's data must go with the event, before the next answer says who
  // comes after her.
  expect(container.textContent).not.toContain("sara101");
  await expect.element(getByRole("main")).toMatchTextContent(text);
});

test("a patient who signs out in another window just as their visits appear in this one doesn't stay on the screen", async () => {
  signedIn();
  answerPortal({ "GET /api/portal/me": ({ before }) => (before ? status(401) : json(SARA)) });
  // The observer is called right after the change that brings the name onto the page, which is
  // earlier than a polling test could act. It disconnects first, so the sign-out happens once.
  const watch = new MutationObserver(() => {
    if (!document.body.textContent.includes("sara101")) return;
    watch.disconnect();
    localStorage.removeItem("pp.session");
    dispatchEvent(new StorageEvent("storage", { key: "pp.session" }));
  });
  watch.observe(document.body, { childList: true, subtree: true, characterData: true });
  const { getByRole } = await openPortal();
  await expect.element(getByRole("main")).toMatchTextContent("nobody");
});

test("a patient who signs out in another window while this one still loads is not shown here", async () => {
  signedIn();
  const brand = Promise.withResolvers<Response>();
  // The clinic's answer is held back, so the patient is already known while the page can't be
  // shown yet.
  const sent = answerPortal({
    "GET /api/portal/me": ({ before }) => (before ? status(401) : json(SARA)),
    "GET /api/site/brand": ({ before }) => (before ? json(BRAND) : brand.promise),
  });
  const { getByRole } = await openPortal();
  await expect.poll(() => lines(sent)).toContain("GET /api/portal/me");
  // No event is sent this time. The portal has to compare the storage again by itself before it
  // shows the patient it read earlier.
  localStorage.removeItem("pp.session");
  brand.resolve(json(BRAND));
  await expect.element(getByRole("main")).toMatchTextContent("nobody");
});
