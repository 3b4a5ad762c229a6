/*
 * Builds the navigation for three kinds of viewer and compares the labels they see on the bottom
 * bar and the rail. The last test takes the same shown items to the rules for opening screens, so
 * that the list and those rules can't drift apart unnoticed.
 */
import { beforeAll, expect, it } from "vitest";
import { loadTexts, STR } from "../dictionary/dictionary.ts";
import type { StaffTexts } from "../dictionary/en.ts";
import { resolveAllowedScreen } from "../screens/screen-table.ts";
import { navItems } from "./nav-items.ts";

// `shownTo` reads `STR.en`, so the English texts have to be loaded before the first test.
beforeAll(() => loadTexts("en"));

const CLINICIAN = { isReceptionistView: false, isOwnerView: false };
const OWNER = { isReceptionistView: false, isOwnerView: true };
const RECEPTIONIST = { isReceptionistView: true, isOwnerView: false };

const shownTo = (viewer: typeof OWNER) =>
  navItems(STR.en as StaffTexts, false, viewer).filter(({ isShown }) => isShown);

it.each([
  ["a clinician", CLINICIAN, "Home, Add, Profiles, Booking, Inventory"],
  ["the owner", OWNER, "Home, Add, Profiles, Booking, Invoices, Inventory"],
  ["a receptionist", RECEPTIONIST, "Add, Profiles, Booking, Finance, Inventory"],
])("the bottom bar offers %s: %s", (_, viewer, labels) => {
  // Chats and settings have no bar label; the empty array makes `flatMap` drop them.
  expect(
    shownTo(viewer)
      .flatMap(({ barLabel }) => barLabel ?? [])
      .join(", "),
  ).toBe(labels);
});

it("the rail adds chats and settings at its end", () => {
  const labels = shownTo(RECEPTIONIST).map(({ railLabel }) => railLabel);
  // Home is hidden from a receptionist, so index 0 is Add and index 1 the profiles.
  expect(labels.slice(1, 2)).toEqual(["Patient profiles"]);
  expect(labels.slice(-3)).toEqual(["Clinic & inventory", "Chats", "Settings"]);
});

it.each([CLINICIAN, OWNER, RECEPTIONIST])("nobody is offered a screen that they may not open", (viewer) => {
  for (const { screen } of shownTo(viewer)) {
    const { isReceptionistView, isOwnerView: isOwner } = viewer;
    const flags = { isReceptionistView, isOwner, isSiteEditor: false, isOperator: false };
    expect(resolveAllowedScreen(screen, flags)).toBe(screen);
  }
});
