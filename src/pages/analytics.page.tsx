export { AnalyticsPage as default } from "../analytics/AnalyticsPage.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
