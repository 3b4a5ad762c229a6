export { SettingsPage as default } from "../settings/SettingsPage.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
