export { SettingsScreen as default } from "../staff/settings/SettingsScreen.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
