// Shows a test's page in a contrast theme, such as those of Windows, until the test has ended.
import { onTestFinished } from "vitest";
import { cdp } from "vitest/browser";

const showAs = (forced: string, scheme: string) =>
  cdp().send("Emulation.setEmulatedMedia", {
    features: [
      { name: "forced-colors", value: forced },
      { name: "prefers-color-scheme", value: scheme },
    ],
  });

export async function showContrastTheme(scheme: "light" | "dark" = "dark"): Promise<void> {
  onTestFinished(async () => void (await showAs("", "")));
  await showAs("active", scheme);
}
