import { loadPage } from "./page-modules.ts";

export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
export { HomeVitals as default } from "../workspace/home/HomeVitals.tsx";

// Where a sign-out ends: it must open also when the network is gone by then, so it waits for no idle time.
loadPage("go").catch(() => {});
