/*
 * Presses the download of one ready job three times, in the setting of an installed app. A
 * replaced `fetch` gives whatever `answer` holds at that moment: first a missing file, then one
 * that is too large, then a small one. The page is rendered once and the presses build on each
 * other, so their order matters.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { installPhone } from "../../../../doubles/phone.ts";
import type { ExportJob } from "../../../data/records/administration.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import type { ExportJobs } from "./use-export-jobs.ts";
import { ZipExport } from "./ZipExport.tsx";

// The pages are not served by the API, as in the installed apps.
vi.mock("../../../data/settings.ts", async (original) => ({
  ...(await original<object>()),
  API_ORIGIN: "https://api.example",
}));

afterEach(() => {
  delete window.TavrinPhone;
});

test("where a link would arrive without the session, the file is fetched, and why it can't be had is told", async () => {
  installPhone();
  const realFetch = fetch;
  let answer = () => new Response(null, { status: 404 });
  const asked: string[] = [];
  // Requests to other origins go on to the real `fetch`, which had to be saved before this
  // replaced it.
  vi.stubGlobal("fetch", async (url: string, init?: RequestInit) => {
    if (!url.startsWith("https://api.example")) return realFetch(url, init);
    asked.push(url);
    return answer();
  });
  const current = { id: "1", format: "zip", status: "ready", downloadUrl: "/api/staff/exports/1/download" };
  const jobs = { current: current as ExportJob, list: [] as ExportJob[], read: {} };
  await renderStaff(
    <ZipExport jobs={jobs as unknown as ExportJobs} patients={[]} isComplete onRequest={() => {}} />,
  );
  const download = page.getByRole("button", { name: "Download .zip backup" });
  await download.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Could not save the file");
  expect(page.getByRole("button", { name: "Copy link" }).query()).toBeNull();

  // It would come for hours, and then not fit into the text in which the app takes a file.
  const stopped = vi.fn();
  const headers = { "content-length": "400000001" };
  // The body never yields a byte and never ends, so the refusal can only come from the announced
  // length. The stream must then be cancelled, or it would stay open.
  answer = () => new Response(new ReadableStream({ cancel: stopped }), { headers });
  await download.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Open Tavrin in a browser");
  expect(stopped).toHaveBeenCalledOnce();

  answer = () => new Response("zip");
  await download.click();
  await vi.waitFor(() => expect(window.phoneDouble?.calls.at(-1)?.call).toBe("sharing.share"));
  // This is the very first call to the phone, which also shows that neither failed press handed it
  // anything.
  expect(window.phoneDouble?.calls[0]?.with).toMatchObject({ base64: btoa("zip") });
  expect(new Set(asked)).toEqual(new Set(["https://api.example/api/staff/exports/1/download"]));
});
