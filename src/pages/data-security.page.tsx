export { DataSecurityScreen as default } from "../staff/data-security/DataSecurityScreen.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
