/*
 * Checks in a real browser which scope a page may use as people sign in, sign out and switch
 * places. The scope depends on three things: the held session in the cookies, the entry in
 * localStorage and the variables of the scope module. Another tab shares the first two but runs
 * its own copy of the module, so some tests open one to compare a page that has asked the server
 * with one that hasn't.
 */
import { beforeEach, expect, test } from "vitest";
import type { StaffSession } from "../records/session.ts";
import { documentCookies } from "../requests/cookie-store.ts";
import { dropHeldSession } from "../requests/held-session.ts";
import { clearDevice, comeBack, leavePage, openTab, signIn } from "./device/device-fixture.ts";
import {
  currentScope,
  forgetScope,
  isOver,
  markScope,
  nameScope,
  readDatabaseNames,
  readScope,
  workingScope,
  writeScope,
} from "./scope.ts";

const sessionOf = (clinicId: string, clinicianId: string) =>
  ({ clinic: { id: clinicId }, clinician: { id: clinicianId } }) as StaffSession;
const signOut = () => dropHeldSession(documentCookies);
const sara = { clinicId: "clinic", userId: "sara", db: "tvr-clinic-sara" };

beforeEach(async () => {
  // The module's variables outlive a test, so the scope named in the test before has to go as well
  // as what the device stores.
  forgetScope();
  await clearDevice();
});

test("a scope counts for the person whom the server names, and before its answer for the same account", async () => {
  signIn("account-sara");
  expect(nameScope(sessionOf("clinic", "sara"), markScope())).toEqual(sara);
  expect([currentScope(), workingScope()]).toEqual([sara, sara]);

  // The new tab shares the stored scope, but there `named` is still null. So `currentScope` has
  // nothing to give, while `workingScope` falls back to the stored scope, whose account matches.
  const tab = await openTab();
  expect([tab.scope.currentScope(), tab.scope.workingScope()]).toEqual([null, sara]);

  signIn("account-ali");
  expect([currentScope(), workingScope(), readScope()]).toEqual([null, null, sara]);
  signOut();
  expect([currentScope(), workingScope()]).toEqual([null, null]);
  tab.close();
});

// In the first and third rows the held account no longer equals the mark's. In the second it does
// again, and only the count of wipes, one higher than in the mark, gives the sign-out away.
test.each<[string, (() => void)[]]>([
  ["signed out", [signOut]],
  ["signed out and in again", [forgetScope, () => signIn("account-sara")]],
  ["left the browser to somebody else", [() => signIn("account-ali")]],
])("an answer names no scope when the person has %s meanwhile", (_, events) => {
  signIn("account-sara");
  const mark = markScope();
  for (const happen of events) happen();
  expect(nameScope(sessionOf("clinic", "sara"), mark)).toBeNull();
  expect(readScope()).toBeNull();
});

test("during a sign-out no tab can set a scope, and after the next sign-in they can", async () => {
  signIn("account-sara");
  nameScope(sessionOf("clinic", "sara"), markScope());
  const tab = await openTab();
  // The browser sends storage events to other documents only, so the tab needs a moment to hear of
  // the removal. Its scope module listens longer than this promise does, and has noted the wipe
  // when the promise resolves.
  const heard = new Promise((resolve) => tab.window.addEventListener("storage", resolve));
  forgetScope();
  await heard;
  // Both marks are fresh and the account is unchanged. What refuses here is `left`, which equals
  // the id of the session that is still held.
  for (const page of [{ nameScope, markScope }, tab.scope]) {
    expect(page.nameScope(sessionOf("clinic", "sara"), page.markScope())).toBeNull();
  }

  signIn("account-sara");
  expect(tab.scope.nameScope(sessionOf("clinic", "sara"), tab.scope.markScope())).toEqual(sara);
  expect(nameScope(sessionOf("clinic", "sara"), markScope())).toEqual(sara);
  tab.close();
});

test("a page that was left learns of a sign-out when it is shown again, also when the same person is back", () => {
  signIn("account-sara");
  const before = writeScope("clinic", "sara");
  leavePage();
  comeBack();
  expect(isOver(before)).toBe(false);

  leavePage();
  // A page gets no storage event for its own removal, so it stays as ignorant as a frozen one.
  // With the entry gone, the next `writeScope` draws a new `n`, and that differs from the one
  // noted when the page was left.
  localStorage.removeItem("tvr.offline.scope");
  writeScope("clinic", "sara");
  comeBack();
  expect(isOver(before)).toBe(true);
  expect(nameScope(sessionOf("clinic", "sara"), markScope())).toEqual(sara);
});

test("the browser remembers the databases of its last eight scopes", () => {
  for (let person = 1; person <= 9; person += 1) writeScope("clinic", `p${person}`);
  // p5 is on the list already, so it keeps its place. The ninth name had pushed out p1.
  writeScope("clinic", "p5");
  expect(readDatabaseNames()).toEqual([2, 3, 4, 5, 6, 7, 8, 9].map((person) => `tvr-clinic-p${person}`));
});

test("an unreadable stored scope counts as none", () => {
  // The last entry is valid JSON, but its clinic id is empty.
  for (const stored of ["", "{", "null", '{"c":"","u":"sara"}']) {
    localStorage.setItem("tvr.offline.scope", stored);
    expect(readScope()).toBeNull();
  }
});
