// What the platform publishes of the installed apps.

export type UpdateManifest = {
  /** The phone app: the name that people read, and the build number that counts. */
  versionName: string;
  versionCode: number;
  /** App-relative path of its package on the API's origin. */
  apkUrl?: string;
  sha256?: string;
  notes?: { ar?: string; en?: string };
  /** The desktop app: address of its installer, and its version of dot-separated numbers. */
  exeUrl?: string;
  exeVersionName?: string;
  exeSha256?: string;
};
