/*
 * Checks that the hook's link follows the answer of the host check, from relative to absolute.
 */
import { expect, test, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { PUBLIC_WEB_ORIGIN } from "../../data/settings.ts";
import { useWebsiteHref } from "./use-website-href.ts";
import { isTavrinAppHost } from "./website.ts";

// `spy: true` keeps the real functions, so the first expectation runs the real host check.
vi.mock("./website.ts", { spy: true });

test("a link to the web site needs its full address only on another host", async () => {
  const { result, rerender } = await renderHook(() => useWebsiteHref("/download"));
  expect(result.current).toBe("/download");
  vi.mocked(isTavrinAppHost).mockReturnValue(false);
  await rerender();
  expect(result.current).toBe(`${PUBLIC_WEB_ORIGIN}/download`);
});
