import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { ZipLink } from "./ZipLink.tsx";

// The pages are not served by the API, as in the installed apps.
vi.mock("../../../data/settings.ts", async (original) => ({
  ...(await original<object>()),
  API_ORIGIN: "https://api.example",
}));

const deliver = vi.hoisted(() => vi.fn(async (_file: Blob, _name: string) => {}));
vi.mock("../../../shell/files/deliver-file.ts", async (original) => ({
  ...(await original<object>()),
  deliverAnswer: async (answer: Response, name: string) => {
    if (!answer.ok) throw new Error(`${answer.status}`);
    return deliver(await answer.blob(), name);
  },
}));

test("where a link would arrive without the session, the file is fetched, and a refusal is told", async () => {
  const realFetch = fetch;
  let status = 404;
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (url: string, init?: RequestInit) => {
    if (!url.startsWith("https://api.example")) return realFetch(url, init);
    asked.push(url);
    return new Response("zip", { status });
  });
  await renderStaff(<ZipLink path="/api/staff/exports/1/download">Get it</ZipLink>);
  await page.getByRole("button", { name: "Get it" }).click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Could not save the file");
  status = 200;
  await page.getByRole("button", { name: "Get it" }).click();
  await vi.waitFor(() => expect(deliver).toHaveBeenCalledOnce());
  expect(await deliver.mock.lastCall?.[0].text()).toBe("zip");
  expect(new Set(asked)).toEqual(new Set(["https://api.example/api/staff/exports/1/download"]));
});
