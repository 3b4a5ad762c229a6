// An image that is stored behind the API, or a quiet placeholder of the same size while it loads and after it failed.
import type { ComponentProps } from "react";
import { mediaSrc } from "../../data/requests/addresses.ts";
import { useAuthedMediaSrcState } from "./authed-media.ts";

export type AuthedImgProps = Omit<ComponentProps<"img">, "src"> & {
  src: string | null | undefined;
  [mark: `data-${string}`]: unknown;
};

export function AuthedImg({ src, alt = "", ...rest }: AuthedImgProps) {
  const resolved = useAuthedMediaSrcState(src ?? null);
  if (!resolved.src) return <span data-authed-img-pending="" />;
  return <img src={mediaSrc(resolved.src)} alt={alt} {...rest} />;
}
