/*
 * Checks what `reportRow` makes of one base report, of which a case replaces a few fields. The
 * first test covers the name and the file name, the second the size and the day that stand under
 * them.
 */
import { expect, test } from "vitest";
import type { SharedReport } from "../../data/records/portal.ts";
import { reportRow } from "./report-rows.ts";

/**
 * The hour is late on 1 May in UTC and already 2 May in the default clinic's zone, so the two can
 * be told apart.
 */
const report: SharedReport = {
  id: "m1",
  type: "diagnostic",
  contentType: "image/jpeg",
  caption: "",
  captionAr: "",
  createdAt: "2025-05-01T22:30:00.000Z",
  bytes: 1536,
  url: "/api/portal/media/m1/file",
};

test.each<[Partial<SharedReport>, boolean, string, string]>([
  [{}, false, "Diagnostic image — JPEG", "Diagnostic image — JPEG-2025-05-01"],
  [{ contentType: "image/unheard-of" }, false, "Diagnostic image", "Diagnostic image-2025-05-01"],
  [{ type: "attachment", contentType: null }, true, "ملف تشخيصي", "ملف تشخيصي-2025-05-01"],
  [{ type: "pdf" }, false, "Report", "Report-2025-05-01"],
  [{ caption: "Scan" }, true, "Scan", "Scan"],
  [{ caption: "Scan", captionAr: "أشعة" }, true, "أشعة", "أشعة"],
])("report %j, in Arabic: %j", (given, isAr, name, fileName) => {
  expect(reportRow({ ...report, ...given }, isAr)).toMatchObject({ name, fileName });
});

test("size and day stand under the name; the day is the clinic's", () => {
  // The first detail is the kind, which the cases above cover.
  expect(reportRow(report, false).details.slice(1)).toEqual(["2 KB", "2 May 2025"]);
  expect(reportRow(report, false, "UTC").details[2]).toBe("1 May 2025");
  // The month is called as in Iraq, like in the other dates on this page.
  expect(reportRow(report, true).details.slice(1)).toEqual(["٢ كيلوبايت", "٢ أيار ٢٠٢٥"]);
  // There is no month 13, so the text's first ten characters are shown.
  expect(reportRow({ ...report, createdAt: "2025-13-45T" }, false).details[2]).toBe("2025-13-45");
});
