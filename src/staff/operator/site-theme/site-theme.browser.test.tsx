/*
 * Runs the console in a browser against a made-up platform and works the theme form as an operator
 * would, by labels and buttons. Each test starts with `openTheme`, which answers the platform.
 * Tests then read its `writes` for what was sent, replace its `clinics` to act as another window,
 * or set its `answers` to delay or fail a write. Checks that depend on an answer wait for it,
 * while the preview is read at once.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { json, status } from "../../../data/requests/fetch-fixture.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import { THEME_LAB_PRESETS } from "../../../site-theme/lab-controls.ts";
import { button, chooseClinic, clinicFixture, operatorFixture, renderConsole } from "../operator-fixture.tsx";

// Puts stubbed globals back, so that those of one test don't reach the next.
afterEach(() => vi.unstubAllGlobals());

const lab = THEME_LAB_PRESETS[2]?.params;
const LAB = { seed: "#4a5fb8", lab };

const seed = () => page.getByLabelText("Custom seed color");
const link = () => page.getByLabelText("Korvale link");
const apply = () => button("Apply theme");
/**
 * The colours come as the browser writes them back, so compare these lists with each other and not
 * with hex text. It reads once and doesn't wait.
 */
const squares = () =>
  [...document.querySelectorAll<HTMLElement>("[data-sa-theme-preview] span")].map(
    (square) => square.style.background,
  );

/** Clinic A has these colours and is open; clinic B has the colours of its palette. */
async function openTheme(given: Parameters<typeof clinicFixture>[1] = {}) {
  const platform = operatorFixture([clinicFixture("A", given), clinicFixture("B")]);
  await renderConsole();
  await chooseClinic("A");
  // Waits until the section is there, because `squares` would find nothing before that.
  await expect.element(apply()).toBeVisible();
  return platform;
}

test("a typed colour shows at once, and the clinic has it when it is applied", async () => {
  const { writes } = await openTheme();
  await expect.element(apply()).toBeDisabled();
  const before = squares();
  // The spaces are trimmed before sending, but the capitals stay, as the write below shows.
  await seed().fill(" #8A1C4A ");
  expect(squares()).not.toEqual(before);
  await button("Plum").click();
  await apply().click();
  await expect.element(page.getByText("Custom seed applied")).toBeVisible();
  await expect.element(page.getByText("Tenant theme updated.")).toBeVisible();
  await expect.element(apply()).toBeDisabled();
  // The body has no `korvaleUrl`, since nobody touched the link.
  expect(writes).toEqual([["POST /theme", { clinicId: "A", palette: "plum", grade: { seed: "#8A1C4A" } }]]);
  await button("Reset to palette").click();
  await expect.element(page.getByText("Using the base palette")).toBeVisible();
  expect(writes.at(-1)).toEqual(["POST /theme", { clinicId: "A", palette: null, grade: null }]);
  await expect.element(seed()).toHaveValue("");
  // The reset sends a palette of null, yet the clinic keeps its plum. Without a palette the form
  // would fall back to emerald.
  await expect.element(button("Plum")).toHaveAttribute("aria-pressed", "true");
});

test("a clinic with colours that are none can be opened, and gets those of its palette", async () => {
  // The cast gets a number past the types. The form reads it as an empty seed, while the reset
  // stays enabled.
  const { writes } = await openTheme({ brandGrade: { seed: 5 as unknown as string } });
  await expect.element(seed()).toHaveValue("");
  await button("Reset to palette").click();
  await expect.element(page.getByText("Using the base palette")).toBeVisible();
  expect(writes).toEqual([["POST /theme", { clinicId: "A", palette: null, grade: null }]]);
});

test("a clinic without a palette can be given the one that it is shown in", async () => {
  const { writes } = await openTheme({ palette: null });
  await expect.element(button("Emerald")).toHaveAttribute("aria-pressed", "true");
  // Nothing was edited. It can be applied because the shown emerald differs from the stored null.
  await apply().click();
  await expect.element(apply()).toBeDisabled();
  expect(writes).toEqual([["POST /theme", { clinicId: "A", palette: "emerald", grade: null }]]);
});

test("the colours of the lab stay when something else is changed, and the preview shows them", async () => {
  const { writes } = await openTheme({ brandGrade: LAB });
  const ofLab = squares();
  // Only the link is edited, so the seed still equals the stored one and the whole grade goes
  // along, lab values included.
  await link().fill("https://korvale.example");
  await apply().click();
  await expect
    .poll(() => writes)
    .toEqual([
      [
        "POST /theme",
        { clinicId: "A", palette: "emerald", grade: LAB, korvaleUrl: "https://korvale.example" },
      ],
    ]);
  expect(squares()).toEqual(ofLab);
  // One digit off the stored #4a5fb8 is enough: the grade becomes the bare seed, without the lab
  // values.
  await seed().fill("#4a5fb9");
  expect(squares()).not.toEqual(ofLab);
});

test("what was changed in another window shows when somebody comes back, and is never undone from here", async () => {
  const platform = await openTheme({ brandGrade: LAB });
  platform.clinics = [clinicFixture("A", { palette: "plum", brandGrade: LAB })];
  comeBack();
  await expect.element(button("Plum")).toHaveAttribute("aria-pressed", "true");
  const later = { seed: "#b84a5f", lab: THEME_LAB_PRESETS[1]?.params };
  // Nobody comes back this time, so the form still shows plum. The clinic is read again on
  // applying, and only the edited link is laid over it.
  platform.clinics = [clinicFixture("A", { palette: "sapphire", brandGrade: later })];
  await link().fill("https://korvale.example");
  await apply().click();
  await expect
    .poll(() => platform.writes.at(-1)?.[1])
    .toMatchObject({ palette: "sapphire", grade: later, korvaleUrl: "https://korvale.example" });
  await expect.element(seed()).toHaveValue("#b84a5f");
});

// Each row has a field, texts it must refuse and one it must take. The long link has 8 + 593 = 601
// characters. The right ones are in capitals, which must not matter.
test.each([
  [seed, ["#abcdeg", "#abc", "abcdef"], "#ABCDEF"],
  [link, ["http://korvale.example", "https://a b", `https://${"a".repeat(593)}`], "HTTPS://korvale.example"],
])("what no site can show can't be applied", async (field, wrong, right) => {
  await openTheme();
  for (const text of wrong) {
    await field().fill(text);
    await expect.element(field()).toHaveAttribute("aria-invalid", "true");
    await expect.element(apply()).toBeDisabled();
  }
  await field().fill(right);
  await expect.element(apply()).toBeEnabled();
});

test("an emptied link is sent as none, and one that nobody touched isn't sent", async () => {
  const { writes } = await openTheme({ korvaleUrl: "https://korvale.example" });
  await link().clear();
  await apply().click();
  await expect.poll(() => writes.at(-1)?.[1]).toMatchObject({ korvaleUrl: null });
  // Waits until the sent link is no longer an edit. Otherwise the next write would carry it again.
  await expect.element(apply()).toBeDisabled();
  await button("Plum").click();
  await apply().click();
  await expect.poll(() => writes.at(-1)?.[1]).toEqual({ clinicId: "A", palette: "plum", grade: null });
});

test("an answer changes only the clinic that it was asked for, and what was typed meanwhile stays", async () => {
  const platform = await openTheme();
  // Holds the answer back until the other clinic is open and has a seed typed.
  const saved = Promise.withResolvers<void>();
  const theme = { palette: "emerald", brandGrade: { seed: "#8a1c4a" }, korvaleUrl: null } as const;
  platform.answers["POST /theme"] = async () => {
    await saved.promise;
    platform.clinics = [clinicFixture("A", theme), clinicFixture("B")];
    return json({ ok: true, ...theme });
  };
  await seed().fill("#8a1c4a");
  await apply().click();
  await chooseClinic("B");
  await seed().fill("#123456");
  saved.resolve();
  await expect.element(page.getByText("Tenant theme updated.")).toBeVisible();
  await expect.element(seed()).toHaveValue("#123456");
  await chooseClinic("A");
  await expect.element(seed()).toHaveValue("#8a1c4a");
});

// An answer with the code "invalid" blames the colour, and another failure gets the general text.
// Edits are dropped only after a success, so the seed stays.
test.each([
  [() => json({ error: "invalid" }, 400), "Enter a valid hex color, e.g. #1a2b3c."],
  [() => status(500), "Could not update the theme."],
])("a theme that wasn't stored says why, and stays in the form", async (answer, text) => {
  const platform = await openTheme();
  platform.answers["POST /theme"] = answer;
  await seed().fill("#8a1c4a");
  await apply().click();
  await expect.element(page.getByText(text)).toBeVisible();
  await expect.element(seed()).toHaveValue("#8a1c4a");
  await expect.element(apply()).toBeEnabled();
});

test("a theme whose answer was lost is sent again, and told as stored", async () => {
  const platform = await openTheme();
  let isLost = true;
  // Fails once the way `fetch` does without a network. The button is pressed once and the form
  // catches errors itself, so the second request comes from below the form.
  platform.answers["POST /theme"] = ({ palette }) => {
    if (isLost) {
      isLost = false;
      throw new TypeError("Failed to fetch");
    }
    return json({ ok: true, palette, brandGrade: null, korvaleUrl: null });
  };
  await button("Plum").click();
  await apply().click();
  await expect.element(page.getByText("Tenant theme updated.")).toBeVisible();
});
