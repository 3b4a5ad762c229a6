// Asks where a patient's file may be stored. An error's text is in both languages, and `wordsOf` reads each alone.
import type { MediaLane, UploadTarget } from "../../records/media.ts";
import type { Id } from "../../records/session.ts";
import { statusOf } from "../../requests/request-errors.ts";
import {
  formatLabelForContentType,
  kindForContentType,
  type MediaKind,
  maxBytesForKind,
} from "../../tables/media-formats.ts";
import { plain } from "./method.ts";

export type UploadRequest = {
  filename: string;
  /** The type that will be stored. */
  contentType: string;
  patientId: Id | null;
  lane: MediaLane | null;
  bytes: number;
  /** The extension that agrees with the type. */
  ext: string;
};

const sign = plain<[request: UploadRequest], UploadTarget>("POST", "/media/sign-upload");

export async function signUpload(request: UploadRequest): Promise<UploadTarget> {
  const target = await sign(request).catch((error) => {
    throw uploadRefusal(error, request.contentType);
  });
  // Nothing would be stored at such an address.
  if (!target.live) throw uploadRefusal(new Error("no storage → 501"), request.contentType);
  return target;
}

/** A refusal of the address or of the file itself, in words for people; other errors stay as they are. */
export function uploadRefusal(error: unknown, contentType: string): unknown {
  const status = statusOf(error);
  const kind = kindForContentType(contentType) ?? "other";
  const label = formatLabelForContentType(contentType) ?? NAMES[kind];
  const words =
    status === 507
      ? storageFull((error as Error).cause)
      : REFUSALS[status ?? 0]?.[kind](label, Math.round(maxBytesForKind(kind) / 1024 ** 2));
  if (!words) return error;
  const [messageEn, messageAr, more = ""] = words;
  const cause = { messageEn: messageEn + more, messageAr: messageAr + more };
  return new Error(`${messageEn} · ${messageAr}${more}`, { cause });
}

type Kind = MediaKind | "other";
/** `more` follows the text in either language. */
type Words = [en: string, ar: string, more?: string];
type Refusal = (label: string, megabytes: number) => Words;

const NAMES: Record<Kind, string> = {
  image: "Photo",
  video: "Video",
  pdf: "file",
  diagnostic: "file",
  attachment: "file",
  other: "File",
};

const overSize: Refusal = (label, size) => [`${label} over ${size} MB`, `${label} يتجاوز ${size} ميغابايت`];
const scanOverSize: Refusal = (label, size) => [`${label} over ${size} MB`, `${label} يتجاوز الحجم المسموح`];
const notEnabled: Refusal = (label) => [
  `${label} is not enabled on this server`,
  `${label} غير مفعّل على هذا الخادم`,
];
const notAccepted: Refusal = (label) => [
  `${label} is not a format this server accepts`,
  `صيغة ${label} غير مقبولة على هذا الخادم`,
];
const noReports: Refusal = () => [
  "Reports are not enabled on this server",
  "التقارير غير مفعّلة على هذا الخادم",
];

const REFUSALS: Record<number, Record<Kind, Refusal>> = {
  413: {
    image: overSize,
    video: overSize,
    pdf: (_label, size) => [`Report over ${size} MB`, `التقرير أكبر من ${size} ميغابايت`],
    diagnostic: scanOverSize,
    attachment: scanOverSize,
    other: (label) => [`${label} is too large for this server`, `${label} أكبر من الحجم المسموح`],
  },
  415: {
    image: notAccepted,
    video: notAccepted,
    pdf: noReports,
    diagnostic: notEnabled,
    attachment: notEnabled,
    other: notAccepted,
  },
  501: {
    image: notEnabled,
    video: notEnabled,
    pdf: noReports,
    diagnostic: notEnabled,
    attachment: notEnabled,
    other: notEnabled,
  },
};

/** The clinic has used up its room, or the whole server has none left. */
function storageFull(refusal: unknown): Words {
  const { error, usedBytes, quotaBytes } = (refusal ?? {}) as Record<string, unknown>;
  if (error === "disk_full") return ["The server’s disk is full", "قرص الخادم ممتلئ"];
  const isKnown = typeof usedBytes === "number" && typeof quotaBytes === "number";
  const sizes = isKnown ? ` — ${(usedBytes / 1e9).toFixed(1)} / ${(quotaBytes / 1e9).toFixed(1)} GB` : "";
  return ["Storage full", "التخزين ممتلئ", sizes];
}
