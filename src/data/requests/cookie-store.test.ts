/*
 * Checks the text that `cookieText` writes, the list that `parseCookies` reads, and that
 * `documentCookies` survives a page that refuses cookies. The first two get their input as
 * arguments, so only the last test replaces globals.
 */
import { afterEach, expect, test, vi } from "vitest";
import { type CookieOptions, cookieText, documentCookies, parseCookies } from "./cookie-store.ts";

afterEach(() => vi.unstubAllGlobals());

const site = { protocol: "https:", hostname: "clinic.example" };
const written = (name: string, value: string, options: CookieOptions, page = site) =>
  cookieText({ name, value, options }, page);

// A session cookie with a value lasts a week, 604800 seconds, unless told otherwise. An empty one
// gets no age, 60 stays 60, and 34560000 is cut to the week. Other names get no age of their own.
test.each<[string, string, CookieOptions, string]>([
  ["hosted-auth-token", "a", {}, "hosted-auth-token=a; Max-Age=604800; Secure"],
  ["hosted-auth-token.12", "a", { path: "/" }, "hosted-auth-token.12=a; Path=/; Max-Age=604800; Secure"],
  ["hosted-auth-token", "", {}, "hosted-auth-token=; Secure"],
  ["hosted-auth-token", "a", { maxAge: 60 }, "hosted-auth-token=a; Max-Age=60; Secure"],
  ["hosted-auth-token", "a", { maxAge: 34_560_000 }, "hosted-auth-token=a; Max-Age=604800; Secure"],
  ["other", "ا;", { sameSite: "lax" }, "other=%D8%A7%3B; SameSite=lax; Secure"],
])("%s with value %j and %j", (name, value, options, text) => {
  expect(written(name, value, options)).toBe(text);
});

test("only a local host without encryption gets cookies that are not secure", () => {
  const isSecure = (protocol: string, hostname: string) =>
    written("a", "1", {}, { protocol, hostname }).endsWith("Secure");
  const local = [
    "localhost",
    " LocalHost ",
    "app.localhost",
    "127.0.0.1",
    "127.8.9.1",
    "[::1]",
    "::1",
    "0.0.0.0",
  ];
  expect(local.filter((host) => isSecure("http:", host))).toEqual([]);
  const others = ["clinic.example", "localhost.example", "127.example", "10.0.0.1"];
  expect(others.filter((host) => !isSecure("http:", host))).toEqual([]);
  expect(isSecure("https:", "localhost")).toBe(true);
});

// Only the first `=` divides name from value, and a piece without one, like `d`, is dropped.
test("values are decoded, and one that can't be decoded stays as it is", () => {
  expect(parseCookies("a=%D8%A7; b=50%; c=x=y; d")).toEqual([
    { name: "a", value: "ا" },
    { name: "b", value: "50%" },
    { name: "c", value: "x=y" },
  ]);
  expect(parseCookies("")).toEqual([]);
});

test("a page without access to cookies reads none, and doesn't fail", () => {
  const refuse = () => {
    throw new DOMException("The document is sandboxed", "SecurityError");
  };
  // `setAll` reads `location` before it sets the cookie. If that failed, the same `catch` would
  // hide that the refusing setter was never reached.
  vi.stubGlobal("location", site);
  vi.stubGlobal("document", Object.defineProperty({}, "cookie", { get: refuse, set: refuse }));
  expect(documentCookies.getAll()).toEqual([]);
  expect(() => documentCookies.setAll([{ name: "a", value: "1", options: {} }])).not.toThrow();
});
