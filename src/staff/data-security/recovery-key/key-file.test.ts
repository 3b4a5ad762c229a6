/*
 * Compares the whole file line by line under a fixed clock, so that a moved or missing line is
 * noticed. The Arabic version is checked only for its line with the day.
 */
import { afterEach, expect, test, vi } from "vitest";
import { dataSecurity as ar } from "../../workspace/dictionary/ar/data-security.ts";
import { dataSecurity as en } from "../../workspace/dictionary/en/data-security.ts";
import { recoveryKeyFileText } from "./key-file.ts";

afterEach(() => vi.useRealTimers());

test("the key's file says what it opens, for which clinic, and on which of the clinic's days it was made", () => {
  // Half past ten in the evening in UTC is 01:30 on the 10th in Baghdad, so a day taken from UTC
  // would be wrong.
  vi.useFakeTimers({ now: new Date("2025-03-09T22:30:00Z"), toFake: ["Date"] });
  const key = { display: "000G-40R4", clinicName: "Nakhla Dental", zone: "Asia/Baghdad" };
  const rule = "=".repeat(60);
  expect(recoveryKeyFileText({ ...key, texts: en }).split("\n")).toEqual([
    rule,
    "TAVRIN — CLINIC ARCHIVE RECOVERY KEY",
    rule,
    "",
    "000G-40R4",
    "",
    "Clinic: Nakhla Dental",
    "Issued: 2025-03-10",
    "format: tvrrk1",
    "",
    en.dsRkFileWhatFor,
    "",
    `* ${en.dsRkPermanent}`,
    `* ${en.dsRkCannot}`,
    "",
    rule,
  ]);
  // The label is translated, but the day keeps the same digits and order.
  expect(recoveryKeyFileText({ ...key, texts: ar })).toContain("\nصدر في: 2025-03-10\n");
});
