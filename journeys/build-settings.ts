// How the pages are built that the journeys use: with everything that a build may leave out.
import { type BuildSettings, WITH_TRIAL_PAGES } from "../scripts/build-pages.ts";

export const JOURNEY_BUILD: BuildSettings = {
  ...WITH_TRIAL_PAGES,
  // Test machines have slow minutes, in which nobody is to lose what he does without a network.
  VITE_STORE_OPEN_LIMIT_MS: "60000",
  VITE_PHONE_PACKAGE: "/releases/android/tavrin-clinic-1.6.19.apk",
  // Doubles stand in the place of the push service and of the captcha service: nothing is ever sent to them.
  VITE_WEB_PUSH_KEY:
    "BEIqR0hNLTZNaC9XqDDcNK_R9vhyYeN8RXxopajsLTiiscx68RNjUyiOrQQFvrs3yk0xPy93LTaeZWamfdbmpX4",
  VITE_CAPTCHA_SCRIPT: "https://captcha.invalid/widget.js",
  VITE_CAPTCHA_SITE_KEY: "journeys",
};
