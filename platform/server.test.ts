// What only shows on a real port and with real files.
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { MAX_MEDIA_BYTES } from "../src/data/tables/media-formats.ts";
import { putPortalPatient } from "./areas/portal/patient-fixture.ts";
import { openClinic } from "./clinic-fixture.ts";
import { makeServer } from "./server.ts";
import { defaultSettings } from "./settings.ts";

const cleanUps: (() => unknown)[] = [];
// Runs the newest clean-up first, so that clinics are closed before the folder that they use is
// removed. Taking everything out with splice keeps the next test from running it again.
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).reverse()) await cleanUp();
});

/**
 * Opens a clinic on a real port with somebody signed in. Its close is registered before it
 * listens, so it is also closed when listening fails.
 */
async function listen(given: Parameters<typeof openClinic>[0] = {}) {
  const clinic = openClinic(given);
  cleanUps.push(clinic.close);
  const { url, address } = await clinic.listen();
  const authorization = `Bearer ${clinic.session("secondOwner").access_token}`;
  // Headers given by a test come after the authorization and so can replace it, as the restart
  // test does. A path that is already a full address is used as it is.
  const send = (method: string, path: string, body?: string | Uint8Array<ArrayBuffer>, headers = {}) =>
    fetch(new URL(path, url), { method, body, headers: { authorization, ...headers } });
  return { ...clinic, url, address, send };
}

test("a test can break a connection before or after the request's work", async () => {
  const { send, address } = await listen({ testSwitches: true });
  expect(address).toBe("127.0.0.1");
  const needed = async () => (await (await send("GET", "/api/staff/consent")).json()).needed;
  // The caller sees the same failure both times, and only the consent tells the two apart. After
  // "before" it is still needed, which the second round checks at its start. After "after" the
  // work was done, so the last line expects false.
  for (const drop of ["before", "after"]) {
    expect(await needed()).toBe(true);
    await send("POST", "/__test/rule", JSON.stringify({ method: "POST", path: "/api/staff/consent", drop }));
    await expect(send("POST", "/api/staff/consent")).rejects.toThrow();
  }
  expect(await needed()).toBe(false);
});

test("a restart loses nothing", async () => {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-data-"));
  cleanUps.push(() => rmSync(folder, { recursive: true }));
  // Twelve bytes, the number announced when the upload is asked for and the content-length
  // expected at the end.
  const png = Uint8Array.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 1, 2, 3, 4]);

  const first = await listen({ dataFolder: folder });
  expect(first.isFirstStart).toBe(true);
  await first.send("POST", "/api/staff/consent");
  // An upload takes three steps: ask for an address, send the bytes there, then record the key.
  // The address comes from the answer, so the second step uses plain fetch, without the
  // authorization that send adds.
  const asked = await first.send("POST", "/api/staff/avatar", '{"contentType":"image/png","bytes":12}');
  const { url, key } = await asked.json();
  await fetch(url, { method: "PUT", body: png, headers: { "content-type": "image/png" } });
  const recorded = await first.send("PUT", "/api/staff/avatar", JSON.stringify({ key }));
  const photo = (await recorded.json()).url;
  // Taken before the restart and used after it, so the test also shows that a session outlives the
  // first server.
  const { access_token } = first.session("secondOwner");
  // Closed here and not just in the clean-up, because the second clinic opens the same folder.
  await first.close();

  const second = await listen({ dataFolder: folder, demoPassword: null });
  expect(second.isFirstStart).toBe(false);
  const authorization = `Bearer ${access_token}`;
  const again = await second.send("GET", "/api/staff/consent", undefined, { authorization });
  expect(await again.json()).toEqual({ needed: false });
  const shown = await second.send("GET", photo, undefined, { authorization });
  expect(new Uint8Array(await shown.arrayBuffer())).toEqual(png);
  const head = await second.send("HEAD", photo, undefined, { authorization });
  expect(head.headers.get("content-length")).toBe("12");
});

// At 1 Mbit/s, 1000 bits arrive in a millisecond, so bits divided by 1000 give milliseconds, the
// unit of requestTimeout. A file of 100,000,000 bytes would need 800,000 ms, a little over 13
// minutes. The server never listens, so no port is taken.
test("the largest scan has time to arrive over a line of 1 Mbit/s", () => {
  const { requestTimeout } = makeServer(defaultSettings, async () => new Response());
  expect(requestTimeout).toBeGreaterThan((MAX_MEDIA_BYTES * 8) / 1000);
});

test.each([
  ["a proxy that speaks https is believed", ["127.0.0.1"], /^\/api\//],
  ["anybody else is not", [], /^http:/],
])("the address for a file is the one that the sender can reach: %s", async (_name, proxies, address) => {
  vi.spyOn(console, "error").mockReturnValue();
  const { send } = await listen({ proxies });
  const wanted = '{"contentType":"image/png","bytes":12}';
  const asked = await send("POST", "/api/staff/avatar", wanted, { "x-forwarded-proto": "https" });
  expect((await asked.json()).url).toMatch(address);
});

test.each([
  ["a proxy that the settings name", ["127.0.0.1"], true],
  ["anybody else", [], false],
])(
  "whether https is said by %s decides if a patient's cookie is secure",
  async (_name, proxies, isSecure) => {
    vi.spyOn(console, "error").mockReturnValue();
    const { send, platform } = await listen({ proxies });
    putPortalPatient(platform);
    const typed = JSON.stringify({ username: "sara1", phone: "07701234567" });
    const { headers } = await send("POST", "/api/portal/login", typed, { "x-forwarded-proto": "https" });
    // Without a cookie the left side is undefined, which equals neither true nor false, so a
    // failed sign-in fails both rows.
    expect(headers.get("set-cookie")?.includes("; Secure")).toBe(isSecure);
  },
);
