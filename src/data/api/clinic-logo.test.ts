/*
 * Drives the logo's upload, removal and reading against a scripted server, and records what the
 * page is told on the way. An upload takes three requests: signing, sending the file and
 * committing. The tests break them one at a time, and check that the page hears of a new logo only
 * after the clinic has it. `serve` supplies the working answers, so a test names just those that
 * differ.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { json, lines, scriptFetch, status } from "../requests/fetch-fixture.ts";
import { ClinicLogoError, removeClinicLogo, uploadClinicLogo } from "./change-clinic-logo.ts";
import { CLINIC_LOGO_EVENT, fetchClinicLogoUrl } from "./clinic-logo.ts";

const LOGO = "/api/staff/clinic-logo";
const SIGNED = "https://files.example/put?signature=s";

const told: unknown[] = [];

beforeEach(() => {
  // The array is shared by the tests and captured by each listener, so it is emptied in place.
  told.length = 0;
  // A bare event target stands in for the window, which is enough to catch the logo's events. A
  // new one for each test leaves no old listeners behind.
  const page = new EventTarget();
  page.addEventListener(CLINIC_LOGO_EVENT, (event) => told.push((event as CustomEvent).detail));
  vi.stubGlobal("window", page);
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const image = (bytes = 3, type = "image/png") => new Blob([new Uint8Array(bytes)], { type });

/** A server that works, except for the answers given here by method and address. */
function serve(answers: Record<string, () => Response> = {}) {
  // The method is part of the key because signing, committing, removing and reading share one
  // address. "PUT /api/staff/clinic-logo" thus replaces the commit alone, while signing still
  // works.
  return scriptFetch(({ method, url }) => {
    const answer = answers[`${method} ${url}`];
    if (answer) return answer();
    if (url !== LOGO) return status(200);
    return json(method === "POST" ? { url: SIGNED, mediaId: "m1" } : { logoUrl: "/api/staff/logo?v=2" });
  });
}

test("an upload is signed, sent and confirmed, and then the page is told the new logo", async () => {
  const sent = serve();
  const file = image();
  expect(await uploadClinicLogo(file)).toBe("/api/staff/logo?v=2");
  expect(lines(sent)).toEqual([`POST ${LOGO}`, `PUT ${SIGNED}`, `PUT ${LOGO}`]);
  expect(JSON.parse(String(sent[0]?.init?.body))).toEqual({ contentType: "image/png", bytes: 3 });
  expect(sent[1]?.init).toMatchObject({ headers: { "content-type": "image/png" }, body: file });
  expect(JSON.parse(String(sent[2]?.init?.body))).toEqual({ mediaId: "m1" });
  expect(told).toEqual([{ url: "/api/staff/logo?v=2" }]);
});

test("the upload address may be the API's own, and an answer without a logo gives null", async () => {
  const own = "/api/staff/uploads/u1";
  const sent = serve({
    [`POST ${LOGO}`]: () => json({ url: own, mediaId: "m1" }),
    [`PUT ${LOGO}`]: () => json({}),
  });
  expect(await uploadClinicLogo(image())).toBeNull();
  expect(lines(sent)[1]).toBe(`PUT ${own}`);
  // A commit without a logo's address is still a success, so the page is told null rather than
  // nothing.
  expect(told).toEqual([{ url: null }]);
});

test("a file of the wrong type or size is refused before any request", async () => {
  const sent = serve();
  await expect(uploadClinicLogo(image(3, "image/gif"))).rejects.toMatchObject({ code: "type" });
  await expect(uploadClinicLogo(image(0))).rejects.toMatchObject({ code: "size" });
  // The limit is 20 × 1024 × 1024 = 20,971,520 bytes. One byte more is refused, and the exact size
  // goes through all three requests below.
  await expect(uploadClinicLogo(image(20 * 1024 * 1024 + 1))).rejects.toMatchObject({ code: "size" });
  expect(sent).toEqual([]);
  await uploadClinicLogo(image(20 * 1024 * 1024));
  expect(sent).toHaveLength(3);
});

// The columns are the request that fails, its answer, and the code and message expected. A 403
// means "denied" in both JSON steps. The third row has a good status but no `mediaId`.
test.each([
  [`POST ${LOGO}`, () => status(403), "denied", "not an editor"],
  [`POST ${LOGO}`, () => status(500), "upload", "sign → 500"],
  [`POST ${LOGO}`, () => json({ url: SIGNED }), "upload", "sign → 200"],
  [`PUT ${SIGNED}`, () => status(415), "upload", "PUT → 415"],
  [`PUT ${LOGO}`, () => status(403), "denied", "not an editor"],
  [`PUT ${LOGO}`, () => status(409), "upload", "commit → 409"],
])("a failure of %s leaves the logo as it is (%#)", async (request, answer, code, message) => {
  const sent = serve({ [request]: answer });
  const failure = await uploadClinicLogo(image()).catch((error) => error);
  expect(failure).toBeInstanceOf(ClinicLogoError);
  expect(failure).toMatchObject({ code, message });
  // The failing request is the last one sent, so no later step has run: a failed signing sends no
  // file, and a failed transfer commits nothing.
  expect(lines(sent).at(-1)).toBe(request);
  expect(told).toEqual([]);
});

test.each([
  ["PUT", () => uploadClinicLogo(image()), "/api/staff/logo?v=2"],
  ["DELETE", removeClinicLogo, true],
])(
  "a %s whose answer is lost is sent again, so that the page shows what the clinic has",
  async (method, act, result) => {
    let isLost = true;
    const sent = serve({
      [`${method} ${LOGO}`]: () => {
        if (!isLost) return json({ logoUrl: "/api/staff/logo?v=2" });
        // The flag changes before the throw, so only the first request is lost and the repeated
        // one gets an answer.
        isLost = false;
        throw new TypeError("Failed to fetch");
      },
    });
    expect(await act()).toBe(result);
    expect(lines(sent).slice(-2)).toEqual([`${method} ${LOGO}`, `${method} ${LOGO}`]);
    // Two requests were sent, but the page hears of the change once.
    expect(told).toHaveLength(1);
  },
);

test("without a network the request and the upload each throw their own error", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const offline = () => {
    throw new TypeError("Failed to fetch");
  };
  // The first run breaks at signing, where the network error comes through as it is. The second
  // breaks while the file is sent, where it is wrapped as an "upload" error.
  serve({ [`POST ${LOGO}`]: offline });
  await expect(uploadClinicLogo(image())).rejects.toMatchObject({ name: "ApiNetworkError" });
  serve({ [`PUT ${SIGNED}`]: offline });
  await expect(uploadClinicLogo(image())).rejects.toMatchObject({
    code: "upload",
    message: expect.stringMatching(/^PUT threw: .*did not reach the server/),
  });
  // The signed address carries its signature in the query, so the logged error must not contain
  // that address.
  expect(String(log.mock.calls)).not.toContain("signature");
});

test("the logo's address is never cached, and one that can't be read isn't taken for none", async () => {
  const sent = serve();
  expect(await fetchClinicLogoUrl()).toBe("/api/staff/logo?v=2");
  expect(sent[0]?.init).toMatchObject({ cache: "no-store" });
  // A refusal and an unreadable body give undefined, meaning unknown. A readable answer with no
  // usable address, such as the number 7 or null, gives null, meaning no logo.
  const answers = [() => status(500), () => status(200), () => json({ logoUrl: 7 }), () => json(null)];
  const found: unknown[] = [];
  for (const answer of answers) {
    serve({ [`GET ${LOGO}`]: answer });
    found.push(await fetchClinicLogoUrl());
  }
  expect(found).toEqual([undefined, undefined, null, null]);
});

test("the page is told only of a successful removal", async () => {
  // A refused removal resolves with false instead of throwing, and `told` stays empty, so the
  // single event expected at the end belongs to the second attempt.
  serve({ [`DELETE ${LOGO}`]: () => status(500) });
  expect(await removeClinicLogo()).toBe(false);
  expect(told).toEqual([]);
  serve({ [`DELETE ${LOGO}`]: () => status(200) });
  expect(await removeClinicLogo()).toBe(true);
  expect(told).toEqual([{ url: null }]);
});
