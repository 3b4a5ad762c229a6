/*
 * Renders the banner, the card and the row in a real browser, with a double in place of `fetch`
 * and, where a test needs one, a double of the phone or desktop shell. A test installs its shell
 * before it renders, because without one the components behave as in a browser. It then presses
 * buttons or sends the app's resume event, and reads the texts on the page and the calls that the
 * doubles kept. The `fetch` double, the storage, the root element's attributes and the viewport
 * are shared, so they are set before each test or cleared after it.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { installDesktop } from "../../../doubles/desktop.ts";
import { installPhone } from "../../../doubles/phone.ts";
import { buildMark } from "../kept-pages/build.ts";
import { showNewPages } from "./NewPagesBanner.tsx";
import { UpdateBanner } from "./UpdateBanner.tsx";
import { UpdateCard } from "./UpdateCard.tsx";
import { UpdateRow } from "./UpdateRow.tsx";

// The other settings stay real. The package's name carries 1.6.19, the version that a browser's
// card must show before any check, and the origin is the one expected in front of "/download".
vi.mock(import("../../data/settings.ts"), async (original) => ({
  ...(await original()),
  PHONE_PACKAGE: "/releases/android/tavrin-clinic-1.6.19.apk",
  PUBLIC_WEB_ORIGIN: "https://tavrin.example",
}));
/**
 * `vi.mock` is moved above the imports, so a plain constant wouldn't exist yet when the factory
 * below uses it.
 */
const { openExternalUrl } = vi.hoisted(() => ({ openExternalUrl: vi.fn() }));
// Only the opening of an address is replaced, so that a press is recorded and doesn't leave the
// test. The rest stays real, since installing looks up the phone's plugins through this module.
vi.mock(import("../bridges/phone-shell.ts"), async (original) => ({
  ...(await original()),
  openExternalUrl,
}));

const root = document.documentElement;
const api = vi.fn<typeof fetch>();
/**
 * The name follows from the code: 119 is published as 1.6.19, 120 as 1.6.20. Each call makes a new
 * Response, because a body can be read only once. `changes` comes last and so replaces any field.
 */
const publish = (versionCode: number, changes: object = {}) =>
  api.mockImplementation(async () =>
    Response.json({
      versionName: `1.6.${versionCode - 100}`,
      versionCode,
      apkUrl: "/releases/android/tavrin.apk",
      sha256: "ab12",
      notes: { ar: "أسرع", en: "Faster" },
      exeUrl: "/releases/windows/tavrin.exe",
      exeVersionName: "2.10",
      ...changes,
    }),
  );

beforeEach(async () => {
  // One test shrinks the viewport, so each starts again from the size of a phone.
  await page.viewport(390, 844);
  root.lang = "en";
  vi.stubGlobal("fetch", api);
  // Clearing the mocks forgets their calls but not how they answer, so the usual answer is put
  // back here.
  publish(119);
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.clearAllMocks();
  localStorage.clear();
  // A shell left on the window would turn the next browser test into a phone or desktop one.
  delete window.TavrinPhone;
  delete window.TavrinDesktop;
  for (const name of ["lang", "data-shell", "data-shell-version"]) root.removeAttribute(name);
});

const banner = page.getByRole("status");
/**
 * Exact, because "Update" would otherwise match "Check for updates" as well.
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
const asked = (count: number) => vi.waitFor(() => expect(api).toHaveBeenCalledTimes(count));
/**
 * Coming back to the app is what makes the banner check again. Without a phone double this does
 * nothing.
 */
const backToTheApp = () => window.phoneDouble?.emit("appEvents.resume", {});
/**
 * `gives` is what the plugin's call returns, and `fails` is the message it throws.
 */
const answered = (answer: object) => ({ answers: { "TavrinUpdater.installApk": answer } });

it("the banner never shows in a browser", async () => {
  const { container } = await render(<UpdateBanner />);
  expect(container).toBeEmptyDOMElement();
  expect(api).not.toHaveBeenCalled();
});

it("the banner offers an update until it is dismissed, and then only a newer one", async () => {
  installPhone();
  const first = await render(<UpdateBanner />);
  await expect.element(banner).toMatchTextContent("An update is available — 1.6.19");
  // A change of language redraws the text but mustn't start a check: the next one is still counted
  // as the second.
  root.lang = "ar";
  await expect.element(banner).toMatchTextContent("يتوفر تحديث — 1.6.19");
  root.lang = "en";

  // A failed check doesn't remove the offer.
  api.mockRejectedValueOnce(new TypeError("gone"));
  backToTheApp();
  await asked(2);
  await expect.element(banner).toBeVisible();
  await button("Dismiss").click();
  await expect.element(banner).not.toBeInTheDocument();
  await first.unmount();
  // Once unmounted, the banner must no longer listen, so the count stays at two.
  backToTheApp();
  expect(api).toHaveBeenCalledTimes(2);

  await render(<UpdateBanner />);
  // The fourth check starts only when the third has ended.
  await vi.waitFor(() => {
    backToTheApp();
    expect(api).toHaveBeenCalledTimes(4);
  });
  // By now the third check has ended with 1.6.19 again, so the banner is absent because of the
  // dismissal, which outlived the unmounting, and not because an answer is awaited.
  await expect.element(banner).not.toBeInTheDocument();
  publish(120);
  // A resume during a running check is ignored, so it is sent again until a check has read 1.6.20.
  await vi.waitFor(() => {
    backToTheApp();
    expect(banner.query()).not.toBeNull();
  });
  await expect.element(banner).toMatchTextContent("1.6.20");
});

it("the banner never runs two checks at once", async () => {
  let answer = (_: Response) => {};
  // The request stays open until the test calls `answer`, which holds the resolver of the latest
  // one.
  api.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  installPhone();
  await render(<UpdateBanner />);
  backToTheApp();
  backToTheApp();
  expect(api).toHaveBeenCalledOnce();
  // An empty object is enough here: the check only has to end for the next resume to start
  // another.
  answer(Response.json({}));
  await vi.waitFor(() => {
    backToTheApp();
    expect(api).toHaveBeenCalledTimes(2);
  });
});

// The first two rows are states that the updater returns. The others are thrown messages, sorted
// by their words: "HTTP 503" counts as a failed download, "sha256" as a wrong checksum, and
// "signature" matches neither, so it gets the general advice.
it.each([
  [{ gives: { state: "needs-permission" } }, /^Allow Tavrin to install apps/],
  [{ gives: { state: "installer-opened" } }, /^Opening the installer…$/],
  [{ fails: "HTTP 503" }, /^The download didn’t finish/],
  [{ fails: "sha256" }, /didn’t match the published checksum/],
  [{ fails: "signature" }, /^This update couldn’t be installed over/],
])(
  "when the updater answers %j the banner says what to do, and can be pressed again",
  async (answer, text) => {
    installPhone(answered(answer));
    await render(<UpdateBanner />);
    await button("Update").click();
    await expect.element(page.getByText(text)).toBeVisible();
    await expect.element(button("Update")).toBeEnabled();
  },
);

it("the failure of one update doesn't show for the next", async () => {
  installPhone(answered({ fails: "HTTP 503" }));
  await render(<UpdateBanner />);
  await button("Update").click();
  await expect.element(banner).toMatchTextContent("The download didn’t finish");
  publish(120);
  backToTheApp();
  // The new result has another `dismissKey` than the one kept with the failure, so
  // `useUpdateAction` drops that outcome.
  await expect.element(banner).toMatchTextContent("1.6.20");
  await expect.element(banner).not.toMatchTextContent("The download didn’t finish");
});

it("the banner hides while a phone's keyboard is open", async () => {
  installPhone();
  await render(<UpdateBanner />);
  await expect.element(banner).toBeVisible();
  // The drop in height from 844 to 370 stands for an open keyboard.
  await page.viewport(360, 370);
  await expect.element(page.getByText("An update is available")).not.toBeVisible();
});

it("the banner of the desktop app leads to the download page", async () => {
  // 2.10 is newer than 2.9.0 only if the parts are compared as numbers; as text it would sort
  // first.
  installDesktop({ version: "2.9.0" });
  await render(<UpdateBanner />);
  await button("Open the download page").click();
  expect(openExternalUrl).toHaveBeenCalledWith("https://tavrin.example/download");
});

it("the card knows the browser's version before any check", async () => {
  const { container } = await render(<UpdateCard />);
  const version = container.querySelector("[data-update-version]");
  expect(version?.textContent).toBe("Installed: 1.6.19");
  await button("Check for updates").click();
  await expect.element(page.getByText(/the browser always loads the newest build/)).toBeVisible();
});

it("in a browser the page stays when the newer ones can't be reached, and card and banner say so", async () => {
  document.head.insertAdjacentHTML("beforeend", buildMark("/assets/build-1.json"));
  // Runs even when the test fails, so the mark can't reach the browser tests that follow.
  onTestFinished(() => document.querySelector("meta[name=tvr-build]")?.remove());
  // The page carries build-1 and the server's page build-2, which is what makes an update here.
  api.mockImplementation(async () => new Response(buildMark("/assets/build-2.json")));
  const { container } = await render(<UpdateCard />);
  await button("Check for updates").click();
  await expect.element(button("Update")).toBeVisible();
  // From here on every request fails, so the reload is given up and reported as "download-failed".
  api.mockRejectedValue(new TypeError("gone"));
  await button("Update").click();
  await expect.element(container).toMatchTextContent("The download didn’t finish");

  showNewPages("/assets/build-2.json");
  await button("Reload").click();
  await expect.element(banner.last()).toMatchTextContent("The download didn’t finish");
  // This banner came from a call and not from `render`, so the test takes it away itself.
  await button("Dismiss").click();
});

it("the card installs on a phone", async () => {
  installPhone();
  const { container } = await render(<UpdateCard />);
  await button("Check for updates").click();
  await expect.element(page.getByText("Faster")).toBeVisible();
  expect(container.querySelector("[data-update-version]")?.textContent).toBe(
    "Installed: 1.6.18  ·  Latest: 1.6.19",
  );
  await expect.element(page.getByText(/^Android will ask you/)).toBeVisible();
  await button("Update").click();
  await expect.element(page.getByText("Opening the installer…")).toBeVisible();
  // The published path is relative, but the plugin must get a full address. The checksum goes
  // through unchanged.
  expect(window.phoneDouble?.calls.at(-1)).toEqual({
    call: "TavrinUpdater.installApk",
    with: { url: `${location.origin}/releases/android/tavrin.apk`, sha256: "ab12" },
  });
});

it("the card offers the download page when the desktop app's version is unknown", async () => {
  installDesktop();
  // The shell is still the desktop app, but nothing tells its version, so there is nothing to
  // compare.
  delete root.dataset.shellVersion;
  await render(<UpdateCard />);
  await button("Check for updates").click();
  await expect.element(page.getByText(/^This desktop build doesn’t report its version/)).toBeVisible();
  await button("Open the download page").click();
  expect(openExternalUrl).toHaveBeenCalledOnce();
});

it("the row in the menu looks for an update, installs it, and leads to the settings", async () => {
  const onOpenSettings = vi.fn();
  installPhone();
  api.mockRejectedValueOnce(new TypeError("gone"));
  const screen = await render(<UpdateRow onOpenSettings={onOpenSettings} />);
  // The same element checks, checks again after a failure, and then installs, depending on the
  // last result.
  const row = screen.container.querySelector("[data-account-update]") as HTMLElement;
  expect(row.textContent).toBe("Check for updates");
  row.click();
  await expect.element(row).toMatchTextContent("Couldn’t check for updates right now.");
  row.click();
  // The label and the hint are separate elements, so their texts join without a space.
  await expect.element(row).toMatchTextContent("UpdateAn update is available — 1.6.19");
  row.click();
  await expect.element(screen.getByText("Opening the installer…")).toBeVisible();
  await screen.getByRole("button", { name: "App version" }).click();
  expect(onOpenSettings).toHaveBeenCalledOnce();
});
