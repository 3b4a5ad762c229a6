import { expect, it } from "vitest";
import { SHELL_ROUTES } from "../shell/routes/routes.ts";
import { PAGES } from "./table.ts";

it("exports a page for every route of the app, and beside them only the end of the Google sign-in", () => {
  const paths = PAGES.map(({ path }) => path);
  expect(paths.filter((path) => !SHELL_ROUTES.has(path))).toEqual(["/auth/callback"]);
  expect(new Set(paths).size).toBe(SHELL_ROUTES.size + 1);
});
