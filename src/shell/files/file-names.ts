// Names for the files that people get: cleaned of what a folder cannot hold, and still telling what is in them.

const LONGEST = 120;

/** What is left of a name when nothing in it can leave the folder it is put into; else the fall-back. */
export function safeFileName(name: string, fallback: string): string {
  const clean = name
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are the characters to remove
    .replace(/[\x00-\x1f\x7f]/g, "")
    .replace(/[/\\]/g, "-")
    .replace(/^[.\s]+/, "")
    .trimEnd();
  return shortened(clean) || fallback;
}

/** Without its ending the system would not know what opens the file, so the cut is made before it. */
function shortened(name: string): string {
  if (name.length <= LONGEST) return name;
  const ending = /\.[^.\s]{1,16}$/.exec(name)?.[0] ?? "";
  const halfCharacter = /[\uD800-\uDBFF]$/;
  return (
    name
      .slice(0, LONGEST - ending.length)
      .replace(halfCharacter, "")
      .trimEnd() + ending
  );
}

/** Names that Windows keeps for devices, whatever ending follows. */
const WINDOWS_DEVICE = /^(con|prn|aux|nul|conin\$|conout\$|(com|lpt)[0-9¹²³])\s*(\.|$)/i;

/** On Windows a colon would write an empty file and report it as saved; other characters are refused or dropped. */
export function windowsFileName(safeName: string): string {
  const name = safeName.replace(/[<>:"|?*]/g, "-").replace(/[.\s]+$/, "");
  return WINDOWS_DEVICE.test(name) ? `_${name}` : name;
}

/** The name that the server gave a file; only a quoted one is read. */
export function filenameFromDisposition(header: string | null | undefined): string | null {
  return /filename="([^"]+)"/.exec(header ?? "")?.[1] ?? null;
}
