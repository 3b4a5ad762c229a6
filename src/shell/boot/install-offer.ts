// The browser offers to install the app once for each page, often before the screen with the install button is open.
// So the offer waits on the window from the start.

export type InstallOffer = Event & {
  prompt(): Promise<unknown>;
  userChoice: Promise<{ outcome: "accepted" | "dismissed" }>;
};

declare global {
  interface Window {
    __dcInstallEvt?: InstallOffer | null;
  }
  interface WindowEventMap {
    beforeinstallprompt: InstallOffer;
  }
}

const INSTALLED_KEY = "dc_installed";

export function keepInstallOffer(): void {
  window.addEventListener("beforeinstallprompt", (offer) => {
    offer.preventDefault();
    window.__dcInstallEvt = offer;
  });
  window.addEventListener("appinstalled", markInstalled);
}

export function markInstalled(): void {
  window.__dcInstallEvt = null;
  try {
    localStorage.setItem(INSTALLED_KEY, "1");
  } catch {
    // storage blocked: known for this page only
  }
}

export function wasInstalled(): boolean {
  try {
    return localStorage.getItem(INSTALLED_KEY) === "1";
  } catch {
    return false;
  }
}
