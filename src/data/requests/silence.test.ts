/*
 * Drives the silence detection on a fake clock, with a fetch that answers after a set delay or not
 * at all. Patience, silence and running questions live in the module and carry over from test to
 * test, so the hooks before and after a test bring them back to a known state.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { apiFetch } from "./api-fetch.ts";
import { json } from "./fetch-fixture.ts";
import { cookieOf, sessionFixture } from "./session-fixture.ts";
import { expectAnswer, isSilent, noteSignOfLife, whenSilent } from "./silence.ts";
import "./staff-sender.ts";

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Without the short questions by which the page finds out whether the clinic answers. */
const sent: string[] = [];
let shortQuestions: number;
/** How long the clinic's answers take; null while the line swallows everything. */
let answerMs: number | null;

/** Ends all questions, so that none is left for the next test. */
let end: PromiseWithResolvers<void>;
/**
 * Calling then() makes a new promise, so two calls count as two questions. The same promise would
 * enter the Set once.
 */
const ask = () => void expectAnswer(end.promise.then());

async function getAnswer(ms: number): Promise<void> {
  answerMs = ms;
  const answer = apiFetch("/api/site/brand");
  await pass(ms);
  await answer;
}

beforeEach(async () => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", (address: string, init?: RequestInit) => {
    if (address === "/api/staff/session") shortQuestions += 1;
    else sent.push(`${init?.method ?? "GET"} ${address}`);
    return new Promise((resolve, reject) => {
      init?.signal?.addEventListener("abort", () => reject(init.signal?.reason));
      // The delay is fixed when the request goes out, so a later change of answerMs leaves running
      // requests alone.
      if (answerMs !== null) setTimeout(() => resolve(json(address)), answerMs);
    });
  });
  end = Promise.withResolvers();
  // A quick answer shrinks patience by the factor 0.8. From the ceiling of 15,000 ms, eight are
  // enough: they give about 2,517, below the 3,000 at which it stops.
  for (let quick = 0; quick < 10; quick++) await getAnswer(0);
  sent.length = 0;
  shortQuestions = 0;
});
afterEach(async () => {
  end.resolve();
  // This needs the faked clock and fetch, so it comes before they are removed.
  await getAnswer(0);
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test("the clinic is silent when nothing at all was answered for 3 seconds, until its next answer", async () => {
  const heard = vi.fn();
  const stop = whenSilent(heard);
  await pass(10_000);
  void expectAnswer(Promise.reject(new TypeError("refused"))).catch(() => {});
  await pass(10_000);
  ask();
  await pass(500);
  ask();
  // Both restart the wait: 2,900 ms pass twice without silence, and the 100 ms below complete the
  // 3,000.
  for (const note of [() => getAnswer(0), noteSignOfLife]) {
    await note();
    answerMs = null;
    await pass(2900);
  }
  expect(isSilent()).toBe(false);
  await pass(100);
  expect([isSilent(), heard.mock.calls.length]).toEqual([true, 1]);
  noteSignOfLife();
  expect(isSilent()).toBe(true);
  await getAnswer(0);
  expect(isSilent()).toBe(false);
  stop();
});

test("nobody waits any more for what was asked in a session that has ended", async () => {
  vi.stubGlobal("document", { cookie: cookieOf(sessionFixture("first")) });
  ask();
  await pass(500);
  vi.stubGlobal("document", { cookie: "" });
  // The short question still goes out, but with the session gone isExpecting is false, so the
  // clinic isn't declared silent.
  await pass(10_000);
  expect(isSilent()).toBe(false);
  vi.stubGlobal("document", { cookie: cookieOf(sessionFixture("second")) });
  shortQuestions = 0;
  await getAnswer(0);
  await pass(10_000);
  expect([isSilent(), shortQuestions]).toEqual([false, 0]);
});

test("on a line whose answers take long, it gets more time", async () => {
  // Patience becomes twice these 5,000 ms, so 9,000 ms without an answer are not yet silence.
  await getAnswer(5000);
  answerMs = null;
  ask();
  await pass(9000);
  expect(isSilent()).toBe(false);
  for (let quick = 0; quick < 10; quick++) await getAnswer(0);
  answerMs = null;
  await pass(3000);
  expect(isSilent()).toBe(true);
});

test("a read that was lost while the clinic was silent is sent again as soon as it answers, but no change", async () => {
  answerMs = null;
  const lost = expectAnswer(apiFetch("/api/staff/staff"));
  void apiFetch("/api/staff/patients", { method: "POST" });
  await pass(16_000);
  // The browser has few connections, and each lost read keeps one.
  expect(sent).toEqual(["GET /api/staff/staff", "POST /api/staff/patients", "GET /api/staff/staff"]);
  // Nothing more is sent in this time: the next entry in the list is the brand request.
  await pass(5000);
  await getAnswer(100);
  await pass(100);
  expect(await (await lost).json()).toBe("/api/staff/staff");
  expect(sent.slice(3)).toEqual(["GET /api/site/brand", "GET /api/staff/staff"]);
});

test("one answer that takes long neither makes the clinic silent nor is asked for again while it answers others", async () => {
  const report = "/api/staff/analytics/overview";
  answerMs = 60_000;
  const slow = expectAnswer(apiFetch(report));
  await pass(100);
  // The short questions are now answered after 100 ms, and such an answer starts the wait anew.
  answerMs = 100;
  const heard = vi.fn();
  const stop = whenSilent(heard);
  await pass(60_000);
  expect(await (await slow).json()).toBe(report);
  expect([heard.mock.calls.length, sent.filter((each) => each.endsWith(report)).length]).toEqual([0, 1]);
  stop();
});
