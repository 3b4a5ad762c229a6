/*
 * Runs the settings screen in a browser and checks which sections a person gets, where the focus
 * and the scrolling go when one opens or closes, and which pages the rows lead to. A test starts
 * with `open`, which renders the screen beside `Lens`, a button that changes the view role, and
 * then works through data attributes with `find`, `press`, `valuesOf` and `seen`. The account
 * calls are mocks shared through `shell`, so they are emptied after each test. `askDialog` leaves
 * the answer of such a call in the test's hands, so that the time in between can be checked too.
 */
import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { StaffSession } from "../../data/records/session.ts";
import "../../shell/boot/global.css";
import { useStaff } from "../workspace/staff-context.tsx";
import { type Given, renderStaff } from "../workspace/staff-fixture.tsx";
import { SettingsScreen } from "./SettingsScreen.tsx";

/**
 * `vi.mock` is moved above the imports, so what its factories return has to exist that early.
 * Without `vi.hoisted` they would reach for `shell` before it is set.
 */
const shell = vi.hoisted(() => ({
  deleteStaffAccount: vi.fn(),
  staffLogout: vi.fn(),
  staffLogoutEverywhere: vi.fn(),
}));
// One object stands in for both modules, so the functions that the screen imports are the very
// ones that the tests set answers on.
vi.mock("../../shell/auth/delete-account.ts", () => shell);
vi.mock("../../shell/auth/staff-logout.ts", () => shell);

// The cards have tests of their own. Here they only say where they are.
vi.mock("./username-requests/RestoreRequestsCard.tsx", () => ({ RestoreRequestsCard: () => "[restore]" }));
vi.mock("./access/AccessControlCard.tsx", () => ({ AccessControlCard: () => "[access]" }));
vi.mock("./second-factor/TwoFactorCard.tsx", () => ({ TwoFactorCard: () => "[factor]" }));
vi.mock("./price-list/BillableItemsCard.tsx", () => ({ BillableItemsCard: () => "[prices]" }));
vi.mock("./discount-cap/DiscountCapCard.tsx", () => ({ DiscountCapCard: () => "[cap]" }));
vi.mock("./appearance/LanguagePicker.tsx", () => ({ LanguagePicker: () => "[language]" }));
vi.mock("./appearance/ThemePaletteCard.tsx", () => ({ ThemePaletteCard: () => "[theme]" }));
vi.mock("./tooth-numbering/ToothNumberingCard.tsx", () => ({ ToothNumberingCard: () => "[teeth]" }));
vi.mock("./appearance/ClinicLogoCard.tsx", () => ({ ClinicLogoCard: () => "[logo]" }));
vi.mock("./invoice-template/InvoiceTemplateCard.tsx", () => ({ InvoiceTemplateCard: () => "[template]" }));
vi.mock("./install/InstallAppCard.tsx", () => ({ InstallAppCard: () => "[install]" }));

afterEach(() => {
  // The reset empties the shared mocks of calls and queued answers. The restore puts back what
  // `vi.spyOn` took over, such as `window.open`, `window.scrollTo` and the clipboard.
  vi.resetAllMocks();
  vi.restoreAllMocks();
});

/**
 * A mark may carry a value: `settings-deck-card="appearance"` becomes the selector
 * `[data-settings-deck-card="appearance"]`.
 */
const find = (mark: string) => document.querySelector<HTMLElement>(`[data-${mark}]`);
const press = (mark: string) => userEvent.click(find(mark) as HTMLElement);
/**
 * Takes a bare mark without a value, because the mark is also the name of the attribute that is
 * read. The values come in document order.
 */
const valuesOf = (mark: string, within: ParentNode = document) =>
  [...within.querySelectorAll(`[data-${mark}]`)].map((element) => element.getAttribute(`data-${mark}`));
/** What is seen: "deck", or the id of the open section. */
const seen = () =>
  [...document.querySelectorAll<HTMLElement>("[data-settings-deck], [data-settings-section]")]
    .filter((part) => part.checkVisibility())
    .map((part) => part.dataset.settingsSection ?? "deck");

/**
 * It needs the same staff context as the screen, so it is rendered beside it. Outside the sections
 * it can be pressed whichever of them is open.
 */
const Lens = () => {
  const { setViewRole } = useStaff();
  return (
    <button type="button" data-lens="" onClick={() => setViewRole("receptionist")}>
      As a receptionist
    </button>
  );
};

/**
 * `given` is spread last, so a path in it replaces `/app/settings`, as the test of the alert link
 * needs.
 */
const open = (session: Partial<StaffSession> = {}, given: Given = {}) => {
  const screen = (
    <>
      <SettingsScreen />
      <Lens />
    </>
  );
  return renderStaff(screen, { path: "/app/settings", session, ...given });
};

const owner = { isSuperAdmin: true, isContentAdmin: true };
const receptionist = { role: "receptionist" } as const;
/**
 * This changes the view and not the session: the owner keeps both admin flags while looking as a
 * receptionist. That is why the two get different rows below, `siteadmin` for the owner and
 * `siteadmin (locked)` for a real receptionist.
 */
const asReceptionist = {
  staff: { role: "receptionist", isOwnerView: false, isPlatformSuperView: false },
} as const;

test.each<[string, Partial<StaffSession>, Given, string, string]>([
  ["the owner", owner, {}, "admin site team billing appearance app account", "analytics siteadmin datasec"],
  ["a dentist", {}, {}, "admin site appearance app account", "analytics"],
  [
    "a dentist who edits the site",
    { isContentAdmin: true },
    {},
    "admin site appearance app account",
    "analytics siteadmin",
  ],
  ["a receptionist", receptionist, {}, "admin site team appearance app account", "siteadmin (locked)"],
  [
    "a receptionist who edits the site",
    { ...receptionist, isStudioContentAdmin: true },
    {},
    "admin site team appearance app account",
    "siteadmin",
  ],
  [
    "the owner, looking as a receptionist",
    owner,
    asReceptionist,
    "admin site team appearance app account",
    "siteadmin",
  ],
  ["the operator", { isPlatformSuper: true }, {}, "platform admin site appearance app account", "analytics"],
  [
    "the operator, looking as a receptionist",
    { isPlatformSuper: true, ...owner },
    asReceptionist,
    "admin site team appearance app account",
    "siteadmin",
  ],
])("the sections of %s", async (_who, session, given, sections, rows) => {
  await open(session, given);
  // Joined into one string, the cards fail the test when one is missing, added or out of order.
  expect(valuesOf("settings-deck-card").join(" ")).toBe(sections);
  // The administration rows can be read without opening their section, as a closed section is
  // hidden but still in the document.
  const found = [...document.querySelectorAll<HTMLElement>("[data-settings-admin]")].map(
    ({ dataset }) => dataset.settingsAdmin + (dataset.navLocked === "1" ? " (locked)" : ""),
  );
  expect(found.join(" ")).toBe(rows);
});

test("every section is mounted from the start, also those that the person doesn't see", async () => {
  await open();
  const textOf = (id: string) => find(`settings-section="${id}"`)?.textContent;
  // A dentist has neither team nor billing in the deck, yet both bodies are there. `textContent`
  // reads hidden elements too, and the bracketed marks show which cards a section holds and in
  // what order.
  expect(textOf("team")).toBe("[restore][access][factor]");
  expect(textOf("billing")).toBe("[prices][cap]");
  expect(textOf("appearance")).toMatch(/^\[language\]\[theme\]\[teeth\]\[logo\]\[template\]App/);
  expect(textOf("app")).toMatch(/^\[install\]/);
  expect(seen()).toEqual(["deck"]);
});

test("a section opens in place of the deck, and the focus follows", async () => {
  const scrolled = vi.spyOn(window, "scrollTo");
  await open();
  // With the deck showing there is nothing to close, so Escape changes nothing and adds no scroll
  // to the count at the end.
  await userEvent.keyboard("{Escape}");
  expect(seen()).toEqual(["deck"]);
  for (const close of [() => userEvent.keyboard("{Escape}"), () => press("settings-deck-back")]) {
    await press('settings-deck-card="appearance"');
    expect(seen()).toEqual(["appearance"]);
    expect(find("screen-label")?.querySelector("h2")?.textContent).toBe("Theme & language");
    // The pressed card is hidden along with the deck, so the focus has to be moved to something
    // visible. On closing it returns to the card that was used.
    expect(document.activeElement).toBe(find("settings-deck-back"));
    await close();
    expect(seen()).toEqual(["deck"]);
    expect(document.activeElement).toBe(find('settings-deck-card="appearance"'));
  }

  await press('settings-deck-card="appearance"');
  // A link from one section to another hides itself by being pressed, so here too the focus must
  // be put on the back button.
  await press('settings-crosslink="to-app"');
  expect(seen()).toEqual(["app"]);
  expect(document.activeElement).toBe(find("settings-deck-back"));
  await press('settings-crosslink="to-theme"');
  expect(seen()).toEqual(["appearance"]);
  // One scroll for each change: two rounds of opening and closing make 4, then appearance, app and
  // appearance again make 7.
  expect(scrolled).toHaveBeenCalledTimes(7);
});

test("a section that the owner's new view doesn't have is closed", async () => {
  await open(owner);
  await press('settings-deck-card="billing"');
  expect(seen()).toEqual(["billing"]);
  // A receptionist has no billing section. If it merely left the deck's list and stayed the open
  // id, its body would be seen together with the deck, and `seen` would give two entries.
  await press("lens");
  expect(seen()).toEqual(["deck"]);
});

test("an alert opens the section that it names, and again after somebody has closed it", async () => {
  const link = "/app/settings?section=team";
  const { navigate, history } = await open(receptionist, { path: link });
  // The first round comes from the path at the start, the second from the `navigate` that ends the
  // first.
  for (const _ of ["on arrival", "later"]) {
    await expect.poll(seen).toEqual(["team"]);
    // The section is taken out of the address once it has been used, so the same link is a change
    // of address when it comes again.
    expect(history.at(-1)).toBe("/app/settings");
    await userEvent.keyboard("{Escape}");
    expect(seen()).toEqual(["deck"]);
    navigate(link);
  }
});

test("the rows and buttons lead to their pages", async () => {
  // Keeps real windows from opening. An object is returned because browsers answer null when they
  // block a window.
  const opened = vi.spyOn(window, "open").mockReturnValue({} as Window);
  const view = await open({ ...owner, isPlatformSuper: true });
  await press('settings-deck-card="site"');
  await press('eco-btn="site"');
  await press('eco-btn="portal"');
  // Resolving against the current address lets relative and absolute links be compared by path
  // alone.
  expect(opened.mock.calls.map(([address]) => new URL(String(address), location.href).pathname)).toEqual([
    "/site",
    "/portal",
  ]);
  expect(find("settings-walink-row")).toBeNull();
  await userEvent.keyboard("{Escape}");
  await press('settings-deck-card="platform"');
  expect(find("settings-superadmin")?.querySelector("h3 > svg")).not.toBeNull();
  await press("settings-superadmin-btn");
  await userEvent.keyboard("{Escape}");
  await press('settings-deck-card="admin"');
  for (const row of ["analytics", "siteadmin", "datasec"]) await press(`settings-admin="${row}"`);
  // The first entry is the address at the start, so it is cut off. The screen stays rendered after
  // a press, which is why the next row can be pressed straight away.
  expect(view.history.slice(1)).toEqual([
    "/app/superadmin",
    "/app/analytics",
    "/app/siteadmin",
    "/app/datasec",
  ]);
});

test("without the clipboard, the booking link is shown to be copied by hand", async () => {
  const write = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  const view = await open({ siteUrl: "https://nakhla.example", waLink: "https://wa.example/nakhla" });
  await press('settings-deck-card="site"');
  await press("settings-walink-copy");
  await expect.element(view.getByText("Link copied")).toBeVisible();
  expect(write).toHaveBeenCalledWith("https://wa.example/nakhla");
  // The same spy now refuses as a browser does when it denies access to the clipboard. The link
  // must then be readable both in the message and in the row.
  write.mockRejectedValue(new DOMException("refused", "NotAllowedError"));
  await press("settings-walink-copy");
  await expect.element(view.getByRole("status").getByText("https://wa.example/nakhla")).toBeVisible();
  await expect.poll(() => find("settings-walink-row")?.textContent).toContain("https://wa.example/nakhla");
});

/** The dialog and its answer, given when the test says so. */
async function askDialog(name: "signout-all" | "delete-account", opener: string) {
  const way = name === "signout-all" ? shell.staffLogoutEverywhere : shell.deleteStaffAccount;
  const answer = Promise.withResolvers<string | undefined>();
  // The answer is queued before the dialog opens, and for a single call. The dialog is opened here
  // but not confirmed.
  way.mockReturnValueOnce(answer.promise);
  await press('settings-deck-card="account"');
  await press(opener);
  return { way, answer: answer.resolve };
}

test.each([
  ["signout-all", "settings-logout-all", undefined],
  ["delete-account", "delete-account-open", "stays"],
] as const)(
  "%s: while it is under way the dialog stays, and it can be used again by who stays",
  async (name, opener, stays) => {
    await open();
    const { way, answer } = await askDialog(name, opener);
    expect(document.activeElement?.getAttribute("aria-label")).toBe("Cancel");
    // Cancelling calls nothing, so the queued answer is still there for the confirmation below.
    await press(`${name}-cancel`);
    expect(find(`${name}-dialog`)).toBeNull();
    expect(document.activeElement).toBe(find(opener));

    await press(opener);
    const confirm = find(`${name}-confirm`) as HTMLButtonElement;
    // Two clicks with no await between them: a guard that waited for the next render would let the
    // second through and make two calls.
    confirm.click();
    confirm.click();
    await expect.poll(() => confirm.disabled).toBe(true);
    await userEvent.keyboard("{Escape}");
    expect(find(`${name}-dialog`)).not.toBeNull();
    expect(way).toHaveBeenCalledOnce();

    answer(stays);
    await expect.poll(() => confirm.disabled).toBe(false);
    // While the call was under way Escape left the dialog standing. After the answer, one Escape
    // leaves neither dialog nor open section, and the focus is on the account card.
    await userEvent.keyboard("{Escape}");
    expect(find(`${name}-dialog`)).toBeNull();
    expect(seen()).toEqual(["deck"]);
    expect(document.activeElement).toBe(find('settings-deck-card="account"'));
  },
);

test.each([
  ["the owner", owner, true],
  ["a dentist", {}, false],
])(
  "before %s deletes their account, the dialog says whether the clinic loses its owner",
  async (_, session, isTold) => {
    await open(session);
    await press('settings-deck-card="account"');
    await press("delete-account-open");
    // A missing dialog gives undefined, which is not false, so the dentist's row can't pass
    // without a dialog.
    expect(find("delete-account-dialog")?.textContent?.includes("invited your successor")).toBe(isTold);
  },
);

test("a deletion that failed is told, and the reason stays", async () => {
  const view = await open();
  const { way, answer } = await askDialog("delete-account", "delete-account-open");
  await userEvent.type(document.querySelector("textarea") as HTMLElement, "Moving to Basra");
  await press("delete-account-confirm");
  expect(way).toHaveBeenCalledWith(expect.anything(), "Moving to Basra");
  // A failure arrives as an ordinary answer, not as a rejected promise. The dialog stays, and the
  // typed reason outlives even cancelling and opening it again.
  answer("failed");
  await expect.element(view.getByText("Couldn’t delete your account", { exact: false })).toBeVisible();
  await press("delete-account-cancel");
  await press("delete-account-open");
  expect(document.querySelector("textarea")?.value).toBe("Moving to Basra");
});
