// Films that staff add to a patient's album. The clinic makes them smaller while everybody goes on with their work.
import { statSync } from "node:fs";
import { makeFilm, times } from "../platform/areas/media/films/film-fixture.ts";
import { demoPatients } from "../platform/seed/patients.ts";
import type { MediaItem } from "../src/data/records/media.ts";
import { formatBytes } from "../src/data/tables/sizes.ts";
import { expect, signIn, test } from "./clinic.ts";
import { OwnClinic } from "./restartable.ts";

const { mustafa, ahmed } = demoPatients;

test("a film becomes smaller while the dentist goes on with the next patient", async ({ page }) => {
  // The other journeys' clinic keeps files in memory, where the program that makes films smaller can't read them.
  await using clinic = await OwnClinic.open();
  const film = await makeFilm(test.info().outputPath("bite.mp4"), {
    ...{ width: 320, height: 240, sound: null },
    // Longer than one section.
    pictures: times(14, 1 / 5),
  });
  await signIn(page, "dentist", clinic.url);
  await page.goto(`${clinic.url}/app/profiles?id=${mustafa.id}`);
  const album = page.getByRole("button", { name: "ألبوم الوسائط" });
  await album.click();
  await page.locator("input[type=file]").setInputFiles(film);
  const card = page.getByRole("group", { name: "bite.mp4" });
  await card.getByRole("button", { name: "تحسين" }).click();
  await card.getByRole("button", { name: "480p" }).click();
  await card.getByRole("checkbox", { name: "تقسيم إلى مقاطع" }).check();
  await card.getByRole("button", { name: "رفع" }).click();
  await expect(card).toContainText("جارٍ المعالجة…");

  await page.keyboard.press("Escape");
  await page.evaluate((id) => history.pushState(null, "", `/app/profiles?id=${id}`), ahmed.id);
  await expect(page.getByRole("heading", { name: ahmed.fullNameAr })).toBeVisible();
  await page.goto(`${clinic.url}/app/profiles?id=${mustafa.id}`);
  await album.click();
  const stored = page.locator("[data-media-card]", { hasText: "فيديو" });
  // Whatever else the computer does goes first.
  await expect(stored).toContainText("مقطع 2", { timeout: 120_000 });

  const { bytes } = clinic.platform.store.get<MediaItem>("select * from media where type = 'video'") ?? {};
  expect(bytes).toBeLessThan(statSync(film).size);
  await expect(stored).toContainText(formatBytes(bytes ?? 0));
});
