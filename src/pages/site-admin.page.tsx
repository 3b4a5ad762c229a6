export { SiteAdminPortal as default } from "../staff/site-admin/SiteAdminPortal.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
