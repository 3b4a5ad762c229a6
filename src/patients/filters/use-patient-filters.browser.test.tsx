/*
 * Runs the filters hook in a browser against scripted answers, and checks what a screen shows when
 * loads, changes and reorders overlap. `serve` holds each request open until the test answers it
 * by its index, so a test decides which answer comes first. `Screen` passes on the hook's result
 * at each render; `openScreen` keeps the newest one and a record of all that was shown.
 * `openLoaded` uses up request 0 for the first load, so what the test does next begins at index 1.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { cleanup } from "vitest-browser-react";
import { forgetPageMemory } from "../../data/page-memory.ts";
import type { PatientFilter } from "../../data/records/patients.ts";
import { json, type Sent, scriptFetch, status } from "../../data/requests/scripted-fetch.ts";
import { renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import { takeFilterChips } from "../list-cache.ts";
import { type PatientFilters, usePatientFilters } from "./use-patient-filters.ts";

// Filters kept by one test would otherwise be what the next one's screen begins with.
beforeEach(forgetPageMemory);
// The screens are closed first, while the stubbed globals are still in place.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

const filter = (id: string, sortOrder = 0): PatientFilter => ({
  ...{ id, label: id, keywords: [id], sectionKey: null, sortOrder },
});
/**
 * `map` passes the index as `sortOrder`, so the filters keep the order they are named in:
 * `saved("b", "a")` gives b 0 and a 1, and shows as "ba".
 */
const saved = (...ids: string[]) => json({ filters: ids.map(filter), sections: [], migrationPending: false });

/** A server whose answers the test gives, in any order. */
function serve() {
  // One resolver for each request, in the order in which the requests came.
  const answers: ((response: Response) => void)[] = [];
  const sent = scriptFetch(() => new Promise((resolve) => answers.push(resolve)));
  const requests = () => sent.map(({ method, url }) => `${method} ${url.replace("/api/staff/", "")}`);
  return {
    sent,
    requests,
    /** Waits until the request has come, counted from 0. */
    async answer(index: number, response: Response) {
      // A request may be sent later than the call that causes it, such as a reorder that waits for
      // the one before. Answering without waiting would then be lost.
      await expect.poll(() => answers.length).toBeGreaterThan(index);
      answers[index]?.(response);
    },
  };
}

const LOAD = "GET patient-filters";
const ORDER = "POST patient-filters/reorder";
/**
 * Gives the ids of a sent order as one word, such as "bca".
 */
const orderIn = (sent?: Sent) => JSON.parse(String(sent?.init?.body)).order.join("");

function Screen({ onShow }: { onShow: (pf: PatientFilters) => void }) {
  // Called during the render itself, so the first output is seen before any effect has run.
  onShow(usePatientFilters());
  return null;
}

async function openScreen(given?: Parameters<typeof renderStaff>[1]) {
  let pf = {} as PatientFilters;
  const seen: string[] = [];
  // Reads `pf` when it is called, which is what lets `expect.poll` wait for a later state. Without
  // filters the text ends in a space, as in "error ".
  const shown = () => `${pf.status} ${pf.filters.map(({ id }) => id).join("")}`;
  const onShow = (now: PatientFilters) => {
    pf = now;
    seen.push(shown());
  };
  const view = await renderStaff(<Screen onShow={onShow} />, given);
  return {
    // A getter, because each render replaces `pf`; a plain property would stay at the first
    // result.
    get pf() {
      return pf;
    },
    shown,
    /** All that it has ever shown. */
    seen,
    close: () => view.unmount(),
  };
}

async function openLoaded(...ids: string[]) {
  const server = serve();
  const screen = await openScreen();
  await server.answer(0, saved(...ids));
  await expect.poll(screen.shown).toBe(`ready ${ids.join("")}`);
  return { server, screen };
}

test.each([
  ["nothing readable", () => status(200), "error "],
  ["no list of filters", () => json({ sections: [], migrationPending: false }), "error "],
  ["a refusal", () => json({ filters: [filter("a")] }, 500), "error "],
  ["not at all", () => Promise.reject(new TypeError("failed")), "error "],
  ["no filters", () => json({ filters: [], sections: [] }), "ready "],
  ["filters out of order", () => json({ filters: [filter("b", 2), filter("a", 1)] }), "ready ab"],
])("a load that is answered with %s", async (_, answer, shown) => {
  scriptFetch(answer);
  const screen = await openScreen();
  await expect.poll(screen.shown).toBe(shown);
  // Only a list that is ready is kept for the next screen. After an error there must be nothing to
  // take.
  await expect.poll(() => takeFilterChips() !== null).toBe(shown.startsWith("ready"));
});

test("sections that the server doesn't tell cannot be edited, and so not be lost", async () => {
  scriptFetch(() => json({ filters: [filter("a")] }));
  const screen = await openScreen();
  await expect.poll(screen.shown).toBe("ready a");
  // Sections that are left out read as an empty list with `migrationPending` true.
  expect([screen.pf.sections, screen.pf.migrationPending]).toEqual([[], true]);
});

test("two quick moves end in the order that the person sees, though the first one fails", async () => {
  const { server, screen } = await openLoaded("a", "b", "c");
  const first = screen.pf.reorder(["b", "a", "c"]);
  const second = screen.pf.reorder(["b", "c", "a"]);
  await expect.poll(screen.shown).toBe("ready bca");
  // Both moves are shown already, but the second order is not sent until the first has been
  // answered.
  await expect.poll(server.requests).toEqual([LOAD, ORDER]);
  await server.answer(1, status(500));
  // The first call still tells its caller that all three failed, though the screen shows none of
  // it.
  expect(await first).toMatchObject({ ok: false, failed: [{ id: "b" }, { id: "a" }, { id: "c" }] });
  await server.answer(2, json({ ok: true, failed: [] }));
  expect(await second).toEqual({ ok: true, failed: [] });
  expect(orderIn(server.sent[2])).toBe("bca");
  expect([screen.shown(), screen.pf.reorderFailures]).toEqual(["ready bca", []]);
  // There is no second load here: the failure of an order that has been overtaken doesn't trigger
  // one.
  expect(server.requests()).toEqual([LOAD, ORDER, ORDER]);
});

test("an order that was saved in part gives way to the saved one, until the next is saved", async () => {
  const { server, screen } = await openLoaded("a", "b", "c");
  const failed = [{ id: "c", reason: "not_found" }];
  const partly = screen.pf.reorder(["c", "b", "a"]);
  await server.answer(1, json({ ok: false, failed }));
  // Request 2 is the load that follows a partial failure. `reorder` awaits it, so `partly` cannot
  // settle before this answer.
  await server.answer(2, saved("b", "a"));
  expect(await partly).toEqual({ ok: false, failed });
  await expect.poll(screen.shown).toBe("ready ba");
  expect(screen.pf.reorderFailures).toEqual(failed);

  const whole = screen.pf.reorder(["a", "b"]);
  // An answer without `failed` counts as one with no failures.
  await server.answer(3, json({ ok: true }));
  await whole;
  await expect.poll(() => screen.pf.reorderFailures).toEqual([]);
  expect(screen.shown()).toBe("ready ab");
});

test("of two loads the older answer never covers the newer", async () => {
  const server = serve();
  const screen = await openScreen();
  const older = screen.pf.reload();
  const newer = screen.pf.reload();
  // Request 0 is the load on opening, 1 is `older` and 2 is `newer`. The last one is answered
  // first.
  await server.answer(2, saved("n", "e", "w"));
  await newer;
  await server.answer(0, status(500));
  await server.answer(1, saved("o", "l", "d"));
  await older;
  const last = screen.pf.reload();
  await server.answer(3, saved("l", "a", "s", "t"));
  await last;
  await expect.poll(screen.shown).toBe("ready last");
  // Neither "error " from request 0 nor "ready old" from request 1 was shown, even for one render.
  // A set, because renders may repeat a state.
  expect(new Set(screen.seen)).toEqual(new Set(["loading ", "ready new", "ready last"]));
});

test("a load that a change has overtaken is made again", async () => {
  const { server, screen } = await openLoaded("a");
  const reload = screen.pf.reload();
  // The load has to be under way before the filter is created, or nothing would be overtaken.
  await expect.poll(server.requests).toHaveLength(2);
  const create = screen.pf.create("b", ["b"], null);
  await server.answer(2, json({ filter: filter("b", 1) }));
  expect(await create).toBe(true);
  // This answer is from before the change and lacks b. It is not shown; request 3 asks again, and
  // `reload` settles only after that.
  await server.answer(1, saved("a"));
  await server.answer(3, saved("a", "b"));
  await reload;
  expect(screen.shown()).toBe("ready ab");
});

test("the next screen begins with what was changed on this one, and waits for what is still under way", async () => {
  const { server, screen } = await openLoaded("a", "b");
  const create = screen.pf.create("c", ["c"], null);
  await server.answer(1, json({ filter: filter("c", 2) }));
  await create;
  const remove = screen.pf.remove("a");
  await server.answer(2, status(200));
  await remove;
  await expect.poll(screen.shown).toBe("ready bc");
  const update = screen.pf.update("b", { label: "Braces" });
  await screen.close();

  const next = await openScreen();
  // The very first render is ready, with c added and a removed, so no loading state comes in
  // between.
  expect(next.seen[0]).toBe("ready bc");
  // Load, create, remove and update make four. The new screen's own load is held back until the
  // update has been answered.
  expect(server.requests()).toHaveLength(4);
  await server.answer(3, json({ filter: { ...filter("b"), label: "Braces" } }));
  await update;
  // The capital B is a different id, which tells the loaded list from the kept one.
  await server.answer(4, saved("B", "c"));
  await expect.poll(next.shown).toBe("ready Bc");
});

test("what arrives after the screen has gone is kept for nobody", async () => {
  const server = serve();
  const screen = await openScreen();
  const loaded = screen.pf.reload();
  await screen.close();
  await server.answer(0, saved("a"));
  await server.answer(1, saved("a"));
  await loaded;
  // Both loads were answered after the screen had closed, so neither was put into the cache.
  expect(takeFilterChips()).toBeNull();
});

test("somebody else doesn't begin with the filters of the one before", async () => {
  const { server, screen } = await openLoaded("a");
  await screen.close();
  const clinician = { ...SESSION.clinician, id: "other" };
  const next = await openScreen({ session: { clinician } });
  // The filters kept for the first clinician are not used, so this screen starts by loading.
  expect(next.shown()).toBe("loading ");
  await server.answer(1, saved("b"));
  await expect.poll(next.shown).toBe("ready b");
});
