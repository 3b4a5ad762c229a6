export { AnalyticsPage as default } from "../staff/analytics/AnalyticsPage.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
