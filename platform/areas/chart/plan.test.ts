/*
 * Builds small plans through the routes and checks which steps are live after each request. A
 * dentist adds, changes, deletes and advances steps, while a helper reads the plan back as short
 * "stage: title" strings without the archived ones. Advancing is tried with a repeated request,
 * with nothing left to do, and with two people who start from the same step. Another clinic's
 * owner gets 404 throughout.
 */
import { expect, test } from "vitest";
import type { PlanStep } from "../../../src/data/records/patients.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";

function openPlan() {
  const { as, platform } = openClinic();
  const ask = as("dentist");
  const path = `/api/staff/patients/${putPatient(platform)}/plan-steps`;
  const add = (stage: string, title: string) => ask("POST", path, { stage, title, notes: "" });
  // Keeps the order of the route, which goes by creation and not by stage.
  const live = async () => {
    const steps: PlanStep[] = (await ask("GET", path)).body;
    return steps.filter((step) => step.archivedAt === null).map(({ stage, title }) => `${stage}: ${title}`);
  };
  return { as, ask, path, add, live };
}

test("a stage has one live step", async () => {
  const { ask, path, add, live } = openPlan();
  const braces = await add("current", "Braces");
  expect(braces.body).toMatchObject({ stage: "current", title: "Braces", notes: "", archivedAt: null });
  expect((await add("current", "Implant")).status).toBe(409);

  const step = `/api/staff/plan-steps/${braces.body.id}`;
  const changes = { title: "", notes: "Upper arch" };
  expect((await ask("PATCH", step, changes)).body).toEqual({ ...braces.body, ...changes });
  expect((await ask("DELETE", step)).status).toBe(200);
  expect((await ask("PATCH", step, changes)).status).toBe(404);
  // The deleted step has freed its stage, so this one is accepted where the same request got 409
  // above. The full list then has two steps, one of them archived.
  await add("current", "Implant");
  expect(await live()).toEqual(["current: Implant"]);
  expect((await ask("GET", path)).body).toHaveLength(2);
});

test("the plan advances by one stage until nothing is left to do", async () => {
  const { ask, path, add, live } = openPlan();
  const advance = (request?: object) => ask("POST", `${path}/advance`, request);
  await add("next", "Retainer");
  await add("past", "Cleaning");
  await add("current", "Braces");

  // "Cleaning" was past and leaves the plan, while the other two move up by one. The steps were
  // added out of order, but the answer follows the stages.
  const advanced = await advance({ clientRef: "a1" });
  expect(advanced.body.map((step: PlanStep) => `${step.stage}: ${step.title}`)).toEqual([
    "past: Braces",
    "current: Retainer",
  ]);
  // The same clientRef moves nothing again. The next call has none, so it counts as a new request:
  // "Braces" leaves and "Retainer" becomes past.
  expect((await advance({ clientRef: "a1" })).body).toEqual(advanced.body);
  await advance();
  expect(await live()).toEqual(["past: Retainer"]);
  // A past step alone leaves nothing to do. The refusal must not archive it either.
  expect((await advance()).status).toBe(404);
  expect(await live()).toEqual(["past: Retainer"]);
});

test("two people who move on from the same step move the plan once", async () => {
  const { ask, path, add, live } = openPlan();
  const { id: from } = (await add("current", "Braces")).body;
  await add("next", "Retainer");
  await ask("POST", `${path}/advance`, { from, clientRef: "a1" });
  // A different clientRef makes this a request of its own, so it is from that stops it. Otherwise
  // "Braces" would leave the plan and "Retainer" would become past.
  const second = await ask("POST", `${path}/advance`, { from, clientRef: "a2" });
  expect(second.body.map((step: PlanStep) => step.title)).toEqual(["Braces", "Retainer"]);
  expect(await live()).toEqual(["past: Braces", "current: Retainer"]);
});

test("another clinic's plan is not found", async () => {
  const { as, path, add } = openPlan();
  const step = `/api/staff/plan-steps/${(await add("next", "Retainer")).body.id}`;
  const stranger = as("secondOwner");
  expect((await stranger("GET", path)).status).toBe(404);
  expect((await stranger("POST", path, { stage: "past" })).status).toBe(404);
  expect((await stranger("POST", `${path}/advance`)).status).toBe(404);
  expect((await stranger("PATCH", step, { title: "" })).status).toBe(404);
  expect((await stranger("DELETE", step)).status).toBe(404);
});
