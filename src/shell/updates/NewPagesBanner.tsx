// Tells people in a browser that the clinic has newer pages than the open one.
import { createElement, useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { OLD_PAGE } from "../boot/old-page.ts";
import { reloadForUpdate } from "../boot/reload-for-update.ts";
import { useDocIsArabic } from "../boot/use-doc-is-arabic.ts";
import { dismiss, isDismissed } from "./dismissed-update.ts";
import { OfferBanner } from "./OfferBanner.tsx";
import { updateCopy } from "./update-copy.ts";

let place: HTMLElement | undefined;
let root: Root | undefined;

/**
 * In a place of its own, so that pages don't have to download it before anybody needs it. In the portal that has the clinic's
 * colours, and lies under the portal's dialogs.
 */
export function showNewPages(build: string): void {
  if (!place?.isConnected) {
    const page = document.querySelector("[data-surface=portal]") ?? document.body;
    place = page.appendChild(document.createElement("div"));
    root = createRoot(place);
  }
  root?.render(createElement(NewPagesBanner, { key: build, build }));
}

function NewPagesBanner({ build }: { build: string }) {
  const isArabic = useDocIsArabic();
  const [isOpen, setOpen] = useState(!isDismissed(build));
  const [isBusy, setBusy] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  if (!isOpen) return null;
  const reload = async () => {
    setBusy(true);
    setFailed(false);
    setFailed(!(await reloadForUpdate()));
    setBusy(false);
  };
  const putOff = () => {
    dismiss(build);
    setOpen(false);
  };
  const t = updateCopy(isArabic);
  const label = OLD_PAGE[isArabic ? "ar" : "en"].reload;
  return (
    <OfferBanner action={{ label, isBusy, run: reload }} onLater={putOff}>
      <p>
        <strong>{t.available}</strong>
      </p>
      {hasFailed && <p data-update-outcome="">{t.downloadFailed}</p>}
    </OfferBanner>
  );
}
