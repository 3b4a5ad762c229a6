// The browser of the tests: the one named in the setting CHROMIUM, else the first one on the PATH.
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const whole = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"];
/** Without a browser's own windows it needs half the time. It opens no second tab, and shows no notifications. */
const light = ["chromium-headless-shell"];

export const findChromium = () => find(whole);
export const findLightChromium = () => find(light) ?? find(whole);
export const hasLightChromium = () => find(light) !== undefined;

function find(names: string[]): string | undefined {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  for (const folder of (process.env.PATH ?? "").split(delimiter)) {
    for (const name of names) {
      const file = join(folder, name);
      try {
        accessSync(file, constants.X_OK);
        return file;
      } catch {
        // It is not in this folder.
      }
    }
  }
  return undefined;
}
