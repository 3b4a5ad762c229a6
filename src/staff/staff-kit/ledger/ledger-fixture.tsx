// For tests: a clinic with a ledger that keeps what is written, the ledger's card, and where its parts are found.
import { expect, type Mock, vi } from "vitest";
import { page } from "vitest/browser";
import type { MxByVisit } from "../../../data/api/clinic/chart.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { BillableItem, MxItem } from "../../../data/records/billing.ts";
import type { Baseline, Patient, Visit } from "../../../data/records/patients.ts";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { type Given, renderStaff } from "../../workspace/staff-fixture.tsx";
import { MxCard } from "./MxCard.tsx";

/**
 * `fields` is spread last, so whatever a test gives wins over these defaults. Visits share one
 * date unless it is given.
 */
export const visit = (id: string, fields: Partial<Visit> = {}): Visit => ({
  ...{ id, patientId: "p1", clinicianId: "me", visitType: "follow_up", chiefComplaint: "", duration: "" },
  ...{ presentIllness: "", focusedHistory: "", notes: "", referral: "", createdAt: "", invoiceNo: null },
  ...{ visitDate: "2026-03-09T07:00:00Z", ...fields },
});
/**
 * By default a treatment of visit v2 at 25 thousand, which is 25,000 dinars.
 */
export const item = (id: string, fields: Partial<MxItem> = {}): MxItem => ({
  ...{ id, visitId: "v2", kind: "procedure", name: "Scaling", cost: 25, ...fields },
});

export function Card() {
  const patient = useClinicRead("getPatient", "p1");
  const baseline = useClinicRead("getBaseline", "p1");
  const visits = useClinicRead("getVisits", "p1");
  const mx = useClinicRead("getMx", "p1");
  return (
    <MxCard open onToggleSection={() => {}} ledger={{ patientId: "p1", patient, baseline, visits, mx }} />
  );
}

/** A clinic that keeps what is written. */
export function clinic(visits = [visit("v2"), visit("v1")], lines = [item("a")]) {
  // Worked out anew from `visits` and `lines` at each reading, so `getMx` shows every write so
  // far. Both are parameters that the methods below reassign, and their defaults are created
  // afresh for each clinic.
  const ledger = (): MxByVisit =>
    Object.fromEntries(
      visits.map(({ id }) => {
        const of = (kind: string) => lines.filter((line) => line.visitId === id && line.kind === kind);
        return [id, { procedures: of("procedure"), drugs: of("drug") }];
      }),
    );
  return {
    getPatient: vi.fn(async () => ({ id: "p1", fullName: "Huda Salim" }) as Patient),
    getBaseline: vi.fn(async (): Promise<Baseline> => ({ patientId: "p1" })),
    getVisits: vi.fn(async () => visits),
    getMx: vi.fn(async () => ledger()),
    addMxItem: vi.fn(async (visitId: string, kind: MxItem["kind"], { name = "", cost = 0 }) => {
      // Only name and price are kept of the fields, with "" and 0 for those left out. Beside the
      // one default line, the first addition gets the id "new 1".
      const added = item(`new ${lines.length}`, { visitId, kind, name, cost });
      lines = [...lines, added];
      return added;
    }),
    updateMxItem: vi.fn(async (id: string, changes: Partial<MxItem>) => {
      // Makes a new list and a new line instead of changing them in place, so answers given
      // earlier stay as they were.
      lines = lines.map((line) => (line.id === id ? { ...line, ...changes } : line));
      return lines.find((line) => line.id === id) as MxItem;
    }),
    removeMxItem: vi.fn(async (id: string) => {
      lines = lines.filter((line) => line.id !== id);
    }),
    addVisit: vi.fn(async () => {
      const added = visit("v3");
      // Put in front, like v2 before v1 in the default list.
      visits = [added, ...visits];
      return added;
    }),
    getPriceList: vi.fn(async (): Promise<BillableItem[]> => []),
    removeVisit: vi.fn(async (id: string) => {
      // Lines of the visit may stay in `lines`: `ledger` goes through the visits, so they no
      // longer appear.
      visits = visits.filter((other) => other.id !== id);
    }),
  } satisfies Partial<ClinicData>;
}

/** The clinic's answers to this method come when the returned function is called. */
export function answerLate(method: Mock): () => void {
  // Taken before it is replaced below; read afterwards, it would be the waiting method itself.
  const answerNow = method.getMockImplementation();
  // One promise serves all calls: those made before the release are answered together, and later
  // ones no longer wait.
  const { promise, resolve } = Promise.withResolvers<void>();
  method.mockImplementation(async (...args) => {
    await promise;
    return answerNow?.(...args);
  });
  return resolve;
}

/**
 * With `exact`, "Filling" doesn't also find "Filling Not saved".
 */
export const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
export const name = page.getByLabelText("Procedure performed");
export const price = page.getByLabelText("Price");
/**
 * The first such button belongs to v2, the visit that the tests expect in their calls.
 */
export const add = button("+ Add procedure").first();
/**
 * Has to be awaited by the caller: it retries until the message holds this text, which may be part
 * of a longer one.
 */
export const toast = (text: string) => expect.element(page.getByRole("status")).toMatchTextContent(text);
export const failure = (text: string) => expect.element(page.getByRole("alert")).toMatchTextContent(text);

/**
 * The card opens for reading, so Edit is pressed first, by its label in the language given. `db`
 * comes after `given` and wins over one in it.
 */
export async function openLedger(db: Partial<ClinicData>, given: Given = {}) {
  const view = await renderStaff(<Card />, { ...given, db });
  await button(given.lang === "ar" ? "تعديل" : "Edit").click();
  return view;
}
