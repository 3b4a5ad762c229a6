/*
 * Renders the usage page against a stubbed server and checks what stands on screen and which
 * requests went out. Each test fills `server.answers`, keyed by method and path, before it
 * renders, because the page asks for the current month as soon as it mounts. The tests share that
 * server, and `openPage` runs before each of them. They cover answers that come out of order, a
 * failed read followed by a retry, a person who isn't the owner, and the Arabic digits.
 */
import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { noAnswer, openPage, pathOf, refuse, server } from "../../../data/offline/clinic-fixture.ts";
import type { WhatsAppUsage } from "../../../data/records/message-usage.ts";
import { json } from "../../../data/requests/fetch-fixture.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { WhatsAppUsagePage } from "./WhatsAppUsagePage.tsx";

const OWNER = { session: { isSuperAdmin: true } };
const NONE = { attempted: 0, sent: 0, delivered: 0, read: 0, failed: 0 };
const NAMELESS = { fullName: "", fullNameAr: "", specialty: "", specialtyAr: "", avatar: "" };

/**
 * `given` is spread last, so a test names just the fields it cares about. The defaults have no
 * dentists and only zeros, which the page shows as "No outbound messages in this period."
 */
const usage = (given: Partial<WhatsAppUsage> = {}): WhatsAppUsage => ({
  dentists: [],
  totals: NONE,
  unattributed: NONE,
  truncated: false,
  timezone: "Asia/Baghdad",
  fromDayKey: "2025-03-01",
  toDayKey: "2025-03-09",
  ...given,
});
/**
 * Serves both as the key under which an answer is stored and as the text expected in the log, so
 * the two can't drift apart.
 */
const asked = (period: string) => `GET /whatsapp/usage?period=${period}`;
const chip = (name: string) => page.getByRole("button", { name });
/**
 * `mark` is the inside of an attribute selector: a bare name finds the attribute with any value,
 * and `name=value` finds that value.
 */
const shown = (mark: string) => document.querySelector<HTMLElement>(`[${mark}]`);

beforeEach(openPage);

test("the answer for the chosen period is shown, also when an earlier one comes last", async () => {
  // The test holds this answer back and decides itself when it arrives.
  const late = Promise.withResolvers<Response>();
  server.answers[asked("month")] = () => json(usage());
  server.answers[asked("all")] = () => late.promise;
  server.answers[asked("day")] = () => json(usage({ fromDayKey: "2025-03-09" }));
  await renderStaff(<WhatsAppUsagePage />, OWNER);
  await expect.element(page.getByText("· 2025-03-01 → 2025-03-09")).toBeVisible();
  await expect.element(chip("This month")).toHaveAttribute("aria-pressed", "true");
  await expect.element(page.getByText("No outbound messages in this period.")).toBeVisible();

  await chip("All time").click();
  await expect.element(page.getByText("Loading…")).toBeVisible();
  // The totals of the month must not stay under the heading of another period while that one
  // loads.
  expect(shown("data-screen-section=totals")).toBeNull();
  await chip("Today").click();
  const today = page.getByText("· 2025-03-09 → 2025-03-09");
  await expect.element(today).toBeVisible();
  // The late answer differs visibly from today's, with no first day and the mark for a truncated
  // report, so it would show if it replaced the current one.
  late.resolve(json(usage({ fromDayKey: "", truncated: true })));
  await late.promise;
  // Today is chosen already, so this press changes no state and starts no read; the log below
  // still holds three requests.
  await chip("Today").click();
  await expect.element(today).toBeVisible();
  expect(shown("data-wa-truncated")).toBeNull();
  expect(server.log.map(pathOf)).toEqual(["month", "all", "day"].map(asked));
});

// Three kinds of failure must end in the same alert: an error status, no response at all, and a
// readable response whose body is not a report.
test.each([
  ["a refusal", refuse(500)],
  ["no answer", noAnswer],
  ["an answer that is no report", () => json(null)],
])("after %s, the report can be read again", async (_what, answer) => {
  server.answers[asked("month")] = answer;
  await renderStaff(<WhatsAppUsagePage />, OWNER);
  await expect.element(page.getByRole("alert")).toMatchTextContent("Could not load the report.");
  // The answer is exchanged before the press, since Retry asks for the same path again.
  server.answers[asked("month")] = () => json(usage({ truncated: true }));
  await chip("Retry").click();
  await expect.element(page.getByText("the numbers below are incomplete")).toBeVisible();
  // The Retry button disappears together with the alert, so the focus has to land on the chip of
  // the chosen period.
  await expect.element(chip("This month")).toHaveFocus();
});

test("people other than the owner see no report, and nothing is asked", async () => {
  await renderStaff(<WhatsAppUsagePage />);
  await expect.element(page.getByText("This page is for the clinic owner only.")).toBeVisible();
  expect(page.getByRole("button").elements()).toEqual([]);
  expect(server.log).toEqual([]);
});

test("in Arabic the counts have Arabic digits, and days and zone stay as they are", async () => {
  const counts = { attempted: 25, sent: 21, delivered: 17, read: 14, failed: 4 };
  server.answers[asked("month")] = () =>
    json(
      usage({
        dentists: [
          {
            id: "rand",
            ...NAMELESS,
            fullName: "Dr. Rand",
            fullNameAr: "د. رند",
            specialty: "Surgery",
            ...counts,
          },
          { id: "nameless", ...NAMELESS, ...NONE },
        ],
        totals: { ...counts, attempted: 26, sent: 22 },
        unattributed: { ...NONE, attempted: 1, sent: 1 },
      }),
    );
  await renderStaff(<WhatsAppUsagePage />, { ...OWNER, lang: "ar" });
  await expect
    .element(page.getByText("حدود الفترة بتوقيت العيادة (Asia/Baghdad) · من 2025-03-01 إلى 2025-03-09"))
    .toBeVisible();
  // The parts come in document order, whatever their order in the selector. A section that isn't
  // there gives an empty list, so the comparison fails with a readable difference.
  const texts = (mark: string) =>
    Array.from(
      shown(mark)?.querySelectorAll("header > span, h3, header p, dd, footer") ?? [],
      (part) => part.textContent,
    );
  // The initial skips the title "د.", and the specialty falls back to English because its Arabic
  // text is empty. Then come sent 21, delivered 17, read 14 and failed 4, with the 25 attempts in
  // the footer.
  expect(texts("data-wa-dentist=rand")).toEqual([
    ...["ر", "د. رند", "Surgery"],
    ...["٢١", "١٧", "١٤", "٤"],
    "محاولات الإرسال: ٢٥",
  ]);
  // Without a specialty there is no paragraph in the header, so the third part is already the
  // first count.
  expect(texts("data-wa-dentist=nameless").slice(0, 3)).toEqual(["—", "—", "٠"]);
  expect(texts("data-wa-unattributed")).toEqual(["مواعيد بلا طبيب محدّد", "١", "٠", "٠", "٠"]);

  const failedIn = (mark: string) =>
    getComputedStyle(shown(mark)?.querySelector("dl > :last-child > dd") as Element).color;
  // Rand and the totals both have 4 failures and share a colour; the nameless dentist has 0 and
  // must look different.
  expect(failedIn("data-wa-dentist=rand")).toBe(failedIn("data-screen-section=totals"));
  expect(failedIn("data-wa-dentist=rand")).not.toBe(failedIn("data-wa-dentist=nameless"));
});
