/*
 * Lets `PortalHome` render for nobody and then checks that the reading begun for the noted session
 * has been dropped.
 */
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { json, scriptFetch } from "../../data/requests/fetch-fixture.ts";
import { PortalContext, type PortalContextValue } from "../portal-context.ts";

test("what was read before the portal found nobody signed in isn't shown to who signs in next", async () => {
  localStorage.setItem("pp.session", "sara");
  const sent = scriptFetch(() => json([]));
  // Imported after the session is noted, because head-start.ts begins to read as it loads. A
  // static import would run before that and find no session.
  const { PortalHome } = await import("./PortalHome.tsx");
  const { takeHeadStart } = await import("./head-start.ts");
  await expect.poll(() => sent.length).toBeGreaterThan(0);
  const stranger = { loaded: true, sessionUser: null, lang: "en" } as unknown as PortalContextValue;
  await render(
    <PortalContext value={stranger}>
      <PortalHome />
    </PortalContext>,
  );
  expect(takeHeadStart("sara")).toBeNull();
  localStorage.removeItem("pp.session");
});
