export { ProfilesPage as default } from "../staff/patients/ProfilesPage.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
