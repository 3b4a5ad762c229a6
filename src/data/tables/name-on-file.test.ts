import { expect, test } from "vitest";
import { nameOfOtherFile } from "./name-on-file.ts";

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
