// The clinic's logo in header, navigation and settings. A new logo shows at once.
import { useEffect, useState } from "react";
import { CLINIC_LOGO_EVENT, fetchClinicLogoUrl } from "../../../data/api/clinic-logo.ts";
import { onBackOnline } from "../../../data/offline/back-online.ts";
import { useAuthedMediaSrc } from "../../../shell/images/authed-media.ts";

export type ClinicLogo = {
  /** Null when the clinic has none, undefined until it is known. */
  url: string | null | undefined;
  /** Null when there is none that can be shown. */
  src: string | null;
  isLoaded: boolean;
  onLoad: () => void;
  onError: () => void;
};

export function useClinicLogo(): ClinicLogo {
  const [url, setUrl] = useState<ClinicLogo["url"]>();
  const [loadedUrl, setLoadedUrl] = useState<ClinicLogo["url"]>();
  const [failedUrl, setFailedUrl] = useState<ClinicLogo["url"]>();
  const fetched = useAuthedMediaSrc(url ?? null);

  useEffect(() => {
    let changes = 0;
    const read = async () => {
      const before = changes;
      const answer = await fetchClinicLogoUrl();
      if (changes !== before) return;
      // Null may also mean that the clinic couldn't be asked.
      setUrl((known) => answer ?? known ?? null);
      setFailedUrl(undefined);
    };
    const follow = (event: Event) => {
      changes += 1;
      setUrl((event as CustomEvent<{ url?: string | null } | null>).detail?.url ?? null);
    };
    window.addEventListener(CLINIC_LOGO_EVENT, follow);
    void read();
    const endReads = onBackOnline(() => void read());
    return () => {
      endReads();
      window.removeEventListener(CLINIC_LOGO_EVENT, follow);
    };
  }, []);

  const src = url === failedUrl ? null : fetched;
  return {
    url,
    src,
    isLoaded: src !== null && url === loadedUrl,
    onLoad: () => setLoadedUrl(url),
    onError: () => setFailedUrl(url),
  };
}
