import { vi } from "vitest";
import type { InstallOffer } from "./install-offer.ts";

/** The browser's offer, and what the person answers in its prompt. */
export function installOffer(answer: "accepted" | "dismissed" | Error): InstallOffer {
  const event = new Event("beforeinstallprompt", { cancelable: true });
  const prompt = vi.fn(async () => {
    if (answer instanceof Error) throw answer;
  });
  return Object.assign(event, { prompt, userChoice: Promise.resolve({ outcome: answer }) }) as InstallOffer;
}

/** A browser that has offered and installed nothing. */
export function forgetInstallation(): void {
  window.dispatchEvent(new Event("appinstalled")); // ends the last offer
  localStorage.clear();
}
