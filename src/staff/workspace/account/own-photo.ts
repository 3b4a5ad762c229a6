// Where the signed-in person's photo is. change-own-photo.ts uploads and removes it.
import { staffFetch } from "../../../data/requests/staff-fetch.ts";

export const PHOTO_PATH = "/api/staff/avatar";

/** Null when there is no photo or the request fails. */
export async function fetchAvatarUrl(): Promise<string | null> {
  try {
    const response = await staffFetch(PHOTO_PATH, { cache: "no-store" });
    return response.ok ? await photoUrlIn(response) : null;
  } catch {
    return null;
  }
}

/** Null when the answer doesn't tell it. */
export async function photoUrlIn(response: Response): Promise<string | null> {
  const url = (await response.json().catch(() => null))?.url;
  return typeof url === "string" && url ? url : null;
}
