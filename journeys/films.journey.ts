// Films that staff add to a patient's album. The clinic makes them smaller while everybody goes on with their work.
import { statSync } from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import os from "node:os";
import { makeFilm, times } from "../platform/areas/media/films/film-fixture.ts";
import { demoPatients } from "../platform/seed/patients.ts";
import type { MediaItem } from "../src/data/records/media.ts";
import { formatBytes } from "../src/data/tables/sizes.ts";
import { expect, signIn, test } from "./clinic.ts";
import { openByLink } from "./records.ts";
import { OwnClinic } from "./restartable.ts";

const { mustafa, ahmed } = demoPatients;
const addressOf = ({ id }: { id: string }) => `/app/profiles?id=${id}`;

// The program that makes films smaller lets all others go first. Beside other journeys, it would take minutes.
os.setPriority = () => {};
syncBuiltinESMExports();

test("a film becomes smaller while the dentist goes on with the next patient", async ({ page }) => {
  // The other journeys' clinic keeps files in memory, where that program can't read them.
  await using clinic = await OwnClinic.open();
  const film = await makeFilm(test.info().outputPath("bite.mp4"), {
    // Longer than one section.
    pictures: times(14, 1 / 5),
    sound: null,
  });
  await signIn(page, "dentist", clinic.url);
  await page.goto(clinic.url + addressOf(mustafa));
  const album = page.getByRole("button", { name: "ألبوم الوسائط" });
  await album.click();
  await page.locator("input[type=file]").setInputFiles(film);
  const card = page.getByRole("group", { name: "bite.mp4" });
  await card.getByRole("button", { name: "تحسين" }).click();
  await card.getByRole("button", { name: "480p" }).click();
  await card.getByRole("checkbox", { name: "تقسيم إلى مقاطع" }).check();
  await card.getByRole("button", { name: "رفع" }).click();

  await page.keyboard.press("Escape");
  for (const next of [ahmed, mustafa]) {
    await openByLink(page, addressOf(next));
    await expect(page.getByRole("heading", { name: next.fullNameAr })).toBeVisible();
  }
  await album.click();
  const stored = page.locator("[data-media-card]", { hasText: "مقطع 2" });
  await expect(stored).toBeVisible({ timeout: 120_000 });

  const { bytes } = clinic.platform.store.get<MediaItem>("select * from media where type = 'video'") ?? {};
  expect(bytes).toBeLessThan(statSync(film).size);
  await expect(stored).toContainText(formatBytes(bytes ?? 0));
});
