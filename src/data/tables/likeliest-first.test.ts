/*
 * Checks the order in which files are offered for a booked name, and when a file counts as
 * somebody else's. The order rests on nearness, then on names in common, then on the newest file,
 * so the cases set these against each other. The names in them vary in script, spelling and
 * length.
 */
import { expect, test } from "vitest";
import { isNamedOtherwise, likeliestFirst } from "./likeliest-first.ts";

// A family that shares a phone, the newest file last.
const family = [
  ["Zainab Kadhim Abbas", "زينب كاظم عباس"],
  ["Hasan Ali Kadhim", "حسن علي كاظم"],
  ["Zainab Hasan Ali", "زينب حسن علي"],
  ["", "نور الدين حسن"],
  ["Rand", ""],
].map(([fullName = "", fullNameAr = ""], month) => ({
  ...{ fullName, fullNameAr },
  createdAt: `2025-0${month + 1}-01T09:00:00.000Z`,
}));

test.each([
  ["the same whole name, however it is written", "زينب  كاظم عبّاس", "زينب كاظم عباس"],
  ["names that agree, the newest of them", "Zainab", "زينب حسن علي"],
  ["names that agree before a mere first name", "Zainab Kadhim", "زينب كاظم عباس"],
  ["the same first name before another in common", "زينب علي كاظم", "زينب حسن علي"],
  ["another name in common", "Ahmed Abbas", "زينب كاظم عباس"],
  ["nobody's name, so the newest file", "Omar", "Rand"],
  ["not half of a name that is one, but the same father", "نور علي", "حسن علي كاظم"],
])("the likeliest file has %s", (_what, name, expected) => {
  const [first] = likeliestFirst({ name, nameAr: "" }, family);
  // The file of Rand has no Arabic name, so its Latin one identifies it.
  expect(first?.fullNameAr || first?.fullName).toBe(expected);
});

test.each([
  ["زينب كاظم", ["زينب كاظم عباس", "زينب"]],
  ["Zainab Kadhim", ["زينب كاظم عباس", "زينب"]],
  ["زينب", ["زينب", "زينب كاظم عباس"]],
  ["زينب حسن", ["زينب", "زينب كاظم عباس"]],
  // However her names are spelled, and without her father's.
  ["زينب كاضم", ["زينب كاظم عباس", "زينب"]],
  ["Zainab Kadhum", ["زينب كاظم عباس", "زينب"]],
  ["زينب عباس", ["زينب كاظم عباس", "زينب"]],
])("of a grandmother and a baby with her name, a booking of %s is offered %j", (name, expected) => {
  // This file is the newest, so where the grandmother comes first, the date can't be the reason.
  const baby = { fullName: "Zainab", fullNameAr: "زينب", createdAt: "2025-09-01T09:00:00.000Z" };
  const files = [baby, ...family.slice(0, 1)];
  expect(likeliestFirst({ name, nameAr: "" }, files).map((file) => file.fullNameAr)).toEqual(expected);
});

test("a woman is offered her own file before that of a niece who has her father's name too", () => {
  const niece = { fullName: "", fullNameAr: "زينب علي كاظم", createdAt: "2025-09-01T09:00:00.000Z" };
  // The niece is both first in the list and newest, yet loses. Names in the same place count
  // twice: the booking's two names score 2 + 2 = 4 with `family[0]`, but 2 + 1 = 3 with the niece,
  // whose second name is another.
  const [first] = likeliestFirst({ name: "زينب كاظم", nameAr: "" }, [niece, ...family]);
  expect(first).toBe(family[0]);
});

// True needs a distance above 2. The same first name with no further one shared gives 3, with some
// shared 2, and with all of the shorter name's shared 1.
test.each([
  ["رضيع زينب", "زينب كاظم عباس", true],
  ["محمد", "هدى سلمان", true],
  // A child is called after their father.
  ["علي حسن", "حسن كاظم", true],
  ["زهراء مرتضى علي", "زهراء قاسم عبود", true],
  ["علي حسين علي", "علي كاظم", true],
  ["Zahra M. Ali", "Zahra Qasim Abboud", true],
  ["زهراء مرتضى علي", "زهراء علي", false],
  ["Zahra M. Kadhim", "Zahra Murtadha Ali", false],
  ["م. علي حسن", "علي حسن كاظم", false],
  ["زينب", "زينب كاظم عباس", false],
  // One person, spelled in two ways.
  ["زهرا علاء", "زهراء علا حسن", false],
  ["زينب ربيعي", "زينب كاظم الربيعي", false],
  ["Zahra Kadhum", "Zahraa Kadhim Ali", false],
  ["Mohamed Hussein", "Muhammad Husain Ali", false],
  // Twins.
  ["Hasan Ali", "Husain Ali", true],
  ["حسن علي", "حسين علي", true],
  ["Ali Hasan", "Ali H. Kadhim", false],
  ["Omar Khalid", "عمر خالد", false],
])("a booking of %s, and the file of %s: has it another name? %s", (name, fullNameAr, expected) => {
  // Latin names go into the Arabic field too: the script is told by the letters, not by the field.
  expect(isNamedOtherwise({ name, nameAr: "" }, { fullName: "", fullNameAr })).toBe(expected);
});
