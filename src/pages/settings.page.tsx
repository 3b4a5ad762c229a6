export { SettingsScreen as default } from "../settings/SettingsScreen.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
