import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { setClinicOfPage } from "../../data/requests/clinic-of-page.ts";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { dropHeldSession, holdSession } from "../../data/requests/held-session.ts";
import { sessionFixture } from "../../data/requests/session-fixture.ts";
import { useAuthedMediaSrcState } from "./authed-media.ts";

const settings = vi.hoisted(() => ({ origin: "https://api.example" }));
vi.mock("../../data/requests/api-fetch.ts", async (original) => {
  const module = await original<typeof import("../../data/requests/api-fetch.ts")>();
  const { createApi } = module;
  const apis = { "": createApi(""), "https://api.example": createApi("https://api.example") };
  const api = () => apis[settings.origin as keyof typeof apis];
  return {
    ...module,
    apiBase: () => api().apiBase(),
    apiFetch: (path: string, init?: RequestInit) => api().apiFetch(path, init),
  };
});

/** The requests that wait for the test's answer. */
const asked = new Map<string, (answer: Response) => void>();
const api = vi.fn((url: string) => new Promise<Response>((resolve) => asked.set(url, resolve)));
const made = vi.spyOn(URL, "createObjectURL");
const revoked = vi.spyOn(URL, "revokeObjectURL");

beforeEach(() => {
  settings.origin = "https://api.example";
  vi.stubGlobal("fetch", api);
  for (const mock of [api, made, revoked]) mock.mockClear();
  asked.clear();
});

afterEach(() => vi.unstubAllGlobals());

const show = (address: string | null) =>
  renderHook((props) => useAuthedMediaSrcState((props ?? { address }).address), {
    initialProps: { address },
  });
const answer = (path: string, response: Response) => asked.get(`https://api.example${path}`)?.(response);
const empty = { src: null, failed: false };

test.each([
  ["", "/api/staff/media/1"],
  ["", "https://elsewhere.example/a.png"],
  ["https://api.example", "data:image/png;base64,AA"],
  ["https://api.example", "https://api.example.evil/api/staff/media/1"],
  ["https://api.example", "https://api.example/logo.png"],
  ["https://api.example", null],
])("pages for the API at %j leave %s to the browser", async (origin, address) => {
  settings.origin = origin;
  const { result } = await show(address);
  expect(result.current).toEqual({ src: address, failed: false });
  expect(api).not.toHaveBeenCalled();
});

test("a picture that the browser asks for itself names the clinic of an operator's page, whose logo it may be", async () => {
  settings.origin = "";
  const session = sessionFixture("operator");
  const user = { ...session.user, app_metadata: { platform_superadmin: true } } as const;
  holdSession(documentCookies, { ...session, user });
  setClinicOfPage("c1");
  onTestFinished(() => {
    setClinicOfPage(null);
    dropHeldSession(documentCookies);
  });
  const { result } = await show("/api/staff/clinic-logo/stream");
  expect(result.current.src).toBe("/api/staff/clinic-logo/stream?clinicId=c1");
});

test("the previous patient's file never shows for the next one, and every file is released", async () => {
  const seen: (string | null)[] = [];
  const { result, rerender, unmount } = await renderHook(
    (props) => {
      const state = useAuthedMediaSrcState(`/api/staff/media/${props?.id}`);
      seen.push(`${props?.id} ${state.src && "shown"}`);
      return state;
    },
    { initialProps: { id: "ali" } },
  );
  expect(result.current).toEqual(empty);
  expect(api).toHaveBeenCalledWith(
    "https://api.example/api/staff/media/ali",
    expect.objectContaining({ cache: "no-store" }),
  );
  answer("/api/staff/media/ali", new Response("ali"));
  await vi.waitFor(() => expect(result.current.src).toMatch(/^blob:/));
  expect(await (await unmocked(result.current.src)).text()).toBe("ali");

  seen.length = 0;
  await rerender({ id: "sara" });
  expect(revoked).toHaveBeenCalledWith(made.mock.results[0]?.value);
  // back to the first patient before the second file came
  await rerender({ id: "ali" });
  expect(new Set(seen)).toEqual(new Set(["sara null", "ali null"]));
  answer("/api/staff/media/sara", new Response("sara"));
  answer("/api/staff/media/ali", new Response("ali again"));
  await vi.waitFor(() => expect(result.current.src).toMatch(/^blob:/));
  expect(await (await unmocked(result.current.src)).text()).toBe("ali again");

  await unmount();
  expect(revoked.mock.calls.flat()).toEqual(made.mock.results.map(({ value }) => value));
});

const realFetch = fetch;
const unmocked = (url: string | null) => realFetch(url ?? "");

test.each([
  ["is refused", () => answer("/api/staff/clinic-logo/stream", new Response("", { status: 404 }))],
  [
    "breaks off",
    () =>
      answer(
        "/api/staff/clinic-logo/stream",
        new Response(new ReadableStream({ start: (body) => body.error(new TypeError("gone")) })),
      ),
  ],
])("a file that %s is reported as failed, until another one is asked for", async (_how, fail) => {
  const { result, rerender } = await show("https://api.example/api/staff/clinic-logo/stream");
  fail();
  await vi.waitFor(() => expect(result.current).toEqual({ src: null, failed: true }));
  await rerender({ address: "/api/staff/clinic-logo/stream?retry=1" });
  expect(result.current).toEqual(empty);
});
