// The entry script of every page. The static file's placeholder stays until the page's own module has loaded.
import "../shell/boot/older-browsers.ts";
import "../shell/boot/global.css";
// Nearly every page needs these. In small files of their own they would take longer.
import "../data/requests/api-fetch.ts";
import "../data/tables/latin-digits.ts";
import "../kit/store.ts";
import "../kit/use-one-write.ts";
import "../shell/boot/ShellBootPlaceholder.ts";
import "../shell/services/ExternalLink.tsx";
import { createRoot } from "react-dom/client";
import { Router } from "wouter";
import { ensureInstallCapture } from "../shell/boot/install-offer.ts";
import { APP_START_EVENT } from "../shell/boot/page-failed.ts";
import { RootLayout } from "../shell/boot/RootLayout.tsx";
import { setPageLoader } from "../shell/routes/page-loader.ts";
import { PageGuard } from "./PageFailed.tsx";
import { PageSwitch, StaffStartOnceNeeded } from "./PageSwitch.tsx";
import { loadPage, pageOf } from "./page-modules.ts";
import { followLocation, useShownLocation, useShownSearch } from "./shown-location.ts";

ensureInstallCapture();
setPageLoader((path) => loadPage(pageOf(path)));

// No top-level `await`: the pages' chunks may import from this one, and the two would wait for each other.
followLocation().then(() => {
  // The fonts have waited for the scripts and the first requests.
  for (const font of document.querySelectorAll<HTMLLinkElement>("link[as=font]")) font.media = "all";
  dispatchEvent(new Event(APP_START_EVENT));
  createRoot(document.getElementById("root") as HTMLElement).render(
    <PageGuard>
      <Router hook={useShownLocation} searchHook={useShownSearch}>
        <RootLayout starts={<StaffStartOnceNeeded />}>
          <PageSwitch />
        </RootLayout>
      </Router>
    </PageGuard>,
  );
});
