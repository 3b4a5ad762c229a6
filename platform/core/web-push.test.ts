/*
 * Tests the alerts that the platform sends to browsers, from the key pair it keeps on disk to the
 * requests that a push service receives. Two tests work on the key file and one on the encryption
 * alone. The rest open a clinic, subscribe browsers through its API and let the owner write a
 * message. The alerts then go to an HTTP server on this machine, which notes what arrives, and the
 * test decrypts it with the browser's own keys. Sending goes on after the message has been
 * answered, so these tests poll for its results.
 */
import {
  createDecipheriv,
  createECDH,
  createPublicKey,
  generateKeyPairSync,
  hkdfSync,
  randomBytes,
  verify,
} from "node:crypto";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type IncomingHttpHeaders } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { openClinic } from "../clinic-fixture.ts";
import { encrypt, keptPushKey, publicKeyOf } from "./web-push.ts";

const base64 = (text: string) => Buffer.from(text, "base64url");
/**
 * Undoes what a test has opened, also when it fails halfway. `splice(0)` empties the list, so
 * nothing is undone again after the next test.
 */
const ends: (() => void)[] = [];
afterEach(() => {
  for (const end of ends.splice(0)) end();
});

test("a message is encrypted as in the standard's example", () => {
  const keys = {
    p256dh: "BCVxsr7N_eNgVRqvHtD0zTZsEc6-VV-JvLexhqUzORcxaOzi6-AYWXvTBHm4bjyPjs7Vd8pZGH6SRpkNtoIAiw4",
    auth: "BTBZMqHH6r4Tts7J_aSIgg",
  };
  // With salt and sender key fixed, the result can be compared byte for byte.
  const [salt, privateKey] = [
    base64("DGv6ra1nlYgDCS1FRnbzlw"),
    base64("yfWPiYE-n46HLnH0KqZOF1fJJU3MYrct3AELtAQ-oRw"),
  ];
  const sent = encrypt(keys, "When I grow up, I want to be a watermelon", salt, privateKey);
  expect(sent.toString("base64url")).toBe(
    "DGv6ra1nlYgDCS1FRnbzlwAAEABBBP4z9KsN6nGRTbVYI_c7VJSPQTBtkgcy27mlmlMoZIIgDll6e3vCYLocInmYWAmS6TlzAC8wEqKK6PBr" +
      "u3jl7A_yl95bQpu6cVPTpK4Mqgkf1CXztLVBSt2Ks3oZwbuwXPXLWyouBWLVWGNWQexSgSxsj_Qulcy4a-fN",
  );
});

test("the platform keeps the key that browsers subscribe to", () => {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-push-"));
  ends.push(() => rmSync(folder, { recursive: true }));
  // Nobody has made this folder yet, so the first call has to cope with a missing one.
  const dataFolder = join(folder, "data");
  const key = keptPushKey(dataFolder);
  expect(keptPushKey(dataFolder)).toBe(key);
  // An uncompressed point on the curve, as browsers take it.
  const point = base64(publicKeyOf(key));
  // One byte 4, which marks the uncompressed form, then two coordinates of 32 bytes: 1 + 32 + 32 =
  // 65.
  expect([point.length, point[0]]).toEqual([65, 4]);
});

// The zeros have the full length of a key, so looking at the size of the file would not reveal
// this damage.
test.each([
  ["empty", () => ""],
  ["cut off", (key: string) => key.slice(0, key.length / 2)],
  ["full of zeros", (key: string) => "\0".repeat(key.length)],
])("a key that is %s after a power cut is made anew, once", (_how, damage) => {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-push-"));
  ends.push(() => rmSync(folder, { recursive: true }));
  const lost = keptPushKey(folder);
  writeFileSync(join(folder, "web-push-key.pem"), damage(lost));
  const key = keptPushKey(folder);
  expect(publicKeyOf(key)).toHaveLength(publicKeyOf(lost).length);
  // The new key must have been written to the file as well. With another key after each start,
  // subscriptions made with the one before would stop working.
  expect(keptPushKey(folder)).toBe(key);
});

type Received = { path: string; headers: IncomingHttpHeaders; body: Buffer };

/** A push service on this machine. A path that is a status, such as /410, is answered with it, and one that begins with /late after `late`. */
async function openPushService(late?: Promise<void>) {
  const received: Received[] = [];
  const server = createServer(async (request, response) => {
    const parts: Buffer[] = [];
    for await (const part of request) parts.push(part);
    const path = request.url ?? "";
    // Noted before any waiting, so a test sees a late request here while its sender still has no
    // answer.
    received.push({ path, headers: request.headers, body: Buffer.concat(parts) });
    if (path.startsWith("/late")) await late;
    // "/410" gives 410, while "/dentist" gives NaN and so 201. The location matters for "/302": a
    // sender that followed it would show up here under "/elsewhere".
    response.writeHead(Number(path.slice(1)) || 201, { location: "/elsewhere" }).end();
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const close = () => {
    // Requests that still wait for `late` would otherwise keep the server open.
    server.closeAllConnections();
    server.close();
  };
  ends.push(close);
  return { received, close, origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
}

/** A browser's side of a subscription. */
function subscribe() {
  const browser = createECDH("prime256v1");
  const [publicKey, auth] = [browser.generateKeys(), randomBytes(16)];
  return {
    keys: { p256dh: publicKey.toString("base64url"), auth: auth.toString("base64url") },
    read(body: Buffer) {
      // The body starts with 16 bytes of salt, 4 of record size and 1 of key length, so the
      // sender's public key begins at 21. It takes 65 bytes, and the sealed text begins at 86.
      const [salt, senderKey, sealed] = [body.subarray(0, 16), body.subarray(21, 86), body.subarray(86)];
      // Both sides must put the browser's key before the sender's, or they derive different
      // secrets.
      const info = Buffer.concat([Buffer.from("WebPush: info\0"), publicKey, senderKey]);
      const secret = Buffer.from(hkdfSync("sha256", browser.computeSecret(senderKey), auth, info, 32));
      const derive = (name: string, length: number) =>
        Buffer.from(hkdfSync("sha256", secret, salt, `Content-Encoding: ${name}\0`, length));
      const decipher = createDecipheriv("aes-128-gcm", derive("aes128gcm", 16), derive("nonce", 12));
      // The last 16 bytes are the tag. `final` throws if the text or a key doesn't fit it, so a
      // message that can be read was also meant for this browser.
      decipher.setAuthTag(sealed.subarray(-16));
      const record = Buffer.concat([decipher.update(sealed.subarray(0, -16)), decipher.final()]);
      // A byte 2 ends the content of the last record, and only zeros may follow it as padding.
      // Searching from the end finds it with or without them.
      return JSON.parse(record.subarray(0, record.lastIndexOf(2)).toString());
    },
  };
}

const { privateKey } = generateKeyPairSync("ec", { namedCurve: "prime256v1" });
const webPushKey = privateKey.export({ type: "pkcs8", format: "pem" }) as string;

/** The dentist has subscribed these browsers, and `write` sends the dentists a message from the owner. */
async function openWithBrowsers(pushServiceHere: string, ...paths: string[]) {
  const clinic = openClinic({ webPushKey, pushServiceHere });
  // All paths share these keys, so `browser.read` can open what was sent to any of them.
  const browser = subscribe();
  for (const path of paths) {
    const token = pushServiceHere + path;
    const device = { token, platform: "web", endpoint: { endpoint: token, keys: browser.keys } };
    await clinic.as("dentist")("POST", "/api/staff/push/register", device);
  }
  const write = async (fields = {}) => {
    const message = { audience: "all_doctors", body: "غرفة ٢ فارغة", ...fields };
    return (await clinic.as("owner")("POST", "/api/staff/comms", message)).status;
  };
  // The paths that are still stored, in the order of their text and without the origin, whose port
  // differs from run to run.
  const subscribed = () =>
    clinic.platform.store
      .all<{ token: string }>("select token from pushDevices order by token")
      .map(({ token }) => token.slice(pushServiceHere.length));
  return { ...clinic, browser, write, subscribed };
}

test("a subscribed browser gets an alert that only it can read, signed by this platform", async () => {
  const service = await openPushService();
  const { browser, write } = await openWithBrowsers(service.origin, "/dentist");
  expect(await write({ patientId: "unknown" })).toBe(404);
  expect(await write()).toBe(200);
  await expect.poll(() => service.received).toHaveLength(1);
  const [{ path, headers, body }] = service.received as [Received];
  expect(path).toBe("/dentist");
  expect(browser.read(body)).toMatchObject({
    data: {
      title: "محادثة الفريق · Team chat",
      body: expect.stringContaining("غرفة ٢ فارغة"),
      url: "/app/chats?thread=all",
    },
  });
  expect(headers).toMatchObject({ "content-encoding": "aes128gcm", ttl: expect.stringMatching(/^\d+$/) });

  const [, token = "", key] = /^vapid t=(\S+), k=(\S+)$/.exec(headers.authorization ?? "") ?? [];
  expect(key).toBe(publicKeyOf(webPushKey));
  const [head = "", claims = "", signature = ""] = token.split(".");
  // Web tokens carry the two numbers of the signature side by side. Node expects DER unless told
  // otherwise, and would reject them.
  const signer = { key: createPublicKey(privateKey), dsaEncoding: "ieee-p1363" } as const;
  expect(verify("sha256", Buffer.from(`${head}.${claims}`), signer, base64(signature))).toBe(true);
  const { aud, exp } = JSON.parse(base64(claims).toString());
  expect(aud).toBe(service.origin);
  // `exp` counts seconds and `Date.now()` milliseconds. Push services refuse tokens that are valid
  // for more than a day.
  expect(exp - Date.now() / 1000).toBeLessThan(24 * 60 * 60);
});

test("on a slow line no alert overtakes an earlier one to the same browser, and other browsers don't wait", async () => {
  const late = Promise.withResolvers<void>();
  const service = await openPushService(late.promise);
  const others = ["/phone", "/tablet", "/desk", "/home"];
  const { browser, write } = await openWithBrowsers(service.origin, "/late", ...others);
  const texts = ["غرفة ٢ فارغة", "غرفة ٣ فارغة"];
  for (const body of texts) expect(await write({ body })).toBe(200);
  // Which messages have come to this path, as places in `texts`: [0, 1] means both, in the order
  // they were written.
  const at = (path: string) =>
    service.received
      .filter((each) => each.path === path)
      .map(({ body }) => texts.findIndex((text) => browser.read(body).data.body.includes(text)));
  await expect.poll(() => others.map(at)).toEqual(others.map(() => [0, 1]));
  // Checked once the others have both messages. The second one for this browser must still be held
  // back, because the first has no answer.
  expect(at("/late")).toEqual([0]);
  late.resolve();
  await expect.poll(() => at("/late")).toEqual([0, 1]);
});

test("the addresses of one account that never answer delay nobody else's alerts", async () => {
  const late = Promise.withResolvers<void>();
  const service = await openPushService(late.promise);
  const addresses = Array.from({ length: 12 }, (_, place) => `/late${place}`);
  const { as, browser, write } = await openWithBrowsers(service.origin, ...addresses);
  const token = `${service.origin}/colleague`;
  const device = { token, platform: "web", endpoint: { endpoint: token, keys: browser.keys } };
  // A different account from the dentist's, to which the twelve silent addresses belong.
  await as("secure")("POST", "/api/staff/push/register", device);
  for (const sent of [1, 2]) {
    expect(await write()).toBe(200);
    const colleagues = () => service.received.filter(({ path }) => path === "/colleague");
    await expect.poll(colleagues).toHaveLength(sent);
  }
  // Two for the colleague and two for the silent addresses: the other ten wait their turn instead
  // of holding connections open.
  await expect.poll(() => service.received).toHaveLength(4);
  late.resolve();
  // Once the answers come, nothing has been dropped: 2 messages to 12 + 1 addresses make 26.
  await expect.poll(() => service.received).toHaveLength(26);
});

/** Answers the errors that were printed because a push service could not be reached. */
function listenToOutages() {
  const told = vi.spyOn(console, "error").mockImplementation(() => {});
  ends.push(() => told.mockRestore());
  // Read when called, so it includes what was printed since.
  return () => told.mock.calls.flat().filter((text) => String(text).includes("ECONNREFUSED"));
}

test("a subscription that no longer exists is deleted, other refusals keep it, and redirects are not followed", async () => {
  listenToOutages();
  const service = await openPushService();
  const paths = ["/302", "/404", "/410", "/500"];
  const { write, subscribed } = await openWithBrowsers(service.origin, ...paths);
  expect(await write()).toBe(200);
  await expect.poll(() => service.received.map(({ path }) => path).sort()).toEqual(paths);
  // The deletion follows the service's answer, so it may come a little after the request was
  // noted.
  await expect.poll(() => subscribed()).toEqual(["/302", "/500"]);
});

test("an unreachable push service is logged once, and its subscriptions stay", async () => {
  const told = listenToOutages();
  const service = await openPushService();
  // The port is known and subscribed to below, but now refuses connections.
  service.close();
  const calls = vi.spyOn(globalThis, "fetch");
  ends.push(() => calls.mockRestore());
  const offline = await openWithBrowsers(service.origin, "/1", "/2");
  expect([await offline.write(), await offline.write()]).toEqual([200, 200]);
  // Two messages to two browsers. The spy still calls the real `fetch`, so the four fail on their
  // own.
  await expect.poll(() => calls).toHaveBeenCalledTimes(4);
  await Promise.allSettled(calls.mock.results.map(({ value }) => value));
  // Lets the platform's own handling of these failures run before the log is read. Without this, a
  // second line could be printed too late to be noticed.
  await new Promise(setImmediate);
  expect(told()).toEqual([expect.stringMatching(/^An alert did not reach a browser: .+\.$/)]);
  expect(offline.subscribed()).toEqual(["/1", "/2"]);
});
