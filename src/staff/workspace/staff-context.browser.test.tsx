/*
 * Runs the real `StaffProvider` in a browser over a mocked data source, and checks what the
 * context gives to screens: session, view, notifications, toast, language and theme. Most tests go
 * through `arrive`, which waits until the session is there or is known to be unavailable, then
 * change an answer of the mock and ask the context to read again. Browser storage takes part,
 * since the chosen view, language and palette are kept there, so it is emptied after each test.
 */
import type { ReactNode } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render, renderHook } from "vitest-browser-react";
import { signIn } from "../../data/offline/device/device-fixture.ts";
import { OfflineReadUnavailableError } from "../../data/offline/reads/read-signals.ts";
import { forgetScope } from "../../data/offline/scope.ts";
import { recall, remember, scopeTo } from "../../data/page-memory.ts";
import type { Notification } from "../../data/records/alerts.ts";
import type { StaffSession } from "../../data/records/session.ts";
import { loadTexts } from "./dictionary/dictionary.ts";
import { Toast } from "./layout/Toast.tsx";
import { notification } from "./notifications/notification-fixture.ts";
import { type ArrivingStaff, StaffProvider, useArrivingStaff, useStaff } from "./staff-context.tsx";
import { SESSION } from "./staff-fixture.tsx";

/**
 * `vi.mock` is moved above the imports, so what its factories use has to be hoisted as well.
 */
const db = vi.hoisted(() => ({
  getSession: vi.fn<() => Promise<StaffSession>>(),
  getNotifications: vi.fn<() => Promise<Notification[]>>(),
  clearTooth: vi.fn(async () => {}),
}));
vi.mock("../../data/clinic-data/clinic-data.ts", () => ({ getClinicData: () => db }));
// With `spy` the real texts still load, and a single test can make one load fail.
vi.mock("./dictionary/dictionary.ts", { spy: true });
const loadAnew = vi.hoisted(() => vi.fn());
vi.mock("../../shell/auth/load-anew.ts", () => ({ loadAnew }));

/**
 * `isSuperAdmin` is what makes an owner; the tests below use it where a chosen view should be
 * stored.
 */
const owner: StaffSession = { ...SESSION, isSuperAdmin: true };
const root = document.documentElement;

// The texts are loaded before anything renders. `mockReset` also drops answers that an earlier
// test set, while `clearTooth` only has its calls forgotten.
beforeEach(async () => {
  await loadTexts("en");
  db.getSession.mockReset().mockResolvedValue(SESSION);
  db.getNotifications.mockReset().mockResolvedValue([]);
  db.clearTooth.mockClear();
});
afterEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

const InEnglish = ({ children }: { children: ReactNode }) => (
  <StaffProvider initialLang="en">{children}</StaffProvider>
);

/**
 * `staff` is a function because each render puts a new value into `result.current`; a copy taken
 * here would go stale.
 */
async function arrive() {
  const { result, act } = await renderHook(useArrivingStaff, { wrapper: InEnglish });
  // Waits for either outcome, so tests of a failed session can use it too.
  await expect.poll(() => result.current.session ?? result.current.unavailable).toBeTruthy();
  return { staff: () => result.current, act };
}

test("`useStaff` fails outside the workspace", async () => {
  await expect(renderHook(useStaff)).rejects.toThrow("useStaff must be used inside <StaffProvider>");
});

// After the session come the stored view and the person who chose it. The stored view counts only
// when the session is an owner's, the id is their own and the value is a known role:
// "receptionist" chosen by "another" leaves this owner a clinician, and so does "boss".
test.each<[string, Partial<StaffSession>, string, string, object]>([
  ["an owner", { isSuperAdmin: true }, "", "", { role: "clinician", isOwnerView: true }],
  [
    "an owner who has chosen the receptionist's view",
    { isSuperAdmin: true, isPlatformSuper: true },
    "receptionist",
    "me",
    { role: "receptionist", isOwnerView: false, isPlatformSuperView: false },
  ],
  [
    "an owner after another one has chosen a view in this tab",
    { isSuperAdmin: true },
    "receptionist",
    "another",
    { role: "clinician", isOwnerView: true },
  ],
  ["an owner with a broken choice", { isSuperAdmin: true }, "boss", "me", { role: "clinician" }],
  [
    "a receptionist with a stored choice",
    { role: "receptionist" },
    "clinician",
    "me",
    { role: "receptionist", isOwnerView: false },
  ],
  ["the operator", { isPlatformSuper: true }, "", "", { isPlatformSuperView: true, isOwnerView: false }],
])("%s has the right view of the clinic", async (_who, session, lens, lensOwner, expected) => {
  sessionStorage.setItem("dc_lens", lens);
  sessionStorage.setItem("dc_lens_owner", lensOwner);
  db.getSession.mockResolvedValue({ ...SESSION, ...session });
  // `toMatchObject` compares just the fields that a row names.
  expect((await arrive()).staff()).toMatchObject(expected);
});

// The colleague is of the same clinic, so a change of person alone must be enough to drop the
// draft.
test("what a colleague has typed whose session was lost in this tab is forgotten on any screen", async () => {
  scopeTo(SESSION.clinic.id, "colleague");
  remember("draft", "half");
  await arrive();
  expect(recall("draft", 1000)).toBeNull();
});

test("the view that an owner chooses is announced, stored for the tab, and stays when the session is read again", async () => {
  db.getSession.mockResolvedValue(owner);
  const { staff, act } = await arrive();
  // This is already the view, so nothing is announced.
  await act(() => staff().setViewRole("clinician"));
  expect(staff().toast).toBeNull();
  await act(() => staff().setViewRole("receptionist"));
  expect(staff()).toMatchObject({ role: "receptionist", toast: "Now viewing as receptionist" });
  // The person's id is stored beside the view, which lets the next owner in this tab be told
  // apart.
  expect({ ...sessionStorage }).toMatchObject({ dc_lens: "receptionist", dc_lens_owner: "me" });

  // The clinic's id is the same, so this is a plain update and the chosen view survives it.
  db.getSession.mockResolvedValue({ ...owner, clinic: { ...owner.clinic, name: "Palm Dental" } });
  await act(() => staff().refreshSession());
  expect(staff()).toMatchObject({ role: "receptionist", session: { clinic: { name: "Palm Dental" } } });
  // A failed second read leaves the last session in place; `unavailable` is for a session that
  // couldn't be read at first.
  db.getSession.mockRejectedValue(new Error("→ 500"));
  await act(() => staff().refreshSession());
  expect(staff()).toMatchObject({ unavailable: null, session: { clinic: { name: "Palm Dental" } } });
});

test("when the server answers for another clinic, the page is loaded anew and shows nothing of it before", async () => {
  const { staff, act } = await arrive();
  await act(() => staff().refreshSession());
  // Reading the same clinic again must not reload anything.
  expect(loadAnew).not.toHaveBeenCalled();
  db.getSession.mockResolvedValue({ ...SESSION, clinic: { ...SESSION.clinic, id: "another" } });
  await act(() => staff().refreshSession());
  // Path and query are kept, so the person comes back to the same screen.
  expect(loadAnew).toHaveBeenCalledExactlyOnceWith(location.pathname + location.search);
  // The other clinic's session is not put into the context, or screens would show its name over
  // the old data until the page is gone.
  expect(staff().session?.clinic.id).toBe(SESSION.clinic.id);
});

// Both ways of leaving are tried, because either one ends the right to write under the earlier
// name.
test.each([
  ["the person has signed out", forgetScope],
  ["somebody else has signed in", () => signIn("ali")],
])("what a screen still wants to save when %s is not sent", async (_then, leave) => {
  signIn("sara");
  const { staff } = await arrive();
  // Taken while Sara is signed in, as a screen holds it in a pending save.
  const { db: ofSara } = staff();
  await ofSara.clearTooth("p1", "11");
  leave();
  // The mocked `clearTooth` itself would succeed, so the refusal comes from the `db` that the
  // context hands out.
  await expect(ofSara.clearTooth("p1", "12")).rejects.toThrow();
  // Only the first call got through to the data source.
  expect(db.clearTooth.mock.calls).toEqual([["p1", "11"]]);
});

// Nobody has chosen a view here, so the role follows the session.
test("another role that the owner gives somebody holds when their session is read again", async () => {
  const { staff, act } = await arrive();
  expect(staff().role).toBe("clinician");
  db.getSession.mockResolvedValue({ ...SESSION, role: "receptionist" });
  await act(() => staff().refreshSession());
  expect(staff().role).toBe("receptionist");
});

// The view changes for the open page, but storage stays empty, so it doesn't come back after a
// reload.
test("the chosen view of anybody but an owner is not stored", async () => {
  const { staff, act } = await arrive();
  await act(() => staff().setViewRole("receptionist"));
  expect(staff().role).toBe("receptionist");
  expect(sessionStorage).toHaveLength(0);
});

// `OfflineReadUnavailableError` is told apart from a plain error, since only the first means that
// the network is the reason.
test.each([
  ["offline", new OfflineReadUnavailableError("getSession", null)],
  ["error", new Error("/api/staff/session → 500")],
])("when the session can't be read, the context says why: %s", async (why, error) => {
  db.getSession.mockRejectedValue(error);
  const { staff } = await arrive();
  expect(staff()).toMatchObject({ unavailable: why, session: null, role: null });
  // Without a session there is nobody to read notifications for.
  expect(db.getNotifications).not.toHaveBeenCalled();
});

test("the notifications are read after the session, and stay when they can't be read again", async () => {
  db.getNotifications.mockResolvedValue([notification("new")]);
  const { staff, act } = await arrive();
  // `arrive` waits for the session only, and the notifications come later.
  await expect.poll(() => staff().notifications).toMatchObject([{ id: "new" }]);
  // A failed read must not empty the list that is already shown.
  db.getNotifications.mockRejectedValue(new Error("→ 500"));
  await act(() => staff().refreshNotifications());
  expect(staff().notifications).toMatchObject([{ id: "new" }]);
});

/**
 * Kept outside the component so that the test can see the context and the number of renders.
 * `Form` itself reads neither toast nor notifications.
 */
let staff: ArrivingStaff;
let renders = 0;
function Form() {
  staff = useArrivingStaff();
  renders += 1;
  return null;
}

test("a screen doesn't render for a toast or a changed notification, and the next person sees neither", async () => {
  // Answers once: the second workspace below gets the default empty list.
  db.getNotifications.mockResolvedValueOnce([notification("a"), notification("b")]);
  const workspace = (
    <InEnglish>
      <Form />
      <Toast />
    </InEnglish>
  );
  const { unmount } = await render(workspace);
  await expect.poll(() => staff.notifications).toHaveLength(2);
  // Counted after everything has arrived, because the session's arrival renders `Form` too.
  const before = renders;

  staff.showToast("Saved");
  await expect.element(page.getByText("Saved")).toBeVisible();
  // Of "a" and "b", "a" remains with its pin. `staff` is still the object from the last render of
  // `Form`, yet it gives the current list when asked.
  staff.patchNotifications(["a"], { pinned: true });
  staff.removeNotifications(["b"]);
  await expect.poll(() => staff.notifications).toMatchObject([{ id: "a", pinned: true }]);
  await expect.element(page.getByText("Saved")).not.toBeInTheDocument();
  // Equal counts show that a form isn't rendered again for changes that it doesn't read.
  expect(renders).toBe(before);

  // The toast is still up when the workspace goes, so one kept beyond it would appear to the next
  // person.
  staff.showToast("Sent");
  await unmount();
  await render(workspace);
  expect(staff).toMatchObject({ toast: null, notifications: [] });
});

test("another language is shown and stored only when its texts have loaded", async () => {
  const { staff, act } = await arrive();
  // Taken once and used for both tries; the comparison below also checks that the function stays
  // the same across a change of language.
  const { toggleLang } = staff();
  // Fails the next load only, so the second try goes to the real one.
  vi.mocked(loadTexts).mockResolvedValueOnce(false);
  await act(toggleLang);
  expect(staff()).toMatchObject({
    lang: "en",
    toast: "The language can’t be changed. Check the connection.",
  });
  // A language stored without its texts would be chosen again at the next start.
  expect(localStorage.getItem("dc_lang")).toBeNull();

  await act(toggleLang);
  expect(staff()).toMatchObject({ lang: "ar", isAr: true, toggleLang });
  // Language and direction are set on the document's root, outside what React renders.
  expect([root.lang, root.dir, localStorage.getItem("dc_lang")]).toEqual(["ar", "rtl", "ar"]);
  expect(document.cookie).toContain("tvr_lang=ar");
});

test("a theme can be tried before it is stored", async () => {
  const { staff, act } = await arrive();
  // False means only trying: the page turns dark, but storage stays empty.
  await act(() => staff().setPalette("onyx", false));
  expect([staff().palette, root.dataset.theme]).toEqual(["onyx", "dark"]);
  expect(localStorage).toHaveLength(0);
  await act(() => staff().setPalette("navy"));
  // the other pages keep their own light or dark
  expect({ ...localStorage }).toEqual({ dc_palette: "navy" });
  // A second provider starts from storage and finds the palette there.
  expect((await arrive()).staff().palette).toBe("navy");
});
