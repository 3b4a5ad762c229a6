import type { Id } from "../../../../data/records/session.ts";

/**
 * As the clinic orders photos: those in `ids` take each other's places. Others, such as a colleague's new one, stay where
 * they are.
 */
export function reordered<Photo extends { id: Id }>(photos: Photo[], ids: Id[]): Photo[] {
  const named = ids.flatMap((id) => photos.find((photo) => photo.id === id) ?? []);
  const places = new Set(named);
  return photos.map((photo) => (places.has(photo) && named.shift()) || photo);
}
