export { SettingsPage as default } from "../workspace/settings-page/SettingsPage.tsx";
