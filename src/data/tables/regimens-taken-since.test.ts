/*
 * Checks when the time of a prescribed medicine is over, from when it counts as taken, and what
 * staff read about both. The cases share one line written late in the evening, because days are
 * counted by the clinic's calendar and not in UTC. Durations are typed freely in two languages,
 * and one that isn't fully understood must never end a medicine.
 */
import { expect, test } from "vitest";
import type { Regimen } from "../records/chart.ts";
import { sinceAfter } from "./regimens-taken-since.ts";
import { isTimeOver, sinceText } from "./regimens-time-over.ts";

const ZONE = "Asia/Baghdad";
const JUNE = "2025-06-01T20:00:00.000Z";

/** In Baghdad, it was written on 1 June at 11 p.m. */
const line = { since: JUNE, duration: "5 days", prn: false, frequencyText: "", status: "active" } as Regimen;

/** The first day of the clinic on which the time is over; null when it isn't after a year. */
function overOn(regimen: Partial<Regimen>): string | null {
  // 9:00 UTC is noon in Baghdad, so the UTC date that is returned below is also the clinic's date.
  const days = Array.from({ length: 366 }, (_, day) => new Date(Date.UTC(2025, 5, 1 + day, 9)));
  const day = days.find((noon) => isTimeOver({ ...line, ...regimen }, ZONE, noon));
  return day?.toISOString().slice(0, 10) ?? null;
}

// The first day isn't counted, and the time is over only once the last day has passed: 5 days from
// 1 June last through 6 June, so they are over on the 7th. A range counts with its longer end,
// even when typed as "7 - 5 days", and a month as 31 days, hence 3 July. Further words after a
// length, or a number word that isn't known, give no end at all.
test.each([
  [["5 days", " 5 Days ", "5days", "٥ أيام", "5 ايّام", "5 days.", "٥ ايام،"], "2025-06-07"],
  [["for 5 days", "For five days", "x 5 days", "x5 days", "× ٥ أيام", "3-5 days"], "2025-06-07"],
  [["لمدة ٥ أيام", "لمده 5 ايام", "لمدّة خمسة أيام", "خمسة أيام", "خمس ايام", "٣ الى ٥ أيام"], "2025-06-07"],
  [["24 hours", "1 day", "يوم", "يوم واحد"], "2025-06-03"],
  [["يومين", "يومان", "48 ساعة"], "2025-06-04"],
  [["1 week", "أسبوع", "7 أيام", "لمدة أسبوع"], "2025-06-09"],
  [["5-7 days", "5–7 days", "for 5 to 7 days", "five to seven days", "7 - 5 days"], "2025-06-09"],
  [["٥ - ٧ أيام", "٥-٧ ايام", "٥ـ٧ ايام", "٥ الى ٧ ايام", "لمدة خمسة إلى سبعة أيام"], "2025-06-09"],
  [["10 days", "ten days", "عشرة أيام", "لمدة ٧ - ١٠ أيام"], "2025-06-12"],
  [["أسبوعين", "2 weeks", "14 يوماً"], "2025-06-16"],
  [["1 month", "شهر"], "2025-07-03"],
  [["", "days", "5", "5-7", "for", "x", "until finished", "forever", "2 x 5 days", "5.5 days"], null],
  [["5 days then as needed", "for 5 days, then 3 days", "5-7 days or longer", "about five days"], null],
  [["fifteen days", "fourteen days", "sixty days", "five or six days", "five days a month"], null],
  [["٥ أيام ثم عند الحاجة", "لمدة ٥ أيام عند اللزوم", "خمسة أيام بعد الخلع", "٥ أيام كل شهر"], null],
  [["خمسة عشر يوماً", "خمسة وعشرين يوم", "من ٥ إلى ٧ أيام أو أكثر", "عند اللزوم"], null],
])("%j are over on %j", (durations, day) => {
  // Comparing whole lists makes a failure show which spelling went wrong.
  expect(durations.map((duration) => overOn({ duration }))).toEqual(durations.map(() => day));
});

test("a medicine that is taken as needed is never over, and neither is one of which nobody knows the beginning", () => {
  expect(overOn({ prn: true })).toBe(null);
  // Free text that says "as needed" has the same effect as the tick, in either Arabic wording.
  expect(overOn({ frequency: "OTHER", frequencyText: "حبة عند الحاجة" })).toBe(null);
  expect(overOn({ frequency: "OTHER", frequencyText: "حبة عند اللزوم" })).toBe(null);
  expect(overOn({ since: "" })).toBe(null);
});

test("a medicine without a noted beginning is taken since its last change", () => {
  // The field is taken out altogether, unlike the empty beginning above, which stands for an
  // unknown one and doesn't fall back on the last change.
  const { since: _, ...old } = line;
  expect(isTimeOver({ ...old, updatedAt: JUNE }, ZONE, "2025-06-07T09:00:00Z")).toBe(true);
  // Counted from 5 June, the five days last through the 10th.
  expect(isTimeOver({ ...old, updatedAt: "2025-06-05T09:00:00Z" }, ZONE, "2025-06-07T09:00:00Z")).toBe(false);
});

const NOW = "2025-08-01T09:00:00.000Z";

// A new medicine, strength or duration starts the count again, and so does taking up a completed
// line. Other case or spaces in the duration, notes, sharing, stopping and a return from the
// archive keep the old beginning.
test.each<[Partial<Regimen>, Partial<Regimen>, string]>([
  [{}, { duration: "7 days" }, NOW],
  [{}, { strength: "1 g" }, NOW],
  [{}, { drugName: "Azithromycin" }, NOW],
  [{ status: "completed" }, { status: "active" }, NOW],
  [{}, { duration: "5 Days ", status: "active" }, JUNE],
  [{}, { notes: "Ask again", instructions: "With water", shareToPatient: true }, JUNE],
  [{}, { status: "stopped" }, JUNE],
  [{ archivedAt: NOW }, { archivedAt: null }, JUNE],
])("%j that becomes %j is taken since %j", (before, changes, since) => {
  expect(sinceAfter({ ...line, ...before }, changes, NOW)).toBe(since);
});

test("staff read on which of the clinic's days a medicine was started, and whether its time is over", () => {
  // 22:00 UTC is 1 a.m. on the next day in Baghdad, so "05" means 6 June there, the last day of
  // the five, and "06" means the 7th, when they are over.
  const on = (day: string, given: Partial<Regimen> = {}, lang: "en" | "ar" = "en") =>
    sinceText({ ...line, ...given }, lang, ZONE, `2025-06-${day}T22:00:00Z`);
  expect(on("05")).toBe("since 01/06/2025");
  expect(on("06")).toBe("started 01/06/2025, duration over");
  expect(on("06", {}, "ar")).toBe("بدأ في 01/06/2025 وانتهت مدته");
  // A stopped medicine isn't said to be over, though its days have passed.
  expect(on("06", { status: "stopped" })).toBe("started 01/06/2025");
  // The beginning is shown by the clinic's calendar too: late on 6 June in UTC is already the 7th.
  expect(on("06", { since: "2025-06-06T22:00:00Z" }, "ar")).toBe("منذ 07/06/2025");
  expect(on("06", { since: "" })).toBe("");
});
