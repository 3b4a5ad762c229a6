// The script of the outside captcha service. It is fetched for the first widget that is shown, and again for the next
// one if it did not load.
import { CAPTCHA_SCRIPT } from "../../data/settings.ts";

export type CaptchaOptions = {
  siteKey: string;
  action: string;
  size?: "compact";
  theme: "light" | "dark";
  onToken(token: string): void;
  onExpired(): void;
  onError(): void;
  beforeInteractive(): void;
  afterInteractive(): void;
};

/** What the script puts on the window. `render` returns the widget's id. */
export type CaptchaService = {
  render(into: HTMLElement, options: CaptchaOptions): string;
  reset(widget: string): void;
  remove(widget: string): void;
};

declare global {
  interface Window {
    captchaService?: CaptchaService;
  }
}

let loading: Promise<CaptchaService> | undefined;

export function loadCaptcha(): Promise<CaptchaService> {
  if (window.captchaService) return Promise.resolve(window.captchaService);
  loading ??= fetchScript().finally(() => {
    loading = undefined;
  });
  return loading;
}

function fetchScript(): Promise<CaptchaService> {
  const script = [...document.scripts].find(({ src }) => src === CAPTCHA_SCRIPT) ?? addScript();
  return new Promise((resolve, reject) => {
    const finish = () => {
      script.remove(); // a script that stands in the document is one that is still loading
      if (window.captchaService) resolve(window.captchaService);
      else reject(new Error("the captcha script did not load"));
    };
    script.addEventListener("load", finish, { once: true });
    script.addEventListener("error", finish, { once: true });
  });
}

function addScript(): HTMLScriptElement {
  const script = document.createElement("script");
  script.src = CAPTCHA_SCRIPT;
  script.async = true;
  script.defer = true;
  document.head.append(script);
  return script;
}
