// For tests of the operator's console: a platform with a few clinics. The test decides about any other answer.
import { page } from "vitest/browser";
import type { ClinicSeats, ClinicSummary, OperatorAuditEntry } from "../../data/records/operator.ts";
import { json, type Sent, scriptFetch } from "../../data/requests/fetch-fixture.ts";
import { type Given, renderStaff } from "../workspace/staff-fixture.tsx";
import { SuperadminConsole } from "./SuperadminConsole.tsx";

/**
 * `given` is spread last, so it wins over every default, also with null.
 */
export const clinicFixture = (id: string, given: Partial<ClinicSummary> = {}): ClinicSummary => ({
  id,
  name: `Clinic ${id}`,
  nameAr: `عيادة ${id}`,
  ...{ city: "Baghdad", cityAr: "بغداد", staffCount: 2, patientSeatCount: 1 },
  ...{ palette: "emerald", brandGrade: null, korvaleUrl: null },
  ...given,
});

/**
 * Shared by all platforms made here: a test should put another roster in its place, not change
 * this one.
 */
const ROSTER: ClinicSeats = {
  staff: [
    { id: "s1", name: "Dr. Sarmad", nameAr: "د. سرمد", role: "clinician", isSuperAdmin: true, linked: false },
    { id: "s2", name: "Zainab", nameAr: "زينب", role: "receptionist", isSuperAdmin: false, linked: true },
  ],
  patients: [{ portalUserId: "p1", name: "Sara Ali", nameAr: "سارة علي", username: "sara1" }],
};

/**
 * It may be a promise, so a test can hold an answer back.
 */
type Answer = (body: Record<string, unknown>, sent: Sent) => Response | Promise<Response>;

export function operatorFixture(clinics = [clinicFixture("A"), clinicFixture("B")]) {
  // The answers read this object at each request. A test can therefore replace its clinics, rows,
  // roster or answers after the console has rendered, and the next request sees it.
  const platform = {
    clinics,
    rows: [] as OperatorAuditEntry[],
    roster: ROSTER,
    /** By method and path below the console's, such as "POST /switch". */
    answers: {} as Record<string, Answer | undefined>,
    /** What was written: the method and path, and the body. */
    writes: [] as [request: string, body: Record<string, unknown>][],
  };
  const ok = (more: object) => json({ ok: true, ...more });
  const usual: Record<string, Answer> = {
    "GET /clinics": () => ok({ clinics: platform.clinics }),
    "GET /seats": () => ok(platform.roster),
    "GET /audit": () => ok({ rows: platform.rows }),
    "GET /status": () => ok({ active: false }),
    "POST /theme": ({ clinicId, palette, grade, korvaleUrl }) => {
      const clinic = platform.clinics.find(({ id }) => id === clinicId);
      // A palette that was not sent stays as it was. For `korvaleUrl` null is a value of its own
      // and clears it; only undefined keeps the old one. The grade is taken as sent.
      const theme = {
        palette: palette ?? clinic?.palette,
        brandGrade: grade,
        korvaleUrl: korvaleUrl === undefined ? clinic?.korvaleUrl : korvaleUrl,
      };
      // The list is replaced, so the next "GET /clinics" has the new theme. With an unknown id
      // nothing matches and the list stays the same.
      platform.clinics = platform.clinics.map((one) =>
        one === clinic ? ({ ...one, ...theme } as ClinicSummary) : one,
      );
      return ok(theme);
    },
  };
  scriptFetch((sent) => {
    // The query goes too: "/api/staff/superadmin/seats?x=1" becomes "/seats".
    const path = sent.url.replace("/api/staff/superadmin", "").replace(/\?.*/, "");
    const request = `${sent.method} ${path}`;
    const body = JSON.parse(String(sent.init?.body ?? "{}"));
    // Noted before it is answered, so writes that a test lets fail are here as well.
    if (sent.method !== "GET") platform.writes.push([request, body]);
    // The test's own answer comes first, then the usual one; any other request simply succeeds.
    return (platform.answers[request] ?? usual[request] ?? (() => ok({})))(body, sent);
  });
  return platform;
}

/**
 * A `session` in `given` replaces this one whole, so it has to bring `isPlatformSuper` itself.
 */
export const renderConsole = (given: Given = {}) =>
  renderStaff(<SuperadminConsole />, { session: { isPlatformSuper: true }, ...given });

/**
 * `exact` counts for strings only; a pattern matches as it is written.
 */
export const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
/**
 * Matches the beginning of the button's name, so no id in a test should begin with another one, as
 * "A1" does with "A".
 */
export const chooseClinic = (id: string) => button(new RegExp(`^Clinic ${id}`)).click();
