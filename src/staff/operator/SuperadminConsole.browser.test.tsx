/*
 * Drives the console in a browser by roles, labels and visible text. Each test sets up
 * `operatorFixture` before it calls `renderConsole`, and may change the platform that it returns:
 * `answers` replaces single requests and `rows` is what the operator did. Deleting a replaced
 * answer later lets a retry succeed. The tests cover finding and opening a clinic, failed reads,
 * the trail of actions in both languages, and the refusal for everybody else.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { json, status } from "../../data/requests/fetch-fixture.ts";
import { button, chooseClinic, clinicFixture, operatorFixture, renderConsole } from "./operator-fixture.tsx";

// Globals stubbed through `vi` outlive a test unless they are put back, and would reach the next
// one.
afterEach(() => vi.unstubAllGlobals());

/**
 * Matches the English names only, so the Arabic test looks for its clinic by itself.
 */
const cards = () => page.getByRole("button", { name: /^Clinic / });
const search = () => page.getByRole("searchbox", { name: "Search clinics…" });

test("the operator finds a clinic by its names or cities in either language, and folds up a long list", async () => {
  // Thirteen is one more than a folded list shows, so there is something to fold.
  const many = Array.from({ length: 13 }, (_, n) => clinicFixture(`${n}`));
  many[12] = clinicFixture("12", { name: "Clinic Dhifaf", cityAr: "البصرة" });
  operatorFixture(many);
  await renderConsole();
  await expect.poll(() => cards().elements()).toHaveLength(13);
  await button("Show fewer").click();
  await expect.poll(() => cards().elements()).toHaveLength(12);
  // The Arabic city is found while the console is in English, and the spaces around it don't
  // count. The list is folded at this point, but the search still goes through all 13.
  await search().fill(" البصرة ");
  await expect.element(cards()).toMatchTextContent("Clinic Dhifaf");
  // While there is a search, nothing can be folded, so neither wording of the button is there.
  expect(button(/^Show/).elements()).toEqual([]);
  // The spelling differs from the stored one, with ه for ة and ١٢ for 12, and the words come from
  // both the city and the name.
  await search().fill("البصره عياده ١٢");
  await expect.element(cards()).toMatchTextContent("Clinic Dhifaf");
  await search().fill("elsewhere");
  await expect.element(page.getByText("No clinics match your search.")).toBeVisible();
  // A lone space is no search. The list is still folded from before, so the button offers all 13.
  await search().fill(" ");
  await expect.element(button("Show all (13)")).toBeVisible();
});

test("a clinic shows who has a seat there, also without a sign-in, and closes when it is pressed again", async () => {
  operatorFixture();
  await renderConsole({ lang: "ar" });
  const clinic = page.getByRole("button", { name: /^عيادة A/ });
  await clinic.click();
  const seats = page.getByRole("listitem");
  // The text of a row has no spaces between its parts: the name, the missing sign-in, the admin
  // badge and the role.
  await expect.element(seats.first()).toMatchTextContent("د. سرمدبلا حساب دخولمديرطبيب");
  await expect.element(seats.nth(1)).toMatchTextContent("زينباستقبال");
  await expect.element(seats.nth(2)).toMatchTextContent("سارة علي@sara1");
  await clinic.click();
  await expect.element(seats.first()).not.toBeInTheDocument();
});

test("a double click opens a clinic", async () => {
  operatorFixture();
  await renderConsole();
  // Choosing an open clinic closes it, so the second press of a double click has to be ignored for
  // the seats to stay visible.
  await cards().first().dblClick();
  await expect.element(page.getByText("Sara Ali")).toBeVisible();
});

test("a list that couldn't be read isn't told as an empty one, and can be tried again", async () => {
  const platform = operatorFixture();
  const failing = { "GET /clinics": () => status(500), "GET /audit": () => status(500) };
  // Two kinds of failure are tried: an answer with status 500, and for the seats a request that
  // gets no answer at all.
  platform.answers = { ...failing, "GET /seats": () => Promise.reject(new TypeError("Failed to fetch")) };
  await renderConsole();
  const failures = page.getByRole("alert");
  await expect.element(failures.first()).toMatchTextContent("The clinics could not be loaded.Retry");
  await expect.element(failures.last()).toMatchTextContent("Your recent activity could not be loaded.Retry");
  for (const empty of ["No clinics match your search.", "No activity yet."]) {
    expect(page.getByText(empty).elements()).toEqual([]);
  }
  // The seats keep failing, because they are needed in that state further down.
  delete platform.answers["GET /clinics"];
  delete platform.answers["GET /audit"];
  await button("Retry").first().click();
  // Names no position, so it relies on the first notice having gone and one button being left.
  await button("Retry").click();
  await expect.element(page.getByText("No activity yet.")).toBeVisible();

  await chooseClinic("A");
  await expect.element(failures).toMatchTextContent("The seats of this clinic could not be loaded.Retry");
  expect(page.getByText("No patient seats issued.").elements()).toEqual([]);
  // All the rest can be done.
  await expect.element(button("Enter as a patient")).toBeDisabled();
  // Entering as a patient needs a known patient seat, which a failed read can't give. Entering as
  // a dentist doesn't depend on that.
  await expect.element(button("Enter as a dentist")).toBeEnabled();
  const seed = page.getByRole("textbox", { name: "Custom seed color" });
  await seed.fill("#123");
  delete platform.answers["GET /seats"];
  await button("Retry").click();
  await expect.element(page.getByText("Sara Ali")).toBeVisible();
  // The typed colour survives only if the section isn't mounted anew when the seats arrive.
  await expect.element(seed).toHaveValue("#123");
});

test("what the operator did shows with the clinic's name and its age when it was read", async () => {
  const platform = operatorFixture();
  // The extra second puts each moment just past the full minute, so 59 reads as 59m and 60 as 1h.
  const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000 - 1000).toISOString();
  const detail = { seatName: "Dr. Rand", seatNameAr: "د. رند" };
  const colours = (after: object) => ({
    action: "brand_grade",
    clinicId: "B",
    at: ago(60),
    detail: { after },
  });
  // Covers the fallbacks too: without a seed the palette is named, an action without a text of its
  // own shows as it is, and an unknown clinic is left out.
  platform.rows = [
    { action: "exit", clinicId: "A", at: ago(0) },
    { action: "switch", clinicId: "A", role: "clinician", at: ago(59), detail },
    colours({ palette: "graphite", brandGrade: { seed: "#0b7a52" } }) as (typeof platform.rows)[number],
    {
      ...colours({ palette: "graphite", brandGrade: null }),
      at: ago(24 * 60),
    } as (typeof platform.rows)[number],
    { action: "merged", clinicId: "gone", at: ago(1) },
  ];
  await renderConsole();
  await chooseClinic("A");
  const rows = () => [...document.querySelectorAll("[data-sa-audit-row]")].map((row) => row.textContent);
  await expect
    .poll(rows)
    .toEqual([
      "Ended impersonationjust now",
      "Assumed a seatDr. Rand · dentist — Clinic A59m ago",
      "Changed the site theme#0b7a52 — Clinic B1h ago",
      "Changed the site themeSteel — Clinic B1d ago",
      "merged1m ago",
    ]);
});

test("in Arabic, what the operator did reads from the right: whose seat, as whom, in which clinic", async () => {
  const platform = operatorFixture();
  const detail = { seatName: "Dr. Rand", seatNameAr: "د. رند" };
  platform.rows = [
    { action: "switch", clinicId: "A", role: "clinician", at: new Date().toISOString(), detail },
  ];
  await renderConsole({ lang: "ar" });
  // Sorts by the right edge on the screen, since the order in the document says nothing about how
  // mixed Arabic and Latin text is laid out.
  const parts = () =>
    [...document.querySelectorAll("[data-sa-audit-row] bdi")]
      .map((part) => ({ text: part.textContent, right: part.getBoundingClientRect().right }))
      .sort((one, other) => other.right - one.right)
      .map(({ text }) => text);
  await expect.poll(parts).toEqual(["د. رند", "طبيب", "عيادة A"]);
});

test("nobody but the operator sees more than a refusal, and nothing is asked for them", async () => {
  const platform = operatorFixture();
  const asked = vi.fn(() => json({ ok: true, clinics: [] }));
  platform.answers["GET /clinics"] = asked;
  // `isSuperAdmin` alone isn't enough; the console looks at `isPlatformSuper`.
  await renderConsole({ session: { isSuperAdmin: true } });
  await expect
    .element(page.getByText("The platform console is not available for this account."))
    .toBeVisible();
  // Checked once the refusal is visible, so the screen has been drawn by then. The reads belong to
  // `Cards`, which isn't mounted here.
  expect(asked).not.toHaveBeenCalled();
});
