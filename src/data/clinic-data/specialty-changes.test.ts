import { afterEach, expect, test, vi } from "vitest";
import type { ClinicData } from "../api/clinic-source.ts";
import { forgetScope } from "../offline/scope.ts";
import { setReplayTarget } from "../offline/writes/replay-lanes.ts";
import type { Baseline } from "../records/patients.ts";
import { unansweredWrites } from "../requests/api-fetch.ts";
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
  const server = {
    getBaseline: vi.fn(async () => baseline),
    updateBaseline: vi.fn(async (_id: string, changes: Partial<Baseline>) => {
      await Promise.resolve();
      baseline = { ...baseline, ...changes };
      return baseline;
    }),
  };
  setReplayTarget(server as Partial<ClinicData> as ClinicData);
  return server;
}

/** A new change has its turn after all that earlier ones have begun. */
const allIsDone = () => switchSectionOn("p1", "endo");

test("a change keeps what a colleague wrote meanwhile, and two changes at once both count", async () => {
  const server = serverWith({ specialty: { endo: { pulp: "vital" }, perio: { pockets: "4 mm" } } });
  const write = (field: string, text: string) =>
    changeSpecialtyField("p1", { instance: "endo", field, text });
  await Promise.all([write("pulp", "necrotic"), write("canals", "3")]);
  expect((await server.getBaseline()).specialty).toEqual({
    endo: { pulp: "necrotic", canals: "3" },
    perio: { pockets: "4 mm" },
  });
});

test.each([
  ["without knowing, it is written again", { perio: { pockets: "4 mm" } }, "necrotic"],
  ["for another text, that one stays", { endo: { pulp: "vital" } }, "vital"],
])("when a colleague saves at the same moment and replaces a text %s", async (_how, theirs, text) => {
  const server = serverWith({});
  server.updateBaseline.mockImplementationOnce(async (id, changes) => {
    const saved = await server.updateBaseline(id, changes);
    await server.updateBaseline(id, { specialty: theirs });
    return saved;
  });
  await changeSpecialtyField("p1", { instance: "endo", field: "pulp", text: "necrotic" });
  await allIsDone();
  expect((await server.getBaseline()).specialty).toEqual({ ...theirs, endo: { pulp: text } });
});

test("a text that is taken back at once stays so", async () => {
  const server = serverWith({});
  const write = (text: string) => changeSpecialtyField("p1", { instance: "endo", field: "pulp", text });
  await write("necrotic");
  await write("");
  await allIsDone();
  expect((await server.getBaseline()).specialty).toEqual({ endo: { pulp: "" } });
});

test("what one person has begun is not sent for the next one", async () => {
  const server = serverWith({});
  const read = Promise.withResolvers<Baseline>();
  server.getBaseline.mockReturnValueOnce(read.promise);
  const changes = ["endo", "perio"].map((section) =>
    expect(switchSectionOn("p1", section)).rejects.toMatchObject({ cause: "the person has signed out" }),
  );
  await vi.waitFor(() => expect(server.getBaseline).toHaveBeenCalled());
  expect(unansweredWrites()).toHaveLength(2);
  forgetScope();
  read.resolve({ patientId: "p1" });
  await Promise.all(changes);
  expect(server.getBaseline).toHaveBeenCalledOnce();
  expect(server.updateBaseline).not.toHaveBeenCalled();
});

test("a change that fails or never ends blocks the next one only for a while, and is not made later", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const server = serverWith({});
  const change = { instance: "endo", field: "pulp", text: "vital" };
  server.getBaseline.mockRejectedValueOnce(new Error("→ 503"));
  await expect(changeSpecialtyField("p1", change)).rejects.toThrow("→ 503");

  const late = Promise.withResolvers<Baseline>();
  server.getBaseline.mockReturnValueOnce(late.promise);
  const unanswered = expect(changeSpecialtyField("p1", change)).rejects.toThrow("in time");
  const next = changeSpecialtyField("p1", change);
  await vi.advanceTimersByTimeAsync(30_000);
  await unanswered;
  expect((await next).specialty).toEqual({ endo: { pulp: "vital" } });
  late.resolve({ patientId: "p1" });
  await vi.advanceTimersByTimeAsync(0);
  expect(server.updateBaseline).toHaveBeenCalledOnce();
});

test("sections are switched on, repeated for a later visit and removed", async () => {
  const seen = { patientId: "p1", specialty: { "ortho::v4": {} }, specialtyOn: ["ortho::v2"] };
  const server = serverWith(seen);
  await switchSectionOn("p1", "endo");
  await switchSectionOn("p1", "endo");
  expect((await addSectionVisit("p1", "ortho", seen)).instance).toBe("ortho::v5");
  expect((await addSectionVisit("p1", "endo", seen)).instance).toBe("endo::v2");
  await removeSection("p1", "ortho::v4");
  await removeSection("p1", "ortho::v2");
  expect(await server.getBaseline()).toMatchObject({
    specialtyOn: ["endo", "ortho::v5", "endo::v2"],
    specialty: { "ortho::v5": { _visit: "5" }, "endo::v2": { _visit: "2" } },
  });
});

test("a repeated section whose answer was lost is not repeated twice", async () => {
  const server = serverWith({});
  const seen = await server.getBaseline();
  const { instance, saved } = await addSectionVisit("p1", "endo", seen);
  expect((await addSectionVisit("p1", "endo", seen)).instance).toBe(instance);
  expect((await addSectionVisit("p1", "endo", saved)).instance).toBe("endo::v3");
});

test("no finding goes with a section that is removed", async () => {
  const stored = {
    specialty: { endo: { pulp: "vital" }, "endo::v2": { _visit: "2", pulp: "necrotic" } },
    specialtyOn: ["endo", "endo::v2"],
  };
  serverWith(stored);
  const saved = { patientId: "p1", ...stored, specialtyOn: ["endo::v2"] };
  expect(await removeSection("p1", "endo")).toEqual({ isRemoved: true, saved });
  expect(await removeSection("p1", "endo::v2")).toEqual({ isRemoved: false, saved });
});
