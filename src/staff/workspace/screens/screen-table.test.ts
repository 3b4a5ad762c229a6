/*
 * Checks the two decisions of the screen table: which screen a path means, and which screen a
 * person gets when they ask for one. The permissions are a full grid of screens and viewers, so a
 * changed rule shows up in each cell that it touches.
 */
import { expect, test } from "vitest";
import { resolveAllowedScreen, SCREENS, type ScreenKey, screenForPath, type Viewer } from "./screen-table.ts";

// Only the part after "/app/" counts, so "/app/profiles/42" is "profiles". "constructor" is a
// property that plain objects inherit; a lookup that didn't ask for own keys would take it for a
// screen.
test.each([
  ["/app", "home"],
  ["/app/", "home"],
  ["/app/nowhere", "home"],
  ["/app/constructor", "home"],
  ["/app/home", "home"],
  ["/app/analytics/whatsapp", "analytics"],
  ["/app/profiles/42", "profiles"],
  ["/app/website", "siteadmin"],
  ["/app/comms", "chats"],
])("%s is the screen %s", (path, screen) => {
  expect(screenForPath(path)).toBe(screen);
});

/**
 * With every flag false this is a clinician, and the other viewers add to it.
 */
const nobody = { isReceptionistView: false, isOwner: false, isSiteEditor: false, isOperator: false };
/**
 * The order matters: the words in each row of `MAY` follow it.
 */
const VIEWERS: Record<string, Viewer> = {
  clinician: nobody,
  contentAdmin: { ...nobody, isSiteEditor: true },
  receptionist: { ...nobody, isReceptionistView: true },
  receptionistWhoEdits: { ...nobody, isSiteEditor: true, isReceptionistView: true },
  owner: { ...nobody, isOwner: true, isSiteEditor: true },
  ownerAsReceptionist: { ...nobody, isOwner: true, isSiteEditor: true, isReceptionistView: true },
  operator: { ...nobody, isOperator: true },
  operatorAsReceptionist: { ...nobody, isOperator: true, isReceptionistView: true },
};

// clinician, content admin, receptionist, receptionist who edits the site, owner, owner as receptionist, operator, operator as receptionist
const MAY: Record<ScreenKey, string> = {
  home: "yes yes no no yes no yes no",
  add: "yes yes yes yes yes yes yes yes",
  profiles: "yes yes yes yes yes yes yes yes",
  reservations: "yes yes yes yes yes yes yes yes",
  finance: "yes yes yes yes yes yes yes yes",
  analytics: "yes yes no no yes no yes no",
  chats: "yes yes yes yes yes yes yes yes",
  datasec: "no no no no yes no no no",
  settings: "yes yes yes yes yes yes yes yes",
  siteadmin: "no yes no yes yes yes no no",
  superadmin: "no no no no no no yes no",
  inventory: "yes yes yes yes yes yes yes yes",
  invoices: "no no no no yes no no no",
};

// The tests come from the keys of `SCREENS`, and `MAY` must have a row for each by its type.
test.each(Object.keys(SCREENS) as ScreenKey[])("who may open %s", (screen) => {
  // A refusal is no error but another screen, so "yes" means that the answer is the screen asked
  // for. An owner as receptionist who asks for "datasec" gets "reservations", hence "no".
  const answers = Object.values(VIEWERS).map((viewer) =>
    resolveAllowedScreen(screen, viewer) === screen ? "yes" : "no",
  );
  expect(answers.join(" ")).toBe(MAY[screen]);
});

// "home" is itself closed to the receptionist's view, so it can't be where a refused receptionist
// ends up.
test("a refused receptionist is led to the bookings, everybody else home", () => {
  const { receptionist, clinician } = VIEWERS as Record<"receptionist" | "clinician", Viewer>;
  expect(resolveAllowedScreen("home", receptionist)).toBe("reservations");
  expect(resolveAllowedScreen("datasec", clinician)).toBe("home");
});
