// Which build of the app this page belongs to, and which one the clinic has now. A build is named by the address of its list
// of files, which stands in every page. While developing there is none.

const MARK = "tvr-build";
/** For a page or file that nobody waits for. */
export const LIMIT_MS = 120_000;

export const buildMark = (build: string): string => `<meta name="${MARK}" content="${build}">`;

export const ownBuild = (): string | null =>
  document.querySelector<HTMLMetaElement>(`meta[name=${MARK}]`)?.content ?? null;

/** A page as the clinic has it now. It travels only if the browser has another one. */
export type ClinicPage = { build: string; html: string; headers: Headers };

export async function readClinicPage(path: string, limitMs = LIMIT_MS): Promise<ClinicPage> {
  const response = await fetch(path, { cache: "no-cache", signal: AbortSignal.timeout(limitMs) });
  const html = await response.text();
  const [, build] = new RegExp(`<meta name="${MARK}" content="([^"]+)">`).exec(html) ?? [];
  // Also when a guest network answers in place of the clinic.
  if (!response.ok || !build) throw new Error(`${path} → ${response.status}`);
  return { build, html, headers: response.headers };
}
