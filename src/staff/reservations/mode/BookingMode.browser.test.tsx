/*
 * Runs `BookingMode` in a browser against a server whose GET and PATCH answers share one variable,
 * `mode`. Before each test it goes back to "instant" and both answers are set anew. A test then
 * replaces an answer to play a failure, or sets `mode` directly to play a colleague's change. The
 * checks look at the message as well as the chosen radio button, since either could be wrong
 * alone.
 */
import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { noAnswer, openPage, refuse, server } from "../../../data/offline/clinic-fixture.ts";
import type { StaffSession } from "../../../data/records/session.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { BookingMode } from "./BookingMode.tsx";

const EDITOR: Partial<StaffSession> = { isContentAdmin: true };
const choice = (name: string) => page.getByRole("radio", { name });
/**
 * Finds part of a text, and takes the first match because the same words may stand in more than
 * one place.
 */
const told = (text: string) => expect.element(page.getByText(text, { exact: false }).first()).toBeVisible();

/** At the clinic. */
let mode: string;

beforeEach(async () => {
  await openPage();
  mode = "instant";
  server.answers["GET /booking-mode"] = () => Response.json({ mode });
  server.answers["PATCH /booking-mode"] = ({ init }) => {
    // The parentheses make this an assignment to the outer `mode`; a bare brace would open a
    // block. Later GETs then answer with the mode that was sent.
    ({ mode } = JSON.parse(String(init?.body)));
    return Response.json({ mode });
  };
});

test("a mode that couldn't be read can be read again, and then be changed", async () => {
  // Kept so that the working answer can be put back once the failure has been seen.
  const answer = server.answers["GET /booking-mode"];
  server.answers["GET /booking-mode"] = refuse(500);
  await renderStaff(<BookingMode />, { session: EDITOR });
  await told("Could not read the current mode");
  const again = page.getByRole("button", { name: "Try again" });
  // Not sooner, or it would be read again by itself, and nobody could press.
  const mend = () => void (server.answers["GET /booking-mode"] = answer ?? noAnswer);
  // In the capture phase this listener runs before React's click handler, so the server answers
  // properly by the time the retry reads.
  again.element().addEventListener("click", mend, { capture: true });
  await again.click();
  await expect.element(choice("Instant")).toBeChecked();
  await choice("Needs approval").click();
  await told("Website bookings: Needs approval");
  await expect.element(choice("Needs approval")).toBeChecked();
});

test("the message about another mode brings back the one from before", async () => {
  await renderStaff(<BookingMode />, { session: EDITOR });
  await expect.element(choice("Instant")).toBeChecked();
  await choice("Needs approval").click();
  await told("Website bookings: Needs approval");
  await page.getByRole("button", { name: "Undo" }).click();
  await told("Website bookings: Instant");
  await expect.element(choice("Instant")).toBeChecked();
});

test("what a colleague has chosen meanwhile isn't undone", async () => {
  await renderStaff(<BookingMode />, { session: EDITOR });
  await expect.element(choice("Instant")).toBeChecked();
  // The page still shows "Instant" here. The component reads the mode again before writing, finds
  // "request" already there, and so has no other mode to offer for undoing.
  mode = "request";
  await choice("Needs approval").click();
  await told("Website bookings: Needs approval");
  // Not after the message has gone.
  expect(page.getByRole("button", { name: "Undo" }).elements()).toEqual([]);
});

test("a mode that was changed can be undone also when the answer was lost", async () => {
  // The server takes the change but answers 502. The component then reads the mode, finds the one
  // it wanted, and reports success.
  server.answers["PATCH /booking-mode"] = () => {
    mode = "request";
    return Response.json({}, { status: 502 });
  };
  await renderStaff(<BookingMode />, { session: EDITOR });
  await choice("Needs approval").click();
  await told("Website bookings: Needs approval");
  await expect.element(page.getByRole("button", { name: "Undo" })).toBeVisible();
});

// The first case leaves PATCH as it is, because the session without rights is turned away before a
// request is sent. A 403 is final, while after a lost answer the mode is read once more and is
// still "instant".
test.each([
  ["somebody who may not", {}, null, "Only the owner or reception can change this"],
  ["the clinic's refusal", EDITOR, refuse(403), "Only the owner or reception can change this"],
  ["a lost answer", EDITOR, noAnswer, "Could not change the mode"],
])("the mode stays after %s", async (_what, session, answer, words) => {
  if (answer) server.answers["PATCH /booking-mode"] = answer;
  await renderStaff(<BookingMode />, { session });
  // Waits for the first read, because an editor's choice is ignored while the mode is loading.
  await expect.element(choice("Instant")).toBeChecked();
  await choice("Needs approval").click();
  await told(words);
  await expect.element(choice("Instant")).toBeChecked();
});
