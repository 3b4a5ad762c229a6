// Names for the files that people get, without characters that a file name can't have.

const LONGEST = 120;

/** The name without anything that could lead out of its folder; `fallback` when nothing is left. */
export function safeFileName(name: string, fallback: string): string {
  const clean = name
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are the characters to remove
    .replace(/[\x00-\x1f\x7f]/g, "")
    .replace(/[/\\]/g, "-")
    .replace(/^[.\s]+/, "")
    .trimEnd();
  return shortened(clean) || fallback;
}

/** Cuts a long name before its ending, because the system needs the ending to know which app opens the file. */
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

/** A name's ending in small letters, without its dot; empty when it has none. */
export const extOf = (name: string): string => /\.([a-z\d]+)$/i.exec(name)?.[1]?.toLowerCase() ?? "";

/** Names that Windows reserves for devices, with any ending. */
const WINDOWS_DEVICE = /^(con|prn|aux|nul|conin\$|conout\$|(com|lpt)[0-9¹²³])\s*(\.|$)/i;

/**
 * On Windows a colon would leave an empty file that is reported as saved. Windows refuses or drops the other
 * characters.
 */
export function windowsFileName(safeName: string): string {
  const name = safeName.replace(/[<>:"|?*]/g, "-").replace(/[.\s]+$/, "");
  return WINDOWS_DEVICE.test(name) ? `_${name}` : name;
}

/** The file name that the server sends with a file, if it is in quotation marks. */
export function filenameFromDisposition(header: string | null | undefined): string | null {
  return /filename="([^"]+)"/.exec(header ?? "")?.[1] ?? null;
}
