/*
 * Runs the account drawer in a real browser, inside a staff workspace whose session each test
 * chooses, and checks what the person sees and what is sent. The drawer's callbacks and the
 * profile write are mocks, while photo requests go to a small stub that keeps one photo in `photo`
 * and fails while `refusal` is set. Both are shared by the tests, so they are set anew before each
 * one, and what a test leaves in the browser is cleared after it. Since `onClose` is a mock, the
 * drawer stays mounted after it is called, and a test can go on using it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { ScriptedUpload } from "../../../data/requests/fetch-fixture.ts";
import { setDeviceStore } from "../../../shell/auth/device-store.ts";
import { keepStack, readStack } from "../layout/back-stack.ts";
import { type Given, renderStaff, SESSION } from "../staff-fixture.tsx";
import { clearStoredLens, readStoredLens, storeLens } from "../staff-lens.ts";
import { AccountDrawer } from "./AccountDrawer.tsx";
import { useOwnPhoto } from "./use-own-photo.ts";

/**
 * `vi.mock` is moved above the imports, so the function that its factory uses has to be made there
 * too. It answers without an error, which lets a sign-out run to its end.
 */
const hostedSignOut = vi.hoisted(() => vi.fn(async () => ({ data: null, error: null })));
vi.mock("../../../data/requests/hosted-client.ts", () => ({
  getBackendClient: () => ({ signOut: hostedSignOut }),
}));

const goTo = vi.fn();
const onClose = vi.fn();
const switchLens = vi.fn();
const updateClinician = vi.fn();
const refreshSession = vi.fn(async () => {});
/**
 * Without this the session is a dentist's, as in the table's last case.
 */
const owner = { isSuperAdmin: true };

/** The photo that the API stores, and the status with which it refuses requests. */
let photo: string | null;
let refusal: number | null;

// `clearAllMocks` forgets calls but not answers. Two tests make `updateClinician` fail or never
// answer, so its normal answer is set again here, or the next test would inherit theirs.
beforeEach(() => {
  vi.clearAllMocks();
  updateClinician.mockResolvedValue({});
  photo = null;
  refusal = null;
  vi.stubGlobal("fetch", async (address: string, { method = "GET" }: RequestInit = {}) => {
    // Comes before the addresses are looked at, so a refused request changes nothing in `photo`.
    if (refusal) return new Response(null, { status: refusal });
    if (address === "/api/staff/avatar" && method === "POST") {
      return Response.json({ url: "https://files.example/new", key: "new" });
    }
    // Only the PUT makes a photo exist. The POST above hands out an address and leaves `photo` as
    // it was, so a change that stopped after it would still show no picture. `PICTURE` is declared
    // further down, but is read only when a request runs.
    if (address === "/api/staff/avatar" && method === "PUT") photo = PICTURE;
    if (address === "/api/staff/avatar" && method === "DELETE") photo = null;
    return Response.json({ url: photo });
  });
  vi.stubGlobal("XMLHttpRequest", ScriptedUpload);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  setDeviceStore(null);
  clearStoredLens();
});

/**
 * 2 wide and 2000 high, far out of proportion, so that a badge which took its height from the
 * picture would be noticed.
 */
const PICTURE = "data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='2' height='2000'/>";

/**
 * `useOwnPhoto` is a hook, so it is called in a component that `renderStaff` puts inside the
 * workspace's providers.
 */
function Drawer() {
  return <AccountDrawer onClose={onClose} goTo={goTo} switchLens={switchLens} photo={useOwnPhoto()} />;
}
/**
 * A `db` in `given` replaces this one as a whole. `staff` is merged field by field, so a test can
 * add to it and keep `refreshSession`.
 */
const open = (given: Given = {}) =>
  renderStaff(<Drawer />, {
    db: { updateClinician },
    ...given,
    staff: { refreshSession, ...given.staff },
  });
/**
 * Without `exact`, a name would also match as part of a longer one.
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
const find = (selector: string) => document.querySelector<HTMLElement>(selector);

const ALL = ["chats", "siteadmin", "invoices", "datasec", "inventory", "update", "settings", "logout"];
const without = (...names: string[]) => ALL.filter((name) => !names.includes(name));
type Found = { rows: string[]; lens: boolean; locked: boolean; chip: string };
const receptionist = { role: "receptionist" } as const;
// The second case has the owner's session with a receptionist's role: the rows for owners go, but
// the lens stays, as that is the way back, and the site's row has no lock.
test.each<[string, Given["session"], Found]>([
  ["the owner", owner, { rows: ALL, lens: true, locked: false, chip: "Super admin" }],
  [
    "the owner as a receptionist",
    { ...owner, ...receptionist },
    { rows: without("invoices", "datasec"), lens: true, locked: false, chip: "Receptionist" },
  ],
  [
    "a receptionist",
    receptionist,
    { rows: without("invoices", "datasec"), lens: false, locked: true, chip: "Receptionist" },
  ],
  [
    "a dentist",
    {},
    { rows: without("siteadmin", "invoices", "datasec"), lens: false, locked: false, chip: "Dentist" },
  ],
])("%s sees the rows for their role", async (_, session, { rows, lens, locked, chip }) => {
  await open({ session });
  await expect.element(page.getByRole("dialog", { name: "My account" })).toBeVisible();
  // Filters `ALL`, so this tells which rows are there, not in which order they stand.
  expect(ALL.filter((row) => find(`[data-account-${row}]`))).toEqual(rows);
  expect(find("[data-lens-receptionist]") !== null).toBe(lens);
  expect(find("[data-nav-locked='1']") !== null).toBe(locked);
  expect(find("[data-role-chip]")?.textContent).toContain(chip);
  // Where the row is missing, nothing is clicked and no call is expected. For a receptionist the
  // row is locked, and a press still has to lead to the screen.
  find("[data-account-siteadmin]")?.click();
  expect(goTo.mock.calls).toEqual(rows.includes("siteadmin") ? [["siteadmin"]] : []);
});

test("a new name and colour are saved, and the workspace reads the session again", async () => {
  await open();
  await page.getByLabelText("Display name").fill("  Sara Ali ");
  await page.getByLabelText("Specialty").fill("Implants");
  await page.getByRole("button", { name: "Avatar color: Green" }).click();
  // Escape asks to close and must not save. It is the first of the two calls of `onClose` counted
  // at the end; the second follows the save.
  await userEvent.keyboard("{Escape}");
  expect(updateClinician).not.toHaveBeenCalled();

  await button("Save changes").click();
  await expect.element(page.getByText("Profile updated")).toBeVisible();
  const avatar = "linear-gradient(140deg,#3b7868,#2e7a65)";
  const saved = { fullName: "Sara Ali", specialty: "Implants", avatar };
  // The spaces around the name are gone, and the third colour went along as its whole gradient.
  expect(updateClinician.mock.calls).toEqual([["me", saved]]);
  expect(refreshSession).toHaveBeenCalledOnce();
  expect(onClose).toHaveBeenCalledTimes(2);
});

test("whoever uses the app in Arabic changes their Arabic name and specialty, and colleagues go on reading the Latin ones", async () => {
  await open({ lang: "ar" });
  const name = page.getByLabelText("الاسم الظاهر");
  await expect.element(name).toHaveValue("د. زينب كريم");
  // Saved before anything is typed: only the colour is sent, as an empty text because none was
  // chosen. The Arabic name in the field must not be written back as a change.
  await button("حفظ التعديلات").click();
  await name.fill("سارة علي");
  await page.getByLabelText("التخصص").fill("زراعة الأسنان");
  await button("حفظ التعديلات").click();
  await expect
    .poll(() => updateClinician.mock.calls.map(([, changes]) => changes))
    .toEqual([{ avatar: "" }, { avatar: "", fullNameAr: "سارة علي", specialtyAr: "زراعة الأسنان" }]);
});

test("the form keeps its text when it can't be saved", async () => {
  await open();
  const name = page.getByLabelText("Display name");
  // Three spaces are trimmed to an empty name, which is turned down before any request.
  await name.fill("   ");
  await button("Save changes").click();
  await expect.element(page.getByText("Name is required")).toBeVisible();
  expect(updateClinician).not.toHaveBeenCalled();

  updateClinician.mockRejectedValue(new Error("/api/staff/staff/me → 500"));
  await name.fill("Sara Ali");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByText("Couldn’t save your profile — please try again.")).toBeVisible();
  await expect.element(name).toHaveValue("Sara Ali");
  expect(refreshSession).not.toHaveBeenCalled();
  expect(onClose).not.toHaveBeenCalled();
});

test("a save without an answer ends after a while, and can be tried again", async () => {
  // Has to come before the save, so that its time limit is set on the faked clock. Only these two
  // functions are faked; other clocks, such as `Date`, go on as usual.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  updateClinician.mockReturnValue(new Promise(() => {}));
  await open();
  await button("Save changes").click();
  await expect.element(button("Save changes")).toBeDisabled();
  // As long as `SAVE_MS` in the drawer. If that grows, this has to grow with it.
  await vi.advanceTimersByTimeAsync(15_000);
  await expect.element(page.getByText("Couldn’t save your profile — please try again.")).toBeVisible();
  await expect.element(button("Save changes")).toBeEnabled();
});

test("without a photo the badge shows the initial of the name, not of the title", async () => {
  await open();
  // Takes the first match in the document, which is the badge. The labels of the text fields begin
  // with a span too, but come after it.
  const badge = () => find("label > span")?.textContent;
  expect(badge()).toBe("Z");
  // The app is in English here: a small letter becomes a capital, and the Arabic name is expected
  // to give a Latin D.
  for (const [name, letters] of [
    ["sara", "S"],
    ["د. زينب كريم", "D"],
  ] as const) {
    await page.getByLabelText("Display name").fill(name);
    expect(badge()).toBe(letters);
  }
});

test("a photo can be uploaded and removed, and a failure keeps the old one", async () => {
  // A success waits until a failure has been read.
  const hideMessage = () => button("Hide message").click();
  const { container } = await open();
  const choose = (type: string) =>
    userEvent.upload(container.ownerDocument.querySelector("[data-avatar-file]") as HTMLElement, [
      new File(["photo"], "me", { type }),
    ]);
  // The input's `accept` only guides the file picker, so a file of another type can still arrive
  // and has to be turned down by the code.
  await choose("image/gif");
  await expect.element(page.getByText("Use a JPG, PNG or WEBP image.")).toBeVisible();
  await hideMessage();
  expect(find("[data-avatar-remove]")).toBeNull();

  await choose("image/png");
  await expect.element(page.getByText("Photo updated")).toBeVisible();
  const shown = find("[data-drawer-avatar-img]") as HTMLImageElement;
  // The picture shown is the one the API answers with once it is stored, not the address that the
  // POST gave.
  expect(shown.getAttribute("src")).toBe(PICTURE);
  // Waits until the picture has loaded, since its height on the page proves nothing before. 96 is
  // the size that `BadgeEditor` asks for.
  await expect.poll(() => shown.naturalHeight).toBe(2000);
  expect(shown.offsetHeight).toBe(96);

  refusal = 500;
  await choose("image/png");
  await expect.element(page.getByText("Could not update the photo. Try again.")).toBeVisible();
  await hideMessage();
  expect(find("[data-drawer-avatar-img]")).not.toBeNull();

  refusal = null;
  await button("Remove photo").click();
  await expect.element(page.getByText("Photo removed")).toBeVisible();
  expect(find("[data-drawer-avatar-img]")).toBeNull();
});

test("an owner who stays signed in because of unsent changes keeps the chosen lens", async () => {
  const wipe = vi.fn(async () => {});
  // One change is still waiting and `drain` sends nothing, so the sign-out has to ask first, both
  // times.
  setDeviceStore({ waiting: async () => 1, drain: async () => {}, wipe, forgetPage: () => {} });
  const me = SESSION.clinician.id;
  storeLens("receptionist", me);
  keepStack(["/app", "/app/settings"]);
  sessionStorage.setItem("dc_rebook_b1", "{}");
  const { history } = await open({ session: owner });

  await button("Log out").click();
  // The drawer is closed before the question is answered, whatever the answer will be.
  expect(onClose).toHaveBeenCalled();
  await button("Stay signed in").click();
  await expect.element(button("Stay signed in")).not.toBeInTheDocument();
  // Staying leaves the lens and the device's store as they were. Only the second round, which ends
  // at "/go", clears the lens, the back stack and the draft in `sessionStorage`, and wipes once.
  expect(readStoredLens(me)).toBe("receptionist");
  expect(wipe).not.toHaveBeenCalled();

  await button("Log out").click();
  await button("Delete and sign out").click();
  await expect.poll(() => history.at(-1)).toBe("/go");
  expect(readStoredLens(me)).toBeNull();
  expect(readStack()).toEqual([]);
  expect(sessionStorage.getItem("dc_rebook_b1")).toBeNull();
  expect(wipe).toHaveBeenCalledOnce();
});
