// Shows the page of the present location.

import { PageFailed } from "./PageFailed.tsx";
import { loadedPage, pageOf } from "./page-modules.ts";
import { usePageFailed, useShownPath } from "./shown-location.ts";

export function PageSwitch() {
  const Page = loadedPage(pageOf(useShownPath()));
  return usePageFailed() || !Page ? <PageFailed /> : <Page />;
}
