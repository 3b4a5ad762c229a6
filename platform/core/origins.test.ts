/*
 * Posts sign-ins from unlisted origins to one clinic and checks after each the refusal and the
 * lines printed so far, so the order of the calls matters.
 */
import { expect, test, vi } from "vitest";
import { openClinic } from "../clinic-fixture.ts";
import { noteConnection } from "./client-address.ts";

test.each([
  ["that the settings name", "10.0.0.1"],
  ["at this machine", "127.0.0.1"],
])(
  "behind a proxy %s, the terminal says once that they lack the clinic's address, and never names a stranger's",
  async (_which, proxy) => {
    // A spy left from the first row would keep its calls; the reset lets each row count from zero.
    const lines = vi.spyOn(console, "error").mockReset().mockReturnValue();
    const { fetch } = openClinic({ proxies: ["10.0.0.1"], pageOrigins: ["https://app.example"] });
    const signIn = async (origin: string, host = "clinic.example", connection = proxy) => {
      const request = new Request(`http://${host}/api/portal/login`, { method: "POST", headers: { origin } });
      noteConnection(request, connection);
      const { status } = await fetch(request);
      return [status, lines.mock.calls.length];
    };
    // The proxy knows another name, the sender came past the proxy, or the page isn't one on which anybody can sign in.
    expect(await signIn("https://elsewhere.example")).toEqual([403, 0]);
    expect(await signIn("https://elsewhere.example", "elsewhere.example", "10.0.0.9")).toEqual([403, 0]);
    expect(await signIn("http://clinic.example")).toEqual([403, 0]);

    // The page is https but the request arrives as http, so it is refused although both names are
    // clinic.example.
    expect(await signIn("https://clinic.example")).toEqual([403, 1]);
    expect(lines.mock.lastCall?.[0]).toMatch(
      / TAVRIN_PAGE_ORIGINS=https:\/\/app\.example,https:\/\/clinic\.example$/,
    );
    expect(await signIn("https://clinic.example")).toEqual([403, 1]);
    // Page and host agree here too, which leads to the same notice, so the count stays at 1.
    expect(await signIn("https://localhost", "localhost")).toEqual([403, 1]);

    // The proxy doesn't say by which name it was called.
    expect(await signIn("https://clinic.example", "localhost")).toEqual([403, 2]);
    // This notice has its own key, "Host", so the one already told doesn't silence it.
    expect(lines.mock.lastCall?.[0]).toContain("README.md");
  },
);
