/*
 * Checks, with the page's address passed in as an argument, when a website address moves to the
 * sibling host.
 */
import { expect, it } from "vitest";
import { PUBLIC_WEB_ORIGIN } from "../../data/settings.ts";
import { outsideAddress } from "./phone-shell.ts";

const apex = PUBLIC_WEB_ORIGIN;
const www = apex.replace("://", "://www.");

// `/korvale` stays because it equals `/korvale/` once a slash is added, while `/korvalets` matches
// neither way and changes host.
it.each([
  ["/privacy", `${apex}/app`, `${www}/privacy`],
  [`${www}/korvalets?a=1#b`, `${www}/app`, `${apex}/korvalets?a=1#b`],
  ["/privacy", "http://localhost:5173/app", "http://127.0.0.1:5173/privacy"],
  ["/app/reservations", `${apex}/app`, "/app/reservations"],
  ["/korvale", `${apex}/app`, "/korvale"],
  ["https://elsewhere.example/privacy", `${apex}/app`, "https://elsewhere.example/privacy"],
  ["/privacy", "https://clinic.example/app", "/privacy"],
])("an installed web app opens %s on %s as %s", (address, page, expected) => {
  expect(outsideAddress(address, page)).toBe(expected);
});
