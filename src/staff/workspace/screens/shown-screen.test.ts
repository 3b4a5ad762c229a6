/*
 * Plays sequences of steps through `shownScreen`, handing each answer to the next step as the host
 * of the screens does. A whole sequence is needed because the answer depends on what was open
 * before. Each answer is put into a few words and compared with the expected ones.
 */
import { expect, test } from "vitest";
import type { PageCode } from "../../../shell/routes/page-loader.ts";
import { type ShownScreen, shownScreen } from "./shown-screen.ts";

/**
 * `expected` reads: the banner with a colon, if there is one, then what shows, then "opened
 * offline" when the path isn't the last one opened online. A step without `code` has its code
 * loaded.
 */
type Step = [network: "online" | "offline", path: string, expected: string, code?: PageCode];

/**
 * In the second situation, "/app/reservations" is opened online and "/app/chats" offline. When the
 * network returns, chats is still an open page, so `onlinePath` stays "/app/reservations" and the
 * banner says "back". Opening analytics online moves `onlinePath` on, and chats then opens as an
 * ordinary page.
 */
const situations: Record<string, Step[]> = {
  "a page stays open when the network goes or comes back": [
    ["online", "/app/analytics", "page"],
    ["offline", "/app/analytics", "offline: page"],
    ["online", "/app/analytics", "page"],
  ],
  "a screen that opens offline stays when the network is back, until another one is opened": [
    ["online", "/app/reservations", "page"],
    ["offline", "/app/chats", "offline: page opened offline"],
    ["online", "/app/chats", "back: page opened offline"],
    ["offline", "/app/chats", "offline: page opened offline"],
    ["online", "/app/chats", "back: page opened offline"],
    ["online", "/app/analytics", "page"],
    ["online", "/app/chats", "page"],
  ],
  "the last page that was opened online opens again offline": [
    ["online", "/app", "page"],
    ["offline", "/app/finance", "offline: page opened offline"],
    ["offline", "/app", "offline: page"],
  ],
  "a screen that needs the server opens by itself when it is back": [
    ["online", "/app/reservations", "page"],
    ["offline", "/app", "offline: page opened offline"],
    ["offline", "/app/analytics/whatsapp", "offline: unavailable opened offline"],
    ["online", "/app/analytics/whatsapp", "page"],
  ],
  "an app that starts offline treats the home screen as opened online": [
    ["offline", "/app/profiles", "offline: page opened offline"],
    ["offline", "/app", "offline: page"],
    ["online", "/app", "page"],
  ],
  "a screen can be opened by its other name": [
    ["online", "/app", "page"],
    ["offline", "/app/comms", "offline: page opened offline"],
  ],
  "a screen can't be opened until its code has loaded": [
    ["online", "/app", "page"],
    ["online", "/app/analytics", "loading", "coming"],
    ["online", "/app/analytics", "unavailable", "missing"],
    ["online", "/app/analytics", "page"],
    ["offline", "/app/chats", "offline: loading opened offline", "coming"],
    ["offline", "/app/chats", "offline: unavailable opened offline", "missing"],
    ["online", "/app/chats", "unavailable", "missing"],
    ["online", "/app/chats", "page"],
  ],
  "a refused screen is refused online and offline": [
    ["online", "/app/datasec", "forbidden"],
    ["offline", "/app/datasec", "offline: forbidden"],
  ],
};

test.each(Object.entries(situations))("%s", (_, steps) => {
  // Null stands for an app that has just started.
  let before: ShownScreen | null = null;
  for (const [network, path, expected, code = "here"] of steps) {
    // Permission is an input of `shownScreen`, so one refused path is enough here. Who may see
    // what is tested with the screen table.
    const isAllowed = path !== "/app/datasec";
    const now = { path, isOffline: network === "offline", isAllowed, code };
    const shown: ShownScreen = shownScreen(now, before);
    const { banner, shows, onlinePath } = shown;
    const words = `${banner ? `${banner}: ` : ""}${shows}${path === onlinePath ? "" : " opened offline"}`;
    // Network and path stand on both sides only so that a failure names its step.
    expect([network, path, words]).toEqual([network, path, expected]);
    // a screen may render any number of times in between
    expect(shownScreen(now, shown)).toEqual(shown);
    // The next step builds on this answer; without it, each step would be a fresh start.
    before = shown;
  }
});
