// Whoever puts a backup back often does it as another user than the one who runs the platform. Then the platform may not use
// the data folder, or something in it, and the start says what, and what to do.
import { accessSync, constants, existsSync, readdirSync, realpathSync, statSync } from "node:fs";
import { opendir } from "node:fs/promises";
import { userInfo } from "node:os";
import { join, resolve } from "node:path";
import { FILE_FOLDERS } from "./files.ts";
import { storeFile, storeFiles } from "./store.ts";

const { R_OK, W_OK, X_OK } = constants;

/** Fails if the platform may not use something that it can't run without. */
export function checkRights(dataFolder: string): void {
  const folders = FILE_FOLDERS.map((name) => join(dataFolder, name));
  for (const path of [dataFolder, ...storeFiles(dataFolder), ...folders]) {
    const found = statSync(path, { throwIfNoEntry: false });
    if (found) accessSync(path, found.isDirectory() ? R_OK | W_OK | X_OK : R_OK | W_OK);
  }
}

/** After so many, requests that wait are answered first. */
const FILES_AT_ONCE = 100;

/**
 * Answers one of the clinic's files that the platform may not use. There may be a hundred thousand, and the clinic can work
 * without some, so the start doesn't wait for this.
 */
export async function findRefusedFile(dataFolder: string): Promise<string | null> {
  const folder = join(dataFolder, FILE_FOLDERS[0]);
  for await (const entry of await opendir(folder, { bufferSize: FILES_AT_ONCE })) {
    const path = join(folder, entry.name);
    if (entry.isFile() && !mayUse(path)) return path;
  }
  return null;
}

function mayUse(file: string): boolean {
  try {
    accessSync(file, R_OK | W_OK);
    return true;
  } catch (error) {
    // It may have been deleted meanwhile.
    return !isRefused(error);
  }
}

export const isRefused = (error: unknown): boolean => ["EACCES", "EPERM"].includes(Object(error).code);

/** What to tell people. `path` is what the platform may not use. */
export function tellOfRight(dataFolder: string, path = dataFolder): string {
  const user = userHere();
  const folder = resolve(dataFolder);
  if (!existsSync(folder)) {
    return `Tavrin runs as the user ${user}, who may not open or make the data folder ${folder}. Make it and give it to them, or name another one in TAVRIN_DATA.`;
  }
  const refused = `Tavrin runs as the user ${user}, who may not read and write ${resolve(path)}.`;
  const names = namesIn(folder);
  if (names?.length && !names.some((name) => name.startsWith("tavrin."))) {
    return `${refused} The data folder ${folder} holds nothing of Tavrin's, so name another one in TAVRIN_DATA.`;
  }
  const remedy =
    process.platform === "win32"
      ? "in its properties, give them full control under “Security”, and take away “Read-only”."
      : commandFor(user, realpathSync(folder), names === null);
  return `${refused} Give them the whole data folder: ${remedy}`;
}

/** Null when the folder is closed to the platform. */
function namesIn(folder: string): string[] | null {
  try {
    return readdirSync(folder);
  } catch {
    return null;
  }
}

/**
 * People copy it as it is, and TAVRIN_DATA may name somebody's home by mistake. So if the platform can't look into the folder,
 * the command first looks for the records there. `folder` must be no link, which `chown -R` doesn't follow.
 */
function commandFor(user: string, folder: string, isClosed: boolean): string {
  const commands = [
    ...(isClosed ? [`ls ${quoted(storeFile(folder))}`] : []),
    `chown -R ${quoted(user)} ${quoted(folder)}`,
    `chmod -R u+rwX ${quoted(folder)}`,
  ];
  return commands.map((command) => `sudo ${command}`).join(" && ");
}

/** For a shell, which leaves everything between such marks as it is. */
const quoted = (text: string) => (/^[\w./-]+$/.test(text) ? text : `'${text.replaceAll("'", "'\\''")}'`);

function userHere(): string {
  try {
    return userInfo().username;
  } catch {
    // In a container they may have no name.
    return String(process.getuid?.());
  }
}
