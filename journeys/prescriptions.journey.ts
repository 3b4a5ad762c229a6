// A dentist records an allergy at the same time as a colleague, prescribes, and stops the medicine when there is no network.
import { putPatient } from "../platform/records-fixture.ts";
import { expect, openAs, test } from "./clinic.ts";
import { cutNetwork, isKept, joinNetwork, SENT_BY, sessionIsKept, syncChip, writesOf } from "./network.ts";

test.use({ viewport: { width: 390, height: 844 } });

test("two people's allergies both warn on the whole chart, and a medicine is shown to the patient and stopped", async ({
  page,
  context,
  clinic,
}) => {
  const id = putPatient(clinic.platform, { fullNameAr: "نور عادل" });
  // Asks the clinic itself, so what is stored is checked apart from what the dentist's page shows.
  const allergies = async () => (await clinic.ask("owner", "GET", `/patients/${id}/baseline`)).drugAllergy;
  await openAs(page, "dentist", "/app");
  await sessionIsKept(page);
  await page.goto(`/app/profiles?id=${id}&section=advice`);
  const banner = page.getByRole("region", { name: "حساسية دوائية" });
  // With nothing recorded, the banner warns not to take that as the absence of an allergy.
  await expect(banner).toContainText("لا تفترض عدمها");
  await banner.getByRole("button", { name: "تعديل ملاحظة الحساسية" }).click();
  await banner.getByRole("textbox").fill("لاتكس");
  // The colleague saves while the dentist's editor is open with another text. The dentist's save
  // then loses neither: the dentist's text comes first, the colleague's on the next line, and the
  // editor stays open until a second save.
  await clinic.ask("owner", "PATCH", `/patients/${id}/baseline`, { drugAllergy: "البنسلين" });
  await banner.getByRole("button", { name: "حفظ" }).click();
  await expect(banner.getByRole("alert")).toContainText("حُفظ النصّان");
  await expect(banner.getByRole("textbox")).toHaveValue("لاتكس\nالبنسلين");
  expect(await allergies()).toBe("لاتكس\nالبنسلين");
  await banner.getByRole("button", { name: "حفظ" }).click();
  await expect(banner.getByRole("textbox")).toHaveCount(0);
  await expect(banner).toContainText("لا تصف أموكسيسيلين");
  await expect(page.getByRole("checkbox", { name: /شريط الحساسية/ })).toHaveCount(0);

  await page.getByRole("button", { name: "+ إضافة دواء" }).click();
  await page.getByRole("textbox", { name: "الدواء", exact: true }).fill("Clindamycin");
  await page.getByRole("textbox", { name: "ملاحظة للطاقم" }).fill("بسبب الحساسية");
  await page.getByRole("button", { name: "حفظ الدواء" }).click();
  const line = page.getByRole("listitem").filter({ hasText: "Clindamycin" });
  // The button is named after the present state, and a press turns it from hidden to visible for
  // the patient.
  await line.getByRole("button", { name: "مخفي" }).click();
  await expect(line.getByRole("button", { name: "ظاهر للمريض" })).toBeVisible();

  await isKept(page, "getRegimens");
  // Counts the requests so far, so that the last check sees only the writes made after this.
  const before = (await clinic.requests("/api/staff/")).length;
  await cutNetwork(context);
  // The row shows the new status while the network is still away, and the chip counts one waiting
  // change.
  await line.getByRole("combobox").selectOption("موقوف");
  await expect(line).toHaveAttribute("data-rx-status", "stopped");
  await expect(syncChip(page)).toContainText("1");
  await joinNetwork(context);
  await expect(syncChip(page)).toBeHidden(SENT_BY);
  const [regimen, ...others] = await clinic.ask("dentist", "GET", `/regimens?patientId=${id}`);
  expect(regimen).toMatchObject({ drugName: "Clindamycin", status: "stopped", shareToPatient: true });
  expect(others).toEqual([]);
  // One change made offline must arrive as exactly one PATCH, neither lost nor sent twice.
  expect(await writesOf(clinic, before)).toEqual([`PATCH /regimens/${regimen.id} 200`]);
});
