import { loadPage } from "./page-modules.ts";

export { SignedInPage as default } from "../workspace/SignedInPage.tsx";
export { StaffEntrance as Frame } from "../workspace/StaffEntrance.tsx";

// Where a sign-out ends: it must open also when the network is gone by then, so it waits for no idle time.
loadPage("go").catch(() => {});
