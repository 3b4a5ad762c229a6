import { expect, test } from "vitest";
import { nameOfOtherFile, withNewName } from "./name-on-file.ts";

const booking = {
  patientId: "ahmed",
  name: "مازن",
  nameAr: "",
  fileName: "Ahmed Ali",
  fileNameAr: "أحمد علي",
};

test.each([
  [booking, "Ahmed Ali", "أحمد علي"],
  [{ ...booking, name: "احمد  على" }, null, null],
  [{ ...booking, fileNameAr: "" }, "Ahmed Ali", "Ahmed Ali"],
  // the platform sends no names where the booking has the very same, and a copy on the device may lack its file by now
  [{ ...booking, fileName: null, fileNameAr: null }, null, null],
  [{ ...booking, patientId: null }, null, null],
])("%j", (booking, english, arabic) => {
  expect([false, true].map((isAr) => nameOfOtherFile(booking, isAr))).toEqual([english, arabic]);
});

test.each([
  [booking, "Noor", "Ahmed Ali"],
  [booking, "أحمد علي", null],
  [{ patientId: "sara", name: "Sara Ali", nameAr: "سارة علي" }, "Sarah Ali", "Sara Ali"],
  [{ patientId: "sara", name: "Sara Ali", nameAr: "سارة علي", fileName: null }, "سارة على", null],
])("with another name, %j still has the file's own: %s", (named, name, other) => {
  expect(nameOfOtherFile({ ...named, ...withNewName(named, name) }, false)).toBe(other);
});
