// Shows the page of the present location.
import { Fragment } from "react";
import { PageFailed } from "./PageFailed.tsx";
import { loadedPage, pageOf } from "./page-modules.ts";
import { usePageFailed, useShownPath } from "./shown-location.ts";

export function PageSwitch() {
  const shown = loadedPage(pageOf(useShownPath()));
  if (usePageFailed() || !shown) return <PageFailed />;
  const { default: Page, Frame = Fragment } = shown;
  return (
    <Frame>
      <Page />
    </Frame>
  );
}
