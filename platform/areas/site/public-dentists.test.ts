/*
 * Checks that people on the public site become bookable through their names alone. Each test puts
 * colleagues on the site who are joined to nobody, then adds, revokes or renames seats and edits
 * pages as the owner. It ends in what visitors get: one `bookable` flag for each colleague, in the
 * order in which `openTeam` got them. The requests must be awaited one by one, since each join
 * starts from the joins that the last one left.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putColleague } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";

const path = "/api/staff/seats";

/** Each colleague of the public site by their names in English and Arabic. Nobody treats patients under these yet. */
function openTeam(...colleagues: [string, string][]) {
  const { as, ask, platform } = openClinic();
  // Everybody starts without a seat, so a flag that turns true later comes from the joining and
  // not from the fixture.
  for (const [nameEn, nameAr] of colleagues) putColleague(platform, { staffId: null, nameEn, nameAr });
  const owner = as("owner");
  return {
    owner,
    platform,
    add: async (fullName: string, role = "clinician"): Promise<string> => {
      // The random address lets one test add several people, even two of the same name.
      const person = {
        email: `${crypto.randomUUID()}@clinic.example`,
        password: "Harbour 34",
        role,
        fullName,
      };
      return (await owner("POST", path, person)).body.id;
    },
    bookable: async (): Promise<boolean[]> =>
      (await ask("GET", "/api/site/team")).body.members.map((one: { bookable: boolean }) => one.bookable),
  };
}

const ahmed: [string, string] = ["Dr. Ahmed Al-Rubaie", "د. أحمد الربيعي"];

// Each row has the name of the new seat, the colleagues on the site and the flags expected. Names
// must agree as a whole once titles and spelling are levelled, so " dr ahmed  al rubaie" finds
// "Dr. Ahmed Al-Rubaie" but not "Dr. Ahmed". With two pages of one name neither is joined, because
// nothing tells which is meant.
test.each<[string, [string, string][], boolean[]]>([
  [" dr ahmed  al rubaie", [ahmed, ["Dr. Ahmed", "د. أحمد"]], [true, false]],
  ["احمد الربيعى", [ahmed], [true]],
  ["الدكتور أحمد الربيعي", [ahmed], [true]],
  ["د/أحمد الربيعي", [ahmed], [true]],
  ["أ.م.د. أحمد الربيعي", [ahmed], [true]],
  ["Prof. Dr. Ahmed Al-Rubaie", [ahmed], [true]],
  ["Dr. Ahmed Al-Rubaie", [ahmed, ahmed], [false, false]],
  ["Dr. Ali", [ahmed, ["", ""]], [false, false]],
])("the new dentist “%s” can be booked as the one colleague of this name", async (name, team, expected) => {
  const { add, bookable } = openTeam(...team);
  await add(name);
  expect(await bookable()).toEqual(expected);
});

test("a dentist can be booked until they leave, and again when they come back", async () => {
  const { owner, add, bookable, platform } = openTeam(ahmed);
  const first = await add(ahmed[0]);
  const revoke = (id: string) => owner("PATCH", `${path}/${id}`, { action: "revoke" });
  await revoke(first);
  expect(await bookable()).toEqual([false]);
  // This seat has the Arabic name where the first had the English one. Either name of a seat may
  // agree with either name of a page. The revoked seat is no candidate any more, so just one is
  // left.
  const second = await add(ahmed[1]);
  expect(await bookable()).toEqual([true]);
  expect(platform.store.get("select staffId from siteTeam")).toEqual({ staffId: second });
});

test("a namesake doesn't take over the patients of a dentist who leaves", async () => {
  const { owner, add, bookable } = openTeam(ahmed);
  const first = await add(ahmed[0]);
  const namesake = await add("Ahmed Al-Rubaie");
  // The page is free now and the namesake is the only candidate, but the change concerns neither
  // the namesake nor, by its own id, the page.
  await owner("PATCH", `${path}/${first}`, { action: "revoke" });
  // A specialty, a newcomer of another name and a new biography are no reason to join the namesake
  // either.
  await owner("PATCH", `/api/staff/staff/${namesake}`, { specialty: "Orthodontics" });
  await add("Dr. Muna");
  const [{ id }] = (await owner("GET", "/api/staff/site-content/team")).body;
  await owner("PATCH", `/api/staff/site-content/team/${id}`, { bioEn: "Ahmed has left us." });
  expect(await bookable()).toEqual([false]);
});

test("so can a colleague who becomes a dentist, or gets the name that patients know", async () => {
  const { owner, add, bookable } = openTeam(ahmed, ["Dr. Muna", "د. منى"]);
  const reception = await add("Ahmed Al-Rubaie", "receptionist");
  expect(await bookable()).toEqual([false, false]);
  await owner("PATCH", `${path}/${reception}`, { action: "reassign", role: "clinician" });
  // One agreeing name is enough: only the Arabic one changes here.
  await owner("PATCH", `/api/staff/staff/${seats.dentist.id}`, { fullNameAr: "منى" });
  expect(await bookable()).toEqual([true, true]);
});

test("a new page about a dentist takes the place of the old one", async () => {
  const { owner, add, bookable } = openTeam(ahmed);
  await add(ahmed[0]);
  const site = "/api/staff/site-content/team";
  const [old] = (await owner("GET", site)).body;
  const { id } = (await owner("POST", site, { nameEn: ahmed[0] })).body;
  await owner("PATCH", `${site}/${id}`, { published: true });
  // The dentist still has the old page, so a second one under the same name gets nobody.
  expect(await bookable()).toEqual([true, false]);
  // The change names the old page only. Its `staffId` leads to the dentist, who counts as changed
  // too and can move to the new page.
  await owner("PATCH", `${site}/${old.id}`, { published: false });
  expect(await bookable()).toEqual([true]);
  await owner("PATCH", `${site}/${old.id}`, { published: true });
  await owner("PATCH", `${site}/${id}`, { archived: true });
  expect(await bookable()).toEqual([true]);
});

test("nobody books a dentist under a name that their page has now, once they have another page", async () => {
  const { owner, add, bookable } = openTeam(ahmed);
  await add(ahmed[0]);
  const site = "/api/staff/site-content/team";
  const [old] = (await owner("GET", site)).body;
  // A new name alone doesn't part the page from its dentist, as no colleague is called Muna and no
  // other page has the old name yet.
  await owner("PATCH", `${site}/${old.id}`, { nameEn: "Dr. Muna", nameAr: "د. منى" });
  const { id } = (await owner("POST", site, { nameEn: ahmed[0] })).body;
  // Now a free page has the dentist's name, so the renamed page loses them and this one gets them
  // in the same run.
  await owner("PATCH", `${site}/${id}`, { published: true });
  expect(await bookable()).toEqual([false, true]);
  await add("Muna");
  expect(await bookable()).toEqual([true, true]);
});

test.each([
  ["before their predecessor leaves", ["add", "revoke"]],
  ["after their predecessor has left", ["revoke", "add"]],
])(
  "a dentist who comes %s can be booked on the same page, at any hour and for anything",
  async (_, steps) => {
    const { owner, add, platform, bookable } = openTeam(ahmed);
    const first = await add(ahmed[0]);
    const [{ id }] = (await owner("GET", "/api/staff/site-content/team")).body;
    // These belong to the first dentist. The successor must not inherit them, or patients could
    // book only implants with them.
    const own = { serviceIds: ["implants"], availability: { days: {} } };
    platform.store.update("siteTeam", id, own);
    await owner("PATCH", `/api/staff/site-content/team/${id}`, { nameEn: "Dr. Muna", nameAr: "د. منى" });
    let second = "";
    for (const step of steps) {
      if (step === "add") second = await add("Muna");
      else await owner("PATCH", `${path}/${first}`, { action: "revoke" });
    }
    expect(await bookable()).toEqual([true]);
    expect(platform.store.get("select staffId, serviceIds, availability from siteTeam")).toEqual({
      ...{ staffId: second, serviceIds: null, availability: null },
    });
  },
);
