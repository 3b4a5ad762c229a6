/*
 * Two tables fix how a chart's path is rewritten and which values count as pages of the app.
 */
import { describe, expect, it } from "vitest";
import { isShellRoute, shellHref } from "./routes.ts";

describe("shellHref", () => {
  // `abc%20d` is decoded to `abc d`, and `URLSearchParams` writes the space as `+`. `50%` can't be
  // decoded, so it stays and its sign becomes `%25`. An `id` already in the query is overwritten
  // in its old position.
  it.each([
    ["/app/profiles/p-17?section=visits#top", "/app/profiles?section=visits&id=p-17#top"],
    ["/app/profiles/abc%20d?x=1", "/app/profiles?x=1&id=abc+d"],
    ["/app/profiles/p1?id=old&tab=2", "/app/profiles?id=p1&tab=2"],
    ["/app/profiles/pending%3A1", "/app/profiles?id=pending%3A1"],
    ["/app/profiles/abc/notes", "/app/profiles/abc/notes"],
    ["/app/profiles/", "/app/profiles/"],
    ["/app/profiles/p1/?tab=2", "/app/profiles?tab=2&id=p1"],
    ["/app/profiles/50%", "/app/profiles?id=50%25"],
    ["https://elsewhere.example/app/profiles/p1", "https://elsewhere.example/app/profiles/p1"],
  ])("%s becomes %s", (path, page) => {
    expect(shellHref(path)).toBe(page);
  });
});

describe("isShellRoute", () => {
  it.each([
    "/",
    "/?utm=1",
    "/app/reservations/",
    "/app/reservations?date=2025-01-02#r",
    "/app/profiles/abc%20d?x=1",
    "/app/profiles/50%",
    "/login#a?b",
  ])("%s is a page", (path) => {
    expect(isShellRoute(path)).toBe(true);
  });

  // Only one trailing slash is forgiven: `/app//` becomes `/app/`, which is not in the set.
  it.each([
    "",
    undefined,
    { path: "/app" },
    "//elsewhere",
    "//",
    "app",
    "/privacy",
    "/App",
    "/app//",
    "/app/profiles/abc/notes",
    "https://elsewhere.example/app",
  ])("%s is not a page", (path) => {
    expect(isShellRoute(path)).toBe(false);
  });
});
