// An image that is stored behind the API, or a quiet placeholder of the same size while it loads and after it failed.
import {
  type ComponentPropsWithoutRef,
  type HTMLAttributes,
  useCallback,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from "react";
import { mediaSrc } from "../../data/requests/addresses.ts";
import styles from "./AuthedImg.module.css";
import { useAuthedMediaSrcState } from "./authed-media.ts";
import { useAnotherTry } from "./use-another-try.ts";

export type AuthedImgProps = Omit<ComponentPropsWithoutRef<"img">, "src" | "onError"> & {
  src: string | null | undefined;
  /** Called once for each `src` that fails, however often it is asked for. */
  onError?: () => void;
  [mark: `data-${string}`]: unknown;
};

/** How far from the window an image that loads lazily is fetched. */
const NEAR = "400px";

export function AuthedImg({ src, alt = "", onError, ...rest }: AuthedImgProps) {
  const [isNear, setNear] = useState(rest.loading !== "lazy");
  const file = useAuthedMediaSrcState(src || null, isNear);
  const address = file.src && mediaSrc(file.src);
  const [refused, setRefused] = useState<string | null>(null);
  const isRefused = refused !== null && refused === address;
  const hasFailed = file.failed || isRefused;
  const image = useRef<HTMLImageElement>(null);

  const report = useEffectEvent(() => onError?.());
  const reported = useRef<typeof src>(null);
  useEffect(() => {
    if (src !== reported.current) reported.current = null;
    if (!hasFailed || reported.current) return;
    reported.current = src;
    report();
  }, [src, hasFailed]);

  useAnotherTry(isRefused, () => setRefused(null));
  // biome-ignore lint/correctness/useExhaustiveDependencies: an address that comes back later is asked for again
  useEffect(() => () => setRefused(null), [address]);

  // An image that the browser holds may be there before anybody listens for it.
  useEffect(() => {
    if (address && image.current?.complete && image.current.naturalWidth > 0) {
      image.current.dispatchEvent(new Event("load"));
    }
  }, [address]);

  const waitUntilNear = useCallback((placeholder: HTMLElement | null) => {
    if (!placeholder) return;
    const observer = new IntersectionObserver(
      (entries) => entries.some(({ isIntersecting }) => isIntersecting) && setNear(true),
      // `scrollMargin` does the same for a list that scrolls within the window
      { rootMargin: NEAR, scrollMargin: NEAR } as IntersectionObserverInit,
    );
    observer.observe(placeholder);
    return () => observer.disconnect();
  }, []);

  if (address && !isRefused) {
    // The same element would show the last patient's photo until the next one has loaded.
    return (
      <img key={address} {...rest} ref={image} src={address} alt={alt} onError={() => setRefused(address)} />
    );
  }
  return (
    <span
      {...forPlaceholder(alt, rest)}
      ref={isNear ? undefined : waitUntilNear}
      data-authed-img-pending=""
      data-authed-img-failed={hasFailed ? "" : undefined}
    />
  );
}

/** The given attributes without those that only an image element knows. */
function forPlaceholder(alt: string, given: Omit<AuthedImgProps, "src" | "alt" | "onError">) {
  const { loading, onLoad, srcSet, sizes, decoding, crossOrigin, referrerPolicy, useMap, ...rest } = given;
  const { width, height, fetchPriority, className, style, ...shared } = rest;
  const attributes: HTMLAttributes<HTMLElement> = {
    role: alt ? "img" : undefined,
    "aria-label": alt || undefined,
    ...shared,
    className: [styles.placeholder, className].join(" "),
    style: { width: inPixels(width), height: inPixels(height), ...style },
  };
  return attributes;
}

const inPixels = (length: number | string | undefined) => length && `${length}px`;
