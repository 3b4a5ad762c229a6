// What editors of the clinic's public site read and write. Each kind of content is a list under its own path.
import type {
  BrandDraft,
  SiteBrand,
  SiteGalleryImage,
  SitePost,
  SiteResult,
  SiteService,
  SiteTeamMember,
  TeamComment,
} from "../records/site.ts";
import { readAnswerOrNull } from "../requests/api-fetch.ts";
import { putFile } from "../requests/put-file.ts";
import { isRetryable, statusOf } from "../requests/request-errors.ts";
import { staffFetch } from "../requests/staff-fetch.ts";
import { inLanguage } from "../tables/in-language.ts";

export const SITE_CONTENT_API = "/api/staff/site-content";

type Refusal = { error?: string; messageAr?: string; messageEn?: string };

/** The platform has refused. `cause` is the body of its answer, as in other failed calls. */
export class SiteContentError extends Error {
  override readonly name = "SiteContentError";
  readonly status: number;
  readonly code?: string;
  readonly messageAr?: string;
  readonly messageEn?: string;

  constructor(request: string, status: number, refusal: Refusal | null = null) {
    super(`${request} → ${status}`, refusal ? { cause: refusal } : undefined);
    this.status = status;
    this.code = refusal?.error;
    this.messageAr = refusal?.messageAr;
    this.messageEn = refusal?.messageEn;
  }
}

/** Null for a success without JSON. */
export async function siteContentJson<Answer>(path: string, init: RequestInit = {}): Promise<Answer | null> {
  const response = await staffFetch(path, {
    cache: "no-store",
    credentials: "same-origin",
    ...init,
    headers: { "content-type": "application/json", ...init.headers },
  });
  const answer = await readAnswerOrNull<Answer & Refusal>(response, path);
  if (!response.ok) throw new SiteContentError(`${init.method ?? "GET"} ${path}`, response.status, answer);
  return answer;
}

/** The platform's own words for people; null when it has none. */
export const siteContentErrorText = (error: unknown, isAr: boolean): string | null =>
  error instanceof SiteContentError ? inLanguage(error.messageEn, error.messageAr, isAr) || null : null;

/** `path` is one under the site's content, such as "/posts". */
export const sendSiteContent = <Answer>(
  method: "POST" | "PUT" | "PATCH" | "DELETE",
  path: string,
  body?: object,
): Promise<Answer | null> =>
  siteContentJson<Answer>(SITE_CONTENT_API + path, { method, ...(body && { body: JSON.stringify(body) }) });

/** The path of one record or of what belongs to it. Ids come from records, but one with a slash must not lead elsewhere. */
export const sitePath = (...parts: string[]): string =>
  parts.map((part) => `/${encodeURIComponent(part)}`).join("");

const read = <Answer>(path: string) => siteContentJson<Answer>(SITE_CONTENT_API + path);
const patch =
  <Item>(...parts: string[]) =>
  (id: string, changes: Partial<Item>) =>
    sendSiteContent<Item>("PATCH", sitePath(...parts, id), changes);

export const getSiteBrand = () => read<SiteBrand>("/brand");
export const patchSiteBrand = (changes: Partial<SiteBrand>) =>
  sendSiteContent<SiteBrand>("PATCH", "/brand", changes);
export const getBrandDraft = () => read<{ draft: BrandDraft | null }>("/brand-draft");
/** `seen`: the draft and the gallery as they were read. When they are others by now, nothing is stored. */
export const putBrandDraft = (draft: BrandDraft, seen: { draft: unknown[]; app_gallery: unknown[] }) =>
  sendSiteContent("PUT", "/brand-draft", { draft, seen });
export const listSiteServices = () => read<SiteService[]>("/services");
export const patchSiteService = patch<SiteService>("services");
export const patchSitePost = patch<SitePost>("posts");
export const patchSiteTeamMember = patch<SiteTeamMember>("team");
export const patchSiteTeamComment = (teamId: string, id: string, changes: Partial<TeamComment>) =>
  patch<TeamComment>("team", teamId, "comments")(id, changes);
export const patchSiteResult = patch<SiteResult>("results");

/** What is to be changed of a gallery's pictures. */
export type ImageChanges = Partial<SiteGalleryImage> & { id: string };

const patchImages = (of: "services" | "posts") => (id: string, items: ImageChanges[]) =>
  sendSiteContent("PATCH", sitePath(of, id, "images"), { items });
export const patchSiteServiceImages = patchImages("services");
export const patchSitePostImages = patchImages("posts");

type SignedUpload = { url: string; contentType: string; mediaId: string };

/**
 * Uploads a picture whose type and size were checked before. `previewUrl` shows the local file at once, and must be
 * released by the caller.
 */
export async function uploadSiteMedia(
  file: Blob,
  asset?: "logo",
): Promise<{ mediaId: string; previewUrl: string }> {
  const wanted = { contentType: file.type, bytes: file.size, ...(asset && { asset }) };
  const signed = await sendSiteContent<SignedUpload>("POST", "/media/sign-upload", wanted);
  if (!signed) throw new Error("sign-upload → no answer");
  try {
    const send = () => putFile(signed, file);
    await send().catch((error) => {
      if (isRetryable(statusOf(error))) return send();
      throw error;
    });
  } catch (error) {
    const status = statusOf(error);
    // The platform says why the file is refused.
    throw status === null ? error : new SiteContentError("PUT", status, (error as Error).cause as Refusal);
  }
  return { mediaId: signed.mediaId, previewUrl: URL.createObjectURL(file) };
}
