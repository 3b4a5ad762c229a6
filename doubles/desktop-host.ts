// Carries out the desktop app's commands in journeys: it really writes, hashes and reads files, all below one folder of
// the test. `startDesktop` connects a page to it.
import { createHash, randomUUID } from "node:crypto";
import { existsSync, writeFileSync } from "node:fs";
import { mkdir, open, readFile, rename, rm, stat, writeFile } from "node:fs/promises";
import { dirname, join, parse, relative, resolve } from "node:path";
import type { BrowserContext, Page } from "playwright";
import { type DesktopCommandBody, type DesktopOptions, installDesktop } from "./desktop.ts";

export type DesktopAlert = { title: string; body: string; sound: boolean; url: string | null };

export type DesktopHost = {
  /** What the person chooses in the folder chooser; null closes it. */
  chosenFolder: string | null;
  /** The titles under which the folder chooser was opened. */
  chooserTitles: string[];
  /** The system notifications that were shown, the oldest first. */
  alerts: DesktopAlert[];
  run(command: string, body: DesktopCommandBody, headers?: Record<string, string>): Promise<unknown>;
};

/** Puts the desktop app around a page, or around every page of a context. Call it before the first visit. */
export async function startDesktop(
  pages: Page | BrowserContext,
  folder: string,
  options: DesktopOptions = {},
): Promise<DesktopHost> {
  await mkdir(folder, { recursive: true });
  const host = createDesktopHost(folder);
  await pages.exposeFunction("desktopHostRun", host.run);
  await pages.addInitScript(installDesktop, options);
  return host;
}

const MEMBER = /^(manifest\.json|data\.ndjson|backup key|objects\/[0-9a-f]{64})$/;
const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;
/** Names that Windows refuses or misunderstands; with a colon, for example, the file would stay empty. */
const NO_FILE_NAME =
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are the characters to find
  /^$|[\x00-\x1f<>:"/\\|?*]|[. ]$|^(con|prn|aux|nul|conin\$|conout\$|(com|lpt)[0-9¹²³]) *(\.|$)/i;

/** Works below this folder only. */
export function createDesktopHost(folder: string): DesktopHost {
  const root = resolve(folder);
  /** A session works for the folder it was opened on, and either writes or reads. */
  const downloads = new Map<string, string>();
  const imports = new Map<string, string>();

  const below = (path: unknown) => {
    const whole = resolve(text(path));
    if (relative(root, whole).startsWith("..")) throw new Error(`outside the test's folder: ${whole}`);
    return whole;
  };
  const folderOf = (sessions: Map<string, string>, session: unknown) => {
    const directory = sessions.get(text(session));
    if (!directory) throw new Error("no such session");
    return directory;
  };
  const memberOf = (sessions: Map<string, string>, session: unknown, member: unknown) => {
    const directory = folderOf(sessions, session);
    if (!MEMBER.test(text(member))) throw new Error(`no member of an archive: ${member}`);
    return join(directory, text(member));
  };
  /** A member is written under this name until it is finished. */
  const partial = (path: string) => `${path}.partial`;
  const stateOf = (session: unknown) => join(folderOf(downloads, session), "resume-state.json");

  const host: DesktopHost = {
    chosenFolder: root,
    chooserTitles: [],
    alerts: [],
    async run(command, body, headers) {
      const answer = commands[command];
      if (!answer) throw new Error(`unknown command: ${command}`);
      return answer(body as Record<string, unknown>, headers ?? {});
    },
  };

  const commands: Record<string, Command> = {
    "plugin:dialog|open": async ({ options }) => {
      host.chooserTitles.push(text((options as { title?: unknown }).title));
      return host.chosenFolder;
    },
    n1_notify: async (alert) => void host.alerts.push(alert as DesktopAlert),
    async t7_save_file({ destDir, fileName, bytes }) {
      if (NO_FILE_NAME.test(text(fileName))) throw new Error(`no file name: ${fileName}`);
      if (!Array.isArray(bytes)) throw new Error("bytes must be a list of numbers");
      const { name, ext } = parse(text(fileName));
      // A file that is there stays: the second recovery key in a folder must not destroy the first.
      for (let copy = 1; ; copy++) {
        const path = join(below(destDir), copy === 1 ? `${name}${ext}` : `${name} (${copy})${ext}`);
        if (existsSync(path)) continue;
        writeFileSync(path, Uint8Array.from(bytes));
        return path;
      }
    },

    async t6_open_session({ destDir, jobId }) {
      if (!/^[\w-]+$/.test(text(jobId))) throw new Error(`no id of an export: ${jobId}`);
      // A job goes on in its folder where it stopped, even after the app was closed.
      const directory = join(below(destDir), `clinic-archive-${jobId}`);
      await mkdir(directory, { recursive: true });
      const session = randomUUID();
      downloads.set(session, directory);
      return { session, directory };
    },
    async t6_begin({ session, member, size }) {
      const path = memberOf(downloads, session, member);
      await mkdir(dirname(path), { recursive: true });
      // Keep what an earlier try has written, even if it had finished the member.
      if ((await sizeOf(partial(path))) === null) await rename(path, partial(path)).catch(missing);
      await using file = await open(partial(path), "a");
      await file.truncate(count(size));
    },
    async t6_write_at(body, headers) {
      if (!(body instanceof Uint8Array)) throw new Error("the body must be bytes");
      const path = memberOf(downloads, headers["x-t6-session"], headers["x-t6-member"]);
      const offset = count(Number(headers["x-t6-offset"]));
      await using file = await open(partial(path), "r+");
      if (offset + body.length > (await file.stat()).size) throw new Error("beyond the end of the member");
      await file.write(body, 0, body.length, offset);
    },
    async t6_hash_range({ session, member, offset, length }) {
      const path = memberOf(downloads, session, member);
      const growing = await sizeOf(partial(path));
      return sha256(await range(growing === null ? path : partial(path), offset, length));
    },
    async t6_finalize({ session, member }) {
      const path = memberOf(downloads, session, member);
      // A member may be finished twice, because the first answer can be lost.
      const isFinished = (await sizeOf(partial(path))) === null && (await sizeOf(path)) !== null;
      if (!isFinished) await rename(partial(path), path);
    },
    t6_state_read: async ({ session }) => readFile(stateOf(session), "utf8").catch(missing),
    t6_state_write: async ({ session, json }) => writeFile(stateOf(session), text(json)),
    async t6_cancel({ session }) {
      await rm(folderOf(downloads, session), { recursive: true, force: true });
      downloads.delete(text(session));
    },

    async t6_open_import({ session, dir }) {
      const id = text(session);
      if (!UUID.test(id) || imports.has(id)) throw new Error("the session must be a new UUID");
      const directory = below(dir);
      imports.set(id, directory);
      return { directory, folder: directory };
    },
    t6_import_stat: async ({ session, member }) => sizeOf(memberOf(imports, session, member)),
    t6_import_read: async ({ session, member, offset, length }) =>
      range(memberOf(imports, session, member), offset, length),
    t6_import_hash: async ({ session, member, offset, length }) =>
      sha256(await range(memberOf(imports, session, member), offset, length)),
    t6_close_import: async ({ session }) => void imports.delete(text(session)),
  };
  return host;
}

type Command = (body: Record<string, unknown>, headers: Record<string, string>) => Promise<unknown>;

function text(value: unknown): string {
  if (typeof value !== "string") throw new Error(`not a text: ${value}`);
  return value;
}

function count(value: unknown): number {
  if (!Number.isSafeInteger(value) || Number(value) < 0) throw new Error(`not a count of bytes: ${value}`);
  return Number(value);
}

const missing = (error: NodeJS.ErrnoException) => {
  if (error.code === "ENOENT") return null;
  throw error;
};

const sizeOf = async (path: string): Promise<number | null> =>
  stat(path).then((file) => (file.isFile() ? file.size : null), missing);

const sha256 = (bytes: Uint8Array) => createHash("sha256").update(bytes).digest("hex");

/** Fails unless all these bytes are there. */
async function range(path: string, offset: unknown, length: unknown): Promise<Uint8Array> {
  await using file = await open(path, "r");
  const bytes = new Uint8Array(count(length));
  const { bytesRead } = await file.read(bytes, 0, bytes.length, count(offset));
  if (bytesRead !== bytes.length) throw new Error("beyond the end of the member");
  return bytes;
}
