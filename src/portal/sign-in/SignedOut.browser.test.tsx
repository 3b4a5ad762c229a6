/*
 * Checks when the sign-in tells patients that their session was ended, and when it must stay
 * silent. Each test opens the portal through `openVisits` with a session already on the device,
 * then lets a request meet a 401, which ends that session and brings `Pages` from the visits to
 * the sign-in. `given.portal` carries the portal's context out of React, so that a test can sign
 * in, sign out or send a request itself.
 */
import { afterEach, expect, test, vi } from "vitest";
import { json, status } from "../../data/requests/fetch-fixture.ts";
import { usePortal } from "../portal-context.ts";
import { answerPortal, forgetDevice, given, openPortal, SARA } from "../provider/portal-fixture.tsx";
import { useUnsentText } from "../use-unsent-text.ts";
import { SignInPage } from "./SignInPage.tsx";

afterEach(forgetDevice);

function Visits({ isWriting }: { isWriting: boolean }) {
  useUnsentText(isWriting);
  return <main>visits</main>;
}

/** As the portal leads a patient whose session ends. */
function Pages({ isWriting }: { isWriting: boolean }) {
  // Written again at each render, so a test that reads `given.portal` after waiting gets the
  // present `ended` and `sessionUser`, not those of the opening.
  given.portal = usePortal();
  return given.portal.sessionUser ? <Visits isWriting={isWriting} /> : <SignInPage />;
}

const ENDED = "You have been signed out. Please sign in again.";
/**
 * Nobody waits for this promise: the 401 shows in what the page does next, and the tests wait for
 * that.
 */
const findEnded = () => void given.portal?.db.getUpcoming();
/**
 * A browser sends "storage" only to the other windows, so the event is made by hand here. The id
 * must be gone before it, because the notice reads the storage again when it hears the event.
 */
const signOutElsewhere = () => {
  localStorage.removeItem("pp.session");
  dispatchEvent(new StorageEvent("storage", { key: "pp.session" }));
};

/**
 * Language, session and cookie are set before the portal opens, since it starts from them. Waiting
 * for "visits" makes sure that the patient was signed in before anything ends the session.
 */
async function openVisits(lang: string, { isWriting = false, isPreview = false } = {}) {
  localStorage.setItem("pp.lang", lang);
  localStorage.setItem("pp.session", SARA.id);
  // biome-ignore lint/suspicious/noDocumentCookie: as the platform writes it
  if (isPreview) document.cookie = "pp-impersonating=1; path=/";
  // Left open until a test resolves it, so that a 401 can arrive between the press on sign-out and
  // its answer.
  const signOut = Promise.withResolvers<Response>();
  answerPortal({
    "GET /api/portal/me": () => json(SARA),
    "GET /api/portal/upcoming": () => status(401),
    "POST /api/portal/logout": () => signOut.promise,
  });
  const screen = await openPortal({ children: <Pages isWriting={isWriting} /> });
  await expect.element(screen.getByText("visits")).toBeVisible();
  const form = () => expect.poll(() => document.querySelector("[data-portal-sign-in]")).not.toBeNull();
  return { ...screen, signOut, form };
}

test.each([
  ["en", false, ENDED],
  ["en", true, `${ENDED} What you were writing was not sent.`],
  ["ar", true, "تم تسجيل خروجك. سجّل الدخول مرة أخرى. لم يُرسَل ما كنت تكتبه."],
])(
  "patients whose session the clinic has ended read so at the sign-in, until they are in again (%s, writing: %s)",
  async (lang, isWriting, text) => {
    const { getByRole } = await openVisits(lang, { isWriting });
    findEnded();
    await expect.element(getByRole("status")).toHaveTextContent(text);
    answerPortal({ "POST /api/portal/login": () => json({ ok: true, user: SARA }) });
    await given.portal?.signIn("sara101", "07005550101");
    await expect.poll(() => given.portal?.ended).toBeNull();
  },
);

test("after their own sign-out nobody reads that, whatever another request has found meanwhile", async () => {
  const { form, signOut, getByText } = await openVisits("en");
  // Not awaited yet: the 401 has to come while the sign-out is still under way.
  const leaving = given.portal?.logout();
  findEnded();
  await form();
  signOut.resolve(status(503));
  expect(await leaving).toBe(false);
  // The notice's code loads late. Without this import, its absence might only mean that the code
  // hadn't arrived.
  await import("./SignedOut.tsx");
  expect(getByText(ENDED).query()).toBeNull();
});

test("whoever couldn't sign out without a network reads it if the clinic ends the session later", async () => {
  const { getByText } = await openVisits("en");
  answerPortal({
    "GET /api/portal/upcoming": () => status(401),
    "POST /api/portal/logout": () => Promise.reject(new TypeError("Failed to fetch")),
  });
  // Offline only for the sign-out. That attempt fails and gives false, so it mustn't silence the
  // notice when the 401 comes later.
  const isOnline = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  expect(await given.portal?.logout()).toBe(false);
  isOnline.mockRestore();
  findEnded();
  await expect.element(getByText(ENDED)).toBeVisible();
});

test("it goes once the page hears that the patient has signed out in another window", async () => {
  const { getByText } = await openVisits("en");
  findEnded();
  await expect.element(getByText(ENDED)).toBeVisible();
  signOutElsewhere();
  await expect.poll(() => getByText(ENDED).query()).toBeNull();
});

test("an operator whose look at the portal has ended doesn't read it", async () => {
  const { form, getByText } = await openVisits("en", { isPreview: true });
  findEnded();
  await form();
  await import("./SignedOut.tsx");
  expect(getByText(ENDED).query()).toBeNull();
});
