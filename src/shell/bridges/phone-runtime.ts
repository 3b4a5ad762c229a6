// What the phone shell, the Android app around these pages, adds to the window: whether the page runs in the app, on
// which system, and the app's plugins. An older app may lack any of them.

type Listens<Events> = {
  /** Returns the function that stops listening. */
  on<Name extends keyof Events>(name: Name, listener: (event: Events[Name]) => void): () => void;
};

export type PhonePlugins = {
  appEvents?: Listens<AppEvents> & {
    exit?(): Promise<void>;
    info?(): Promise<{ version?: string; build?: string | number }>;
  };
  splashScreen?: { hide(options: { fadeOutMs: number }): Promise<void> };
  inAppBrowser?: { open(options: { url: string }): Promise<void>; close(): Promise<void> };
  haptics?: {
    impact(options: { style: "light" }): Promise<void>;
    vibrate?(options: { durationMs: number }): Promise<void>;
  };
  push?: Listens<PushEvents> & {
    permission(): Promise<{ receive: PushPermission }>;
    requestPermission(): Promise<{ receive: PushPermission }>;
    register(): Promise<void>;
    createChannel?(channel: AndroidChannel): Promise<void>;
    /** Takes the alerts off the phone that open pages below this path: pushes, and what the pages have shown themselves. */
    removeShown?(which: { below: "/app" | "/portal" }): Promise<void>;
  };
  localAlerts?: Listens<{ tapped: { extra?: Record<string, unknown> } }> & {
    show?(alert: AndroidAlert): Promise<void>;
    createChannel?(channel: AndroidChannel): Promise<void>;
  };
  /** Writes into the app's cache folder, and creates the folders of the path. */
  files?: { writeToCache(file: { path: string; base64: string }): Promise<{ address?: string }> };
  sharing?: { share(what: { title: string; address: string; dialogTitle?: string }): Promise<void> };
  TavrinUpdater?: { installApk(release: { url: string; sha256: string }): Promise<{ state?: string }> };
};

export type AppEvents = {
  /** The app was opened by an address: a link to the web site, or one with the app's own scheme. */
  openedByUrl: { url: string };
  backButton: { canGoBack: boolean };
  resume: unknown;
  stateChange: { active: boolean };
};

export type PushEvents = {
  registered: { token: string };
  registrationFailed: unknown;
  /** A push that came while the app was in front. The system doesn't show it. */
  received: { title?: string; body?: string; data?: Record<string, unknown> };
  tapped: { data?: Record<string, unknown> };
};

export type PushPermission = "granted" | "denied" | "prompt" | "prompt-with-rationale";

export type AndroidChannel = {
  id: string;
  name: string;
  description: string;
  importance: number;
  visibility: number;
  vibration: boolean;
  lights: boolean;
  lightColor: string;
  /** A sound file of the app. Without it the phone's default sound plays. */
  sound?: string;
};

export type AndroidAlert = {
  id: number;
  title: string;
  body: string;
  channelId: string;
  smallIcon: string;
  iconColor: string;
  autoCancel: boolean;
  extra: Record<string, unknown>;
};

declare global {
  interface Window {
    TavrinPhone?: { isNative(): boolean; platform?(): string; plugins: PhonePlugins };
  }
}
