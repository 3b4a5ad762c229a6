// Shows the page of the current address.
import { Fragment } from "react";
import { PageCodeContext } from "../shell/routes/page-loader.ts";
import { PageFailed } from "./PageFailed.tsx";
import { loadedPage, loadedStaffStart } from "./page-modules.ts";
import { useShownPage } from "./shown-location.ts";

/** It goes on when the person comes to the portal afterwards. */
export function StaffStartOnceNeeded() {
  useShownPage();
  const Start = loadedStaffStart();
  return Start && <Start />;
}

export function PageSwitch() {
  const { page, code } = useShownPage();
  const shown = loadedPage(page);
  if (!shown) return <PageFailed />;
  const { default: Page, Frame = Fragment } = shown;
  return (
    <PageCodeContext value={code}>
      <Frame>{code === "here" && <Page />}</Frame>
    </PageCodeContext>
  );
}
