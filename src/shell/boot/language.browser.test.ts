/*
 * Checks the order in which a language is found: the surface's stored choice, then the shared
 * cookie, then Arabic. The pure functions are tried with plain values first. The later tests go
 * through the browser's real storage and cookies, which is why both are emptied before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { pickLang, readLangCookie, resolveShellLang, writeLangCookie } from "./language.ts";

beforeEach(() => {
  localStorage.clear();
  // biome-ignore lint/suspicious/noDocumentCookie: no other way to remove it without a promise
  document.cookie = "tvr_lang=; path=/; max-age=0";
});

test.each([
  ["en", "ar", "en"],
  ["fr", "en", "en"],
  [null, null, "ar"],
])("stored %s and cookie %s give %s", (stored, cookie, lang) => {
  expect(pickLang(stored, cookie)).toBe(lang);
});

// The name must begin a piece, so "my_tvr_lang=en" doesn't count, and the value must be exactly
// "ar" or "en".
test.each([
  ["a=1; tvr_lang=en; b=2", "en"],
  ["my_tvr_lang=en", null],
  ["tvr_lang=EN", null],
  ["tvr_lang=english", null],
  ["", null],
  [undefined, null],
])("the language in the cookies %j is %s", (text, lang) => {
  expect(readLangCookie(text)).toBe(lang);
});

test("each surface uses its own stored choice, else the shared cookie", () => {
  localStorage.setItem("dc_lang", "en");
  expect(resolveShellLang("staff")).toBe("en");
  // The staff's "en" isn't borrowed: with no "pp.lang" and no cookie, the portal falls back to
  // Arabic.
  expect(resolveShellLang("portal")).toBe("ar");

  writeLangCookie("en");
  expect(resolveShellLang("portal")).toBe("en");
  localStorage.setItem("pp.lang", "ar");
  expect(resolveShellLang("portal")).toBe("ar");
});

test("the stored choice counts when the browser refuses cookies", () => {
  const refuse = () => {
    throw new DOMException("refused", "SecurityError");
  };
  const cookies = vi.spyOn(document, "cookie", "set").mockImplementation(refuse);
  const reading = vi.spyOn(document, "cookie", "get").mockImplementation(refuse);
  localStorage.setItem("dc_lang", "en");
  // If `writeLangCookie` let the refusal through, the test would end here.
  writeLangCookie("ar");
  expect(resolveShellLang("staff")).toBe("en");
  cookies.mockRestore();
  reading.mockRestore();
});
