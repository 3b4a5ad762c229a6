// Build settings of the pages that the journeys use: they switch on everything that a build may leave out.
import { type BuildSettings, WITH_TRIAL_PAGES } from "../scripts/build-pages.ts";

export const JOURNEY_BUILD: BuildSettings = {
  ...WITH_TRIAL_PAGES,
  // On a slow test machine the device's store may take long to open. Screens must not go on without it.
  VITE_STORE_OPEN_LIMIT_MS: "60000",
  // Most journeys need two or three screens. Loading all others on every page would take a tenth of the time.
  VITE_OTHER_SCREENS_AFTER_MS: "10000",
  VITE_PHONE_PACKAGE: "/releases/android/tavrin-clinic-1.6.19.apk",
  // Nothing is ever sent to these services: doubles stand in their place.
  VITE_WEB_PUSH_KEY:
    "BEIqR0hNLTZNaC9XqDDcNK_R9vhyYeN8RXxopajsLTiiscx68RNjUyiOrQQFvrs3yk0xPy93LTaeZWamfdbmpX4",
  VITE_CAPTCHA_SCRIPT: "https://captcha.invalid/widget.js",
  VITE_CAPTCHA_SITE_KEY: "journeys",
};

/** Stands for the address of the API, which each worker has of its own. */
export const API_PLACEHOLDER = "http://api-of-the-journeys.invalid";

/** As in the installed apps, whose API is on another origin. */
export const REMOTE_BUILD: BuildSettings = { ...JOURNEY_BUILD, VITE_API_ORIGIN: API_PLACEHOLDER };
