export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
export { SettingsPage as default } from "../workspace/settings-page/SettingsPage.tsx";
