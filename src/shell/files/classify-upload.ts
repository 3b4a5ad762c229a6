// What a picked file really is, and whether a patient's file may hold it. Its first bytes decide, not its name or the type
// that the browser gives it.
import type { MediaLane } from "../../data/records/media.ts";
import {
  formatForContentType,
  formatForExt,
  MAGIC_HEAD_BYTES,
  type MediaFormat,
  type MediaKind,
  maxBytesForKind,
} from "../../data/tables/media-formats.ts";
import { sniffMediaFormat } from "../../data/tables/sniff-media.ts";
import { extOf } from "./file-names.ts";

export type UploadClassification = {
  /** Null for a file that is refused for its format. */
  kind: MediaKind | null;
  /** What it is taken to be. */
  format: MediaFormat | null;
  /** What its name says. */
  claimed: MediaFormat | null;
  contentType: string;
  ext: string;
  label: string;
  /** "unreadable": it is empty, or the device could not read it. */
  refusal: "unknown-format" | "bytes-mismatch" | "unreadable" | "too-large" | null;
  maxBytes: number;
};

/** How the file is sent: re-encoded, or byte for byte. */
export type LanePlan = { reEncode: boolean; kind: MediaKind; contentType: string; ext: string };

export async function classifyUpload(file: File): Promise<UploadClassification> {
  const ext = extOf(file.name);
  const claimed = formatForExt(ext);
  const head = await headOf(file);
  const sniffed = exactFormat(sniffMediaFormat(head), claimed, file.type);
  const refused = { kind: null, format: sniffed, claimed, contentType: "", ext, maxBytes: 0 };

  if (sniffed && claimed?.sniffable && claimed.kind !== sniffed.kind) {
    return { ...refused, label: `${claimed.label} → ${sniffed.label}`, refusal: "bytes-mismatch" };
  }
  if (claimed && head.length === 0) return { ...refused, label: claimed.label, refusal: "unreadable" };
  // Raw image data has no mark of its own, so there the name is believed.
  const format = sniffed ?? (claimed?.sniffable ? null : claimed);
  if (!format) {
    const label = claimed?.label ?? (ext && `.${ext}`);
    return { ...refused, label, refusal: claimed ? "bytes-mismatch" : "unknown-format" };
  }
  const maxBytes = maxBytesForKind(format.kind);
  return {
    kind: format.kind,
    format,
    claimed,
    contentType: format.contentTypes[0],
    ext: format.exts.includes(ext) ? ext : format.exts[0],
    label: format.label,
    refusal: file.size > maxBytes ? "too-large" : null,
    maxBytes,
  };
}

/** Only photos are made smaller: no radiographs, and no GIFs, which would no longer move. */
export function resolveForLane(classified: UploadClassification, lane: MediaLane | null): LanePlan {
  const { kind, format, contentType, ext } = classified;
  if (!kind) throw new TypeError(`a refused file can't be sent: ${classified.label}`);
  if (kind === "image" && format?.format !== "gif" && lane === "general") {
    return { reEncode: true, kind, contentType: "image/webp", ext: "webp" };
  }
  return { reEncode: false, kind, contentType, ext };
}

const RADIOGRAPH =
  /x[-_ ]?ray|radiograph|panor|periapical|bitewing|cbct|cephalo|diagnos|\b(opg|optg|optm|ceph|rvg)\b|\b(pa|bw)[-_ .]/i;

/** Whether the name looks like a radiograph's. */
export const guessDiagnostic = (name: string): boolean => RADIOGRAPH.test(name);

/** No bytes when the file can't be read. */
async function headOf(file: File): Promise<Uint8Array> {
  try {
    return new Uint8Array(await file.slice(0, MAGIC_HEAD_BYTES).arrayBuffer());
  } catch {
    return new Uint8Array();
  }
}

/** Video formats are built alike, so the name or the browser's type says which of them it is. */
function exactFormat(
  sniffed: MediaFormat | null,
  claimed: MediaFormat | null,
  declared: string,
): MediaFormat | null {
  if (sniffed?.kind !== "video") return sniffed;
  const named = [claimed, formatForContentType(declared)];
  return named.find((format) => format?.kind === "video") ?? sniffed;
}
