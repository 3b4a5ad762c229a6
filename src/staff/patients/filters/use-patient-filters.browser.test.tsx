/*
 * Runs the hook in a rendered screen against a server whose answers each test releases by hand.
 * That way a test decides which of several open requests is answered first, and can check that
 * late answers, failed saves and closed screens do no harm. `serve` has to come before
 * `openScreen`, because the screen sends its first read as soon as it opens. What shows is written
 * as the status and the joined ids, such as "ready ab".
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { cleanup } from "vitest-browser-react";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { PatientFilter } from "../../../data/records/patients.ts";
import { json, type Sent, scriptFetch, status } from "../../../data/requests/fetch-fixture.ts";
import { setShellSessionRecovery } from "../../../data/requests/session-hooks.ts";
import { renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import { takeFilterChips } from "../list-cache.ts";
import { type PatientFilters, usePatientFilters } from "./use-patient-filters.ts";

// The kept filters outlive a screen, so without this a test would start with those of the one
// before it.
beforeEach(forgetPageMemory);
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

const filter = (id: string, sortOrder = 0): PatientFilter => ({
  ...{ id, label: id, keywords: [id], sectionKey: null, sortOrder },
});
/**
 * `map` passes the index as the second argument, which becomes the `sortOrder`. So saved("b", "a")
 * gives b the place 0 and a the place 1, and they show in that order.
 */
const saved = (...ids: string[]) => json({ filters: ids.map(filter), sections: [], migrationPending: false });

const nameOf = ({ method, url }: Sent) => `${method} ${url.replace("/api/staff/", "")}`;

/** A server whose answers the test gives, in any order. */
function serve() {
  // The key is the request and its number, such as "GET patient-filters 0". The value resolves the
  // promise on which that request waits.
  const answers = new Map<string, (response: Response) => void>();
  const sent = scriptFetch(
    (request) => new Promise((resolve) => void answers.set(`${nameOf(request)} ${request.before}`, resolve)),
  );
  return {
    sent,
    requests: () => sent.map(nameOf),
    /** Waits until such a request has come. Those of one kind are counted from 0. */
    async answer(request: string, count: number, response: Response) {
      // Looked up anew at each poll, since the request may not have been sent yet when the test
      // wants to answer it.
      const answer = () => answers.get(`${request} ${count}`);
      await expect.poll(answer).toBeDefined();
      answer()?.(response);
    },
  };
}

const LOAD = "GET patient-filters";
const CREATE = "POST patient-filters";
const ORDER = "POST patient-filters/reorder";
/**
 * The ids of a sent order in one string, such as "bca".
 */
const orderIn = (sent?: Sent) => JSON.parse(String(sent?.init?.body)).order.join("");

/**
 * Hands over the result of each render, so that nothing shown in between is missed.
 */
function Screen({ onShow }: { onShow: (pf: PatientFilters) => void }) {
  onShow(usePatientFilters());
  return null;
}

async function openScreen(given?: Parameters<typeof renderStaff>[1]) {
  let pf = {} as PatientFilters;
  const seen: string[] = [];
  const shown = () => `${pf.status} ${pf.filters.map(({ id }) => id).join("")}`;
  const onShow = (now: PatientFilters) => {
    pf = now;
    seen.push(shown());
  };
  const view = await renderStaff(<Screen onShow={onShow} />, given);
  return {
    // A getter, because each render gives a new object. A plain property would stay at the one
    // from the moment of opening.
    get pf() {
      return pf;
    },
    shown,
    /** All that it has ever shown. */
    seen,
    close: () => view.unmount(),
  };
}

/**
 * The first read is used up here, so the reads that a test causes itself are counted from 1.
 */
async function openLoaded(...ids: string[]) {
  const server = serve();
  const screen = await openScreen();
  await server.answer(LOAD, 0, saved(...ids));
  await expect.poll(screen.shown).toBe(`ready ${ids.join("")}`);
  return { server, screen };
}

// The expected text is the status, a space and the ids, so it ends with the space when there are
// none.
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
  // Only a load that succeeded leaves something for the next screen. An empty list counts as a
  // success.
  await expect.poll(() => takeFilterChips() !== null).toBe(shown.startsWith("ready"));
});

test("when the server doesn't send the sections, they can't be edited, so none are lost", async () => {
  scriptFetch(() => json({ filters: [filter("a")] }));
  const screen = await openScreen();
  await expect.poll(screen.shown).toBe("ready a");
  // A missing list of sections is treated like a server that can't store them yet, and in that
  // state saveSections throws before it writes.
  expect([screen.pf.sections, screen.pf.migrationPending]).toEqual([[], true]);
});

test("a change is also saved when the session has to be renewed for it", async () => {
  // Stands in for the renewal of the session. The refused request is then sent once more, which is
  // the one with the number 1.
  setShellSessionRecovery(async () => "refreshed");
  const { server, screen } = await openLoaded("a");
  const remove = screen.pf.remove("a");
  await server.answer("DELETE patient-filters/a", 0, status(401));
  await server.answer("DELETE patient-filters/a", 1, json({ ok: true }));
  expect(await remove).toBe(true);
  setShellSessionRecovery(null);
});

test("after two quick moves the second order counts, even when the first one fails", async () => {
  const { server, screen } = await openLoaded("a", "b", "c");
  // Neither call is awaited, so the second order is given while the first is still open. It shows
  // at once but is sent only after the first was answered.
  const first = screen.pf.reorder(["b", "a", "c"]);
  const second = screen.pf.reorder(["b", "c", "a"]);
  await expect.poll(screen.shown).toBe("ready bca");
  await expect.poll(server.requests).toEqual([LOAD, ORDER]);
  await server.answer(ORDER, 0, status(400));
  expect(await first).toMatchObject({ ok: false, failed: [{ id: "b" }, { id: "a" }, { id: "c" }] });
  await server.answer(ORDER, 1, json({ ok: true, failed: [] }));
  expect(await second).toEqual({ ok: true, failed: [] });
  expect(orderIn(server.sent[2])).toBe("bca");
  // The first order failed for all three ids, but by then it is no longer the latest turn, so its
  // failures are not shown.
  expect([screen.shown(), screen.pf.reorderFailures]).toEqual(["ready bca", []]);
  // The read waits until both orders are saved.
  await server.answer(LOAD, 1, saved("b", "c", "a"));
  // Only the first four requests are compared, so a further read after them doesn't matter.
  expect(server.requests().slice(0, 4)).toEqual([LOAD, ORDER, ORDER, LOAD]);
});

test("when only a part of an order was saved, the saved order shows, and the failures until the next save", async () => {
  const { server, screen } = await openLoaded("a", "b", "c");
  const failed = [{ id: "c", reason: "not_found" }];
  const partly = screen.pf.reorder(["c", "b", "a"]);
  await server.answer(ORDER, 0, json({ ok: false, failed }));
  // The read after the save brings the order that the server really has. "c" is gone from it,
  // though the screen had shown "cba" until then.
  await server.answer(LOAD, 1, saved("b", "a"));
  expect(await partly).toEqual({ ok: false, failed });
  await expect.poll(screen.shown).toBe("ready ba");
  expect(screen.pf.reorderFailures).toEqual(failed);

  const whole = screen.pf.reorder(["a", "b"]);
  // This answer has no list of failures, which counts as an empty one and clears those of the last
  // order.
  await server.answer(ORDER, 1, json({ ok: true }));
  await whole;
  await expect.poll(() => screen.pf.reorderFailures).toEqual([]);
  expect(screen.shown()).toBe("ready ab");
});

test("of two loads the older answer never replaces the newer one", async () => {
  const server = serve();
  const screen = await openScreen();
  screen.pf.reload();
  screen.pf.reload();
  // Opening sent the read 0 and the two reloads sent 1 and 2. The newest is answered first, so 0
  // and 1 come too late, the refusal as well as the list.
  await server.answer(LOAD, 2, saved("n", "e", "w"));
  await expect.poll(screen.shown).toBe("ready new");
  await server.answer(LOAD, 0, status(400));
  await server.answer(LOAD, 1, saved("o", "l", "d"));
  screen.pf.reload();
  await server.answer(LOAD, 3, saved("l", "a", "s", "t"));
  await expect.poll(screen.shown).toBe("ready last");
  // Looks at everything that was ever shown, so an older answer or an error that flashed up for
  // one render would fail here too.
  expect(new Set(screen.seen)).toEqual(new Set(["loading ", "ready new", "ready last"]));
});

test("a change also brings what colleagues have changed, and no older answer hides it", async () => {
  const { server, screen } = await openLoaded("a");
  screen.pf.reload();
  // The reload has to be on its way before the filter is created. Its answer, which lacks "b", is
  // then older than the change and must be ignored; the read that follows the change is number 2.
  await expect.poll(server.requests).toHaveLength(2);
  const create = screen.pf.create({ label: "b", keywords: ["b"], sectionKey: null });
  await server.answer(CREATE, 0, json({ filter: filter("b", 1) }));
  expect(await create).toMatchObject({ id: "b" });
  await expect.poll(screen.shown).toBe("ready ab");
  await server.answer(LOAD, 1, saved("a"));
  await server.answer(LOAD, 2, saved("a", "b", "c"));
  await expect.poll(screen.shown).toBe("ready abc");
  expect(new Set(screen.seen)).toEqual(new Set(["loading ", "ready a", "ready ab", "ready abc"]));
});

test("the next screen starts with the changes of this one, and reads again when the last one is saved", async () => {
  const { server, screen } = await openLoaded("a", "b");
  const create = screen.pf.create({ label: "c", keywords: ["c"], sectionKey: null });
  await server.answer(CREATE, 0, json({ filter: filter("c", 2) }));
  await create;
  await server.answer(LOAD, 1, saved("a", "b", "c", "d"));
  await expect.poll(screen.shown).toBe("ready abcd");
  const remove = screen.pf.remove("a");
  await server.answer("DELETE patient-filters/a", 0, status(200));
  await remove;
  await server.answer(LOAD, 2, saved("b", "c"));
  await expect.poll(screen.shown).toBe("ready bc");
  const update = screen.pf.update("b", { label: "Braces" });
  // The change has to be sent before the screen closes, so that it is still open when the next one
  // starts.
  await expect.poll(server.requests).toContain("PATCH patient-filters/b");
  await screen.close();

  const next = await openScreen();
  expect(next.seen[0]).toBe("ready bc");
  // The three are the reads 0 to 2 of the first screen. The new one shows what was kept and holds
  // its own read back until the change is saved, as it might otherwise bring the old name.
  expect(server.requests().filter((request) => request === LOAD)).toHaveLength(3);
  await server.answer("PATCH patient-filters/b", 0, json({ filter: { ...filter("b"), label: "Braces" } }));
  await update;
  // One read for each of the two screens.
  for (const load of [3, 4]) await server.answer(LOAD, load, saved("B", "c"));
  await expect.poll(next.shown).toBe("ready Bc");
});

test("an answer that comes after the screen was closed is not kept", async () => {
  const server = serve();
  const screen = await openScreen();
  screen.pf.reload();
  await screen.close();
  await server.answer(LOAD, 0, saved("a"));
  await server.answer(LOAD, 1, saved("a"));
  // Gives the late answers a few frames to be worked through. Without the wait the check could
  // pass just because nothing had happened yet.
  await Promise.all(server.sent.map(() => new Promise(requestAnimationFrame)));
  expect(takeFilterChips()).toBeNull();
});

test("the filters of one person are never shown to the next", async () => {
  const { server, screen } = await openLoaded("a");
  await screen.close();
  const clinician = { ...SESSION.clinician, id: "other" };
  const next = await openScreen({ session: { clinician } });
  // The kept filters belong to the person who loaded them, so somebody with another id starts with
  // nothing and waits for a read of their own.
  expect(next.shown()).toBe("loading ");
  await server.answer(LOAD, 1, saved("b"));
  await expect.poll(next.shown).toBe("ready b");
});
