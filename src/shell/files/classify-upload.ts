// What a picked file really is, and whether a patient's file may hold it. Its first bytes decide, not its name or the type
// that the browser gives it.
import type { MediaFormat, MediaKind } from "../../data/tables/media-formats.ts";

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
  refusal: "unknown-format" | "bytes-mismatch" | "too-large" | null;
  maxBytes: number;
};

export type MediaLane = "general" | "diagnostic";

/** How the file is sent: re-encoded, or byte for byte. */
export type LanePlan = { reEncode: boolean; kind: MediaKind; contentType: string; ext: string };

export async function classifyUpload(_file: File): Promise<UploadClassification> {
  throw new Error("not built yet");
}

export function resolveForLane(_classified: UploadClassification, _lane: MediaLane | null): LanePlan {
  throw new Error("not built yet");
}

/** Whether the name looks like a radiograph's. */
export const guessDiagnostic = (_name: string): boolean => false;
