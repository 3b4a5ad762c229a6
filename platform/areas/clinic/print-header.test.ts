/*
 * Checks the head of the papers in two ways: the route that reads and writes it, and how it
 * follows the texts on the clinic's site. Each row of the table puts a text on the site, gives the
 * papers theirs, replays the later site texts in order and compares what the papers end up with.
 * The order matters, because each change is judged by the site's text before it.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";

const path = "/api/staff/rx-brand";

test("the head of the papers is blank until an editor writes it, and is one clinic's own", async () => {
  const { as } = openClinic();
  const blank = (await as("reception")("GET", path)).body;
  expect(blank).toMatchObject({ name: "", addressAr: "", rxNextVisitDefault: "", logoMediaId: "" });
  // The city comes from the clinic's own record and not from the form, so it is there before
  // anyone writes.
  expect(blank.cityAr).toBeTruthy();

  const form = {
    name: " Nakhla ",
    nameAr: "النخلة",
    phone: "0770 123 4567",
    logoMediaId: "forged",
    city: "Nowhere",
  };
  const saved = (await as("owner")("PATCH", path, form)).body;
  // The name is trimmed. `logoMediaId` and `city` are no fields of the form, so they are dropped
  // without a refusal and keep their former values.
  expect(saved).toEqual({ ...blank, name: "Nakhla", nameAr: "النخلة", phone: "0770 123 4567" });
  expect((await as("dentist")("GET", path)).body).toEqual(saved);
  expect((await as("secondOwner")("GET", path)).body.name).toBe("");
  expect((await as("dentist")("PATCH", path, { name: "Mine" })).status).toBe(403);
});

/**
 * Three different numbers. The rows also write them with a country code, in Arabic digits or with
 * other spacing, since papers count as having the clinic's number however it is written.
 */
const A = "0770 111 2233";
const B = "0780 111 2233";
const C = "07501112233";

/** `clinic` is what stands on its site, one after the other. */
test.each<[what: string, field: string, onPapers: string, clinic: string[], then: string]>([
  [
    "the same email",
    "email",
    "old@clinic.example",
    ["old@clinic.example", "new@clinic.example"],
    "new@clinic.example",
  ],
  [
    "an email of their own",
    "email",
    "bills@clinic.example",
    ["old@clinic.example", "new@clinic.example"],
    "bills@clinic.example",
  ],
  [
    "the same address in one line",
    "addressAr",
    "شارع ١٤ رمضان المنصور",
    ["شارع ١٤ رمضان\nالمنصور", "شارع فلسطين\nبغداد"],
    "شارع فلسطين بغداد",
  ],
  ["no address", "addressEn", "", ["", "14 Ramadan Street"], ""],
  ["the same number with the country code", "phone", "+964 770 111 2233", [A, C], C],
  ["the same number in Arabic digits", "phone", "٠٧٧٠١١١٢٢٣٣", [A, `${C} - ${B}`], `${C} - ${B}`],
  [
    "the number that is only written in another way",
    "phone",
    "+964 770 111 2233",
    [A, "07701112233"],
    "+964 770 111 2233",
  ],
  ["another number", "phone", B, [A, C], B],
  ["no number", "phone", "", ["", A], ""],
  ["the number beside one of their own", "phone", `${A} / ${B}`, [A, C], `${C} / ${B}`],
  ["only the first of two numbers", "phone", A, [`${A} - ${B}`, `${C} - ${B}`], C],
  [
    "the same two numbers, of which the second is changed",
    "phone",
    `+964 770 111 2233 / ${B}`,
    [`${A} - ${B}`, `${A} - ${C}`],
    `${A} - ${C}`,
  ],
  [
    "two landlines that are others than the clinic's",
    "phone",
    "01 555 1234 / 01 555 9876",
    ["01 777 1234 / 01 777 9876", C],
    "01 555 1234 / 01 555 9876",
  ],
  ["a number that the clinic takes and gives back", "phone", C, [A, "0750 111 2233", A], C],
  ["a number that the clinic removes", "phone", "+964 770 111 2233", [A, ""], "+964 770 111 2233"],
  ["a number that the clinic removes before it has a new one", "phone", "+964 770 111 2233", [A, "", C], C],
  ["another number than the clinic removes", "phone", B, [A, "", C], B],
  [
    "an address that the clinic removes and brings back",
    "addressEn",
    "Old St",
    ["Old St", "", "Old St"],
    "Old St",
  ],
])("papers with %s", async (_what, field, onPapers, clinic, then) => {
  const { as } = openClinic();
  const owner = as("owner");
  const [first, ...later] = clinic;
  const onSite = (text = "") => owner("PATCH", "/api/staff/site-content/brand", { [field]: text });
  await onSite(first);
  // Fields left out of this form become empty, so the website goes in the same call. It must
  // survive the later changes, which write the whole head back.
  await owner("PATCH", path, { [field]: onPapers, website: "https://clinic.example" });
  // Example: the site has A and the papers C. When the site takes C, the papers' text is noted as
  // their own beside A. When the site returns to A, that note matches and is deleted, so the
  // papers still show C. Without the note they would have followed the clinic to A.
  for (const text of later) expect((await onSite(text)).status).toBe(200);
  expect((await owner("GET", path)).body).toMatchObject({ [field]: then, website: "https://clinic.example" });
});
