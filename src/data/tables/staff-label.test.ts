/*
 * Runs staffLabel over names in both languages, checking that surrounding blanks are trimmed and
 * that the other language steps in before the dash does.
 */
import { expect, test } from "vitest";
import { staffLabel } from "./staff-label.ts";

test.each([
  [{ fullName: "Rand", fullNameAr: " رند " }, true, "رند"],
  [{ fullName: "Rand", fullNameAr: "رند" }, false, "Rand"],
  [{ fullName: "Rand", fullNameAr: "  " }, true, "Rand"],
  [{ fullNameAr: "رند" }, false, "رند"],
  [{ fullName: " ", fullNameAr: "" }, false, "—"],
  [null, true, "—"],
])("the name of %j, with Arabic %s, is %s", (member, isAr, label) => {
  expect(staffLabel(member, isAr)).toBe(label);
});
