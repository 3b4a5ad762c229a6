/*
 * Renames a clinic through the site's brand route and reads the name back from the staff session,
 * the papers, the public site and the activity log. The papers keep a name of their own, so the
 * tests set it through a separate route and check when it follows the clinic's and when it stays.
 * Undoing goes by a row's position in the log, so the order of the requests matters. The other
 * tests cover a name missing in one language, pasted invisible characters and refused names.
 */
import { expect, test } from "vitest";
import { clinicIdentity } from "../../../src/data/tables/clinic-identity.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { clinics } from "../../seed/people.ts";

const path = "/api/staff/site-content/brand";
const { name, nameAr } = clinics.nakhla;

test("the clinic's new name shows everywhere, and the owner can undo it", async () => {
  const { as, ask } = openClinic();
  const [owner, reception] = [as("owner"), as("reception")];
  await owner("PATCH", "/api/staff/rx-brand", { name: "Nakhla Implants", nameAr });
  const shown = async () => {
    const { clinic } = (await reception("GET", "/api/staff/session")).body;
    const papers = (await reception("GET", "/api/staff/rx-brand")).body;
    const site = (await ask("GET", "/api/site/brand")).body;
    return [
      clinic.name,
      clinic.nameAr,
      clinic.initialAr,
      papers.name,
      papers.nameAr,
      site.nameEn,
      site.nameAr,
    ];
  };
  // In the order of `shown`: the session's names and letter, the papers' names, the site's names.
  // The papers differ from the clinic in English only, so a rename in Arabic must reach them and
  // leave "Nakhla Implants" alone.
  const before = [name, nameAr, "ن", "Nakhla Implants", nameAr, name, nameAr];
  expect(await shown()).toEqual(before);

  const given = { nameEn: name, nameAr: " عيادة الرافدين " };
  const renamed = { nameEn: name, nameAr: "عيادة الرافدين" };
  expect((await reception("PATCH", path, given)).body).toMatchObject(renamed);
  // The same names again change nothing: the log below has just one row for the rename.
  expect((await reception("PATCH", path, renamed)).body).toMatchObject(renamed);
  const after = renamed.nameAr;
  // The letter comes from "الرافدين": the word for clinic is dropped, then the article "ال", which
  // leaves "ر".
  expect(await shown()).toEqual([name, after, "ر", "Nakhla Implants", after, name, after]);

  const { rows } = (await owner("GET", "/api/staff/activity")).body;
  const changes = { clinic_name_ar: { before: nameAr, after } };
  // The newest row comes first, so `rows[0]` is the rename, although the letterhead was changed
  // before it.
  expect(rows).toMatchObject([
    { action: "workspace.rename", entityType: "clinic_workspace_setup", changes },
    { action: "workspace.letterhead", entityType: "clinic_settings" },
  ]);
  expect((await owner("POST", `/api/staff/activity/${rows[0].id}/undo`)).status).toBe(200);
  expect(await shown()).toEqual(before);
  const { revisions } = (await owner("GET", "/api/staff/site-content/revisions?entity=brand")).body;
  expect(revisions).toMatchObject([{ summary: ["name_ar"] }, { summary: ["name_ar"] }, { summary: [] }]);
});

test("papers that had a name before the clinic took the same one keep it when that is undone", async () => {
  const { as } = openClinic();
  const owner = as("owner");
  const onPapers = async () => (await owner("GET", "/api/staff/rx-brand")).body.name;
  await owner("PATCH", "/api/staff/rx-brand", { name: "Nakhla Implants", nameAr });
  await owner("PATCH", path, { nameEn: "Nakhla Implants" });
  await owner("PATCH", path, { nameEn: "Rafidain Clinic" });
  expect(await onPapers()).toBe("Rafidain Clinic");
  // The first undo adds a row of its own at the top. That moves the rename to "Nakhla Implants"
  // from position 1 to 2, where the second round finds it. Undoing it gives the clinic its old
  // name back, but the papers had theirs earlier and keep it.
  for (const undone of [0, 2]) {
    const { rows } = (await owner("GET", "/api/staff/activity")).body;
    expect((await owner("POST", `/api/staff/activity/${rows[undone].id}/undo`)).status).toBe(200);
    expect(await onPapers()).toBe("Nakhla Implants");
  }
  // From here on they have the clinic's.
  await owner("PATCH", "/api/staff/rx-brand", { name, nameAr });
  await owner("PATCH", path, { nameAr: "عيادة الرافدين" });
  expect(await onPapers()).toBe(name);
});

test("a clinic that has its name in one language shows it in both", async () => {
  const { as, ask } = openClinic();
  const owner = as("owner");
  expect((await owner("PATCH", path, { nameEn: "" })).body).toMatchObject({ nameEn: "", nameAr });
  const { clinic } = (await owner("GET", "/api/staff/session")).body;
  // With no English name, both letters are taken from the Arabic one.
  expect(clinic).toMatchObject({ name: "", nameAr, initial: "ن", initialAr: "ن" });
  expect((await ask("GET", "/api/site/brand")).body).toMatchObject({ nameEn: "", nameAr, initials: "ن" });
  expect(clinicIdentity(undefined, clinic, false)).toMatchObject({ name: nameAr, otherName: "" });
  // The English name is already empty in the store, and a name that isn't sent stays, so this
  // would leave the clinic with none.
  expect((await owner("PATCH", path, { nameAr: "" })).status).toBe(400);
});

test("the clinic's name and letter are without the invisible characters that come along when it is pasted", async () => {
  const owner = openClinic().as("owner");
  // Direction marks have no width, so a name made of one looks empty and has to count as empty. A
  // mark in front of "عيادة" would also keep that word from being recognised and dropped, and the
  // letter would be wrong.
  const pasted = { nameEn: "\u200e", nameAr: "\u200fعيادة \u200fالرافدين\u200f" };
  expect((await owner("PATCH", path, pasted)).body).toMatchObject({ nameEn: "" });
  const { clinic } = (await owner("GET", "/api/staff/session")).body;
  expect(clinic).toMatchObject({ name: "", initial: "ر", initialAr: "ر" });
  expect((await owner("PATCH", path, { nameAr: "\u200f" })).status).toBe(400);
});

test.each([
  ["dentist", { nameEn: "Mine" }, 403],
  ["owner", { nameEn: " ", nameAr: "" }, 400],
  ["owner", { nameAr: 7 }, 400],
] as const)("%s can't name the clinic %j", async (person, names, status) => {
  const { as } = openClinic();
  expect((await as(person)("PATCH", path, names)).status).toBe(status);
  expect((await as("owner")("GET", "/api/staff/session")).body.clinic).toMatchObject({ name, nameAr });
});
