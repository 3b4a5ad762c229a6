// The process that `npm start` runs, from what it prints to how it ends.
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { type AddressInfo, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test, vi } from "vitest";
import { holdMaker, openFilms } from "./areas/media/film-uploads-fixture.ts";
import { readOutbox } from "./core/outbox.ts";
import { Store, storeFile } from "./core/store.ts";
import { hashPasswordAtStart } from "./identity/passwords.ts";

vi.mock("./areas/media/films/smaller-film.ts");

const folder = mkdtempSync(join(tmpdir(), "tavrin-start-"));
const started: ChildProcess[] = [];
afterAll(() => {
  for (const child of started) child.kill("SIGKILL");
  rmSync(folder, { recursive: true });
});

const main = new URL("./main.ts", import.meta.url).href;
/** Root may read and write everything, so it becomes somebody else where a test needs that. */
const program = `import { readPushKey, startPlatform } from "${main}";
  if (process.env.AS_USER) process.getuid() || process.setuid(Number(process.env.AS_USER));
  await startPlatform({ webPushKey: readPushKey(), pagesFolder: null });`;

/** Runs until the platform is ready or has given up. */
async function start(settings: Record<string, string>) {
  const child = spawn(process.execPath, ["--input-type=module", "-e", program], {
    env: { PATH: process.env.PATH, PORT: "0", TAVRIN_DATA: join(folder, "data"), ...settings },
  });
  started.push(child);
  let output = "";
  const ended = new Promise<number | null>((resolve) => child.once("close", resolve));
  const ready = new Promise<string | undefined>((resolve) => {
    for (const stream of [child.stdout, child.stderr]) {
      stream.setEncoding("utf8").on("data", (text: string) => {
        output += text;
        const url = /^Tavrin is ready: (http:\/\/localhost:\d+)\n/m.exec(output)?.[1];
        if (url) resolve(url);
      });
    }
    ended.then(() => resolve(undefined));
  });
  const url = await ready;
  return {
    ...{ child, url, output, ended },
    /** What it has printed until now. */
    latest: () => output,
    stop: () => child.kill("SIGTERM") && ended,
  };
}

async function signIn(
  url: string | undefined,
  password: string,
  email = "owner@clinic.example",
): Promise<number> {
  const answer = await fetch(`${url}/hosted-auth/sign-in`, {
    method: "POST",
    headers: { "x-client-key": "tavrin-local" },
    body: JSON.stringify({ email, password }),
  });
  return answer.status;
}

/** 200 is its page, 302 leads back to the sign-in. */
async function googleStandIn(url: string | undefined): Promise<number> {
  const query = new URLSearchParams({
    ...{ provider: "google", redirect_to: `${url}/auth/callback` },
    ...{ code_challenge: "a".repeat(43), code_challenge_method: "S256" },
  });
  return (await fetch(`${url}/hosted-auth/authorize?${query}`, { redirect: "manual" })).status;
}

const SHARED = "operator@platform.example opens every clinic, and has the same password as other accounts";

test("the first start shows a password for each account, which opens no other; a later one can set one for all", async () => {
  const first = await start({});
  const shown = [...first.output.matchAll(/^ {2}(\S+@\S+) +([a-z2-9]{4}(?:-[a-z2-9]{4}){2}) /gm)];
  const passwords = new Map(shown.map(([, email = "", password = ""]) => [email, password]));
  expect([passwords.size, new Set(passwords.values()).size]).toEqual([6, 6]);
  const password = passwords.get("owner@clinic.example") ?? "";
  expect(await signIn(first.url, password, "operator@platform.example")).toBe(400);
  expect(first.output).toMatch(/Authenticator key .*: [A-Z2-7]{32}\n/);
  expect(first.output).toContain("TAVRIN_GOOGLE_STAND_IN=1");
  expect(await googleStandIn(first.url)).toBe(302);
  expect(await signIn(first.url, password)).toBe(200);
  expect(await first.stop()).toBe(0);

  const second = await start({});
  expect(second.output).toContain("owner@clinic.example");
  expect(second.output).not.toContain(password);
  expect(first.output + second.output).not.toContain(SHARED);
  expect(second.output).toMatch(/secure@clinic\.example +dentist with a second factor\n(.*\n)+ +sara101 /);
  expect(await signIn(second.url, password)).toBe(200);
  await second.stop();

  const third = await start({ TAVRIN_DEMO_PASSWORD: "Garden 12", TAVRIN_GOOGLE_STAND_IN: "1" });
  expect(await googleStandIn(third.url)).toBe(200);
  expect(await signIn(third.url, password)).toBe(400);
  expect(await signIn(third.url, "Garden 12")).toBe(200);
  expect(third.output).toContain(SHARED);

  const port = new URL(third.url ?? "").port;
  const taken = await start({ PORT: port, TAVRIN_DATA: join(folder, "other data") });
  expect(taken.output).toMatch(new RegExp(`\\nPort ${port} is taken\\. [^\\n]*\\n$`));
  expect(await taken.ended).toBe(1);
  await third.stop();
});

test("while the operator has the password of others, as in data of earlier versions, every start says so", async () => {
  const data = join(folder, "one password");
  const startHere = (settings = {}) => start({ TAVRIN_DATA: data, ...settings });
  const first = await startHere({ TAVRIN_DEMO_PASSWORD: "Garden 12" });
  await first.stop();
  const second = await startHere();
  const store = new Store(storeFile(data));
  store.run("update hostedAccounts set passwordHash = ? where operator", hashPasswordAtStart("Lantern 56"));
  store.close();
  await second.stop();
  const third = await startHere();
  await third.stop();
  const says = [first, second, third].map(({ output }) => output.includes(SHARED));
  expect(says).toEqual([true, true, false]);
});

test("what people have changed outlives a restart with other settings, and the start says so", async () => {
  const data = join(folder, "changed password");
  const first = await start({ TAVRIN_DATA: data, TAVRIN_DEMO_PASSWORD: "Garden 12" });
  await fetch(`${first.url}/api/auth/reset-request`, {
    method: "POST",
    headers: { "x-client-key": "tavrin-local" },
    body: JSON.stringify({ email: "owner@clinic.example" }),
  });
  const store = new Store(storeFile(data));
  const mail = readOutbox({ store }).findLast(({ kind }) => kind === "mail")?.content as { text: string };
  store.run("delete from hostedFactors");
  store.run("update portalUsers set status = 'suspended' where username = 'sara101'");
  const body = new URLSearchParams({ password: "Lantern 56", again: "Lantern 56" });
  const link = /http\S+/.exec(mail.text)?.[0] ?? "";
  expect((await fetch(link, { method: "POST", body })).status).toBe(200);
  await first.stop();

  const second = await start({ TAVRIN_DATA: data, TAVRIN_DEMO_PASSWORD: "Garden 13" });
  expect(await signIn(second.url, "Lantern 56")).toBe(200);
  expect(await signIn(second.url, "Garden 13", "dentist@clinic.example")).toBe(200);
  expect(second.output).toMatch(/owner@clinic\.example .*; keeps the password it had\n/);
  expect(second.output).toMatch(/dentist@clinic\.example +dentist\n/);
  expect(second.output).toContain("The others' password is the one in TAVRIN_DEMO_PASSWORD.");
  expect(second.output).toMatch(/secure@clinic\.example +dentist\n/);
  expect(second.output).toMatch(/mobile number:\n +ahmed102 /);
  // The reception's request had the password of the first start.
  expect(store.all("select id from passwordRequests where passwordHash is not null")).toEqual([]);
  store.close();
  await second.stop();

  const third = await start({
    TAVRIN_DATA: data,
    TAVRIN_SITE_CLINIC: "another",
    TAVRIN_CLINIC_ADDRESSES: "https://second.example=another",
  });
  expect(third.output).toContain("\nTAVRIN_SITE_CLINIC is the id of no clinic, ");
  expect(third.output).toMatch(
    /gives https:\/\/second\.example to another, which is the id of no clinic.*\n.*Nakhla.*\n.*Dhifaf/,
  );
  await third.stop();
});

test("a second start on a data folder touches nothing, and after a crash the next one works at once", async () => {
  const data = join(folder, "shared");
  const startHere = () => start({ TAVRIN_DATA: data });
  const atOnce = await Promise.all([startHere(), startHere()]);
  const [running, refused] = atOnce.sort((one, other) => Number(!one.url) - Number(!other.url));
  expect(running?.url).toBeDefined();
  const upload = join(data, "unfinished", "upload");
  writeFileSync(upload, "half a film");
  const later = await startHere();
  expect(later.output).toContain(`process ${running?.child.pid}.`);
  for (const second of [refused, later]) {
    expect(second?.output).toMatch(/^The data folder \S+\/shared is in use: [^\n]*\n$/);
    expect(await second?.ended).toBe(1);
  }
  expect(readFileSync(upload, "utf8")).toBe("half a film");

  running?.child.kill("SIGKILL");
  await running?.ended;
  expect((await startHere()).url).toBeDefined();
  expect(existsSync(upload)).toBe(false);
});

test("the start names what it may not use of a backup that another user has put back, and says what to do", async () => {
  const data = join(folder, "put back");
  const [records, files, photo] = [`${data}/tavrin.sqlite-wal`, `${data}/files`, `${data}/files/photo`];
  // A first start also reads pictures of the project, which may lie in root's own home.
  await (await start({ TAVRIN_DATA: data })).stop();
  for (const file of [records, photo]) writeFileSync(file, "");
  const inData = readdirSync(data, { recursive: true, encoding: "utf8" }).map((name) => join(data, name));
  for (const path of [folder, data, ...inData]) chmodSync(path, 0o777);
  const startWithout = async (path: string) => {
    const { mode } = statSync(path);
    chmodSync(path, 0);
    const started = await start({ TAVRIN_DATA: data, AS_USER: "65534" });
    // A folder that can't be looked into may be somebody's home.
    const look = path === data ? `ls '${data}/tavrin.sqlite' && sudo ` : "";
    const told = `may not read and write ${path}. Give them the whole data folder: sudo ${look}chown -R `;
    await expect.poll(started.latest).toContain(told);
    chmodSync(path, mode);
    return started;
  };
  for (const path of [data, records, files]) {
    const { output, ended } = await startWithout(path);
    expect(output.trim().split("\n")).toHaveLength(1);
    expect(await ended).toBe(1);
  }
  // The clinic can work without some files.
  const running = await startWithout(photo);
  expect(running.url).toBeDefined();
  await running.stop();
});

test("a start on a port that is taken doesn't count as a crash that a film has caused", async () => {
  const data = join(folder, "film");
  holdMaker();
  const clinic = openFilms(data);
  await clinic.addFilm();
  await clinic.close();
  await using other = createServer().listen(0, "127.0.0.1");
  await once(other, "listening");
  const { port } = other.address() as AddressInfo;
  expect(await (await start({ TAVRIN_DATA: data, PORT: String(port) })).ended).toBe(1);
  const store = new Store(storeFile(data));
  expect(store.all("select timesBegun from media where status = 'processing'")).toEqual([{ timesBegun: 0 }]);
  store.close();
});

test("what a power cut left of the small files keeps nobody from starting, and lets no second one in", async () => {
  const data = join(folder, "after a power cut");
  mkdirSync(data);
  const startHere = () => start({ TAVRIN_DATA: data });
  const damage = (name: string, text: string) => writeFileSync(join(data, name), text);
  damage("web-push-key.pem", "-----BEGIN PRIVATE KEY-----\n");
  damage("tavrin.lock", "\0\0\0".repeat(2000));
  const running = await startHere();
  expect(running.url).toBeDefined();

  damage("tavrin.lock", "damaged ".repeat(512));
  const second = await startHere();
  expect(second.output).toMatch(/^The data folder .* is in use: Tavrin is already running on it\. [^\n]*\n$/);
  await running.stop();
});

test.each([
  [
    "a data folder that is a file",
    { TAVRIN_DATA: join(folder, "file") },
    /^The data folder \S+\/file can't be used \(.+\)\. Put a backup in its place/,
  ],
  [
    "an authenticator key that no app can read",
    { TAVRIN_DATA: join(folder, "no key"), TAVRIN_DEMO_TOTP_KEY: "hello1" },
    /^TAVRIN_DEMO_TOTP_KEY must be Base32/,
  ],
  ["a port that is none", { PORT: "http" }, /^PORT must be a whole number\.\n$/],
])("%s is refused in one sentence", async (_name, settings, sentence) => {
  writeFileSync(join(folder, "file"), "");
  const { url, output, ended } = await start(settings);
  expect(url).toBeUndefined();
  expect(output).toMatch(sentence);
  expect(output.trim().split("\n")).toHaveLength(1);
  expect(await ended).toBe(1);
});
