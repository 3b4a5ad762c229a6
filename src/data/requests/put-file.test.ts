import { afterEach, expect, test, vi } from "vitest";
import { setShellAccessTokenProvider } from "./api-fetch.ts";
import { scriptFetch, status } from "./fetch-fixture.ts";
import { putFile } from "./put-file.ts";
import { statusOf } from "./request-errors.ts";

vi.mock("./api-fetch.ts", async (original) => {
  const module = await original<typeof import("./api-fetch.ts")>();
  return { ...module, ...module.createApi("https://api.example") };
});
setShellAccessTokenProvider(async () => "token");

afterEach(() => vi.unstubAllGlobals());

const file = new Blob(["picture"], { type: "image/png" });
const put = (url: string, onProgress?: (part: number) => void) =>
  putFile({ url, contentType: "image/webp" }, file, onProgress);

test("only the API's own address gets the access token, and the file goes as the type that was signed", async () => {
  const sent = scriptFetch(() => status(201));
  await put("/api/staff/uploads/u1");
  await put("https://files.example/u1?signature=s");
  expect(sent.map(({ method, url, headers }) => [method, url, Object.fromEntries(headers)])).toEqual([
    [
      "PUT",
      "https://api.example/api/staff/uploads/u1",
      { authorization: "Bearer token", "content-type": "image/webp" },
    ],
    ["PUT", "https://files.example/u1?signature=s", { "content-type": "image/webp" }],
  ]);
  expect(sent[0]?.init?.body).toBe(file);
});

test("progress is told as the part that has been sent", async () => {
  scriptFetch(() => status(200));
  const parts: number[] = [];
  await put("/api/staff/uploads/u1", (part) => parts.push(part));
  expect(parts).toEqual([0.5, 1]);
});

test("a refusal can be told from a transfer that got no answer, and no error holds the address", async () => {
  scriptFetch(() => status(413));
  const refused = await put("https://files.example/u1?signature=s").catch((error) => error);
  expect([refused.name, statusOf(refused)]).toEqual(["Error", 413]);

  scriptFetch(() => {
    throw new TypeError("Failed to fetch");
  });
  const lost = await put("https://files.example/u1?signature=s").catch((error) => error);
  expect([lost.name, statusOf(lost)]).toEqual(["ApiNetworkError", null]);
  expect(`${lost} ${lost.path}`).not.toContain("files.example");
});

test("a transfer can be ended, and one that was ended before it began sends nothing", async () => {
  const owner = new AbortController();
  const sent = scriptFetch(() => new Promise(() => {}));
  const target = { url: "https://files.example/u1", contentType: "image/webp" };
  const sending = putFile(target, file, () => owner.abort(), owner.signal);
  await expect(sending).rejects.toThrow("ApiNetworkError");
  await expect(putFile(target, file, undefined, owner.signal)).rejects.toThrow("ApiNetworkError");
  expect(sent).toHaveLength(1);
});

test("a transfer of which nothing is heard any more ends as one without an answer", async () => {
  vi.useFakeTimers();
  try {
    scriptFetch(() => new Promise(() => {}));
    const sending = expect(put("https://files.example/u1")).rejects.toThrow("ApiNetworkError");
    await vi.advanceTimersByTimeAsync(120_000);
    await sending;
  } finally {
    vi.useRealTimers();
  }
});
