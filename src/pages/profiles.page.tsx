export { ProfilesPage as default } from "../patients/ProfilesPage.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
