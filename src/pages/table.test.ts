/*
 * Compares the page table with the shell's route set in both directions, so that neither gains a
 * path alone.
 */
import { expect, it } from "vitest";
import { SHELL_ROUTES } from "../shell/routes/routes.ts";
import { PAGES } from "./table.ts";

it("has one page for every route of the app, and one for the return from Google", () => {
  const paths = PAGES.map(({ path }) => path);
  expect(paths.filter((path) => !SHELL_ROUTES.has(path))).toEqual(["/auth/callback"]);
  expect(new Set(paths).size).toBe(SHELL_ROUTES.size + 1);
});
