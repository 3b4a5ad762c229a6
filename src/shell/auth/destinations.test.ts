/*
 * Checks which addresses may be opened after a sign-in, and which home a role gets when none was
 * asked for. Each address goes through both safeNextPath and its type guard, so that the two can't
 * come to disagree.
 */
import { expect, test } from "vitest";
import { isSafeNextPath, personaHomePath, safeNextPath } from "./destinations.ts";

// The long case sits exactly on the limit: 5 characters of `/app?` and 2043 more make 2048. Its
// counterpart among the refused ones has 2049.
test.each([
  "/app",
  "/app/reservations?date=2025-03-09&view=day#slot-11:30",
  "/app/profiles/p%2017",
  `/app?${"a".repeat(2043)}`,
  "/studio",
  "/site?edit=1",
])("opens %.40s after a sign-in", (path) => {
  expect(safeNextPath(path)).toBe(path);
  expect(isSafeNextPath(path)).toBe(true);
});

// The cases fail at different checks. `/app/../login` has only permitted characters and is stopped
// by the route check, while `["/app"]` needs the type check, since a pattern would test it as the
// text `/app`.
test.each([
  ["another host", "//elsewhere.example/app"],
  ["another host, as browsers read a backslash", "/\\elsewhere.example"],
  ["a backslash further on", "/app\\..\\x"],
  ["another host behind a line break that browsers drop", "/\n/elsewhere.example"],
  ["a trailing line break", "/app\n"],
  ["a full address", "https://elsewhere.example/"],
  ["a script", "javascript:alert(1)"],
  ["a relative path", "app"],
  ["a space", "/app/a b"],
  ["letters outside ASCII", "/app/مواعيد"],
  ["a null character", "/app%00"],
  ["more than 2048 characters", `/app?${"a".repeat(2044)}`],
  ["the sign-in itself", "/login?next=/app"],
  ["the sign-in, behind dots", "/app/../login"],
  ["a page that leads on to the sign-in", "/go"],
  ["an address of the API", "/api/staff/patients"],
  ["a page that the app doesn't have", "/app/nowhere"],
  ["the public site outside its edit mode", "/site"],
  ["another page of the public site", "/site/book?edit=1"],
  ["the public site with more in its address", "/site?edit=1&next=//elsewhere.example"],
  ["a path that only begins like the public site", "/site.evil?edit=1"],
  ["another host with the public site's path", "//elsewhere.example/site?edit=1"],
  ["an empty text", ""],
  ["nothing", null],
  ["no text", ["/app"]],
])("refuses %s", (_what, path) => {
  expect(safeNextPath(path)).toBeNull();
  expect(isSafeNextPath(path)).toBe(false);
});

test.each([
  ["receptionist", "/app/reservations"],
  ["clinician", "/app"],
  ["somebody new", "/app"],
  [null, "/app"],
])("the home of %s is %s", (role, home) => {
  expect(personaHomePath(role)).toBe(home);
});
