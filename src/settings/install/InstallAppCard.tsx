// Installs the app on this device, or explains how.
export function InstallAppCard() {
  return null;
}
