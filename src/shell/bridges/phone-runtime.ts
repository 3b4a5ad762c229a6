// What the phone shell (the Android app around these pages) puts into its web view: whether the page runs
// natively, and the plugins of that build. An older app may lack any of them.

export type PhonePlugins = {
  appEvents?: {
    /** Answers the function that stops listening. */
    on<Name extends keyof AppEvents>(name: Name, listener: (event: AppEvents[Name]) => void): () => void;
  };
  inAppBrowser?: { open(options: { url: string }): Promise<void>; close(): Promise<void> };
  haptics?: { impact(options: { style: "light" }): Promise<void> };
};

export type AppEvents = {
  /** The app was opened by an address: an app link or its own scheme. */
  openedByUrl: { url: string };
  stateChange: { active: boolean };
};

declare global {
  interface Window {
    TavrinPhone?: { isNative(): boolean; plugins: PhonePlugins };
  }
}
