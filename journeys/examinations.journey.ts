// Dentists write what they find into a patient's examinations.
import { demoPatients } from "../platform/seed/patients.ts";
import { expect, openAs, test } from "./clinic.ts";

const { id } = demoPatients.sara;
const BASELINE = `/patients/${id}/baseline`;

// The dentist's page is loaded before the colleague writes, so it saves from an outdated copy.
// Saving one finding must not put that copy in place of the whole record.
test("a dentist adds a finding to those of a colleague, and begins the next visit's examination", async ({
  page,
  clinic,
}) => {
  await openAs(page, "dentist", `/app/profiles?id=${id}&section=sp:ortho`);
  const overjet = page.getByRole("button", { name: "تعديل: البروز الأفقي" });
  await expect(overjet).toHaveText("4 mm");

  const { specialty } = await clinic.ask("owner", "GET", BASELINE);
  specialty.perio = { recession: "41: 2 mm" };
  // Sends back all specialties with the new one added, after the page has already read them.
  await clinic.ask("owner", "PATCH", BASELINE, { specialty });
  await overjet.click();
  await page.getByRole("textbox", { name: "البروز الأفقي" }).fill("7 mm");
  await page.getByRole("button", { name: "حفظ" }).click();
  await expect(overjet).toHaveText("7 mm");

  // Reception opens today's visit while the chart is open.
  await clinic.ask("owner", "POST", `/patients/${id}/visits`, { visitType: "follow_up" });
  const { length } = await clinic.ask("dentist", "GET", `/patients/${id}/visits`);
  // With more than two visits, the visit's number can't be confused with the 2 in `ortho::v2`,
  // which counts the copies of the section.
  expect(length).toBeGreaterThan(2);
  await page.locator("[data-sp=ortho]").getByRole("button", { name: "نسخ القسم لزيارة جديدة" }).click();
  await expect(page.getByRole("button", { name: `تعديل: زيارة ${length}` })).toBeVisible();
  // Compares everything: the colleague's finding stays, `overjet` alone changes in the first
  // section, and the new one holds just its visit, such as "3" when there are three.
  expect((await clinic.ask("dentist", "GET", BASELINE)).specialty).toEqual({
    ...specialty,
    ortho: { ...specialty.ortho, overjet: "7 mm" },
    "ortho::v2": { _visit: `${length}` },
  });
});
