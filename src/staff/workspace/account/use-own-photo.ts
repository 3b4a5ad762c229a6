// The signed-in person's photo, which the header and the account drawer show. The drawer brings the code that changes it
// (change-own-photo.ts).
import { useEffect, useState } from "react";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useAuthedMediaSrc } from "../../../shell/images/authed-media.ts";
import { type StaffContext, useStaff } from "../staff-context.tsx";
import { fetchAvatarUrl } from "./own-photo.ts";

/** `show` takes the new photo's address, or null when there is none any more. */
export type PhotoChange = (staff: StaffContext, show: (address: string | null) => void) => Promise<void>;

export type OwnPhoto = {
  /** For an image element; null when there is none. */
  url: string | null;
  busy: boolean;
  /** It goes on when the drawer closes. */
  change: (make: PhotoChange) => void;
};

export function useOwnPhoto(): OwnPhoto {
  const staff = useStaff();
  const personId = staff.session.clinician.id;
  /** Undefined until it is known. */
  const [address, setAddress] = useState<string | null>();
  const { busy, run } = useOneWrite();

  useEffect(() => {
    if (!personId) return;
    // If the person has uploaded or removed a photo meanwhile, that is newer than this answer.
    void fetchAvatarUrl().then((read) => setAddress((known) => (known === undefined ? read : known)));
  }, [personId]);

  const change = (make: PhotoChange) => run(() => make(staff, setAddress));
  return { url: useAuthedMediaSrc(address ?? null), busy, change };
}
