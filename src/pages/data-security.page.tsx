export { DataSecurityScreen as default } from "../data-security/DataSecurityScreen.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
