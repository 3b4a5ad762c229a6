/*
 * Runs the section changes against an in-memory clinic that answers 409 with its own sheet when
 * the `seen` values don't match it. `stored` is the clinic's side and `known` the page's; where
 * they differ in what a change touches, the first attempt is refused and the change is laid over
 * the clinic's sheet. No save updates `sheet.known`, so later calls in a test start from old
 * knowledge.
 */
import { expect, test, vi } from "vitest";
import { isSame } from "../is-same.ts";
import type { Baseline } from "../records/patients.ts";
import { staffFailure } from "../requests/request-errors.ts";
import type { Seen } from "../seen.ts";
import {
  addSectionVisit,
  changeSpecialtyField,
  removeSection,
  switchSectionOn,
} from "./specialty-changes.ts";

const NOTHING: Baseline = { patientId: "p1" };

/** Refuses what its writer has laid over another sheet. `known` is what this page has. */
function clinicWith(stored: Partial<Baseline>, known: Partial<Baseline> = stored) {
  const clinic = { sheet: { ...NOTHING, ...stored } };
  const updateBaseline = vi.fn(async (_id: string, changes: Partial<Baseline> & Seen<Baseline>) => {
    const { seen = {}, ...taken } = changes;
    // One field without a matching value is enough to refuse. A field that the clinic lacks counts
    // as "".
    const isUnseen = Object.entries(seen).some(
      ([field, values]) => !values?.some((value) => isSame(value, clinic.sheet[field as never] ?? "")),
    );
    const present = clinic.sheet;
    if (isUnseen) throw staffFailure("/baseline", 409, { error: "changed_meanwhile", present });
    // Fields are replaced whole, so a writer who sent only `endo` in `specialty` would wipe out
    // `perio`.
    clinic.sheet = { ...present, ...taken };
    return clinic.sheet;
  });
  return { clinic, updateBaseline, sheet: { db: { updateBaseline }, known: { ...NOTHING, ...known } } };
}

const always = () => true;
const pulp = (text: string) => ({ instance: "endo", field: "pulp", text });

test("a change keeps what a colleague wrote meanwhile, and two changes at once both count", async () => {
  const perio = { pockets: "4 mm" };
  const { clinic, sheet } = clinicWith({ specialty: { perio } }, {});
  const canals = { instance: "endo", field: "canals", text: "3" };
  // Both start without `perio` and are refused. The one that saves second then meets the other's
  // text, is refused again and gets through on its third attempt.
  await Promise.all([pulp("necrotic"), canals].map((change) => changeSpecialtyField(sheet, change, always)));
  expect(clinic.sheet.specialty).toEqual({ endo: { pulp: "necrotic", canals: "3" }, perio });
});

test("a text that its writer hasn't seen stays", async () => {
  const { clinic, sheet, updateBaseline } = clinicWith({ specialty: { endo: { pulp: "vital" } } }, {});
  const asked: string[] = [];
  const mayReplace = (present: string) => {
    asked.push(present);
    return present === "";
  };
  expect(await changeSpecialtyField(sheet, pulp("necrotic"), mayReplace)).toEqual(clinic.sheet);
  // First the page's own text, then the one from the refusal. Declining that ends the change
  // without a second call.
  expect(asked).toEqual(["", "vital"]);
  expect(clinic.sheet.specialty).toEqual({ endo: { pulp: "vital" } });
  expect(updateBaseline).toHaveBeenCalledOnce();
});

test("any other refusal fails", async () => {
  const { sheet, updateBaseline } = clinicWith({});
  updateBaseline.mockRejectedValueOnce(staffFailure("/baseline", 409, { error: "up_to_dentist" }));
  await expect(changeSpecialtyField(sheet, pulp("vital"), always)).rejects.toThrow("409");
});

test("sections are switched on, repeated for a later visit and removed", async () => {
  const { clinic, sheet } = clinicWith({ specialty: { "ortho::v4": {} }, specialtyOn: ["ortho::v2"] });
  await switchSectionOn(sheet, "endo");
  await switchSectionOn(sheet, "endo");
  // v2 is only switched on and v4 only has an entry in `specialty`, but both count: 4 + 1 gives
  // v5. The blank v4 isn't taken, because the page knows it.
  expect((await addSectionVisit(sheet, "ortho")).instance).toBe("ortho::v5");
  expect((await addSectionVisit(sheet, "endo")).instance).toBe("endo::v2");
  await removeSection(sheet, "ortho::v4");
  await removeSection(sheet, "ortho::v2");
  expect(clinic.sheet).toMatchObject({
    specialtyOn: ["endo", "ortho::v5", "endo::v2"],
    specialty: { "ortho::v5": { _visit: "5" }, "endo::v2": { _visit: "2" } },
  });
});

test("a repeated section whose answer was lost is not repeated twice", async () => {
  const { clinic, sheet } = clinicWith({});
  const { instance, saved } = await addSectionVisit(sheet, "endo");
  clinic.sheet = { ...clinic.sheet, specialty: { ...clinic.sheet.specialty, perio: { pockets: "4 mm" } } };
  expect((await addSectionVisit(sheet, "endo")).instance).toBe(instance);
  // With `saved` the page knows v2, so the blank v2 no longer passes for a lost attempt.
  expect((await addSectionVisit({ ...sheet, known: saved }, "endo")).instance).toBe("endo::v3");
});

test("no finding goes with a section that is removed", async () => {
  const specialty = { endo: { pulp: "vital" }, "endo::v2": { _visit: "2", pulp: "necrotic" } };
  const stored = { specialty, specialtyOn: ["endo", "endo::v2"] };
  const { sheet } = clinicWith(stored, { ...stored, specialty: { endo: specialty.endo, "endo::v2": {} } });
  const saved = { ...NOTHING, ...stored, specialtyOn: ["endo::v2"] };
  expect(await removeSection(sheet, "endo")).toEqual({ isRemoved: true, saved });
  // The page knows v2 as blank and tries to remove it. The refusal brings "necrotic", and the
  // second attempt gives up.
  expect(await removeSection(sheet, "endo::v2")).toEqual({ isRemoved: false, saved });
});
