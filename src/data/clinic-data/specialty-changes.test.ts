import { afterEach, expect, test, vi } from "vitest";
import type { Baseline } from "../records/patients.ts";
import {
  addSectionVisit,
  changeSpecialtyField,
  removeSection,
  switchSectionOn,
} from "./specialty-changes.ts";

afterEach(() => vi.useRealTimers());

/** A server that takes a moment to answer. */
function serverWith(stored: Partial<Baseline>) {
  let baseline: Baseline = { patientId: "p1", ...stored };
  return {
    getBaseline: vi.fn(async () => baseline),
    updateBaseline: vi.fn(async (_id: string, changes: Partial<Baseline>) => {
      await Promise.resolve();
      baseline = { ...baseline, ...changes };
      return baseline;
    }),
  };
}

test("a change keeps what a colleague wrote meanwhile, and two changes at once both count", async () => {
  const db = serverWith({ specialty: { endo: { pulp: "vital" }, perio: { pockets: "4 mm" } } });
  const write = (field: string, text: string) =>
    changeSpecialtyField(db, "p1", { instance: "endo", field, text });
  await Promise.all([write("pulp", "necrotic"), write("canals", "3")]);
  expect((await db.getBaseline()).specialty).toEqual({
    endo: { pulp: "necrotic", canals: "3" },
    perio: { pockets: "4 mm" },
  });
});

test("a change that fails or never ends blocks the next one only for a while, and is not made later", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const db = serverWith({});
  const change = { instance: "endo", field: "pulp", text: "vital" };
  db.getBaseline.mockRejectedValueOnce(new Error("→ 503"));
  await expect(changeSpecialtyField(db, "p1", change)).rejects.toThrow("→ 503");

  const late = Promise.withResolvers<Baseline>();
  db.getBaseline.mockReturnValueOnce(late.promise);
  const unanswered = expect(changeSpecialtyField(db, "p1", change)).rejects.toThrow("in time");
  const next = changeSpecialtyField(db, "p1", change);
  await vi.advanceTimersByTimeAsync(30_000);
  await unanswered;
  expect((await next).specialty).toEqual({ endo: { pulp: "vital" } });
  late.resolve({ patientId: "p1" });
  await vi.advanceTimersByTimeAsync(0);
  expect(db.updateBaseline).toHaveBeenCalledOnce();
});

test("sections are switched on, repeated for a later visit and removed", async () => {
  const db = serverWith({ specialty: { "ortho::v4": { bite: "deep" } }, specialtyOn: ["ortho::v2"] });
  await switchSectionOn(db, "p1", "endo");
  await switchSectionOn(db, "p1", "endo");
  expect(await addSectionVisit(db, "p1", "ortho")).toBe("ortho::v5");
  expect(await addSectionVisit(db, "p1", "endo")).toBe("endo::v2");
  await removeSection(db, "p1", "ortho::v4");
  await removeSection(db, "p1", "ortho::v2");
  expect(await db.getBaseline()).toMatchObject({
    specialtyOn: ["endo", "ortho::v5", "endo::v2"],
    specialty: { "ortho::v5": { _visit: "5" }, "endo::v2": { _visit: "2" } },
  });
});

test("removing a section itself keeps its findings", async () => {
  const db = serverWith({ specialty: { endo: { pulp: "vital" } }, specialtyOn: ["endo"] });
  expect(await removeSection(db, "p1", "endo")).toMatchObject({
    specialty: { endo: { pulp: "vital" } },
    specialtyOn: [],
  });
});
