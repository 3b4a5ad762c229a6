// Serves the built pages, one HTML file for each path. All files are read once at the start, so a path can reach
// nothing else, and a later build doesn't disturb a running server.
import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { join, relative, sep } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, constants, gzip } from "node:zlib";
import { getMimeType } from "hono/utils/mime";
import type { PlatformSettings } from "./core/platform.ts";
import { pageHeaders, scriptsIn } from "./page-policy.ts";
import { standInPages } from "./stand-in-pages.ts";

type PageFile = {
  type: string;
  bytes: Uint8Array<ArrayBuffer>;
  /** What browsers may do with a copy. */
  keeping: string;
  tag: string;
  /** The inline scripts of a page, as its policy names them; null for other files. */
  scripts: string[] | null;
  /** By encoding, made when first asked for. */
  compressed: Map<string, Promise<Uint8Array<ArrayBuffer>>>;
};

const compressors = {
  // The first visitor waits for this. Quality 11 would save less than a tenth more and take ten times as long.
  br: (bytes: Uint8Array) =>
    promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } }),
  gzip: (bytes: Uint8Array) => promisify(gzip)(bytes, { level: 9 }),
};

function keepingOf(path: string, type: string): string {
  // The name holds a hash of the content.
  if (path.startsWith("/assets/")) return "public, max-age=31536000, immutable";
  // Otherwise browsers ask for the page's icon whenever somebody goes to another screen.
  if (type.startsWith("image/")) return "public, max-age=86400";
  return "no-cache";
}

const compressible = /^(text\/|image\/svg|application\/(json|manifest))/;

/** Answers any path: with its file, or 404 with the not-found page. Without a folder there are the stand-ins only. */
export function pagesOf({
  pagesFolder: folder,
  pageServices,
}: PlatformSettings): (request: Request) => Promise<Response> {
  const files = folder ? readFolder(folder) : new Map<string, PageFile>();
  for (const [path, html] of Object.entries(standInPages)) {
    if (!files.has(path)) files.set(path, makeFile(`${path}.html`, Buffer.from(html)));
  }
  const notFound = files.get("/404.html") ?? makeFile("404.html", Buffer.from("Not found"));
  files.delete("/404.html");

  return async (request) => {
    const address = new URL(request.url);
    const path = address.pathname.replace(/([^/])\/$/, "$1");
    // There is no page for each patient: the root page opens the right one.
    const found = files.get(/^\/app\/profiles\/[^/]+$/.test(path) ? "/" : path);
    const file = found ?? notFound;
    const headers = file.scripts ? pageHeaders(address, file.scripts, pageServices) : {};
    return send(request, file, found ? 200 : 404, headers);
  };
}

function readFolder(folder: string): Map<string, PageFile> {
  const files = new Map<string, PageFile>();
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const file = join(entry.parentPath, entry.name);
    const path = `/${relative(folder, file).split(sep).join("/")}`;
    files.set(path.replace(/^(.*)\/index\.html$/, "$1") || "/", makeFile(path, readFileSync(file)));
  }
  return files;
}

function makeFile(path: string, content: Buffer): PageFile {
  const type = getMimeType(path) ?? "application/octet-stream";
  return {
    type,
    scripts: path.endsWith(".html") ? scriptsIn(content.toString()) : null,
    bytes: new Uint8Array(content),
    keeping: keepingOf(path, type),
    tag: `W/"${createHash("sha256").update(content).digest("base64url").slice(0, 16)}"`,
    compressed: new Map(),
  };
}

async function send(
  request: Request,
  file: PageFile,
  status: number,
  more: Record<string, string>,
): Promise<Response> {
  const headers = new Headers({
    ...more,
    "content-type": file.type,
    "cache-control": file.keeping,
    "x-content-type-options": "nosniff",
    etag: file.tag,
  });
  if (status === 200 && request.headers.get("if-none-match")?.includes(file.tag)) {
    return new Response(null, { status: 304, headers });
  }
  let { bytes } = file;
  if (compressible.test(file.type)) {
    const accepted = request.headers.get("accept-encoding") ?? "";
    const encoding = (["br", "gzip"] as const).find((name) => new RegExp(`\\b${name}\\b`).test(accepted));
    if (encoding) {
      headers.set("content-encoding", encoding);
      bytes = await compress(file, encoding);
    }
  }
  headers.set("content-length", String(bytes.length));
  return new Response(bytes, { status, headers });
}

function compress(file: PageFile, encoding: keyof typeof compressors): Promise<Uint8Array<ArrayBuffer>> {
  let result = file.compressed.get(encoding);
  if (!result) {
    result = compressors[encoding](file.bytes).then((bytes) => new Uint8Array(bytes));
    file.compressed.set(encoding, result);
  }
  return result;
}
