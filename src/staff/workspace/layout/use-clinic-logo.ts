// The clinic's logo in header, navigation and settings. A new logo shows at once.
import { useCallback, useEffect, useRef, useState } from "react";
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
  /** The clinic couldn't say whether it has one. */
  isUnread: boolean;
  retry: () => void;
};

export function useClinicLogo(): ClinicLogo {
  const [url, setUrl] = useState<ClinicLogo["url"]>();
  const [loadedUrl, setLoadedUrl] = useState<ClinicLogo["url"]>();
  const [failedUrl, setFailedUrl] = useState<ClinicLogo["url"]>();
  const [hasFailed, setFailed] = useState(false);
  const changes = useRef(0);
  const fetched = useAuthedMediaSrc(url ?? null);

  const read = useCallback(async () => {
    const before = changes.current;
    setFailed(false);
    const answer = await fetchClinicLogoUrl();
    if (changes.current !== before) return;
    if (answer === undefined) return setFailed(true);
    setUrl(answer);
    setFailedUrl(undefined);
  }, []);

  useEffect(() => {
    const follow = (event: Event) => {
      changes.current += 1;
      setUrl((event as CustomEvent<{ url?: string | null } | null>).detail?.url ?? null);
    };
    window.addEventListener(CLINIC_LOGO_EVENT, follow);
    void read();
    const endReads = onBackOnline(() => void read());
    return () => {
      endReads();
      window.removeEventListener(CLINIC_LOGO_EVENT, follow);
    };
  }, [read]);

  const src = url === failedUrl ? null : fetched;
  return {
    url,
    src,
    isLoaded: src !== null && url === loadedUrl,
    onLoad: () => setLoadedUrl(url),
    onError: () => setFailedUrl(url),
    isUnread: hasFailed && url === undefined,
    retry: () => void read(),
  };
}
