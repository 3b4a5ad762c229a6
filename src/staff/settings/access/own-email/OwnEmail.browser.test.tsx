/*
 * Runs the editor for the owner’s sign-in e-mail in a browser, against a clinic made of two mocks
 * and one variable. The variable own stands for what the server has stored: getSeats answers with
 * its value at the time of the call, and a mocked change overwrites it when the server would have.
 * Card reads the roster through the same hook as the workspace, so a reload or a local change of
 * the read reaches the editor as new props. The tests open the card, fill in the form, and set the
 * answer of changeOwnEmail before they press Save.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { losingAnswer } from "../../../../data/api/lost-answer-fixture.ts";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import type { OwnSignIn } from "../../../../data/records/administration.ts";
import { staffFailure } from "../../../../data/requests/request-errors.ts";
import { useClinicRead } from "../../../workspace/reads/use-read.ts";
import { renderStaff } from "../../../workspace/staff-fixture.tsx";
import { OwnEmail } from "./OwnEmail.tsx";

const OWN: OwnSignIn = { id: "me", email: "old@clinic.example", changesLeft: 1, nextEditableAt: null };
/**
 * What is left after the one change is used up. The day is the 8th of April, which the card must
 * write as 08/04/2025.
 */
const used = { changesLeft: 0, nextEditableAt: "2025-04-08T08:00:00.000Z" };

/** What the clinic knows. */
let own: OwnSignIn;
const changeOwnEmail = vi.fn<ClinicData["changeOwnEmail"]>();
const getSeats = vi.fn<ClinicData["getSeats"]>();

// The mocks live as long as the file, so both are reset here. Otherwise the calls and answers of
// one test would leak into the next, and the check on the exact list of calls would fail.
beforeEach(() => {
  own = OWN;
  changeOwnEmail.mockReset();
  // The answer is built at each call, so a test that assigns own later changes what the next read
  // brings.
  getSeats.mockReset().mockImplementation(async () => ({ isOwner: true, roster: [], unlinked: 0, own }));
});

function Card() {
  const read = useClinicRead("getSeats");
  // Shows nothing until the first read has answered, which is why the tests wait for elements
  // instead of looking at once.
  return read.value?.own && <OwnEmail own={read.value.own} read={read} />;
}

const open = () => renderStaff(<Card />, { db: { changeOwnEmail, getSeats } });
const button = (name: string) => page.getByRole("button", { name, exact: true });
const email = page.getByLabelText("New email");
const password = page.getByLabelText("Current password");
/**
 * Finds any visible text that matches exactly, so it serves for lines on the card as well as for
 * toasts.
 */
const toast = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible();

/**
 * Leaves the form ready to save. On the way it checks that the editor starts with the present
 * address, and that a new address without a password is not enough for Save.
 */
async function fillIn(address = "new@clinic.example") {
  await button("Change").click();
  await expect.element(email).toHaveValue("old@clinic.example");
  await email.fill(address);
  await expect.element(button("Save")).toBeDisabled();
  // The space in front is deliberate: the address gets trimmed, but a password must be sent
  // exactly as typed.
  await password.fill(" Garden 12");
}

test("a change is saved with the password as typed, and shows when the next one is possible", async () => {
  await open();
  await fillIn();
  // Stores the new address and the used-up limit before it answers, so that a later read agrees
  // with the change.
  changeOwnEmail.mockImplementation(async (_id, { email }) => {
    own = { ...OWN, ...used, email };
    return { ok: true, previousEmail: OWN.email };
  });
  // The password field was filled last and has the focus, so Enter submits the form without the
  // button.
  await userEvent.keyboard("{Enter}");
  await toast("Email updated — you can no longer sign in with old@clinic.example");
  const sent = { email: "new@clinic.example", currentPassword: " Garden 12" };
  expect(changeOwnEmail.mock.calls).toEqual([["me", sent]]);
  await expect.element(page.getByText("new@clinic.example")).toBeVisible();
  // The date can only come from a new read of the roster: after a save the card itself replaces
  // nothing but the address and leaves changesLeft at 1.
  await toast("Limit reached for this month — you can try again 08/04/2025");
  await expect.element(email).not.toBeInTheDocument();
  await expect.element(button("Change")).toHaveFocus();
  await expect.element(button("Change")).toHaveAttribute("aria-disabled", "true");
  // A button with aria-disabled still gets clicks from the keyboard, so the handler has to ignore
  // this one.
  await userEvent.keyboard("{Enter}");
  await expect.element(email).not.toBeInTheDocument();
});

const refusal = (status: number, body: object) => staffFailure("/staff/me", status, body);

// Three ways to fail: the server refuses with an error, it answers with ok false, or there is no
// answer. A code without a text of its own, such as forbidden, ends in the general sentence.
test.each([
  [refusal(409, { error: "email_in_use" }), "Email already in use"],
  [refusal(400, { error: "invalid email" }), "Invalid email"],
  [refusal(400, { reason: "password_incorrect" }), "That password is not correct"],
  [refusal(400, { reason: "password_required" }), "Enter your current password to confirm"],
  [refusal(403, { error: "forbidden" }), "Could not save the email"],
  [{ ok: false, reason: "unavailable" }, "Could not verify right now — try again"],
  [{ ok: false, reason: "limit_reached" }, "Limit reached — once per rolling month"],
  [
    new Error("no answer"),
    "The clinic hasn’t confirmed this. Check the connection and try again: it is saved only once.",
  ],
])("after %s, what was typed stays", async (answer, text) => {
  await open();
  await fillIn();
  changeOwnEmail.mockImplementation(async () => {
    // A thrown failure leaves own as it was. An answer with ok false goes on to use up the limit,
    // although the address stays the old one.
    if (answer instanceof Error) throw answer;
    own = { ...OWN, ...used };
    return answer;
  });
  await button("Save").click();
  await toast(text);
  await expect.element(email).toHaveValue("new@clinic.example");
  await expect.element(password).toHaveValue(" Garden 12");
  const isLocked = () => page.getByText("Limit reached for this month").elements().length > 0;
  // The lock is expected just for the answers with ok false, since the card reads the roster again
  // after those. It is polled because that read ends some time after the toast.
  await expect.poll(isLocked).toBe(!(answer instanceof Error));
});

test("the new e-mail shows although the roster can’t be read again", async () => {
  await open();
  await fillIn();
  changeOwnEmail.mockResolvedValue({ ok: true });
  // From here on reads fail, so the new address can reach the page only through the card’s own
  // change of what was read.
  getSeats.mockRejectedValue(new Error("no answer"));
  await button("Save").click();
  await toast("Your email was updated");
  // The text is looked for outside the fields, as the value of an input is not text on the page.
  // So this finds the line with the current address.
  await toast("new@clinic.example");
});

// The change is stored but its answer never arrives. The expected toast is the one without the
// former address, because no previousEmail came back.
test("a change whose answer got lost is told as done", async () => {
  await open();
  await fillIn();
  changeOwnEmail.mockImplementation(
    losingAnswer("changeOwnEmail", (_id, { email }) => {
      own = { ...OWN, ...used, email };
    }),
  );
  await button("Save").click();
  await toast("Your email was updated");
  await expect.element(page.getByText("new@clinic.example")).toBeVisible();
  await expect.element(email).not.toBeInTheDocument();
});

// Both buttons close the editor, but Change goes through toggle, which tells that a typed address
// was dropped. Cancel is a plain decision to drop it and shows no toast.
test.each([
  ["Change", 1],
  ["Cancel", 0],
])("“%s” closes the editor, and the password is gone", async (name, toasts) => {
  await open();
  await fillIn();
  await button(name).click();
  await expect.element(email).not.toBeInTheDocument();
  expect(page.getByText("Change not saved").elements()).toHaveLength(toasts);
  await button("Change").click();
  await expect.element(email).toHaveValue("old@clinic.example");
  await expect.element(password).toHaveValue("");
  await button("Cancel").click();
});
