// Asks where a patient's file may be stored. The upload card shows the text of an error as it is, so that it is in both
// languages.
import type { UploadTarget } from "../../records/media.ts";
import type { Id } from "../../records/session.ts";
import { statusOf } from "../../requests/request-errors.ts";
import {
  formatLabelForContentType,
  kindForContentType,
  type MediaKind,
  maxBytesForKind,
} from "../../tables/media-formats.ts";
import { plainNoRepeat } from "./method.ts";

export type UploadRequest = {
  filename: string;
  /** The type that will be stored. */
  contentType: string;
  patientId: Id | null;
  lane: "general" | "diagnostic" | null;
  bytes: number;
  /** The extension that agrees with the type. */
  ext: string;
};

const sign = plainNoRepeat<[request: UploadRequest], UploadTarget>("POST", "/media/sign-upload");

export async function signUpload(request: UploadRequest): Promise<UploadTarget> {
  try {
    return await sign(request);
  } catch (error) {
    const status = statusOf(error);
    if (status === 507) throw new Error(storageFull((error as Error).cause));
    const kind = kindForContentType(request.contentType) ?? "other";
    const words = status === null ? undefined : REFUSALS[status]?.[kind];
    if (!words) throw error;
    const label = formatLabelForContentType(request.contentType) ?? NAMES[kind];
    throw new Error(words(label, Math.round(maxBytesForKind(kind) / 1024 ** 2)));
  }
}

type Kind = MediaKind | "other";
type Words = (label: string, megabytes: number) => string;

const NAMES: Record<Kind, string> = {
  image: "Photo",
  video: "Video",
  pdf: "file",
  diagnostic: "file",
  attachment: "file",
  other: "File",
};

const overSize: Words = (label, size) => `${label} over ${size} MB · ${label} يتجاوز ${size} ميغابايت`;
const scanOverSize: Words = (label, size) => `${label} over ${size} MB · ${label} يتجاوز الحجم المسموح`;
const notEnabled: Words = (label) =>
  `${label} is not enabled on this server · ${label} غير مفعّل على هذا الخادم`;
const notAccepted: Words = (label) =>
  `${label} is not a format this server accepts · صيغة ${label} غير مقبولة على هذا الخادم`;
const noReports: Words = () => "Reports are not enabled on this server · التقارير غير مفعّلة على هذا الخادم";

const REFUSALS: Record<number, Record<Kind, Words>> = {
  413: {
    image: overSize,
    video: overSize,
    pdf: (_label, size) => `Report over ${size} MB · التقرير أكبر من ${size} ميغابايت`,
    diagnostic: scanOverSize,
    attachment: scanOverSize,
    other: (label) => `${label} is too large for this server · ${label} أكبر من الحجم المسموح`,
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

function storageFull(refusal: unknown): string {
  const { usedBytes, quotaBytes } = (refusal ?? {}) as Record<string, unknown>;
  const words = "Storage full · التخزين ممتلئ";
  if (typeof usedBytes !== "number" || typeof quotaBytes !== "number") return words;
  return `${words} — ${(usedBytes / 1e9).toFixed(1)} / ${(quotaBytes / 1e9).toFixed(1)} GB`;
}
