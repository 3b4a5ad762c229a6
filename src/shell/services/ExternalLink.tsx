// A link that leads out of the app. In the installed apps it opens the outside browser.
import type { ComponentProps, MouseEvent } from "react";
import { openExternalUrl, outsideHref } from "../bridges/phone-shell.ts";

type Props = Omit<ComponentProps<"a">, "href"> & { href: string | null | undefined };

/**
 * An address that may not be opened gets no `href`, because on a middle click the browser itself would follow it.
 */
export function ExternalLink({ href, children, ...own }: Props) {
  function open(event: MouseEvent) {
    if (event.button !== 0 || event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) return;
    event.preventDefault();
    openExternalUrl(href);
  }
  return (
    <a href={outsideHref(href)} target="_blank" rel="noopener noreferrer" onClick={open} {...own}>
      {children}
    </a>
  );
}
