export { SuperadminConsole as default } from "../staff/operator/SuperadminConsole.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
