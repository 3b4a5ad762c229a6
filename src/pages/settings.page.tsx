export { StaffEntrance as Frame } from "../workspace/StaffEntrance.tsx";
export { SettingsPage as default } from "../workspace/settings-page/SettingsPage.tsx";
