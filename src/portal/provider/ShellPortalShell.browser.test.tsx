/*
 * Renders the portal's frame in a real browser and checks both ways it can go: to the clinic's
 * page, or to the notice for pages that don't come from a clinic's address. Each test sets up the
 * portal's answers before it opens the frame, since the frame may start asking as soon as it
 * mounts. The router works in memory, so the tests can read where a button led.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { isBundledShell } from "../../data/requests/api-fetch.ts";
import { answerPortal, forgetDevice } from "./portal-fixture.tsx";
import { ShellPortalShell } from "./ShellPortalShell.tsx";

// With spy, the module keeps its real functions, and a single test can still override
// isBundledShell.
vi.mock("../../data/requests/api-fetch.ts", { spy: true });

beforeEach(() => localStorage.setItem("pp.lang", "en"));
afterEach(forgetDevice);

async function open() {
  const { hook, history } = memoryLocation({ path: "/portal/login", record: true });
  const screen = await render(
    <Router hook={hook}>
      <ShellPortalShell>
        <main>page</main>
      </ShellPortalShell>
    </Router>,
  );
  return { ...screen, history };
}

test("on the clinic's own address the page shows, in the stored language", async () => {
  answerPortal();
  const { getByRole } = await open();
  await expect.element(getByRole("main")).toBeVisible();
  expect(document.documentElement.lang).toBe("en");
});

test("pages from elsewhere say where patients sign in, ask nothing, and lead back", async () => {
  vi.mocked(isBundledShell).mockReturnValue(true);
  const sent = answerPortal();
  const { getByRole, history } = await open();
  await expect
    .element(getByRole("status"))
    .toMatchTextContent("Patients sign in from their clinic’s website");
  await getByRole("button", { name: "Back" }).click();
  // The empty list shows that no request went out, so the notice stands without the session ever
  // being looked up.
  expect([history.at(-1), sent]).toEqual(["/go", []]);
});
