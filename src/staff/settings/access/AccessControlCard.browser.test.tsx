/*
 * Checks the owner's list of seats and what can be done with them: inviting, creating, changing a
 * role, resetting a password and revoking access. `renderCard` plays the clinic: it keeps the
 * roster in a variable, `getSeats` reads it at the time of the call, and `setSeats` changes what
 * the next read returns. Failures come in two kinds, a refusal with a status and a request without
 * an answer. After the second kind the change may have been made all the same, and many of the
 * tests are about what people are told then and what a second press does.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { NewSeat } from "../../../data/api/clinic/administration.ts";
import type { ClientRef } from "../../../data/api/clinic/method.ts";
import { losingAnswer } from "../../../data/api/lost-answer-fixture.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { Seat, SeatRoster } from "../../../data/records/administration.ts";
import { ApiNetworkError } from "../../../data/requests/api-fetch.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { pressIfThere } from "../../../kit/press-fixture.ts";
import { reloadScreen } from "../../workspace/reads/use-read.ts";
import { type Given, renderStaff } from "../../workspace/staff-fixture.tsx";
import { AccessControlCard } from "./AccessControlCard.tsx";

/**
 * The changes are spread last, so an explicit `undefined` also wins: Ali ends up without the email
 * that the id would give.
 */
const seat = (id: string, changes: Partial<Seat> = {}): Seat => ({
  id,
  fullName: `Dr. ${id}`,
  fullNameAr: "",
  role: "clinician",
  isOwner: false,
  seatOrder: 2,
  linked: true,
  email: `${id}@clinic.example`,
  ...changes,
});
const owner = seat("Sarmad", { isOwner: true, fullNameAr: "د. سرمد", seatOrder: 1 });
const rand = seat("Rand", { fullNameAr: "د. رند" });
/**
 * Noor and Sarmad both have number 1, because the number is shown together with the role:
 * Reception #1 beside dentists who count for themselves.
 */
const noor = seat("Noor", { role: "receptionist", seatOrder: 1 });
const ali = seat("Ali", { seatOrder: null, linked: false, email: undefined });

/**
 * The clinic answered and said no, so nothing was changed. `noAnswer` carries no status and leaves
 * that open.
 */
const refusal = (status: number, error: string) => staffFailure("/seats", status, { error });
const noAnswer = () => new ApiNetworkError("/api/staff/seats", false, null);

/** The clinic keeps what the calls change, as the real one does. */
async function renderCard(
  roster: Seat[] = [owner, rand, noor],
  db: Partial<ClinicData> = {},
  given: Given = {},
) {
  // Held outside `getSeats`, so that a later read sees what `setSeats` has put here.
  let seats = roster;
  const getSeats = vi.fn(
    async (): Promise<SeatRoster> => ({
      isOwner: true,
      roster: seats,
      unlinked: seats.filter(({ linked }) => linked === false).length,
      own: { id: owner.id, email: "Sarmad@clinic.example", changesLeft: 1, nextEditableAt: null },
    }),
  );
  // `db` comes after `given`, and a test's own functions come after the defaults. A test that
  // brings its own `getSeats` therefore gets nothing from the roster argument or from `setSeats`,
  // which is why such tests pass an empty roster.
  const view = await renderStaff(<AccessControlCard />, {
    session: { isSuperAdmin: true },
    ...given,
    db: {
      getSeats,
      getPasswordRequests: async () => [],
      getComingVisits: async () => ({ visits: 0 }),
      ...db,
    },
  });
  // Setting the seats doesn't redraw the card. It shows them after its next read, which follows a
  // change, a failure or `reloadScreen`.
  return { ...view, getSeats, setSeats: (next: Seat[]) => (seats = next) };
}

const row = (name: string) => page.getByRole("listitem").filter({ hasText: name });
/**
 * A name given as a string matches part of the accessible name, so "Change this" finds "Change
 * this person’s role".
 */
const press = (name: string, button: string) => row(name).getByRole("button", { name: button }).click();
const isTold = (text: string) => expect.element(page.getByText(text)).toBeVisible();
const field = (name: string) => page.getByRole("textbox", { name });
/**
 * Gives undefined when no password is on the screen.
 */
const revealed = () => document.querySelector("[data-seat-credential-value]")?.textContent;

// One test narrows the window to a phone, and the others count on the wide layout.
afterEach(() => page.viewport(900, 900));

test.each([
  ["somebody else", { session: { isSuperAdmin: false } }, 403],
  ["the owner, who looks as a receptionist", { staff: { isOwnerView: false } }, null],
])("nothing is shown to %s", async (_, given, status) => {
  const getSeats = vi.fn(async () => {
    if (status) throw refusal(status, "forbidden");
    return { isOwner: true, roster: [owner], unlinked: 0 };
  });
  await renderCard([], { getSeats }, given);
  // That no card is there proves nothing before the list has been asked for. The refused call
  // counts as "return" too, since an async function returns its promise.
  await expect.poll(() => getSeats.mock.results[0]?.type).toBe("return");
  expect(document.querySelector("[data-access-control-card]")).toBeNull();
});

test("a list that could not be read is not taken for an empty one", async () => {
  // The queued rejection is used up by the first read, and the reads after it get the two seats.
  const getSeats = vi
    .fn(async (): Promise<SeatRoster> => ({ isOwner: true, roster: [owner, rand], unlinked: 0 }))
    .mockRejectedValueOnce(refusal(500, "broken"));
  await renderCard([], { getSeats });
  await expect.element(page.getByRole("alert")).toMatchTextContent("could not be loaded");
  pressIfThere(page.getByRole("button", { name: "Retry" }));
  await expect.element(row("Dr. Rand")).toBeVisible();
});

test("the list says who people are, and who has no sign-in", async () => {
  // For Old it is unknown whether there is a sign-in. Just `linked: false` counts as having none,
  // so the total below is 1, for Ali, and Old can still have a password reset.
  await renderCard([owner, rand, noor, ali, seat("Old", { linked: undefined })]);
  // Ali has no seat number, so the next label follows directly after the number sign.
  const labels = { Sarmad: "Owner", Rand: "Dentist #2", Noor: "Reception #1", Ali: /Dentist #No sign-in/ };
  for (const [name, label] of Object.entries(labels)) {
    await expect.element(row(`Dr. ${name}`)).toMatchTextContent(label);
  }
  // This reads the visible text, "Change role", while `press` goes by the accessible name, "Change
  // this person’s role".
  const buttons = (name: string) =>
    [...row(name).element().querySelectorAll("button")].map((button) => button.textContent);
  // The owner's seat offers neither a change of role nor revoking. Ali has no password to reset
  // and is offered access instead.
  expect(buttons("Dr. Sarmad")).toEqual(["Reset password"]);
  expect(buttons("Dr. Ali")).toEqual(["Give access", "Change role", "Revoke access"]);
  expect(buttons("Dr. Old")).toContain("Reset password");
  await expect.element(page.getByText("1 without a sign-in")).toBeVisible();
  await expect.element(page.getByRole("note")).toMatchTextContent(/^1 colleague has no sign-in.*Dr. Ali$/);
});

test("one question at a time is open; the focus goes into it and back to its button", async () => {
  await renderCard();
  await press("Dr. Rand", "Reset password");
  const question = page.getByRole("alertdialog");
  await expect.element(question).toMatchTextContent("Reset Dr. Rand’s password?");
  // Rand's question is still open at this point. The locator has to match a single element, so two
  // open questions would fail the next line.
  await press("Dr. Noor", "Change this person’s role");
  await expect.element(question).toMatchTextContent("Now: ReceptionistBecomes: Dentist");
  await expect.element(question.getByRole("button", { name: "Cancel" })).toHaveFocus();
  // The focus is on Cancel, so Enter closes the question without changing the role.
  await userEvent.keyboard("{Enter}");
  await expect.element(row("Dr. Noor").getByRole("button", { name: "Change this" })).toHaveFocus();
  await expect.element(question).not.toBeInTheDocument();
});

test("a new password is shown until it is hidden; without an answer, people learn what may have happened", async () => {
  // The first reset gets no answer, the second gives the password. The question has to stay open
  // in between, as the same button is pressed twice.
  const resetSeatPassword = vi
    .fn(async () => ({ password: "abcd-ef23-ghjk" }))
    .mockRejectedValueOnce(noAnswer());
  await renderCard([owner, rand], { resetSeatPassword }, { lang: "ar" });
  await press("د. رند", "إعادة تعيين كلمة المرور");
  const yes = page.getByRole("button", { name: "نعم، أعد تعيين كلمة المرور" });
  await yes.click();
  await isTold("ربما توقّفت الكلمة القديمة عن العمل");
  await yes.click();
  await expect.element(page.getByRole("heading", { name: "كلمة مرور د. رند" })).toBeVisible();
  expect(revealed()).toBe("abcd-ef23-ghjk");
  await expect.element(page.getByRole("button", { name: "نسخ" })).toHaveFocus();
  await page.getByRole("button", { name: "تم — إخفاء" }).click();
  // The whole markup is searched, so the password may not linger in an attribute or a hidden
  // element either.
  expect(document.body.innerHTML).not.toContain("abcd-ef23-ghjk");
});

test("a new seat is made once, and the password that is shown works", async () => {
  // What the clinic has saved, by `clientRef`. The first password under a reference stays, and a
  // repeated call gets the seat back without changing it.
  const passwords = new Map<string, string>();
  const makeSeat = vi.fn(async ({ clientRef = "", fullName, password }: NewSeat & { clientRef?: string }) => {
    if (password === "weak") throw refusal(400, "weak_password");
    const isFirst = !passwords.has(clientRef);
    if (isFirst) passwords.set(clientRef, password);
    // Thrown after the password was saved: the seat exists, but the card doesn't know it.
    if (isFirst && fullName === "Huda") throw noAnswer();
    // The reference serves as the seat's id, so a reset with that id writes over the same entry in
    // `passwords`.
    return seat(clientRef, { fullName });
  });
  const resetSeatPassword = async (id: string) => {
    passwords.set(id, "drawn-123");
    return { password: "drawn-123" };
  };
  await renderCard([owner], { createSeat: makeSeat, resetSeatPassword });
  const create = page.getByRole("button", { name: "Create account" });
  const fill = async (name: string, password: string) => {
    await field("Full name").fill(name);
    await field("Email").fill("huda@clinic.example");
    await field("Initial password").fill(password);
    await create.click();
  };
  await fill("Huda", "weak");
  await isTold("at least 8 characters, with letters and digits");
  await fill("Huda", "Harbour ٣٤");
  await isTold("it is saved only once");
  // The second press sends the same reference, so the clinic returns the seat it has already made.
  // The password is still the typed one and can be shown, with its digits as they were typed.
  await create.click();
  await expect.poll(revealed).toBe("Harbour ٣٤");
  await expect.element(field("Full name")).toHaveValue("");

  // The password is changed after the lost answer.
  await fill("Huda", "Harbour 56");
  // `fill` ends with the click, not with the answer. The next attempt has to wait until the button
  // can be pressed again.
  await expect.element(create).toBeEnabled();
  await fill("Huda", "Harbour 78");
  // "Harbour 56" was saved before its answer got lost, so "Harbour 78" under the same reference
  // changed nothing. Showing it would hand out a password that doesn't work, so a new one is drawn
  // and shown.
  await expect.poll(revealed).toBe("drawn-123");
  // Two entries for five presses that reached the clinic. The weak password was refused before
  // anything was saved.
  expect([...passwords.values()]).toEqual(["Harbour ٣٤", "drawn-123"]);
});

test("the owner says whether a new colleague is a former one; as asked it is somebody else", async () => {
  const former = {
    id: "left",
    fullName: "Huda",
    fullNameAr: "هدى",
    role: "receptionist",
    leftAt: "2025-03-09T08:00:00Z",
  };
  // The same name with another role, so the owner has to tell the two apart by what else the
  // button says.
  const namesake = { ...former, id: "namesake", role: "clinician" };
  const createSeat = vi.fn(async ({ former: answer, fullName }: NewSeat) => {
    if (answer === "ask") {
      throw staffFailure("/seats", 409, { error: "former_colleague", former: [namesake, former] });
    }
    // The answer becomes the id of the seat: "none" for somebody else, or the id of the former
    // colleague who was chosen.
    return seat(`${answer}`, { fullName });
  });
  await renderCard([owner], { createSeat });
  const question = page.getByRole("alertdialog");
  const create = async (answer: string) => {
    await field("Full name").fill("Huda");
    await field("Email").fill("reception@clinic.example");
    await field("Initial password").fill("Harbour 34");
    await page.getByRole("button", { name: "Create account" }).click();
    // The focus starts on the answer that brings nobody back, so a hasty Enter doesn't hand over a
    // former colleague's seat.
    await expect.element(question.getByRole("button", { name: "No, somebody else" })).toHaveFocus();
    await question.getByRole("button", { name: answer }).click();
    await expect.element(question).not.toBeInTheDocument();
  };
  await create("No, somebody else");
  await create("Yes, it is Huda · Reception · until 09/03/2025");
  // A press on the create button asks first, and the owner's answer makes a second call. Choosing
  // Huda from reception sends "left", not "namesake".
  expect(createSeat.mock.calls.map(([{ former }]) => former)).toEqual(["ask", "none", "ask", "left"]);
});

test("a yes whose answer got lost gives nobody else the former colleague's seat", async () => {
  const left = { ...seat("left", { fullName: "Huda" }), leftAt: "2025-03-09T08:00:00Z" };
  const made = new Map<string, Seat>();
  const createSeat = vi.fn(async ({ former, clientRef = "" }: NewSeat & ClientRef) => {
    const present = made.get(clientRef);
    // A known reference gets its seat back before `former` is looked at, whatever the new answer
    // is.
    if (present) return present;
    if (former === "ask") throw staffFailure("/seats", 409, { error: "former_colleague", former: [left] });
    if (made.size > 0) throw refusal(409, "email_in_use");
    made.set(clientRef, seat("Huda"));
    // The former colleague's seat is given out at this point, but the card hears nothing of it.
    throw noAnswer();
  });
  await renderCard([owner], { createSeat });
  await field("Full name").fill("Huda");
  await field("Email").fill("reception@clinic.example");
  await field("Initial password").fill("Harbour 34");
  await page.getByRole("button", { name: "Create account" }).click();
  await page.getByRole("button", { name: "Yes, it is Huda" }).click();
  await isTold("hasn’t confirmed");
  await page.getByRole("button", { name: "No, somebody else" }).click();
  // Had the "no" gone out under the reference of the "yes", the clinic would have returned Huda's
  // old seat as if it were new. This refusal is reached under a new reference.
  await isTold("Email already in use");
});

test.each([
  ["en" as const, "Yes, it is Dr. left", "Only the clinic’s owner can"],
  ["ar" as const, "نعم، الشخص نفسه: Dr. left", "مالك العيادة وحده"],
])("an operator reads in %s that the owner can bring a former colleague back", async (lang, yes, told) => {
  const left = { ...seat("left"), leftAt: "2025-03-09T08:00:00Z" };
  const createSeat = vi.fn(async ({ former }: NewSeat) => {
    if (former === "ask") throw staffFailure("/seats", 409, { error: "former_colleague", former: [left] });
    throw refusal(403, "only_owner");
  });
  await renderCard([owner], { createSeat }, { lang });
  // The fields are found by attribute because their labels change with the language. The mocked
  // call looks at none of the three values.
  for (const mark of ["name", "email", "password"]) {
    await userEvent.fill(document.querySelector(`[data-seat-new-${mark}]`) as Element, "Harbour 34");
  }
  await userEvent.click(document.querySelector("[data-seat-provision-btn]") as Element);
  await page.getByRole("button", { name: yes }).click();
  await isTold(told);
});

test("who revokes somebody's access learns how many visits need another dentist, or that nobody knows, and that the site goes on showing them", async () => {
  const getComingVisits = vi
    .fn(async (id: string) => ({ visits: 3, isOnSite: id === "Noor" }))
    .mockRejectedValueOnce(refusal(500, "broken"));
  const revokeSeat = vi.fn(async () => {});
  await renderCard([owner, rand, noor], { getComingVisits, revokeSeat });
  const question = page.getByRole("alertdialog");
  await press("Dr. Rand", "Revoke this person’s access");
  await expect.element(question).toMatchTextContent("could not be counted");
  await press("Dr. Noor", "Revoke this person’s access");
  await expect
    .element(question)
    .toMatchTextContent(
      "They stay on your website until you unpublish them under “Doctors & team”. 3 coming visits need another dentist.",
    );
  // This count never arrives. Revoking must be possible all the same, without waiting for it.
  getComingVisits.mockReturnValueOnce(new Promise(() => {}));
  await press("Dr. Rand", "Revoke this person’s access");
  await expect.element(question).toMatchTextContent("Counting");
  await page.getByRole("button", { name: "Yes, revoke access" }).click();
  // Three questions were opened and one was confirmed, so a single seat is revoked.
  await expect.poll(() => revokeSeat.mock.calls).toEqual([["Rand"]]);
});

test.each([
  [{ invite: "sent" }, "we emailed Dr. Ali a link"],
  [{}, "the email did not go out"],
  [refusal(409, "email_in_use"), "Email already in use"],
  [noAnswer(), "hasn’t confirmed"],
])("an invitation that answers %j is told", async (answer, told) => {
  const inviteToSeat = vi.fn(async () => {
    if (answer instanceof Error) throw answer;
    return answer;
  });
  await renderCard([owner, ali], { inviteToSeat });
  await press("Dr. Ali", "Give access");
  await expect.element(field("Their email address")).toHaveFocus();
  // Typed without a click, as the focus is already in the field. The spaces around the address are
  // there to be trimmed from the call.
  await userEvent.keyboard(" ali@clinic.example {Enter}");
  await isTold(told);
  expect(inviteToSeat).toHaveBeenCalledExactlyOnceWith("Ali", "ali@clinic.example");
  // After a failure the field keeps what was typed, spaces included, so that nobody has to type it
  // again. After a success it is gone.
  if (answer instanceof Error) await expect.element(field("Their")).toHaveValue(" ali@clinic.example ");
  else await expect.element(field("Their")).not.toBeInTheDocument();
});

test("whoever gives a dentist access reads how patients can book them, and not so with a receptionist", async () => {
  const huda = seat("Huda", { role: "receptionist", linked: false, email: undefined });
  await renderCard([owner, noor, ali, huda]);
  const told = page.getByText("Patients can book them online once you have added and published them under");
  const create = page.getByRole("group", { name: "Role" });
  await expect.element(told).toBeVisible();
  // The form for a new colleague shows the same sentence while its role is dentist. Switched to
  // reception, it no longer adds to the count below, where 1 then means the opened question.
  await create.getByRole("button", { name: "Reception" }).click();
  await expect.element(told).not.toBeInTheDocument();
  // What counts is the role that the person will have: Noor becomes a dentist and gets the
  // sentence, Ali becomes a receptionist and doesn't.
  for (const [name, button, isTold] of [
    ["Dr. Ali", "Give access", true],
    ["Dr. Huda", "Give access", false],
    ["Dr. Noor", "Change this person’s role", true],
    ["Dr. Ali", "Change this person’s role", false],
  ] as const) {
    await press(name, button);
    await expect.poll(() => told.elements().length).toBe(isTold ? 1 : 0);
  }
});

test("an operator invites the successor of an owner who has left, and is offered no one's password", async () => {
  // The owner's seat remains, without a sign-in or an address, and whoever is invited to it
  // becomes the owner.
  const left = { ...owner, linked: false, email: undefined };
  await renderCard([], {
    getSeats: async () => ({ isOwner: true, roster: [left, rand], unlinked: 1 }),
    inviteToSeat: async () => ({ invite: "sent" }),
  });
  await expect.element(row("Dr. Rand")).toMatchTextContent("Change role");
  await expect.element(row("Dr. Rand")).not.toMatchTextContent("Reset password");
  // The list counts one seat without a sign-in, yet the notice about such colleagues stays away
  // here.
  expect(document.querySelector("[data-seat-unlinked-notice]")).toBeNull();
  await press("Dr. Sarmad", "Give access");
  await isTold("Whoever you invite becomes the clinic’s owner.");
  await userEvent.keyboard("muna@clinic.example{Enter}");
  await isTold("We emailed the clinic’s new owner a link");
});

test("a changed role and a revoked seat show at once; after a failure the list is read again", async () => {
  const changeSeatRole = vi.fn(async () => {}).mockRejectedValueOnce(noAnswer());
  const { getSeats, setSeats } = await renderCard(undefined, {
    changeSeatRole,
    revokeSeat: async () => {},
    resetSeatPassword: async () => ({ password: "abcd-ef23-ghjk" }),
  });
  await press("Dr. Noor", "Change this person’s role");
  const yes = page.getByRole("button", { name: "Yes, change the role to Dentist" });
  await yes.click();
  await isTold("Could not change the role");
  // The first read was on opening and the second follows the failure, since the role might have
  // been changed after all.
  await expect.poll(() => getSeats.mock.calls.length).toBe(2);
  // Set before the press, so that the read after the change finds it. The number 3 stands nowhere
  // but in this new list, so "Dentist #3" shows that the card has read it.
  setSeats([owner, rand, { ...noor, role: "clinician", seatOrder: 3 }]);
  await yes.click();
  await expect.element(row("Dr. Noor")).toMatchTextContent("Dentist #3");
  expect(changeSeatRole).toHaveBeenLastCalledWith("Noor", "clinician");

  await press("Dr. Noor", "Reset password");
  await page.getByRole("button", { name: "Yes, reset the password" }).click();
  await expect.poll(revealed).toBe("abcd-ef23-ghjk");
  await press("Dr. Noor", "Revoke this person’s access");
  setSeats([owner, rand]);
  await page.getByRole("button", { name: "Yes, revoke access" }).click();
  await expect.element(row("Dr. Noor")).not.toBeInTheDocument();
  // It works no longer.
  expect(revealed()).toBeUndefined();
  // The pressed button went away with its row, so the focus is put on the list instead of being
  // lost.
  await expect.element(page.getByRole("list", { name: "Access control" })).toHaveFocus();
});

test("a change whose answer got lost is told as made, and no second press undoes it", async () => {
  // The callbacks use `card` before this statement has given it a value. That works because they
  // run on a later press, not while the card is being rendered.
  const card = await renderCard([owner, rand, noor, ali], {
    changeSeatRole: losingAnswer("changeSeatRole", () => {
      card.setSeats([owner, rand, { ...noor, role: "clinician" }, ali]);
    }),
    revokeSeat: losingAnswer("revokeSeat", () => card.setSeats([owner, rand, ali])),
    inviteToSeat: losingAnswer("inviteToSeat", (_, email) => {
      card.setSeats([owner, rand, { ...ali, linked: true, email }]);
      return { invite: "sent" };
    }),
  });
  await press("Dr. Noor", "Change this person’s role");
  await page.getByRole("button", { name: "Yes, change the role to Dentist" }).click();
  await isTold("Role changed to Dentist");
  // An open question would invite a second press, and by now the other role is the one that Noor
  // had before.
  await expect.element(page.getByRole("alertdialog")).not.toBeInTheDocument();
  await press("Dr. Noor", "Revoke this person’s access");
  await page.getByRole("button", { name: "Yes, revoke access" }).click();
  await isTold("Access revoked");
  await press("Dr. Ali", "Give access");
  await userEvent.keyboard("ali@clinic.example{Enter}");
  await isTold("Account linked — we emailed");
  // The address comes from the list that was read again, which shows that the invitation was made
  // although its answer got lost.
  await expect.element(row("Dr. Ali")).toMatchTextContent("ali@clinic.example");
});

test("the question about a role closes when the person has the other one by now", async () => {
  const { setSeats } = await renderCard(undefined, {
    changeSeatRole: async () => Promise.reject(noAnswer()),
  });
  // The second click of a double click must neither close the question nor answer it.
  await row("Dr. Noor").getByRole("button", { name: "Change this" }).dblClick();
  await expect.element(page.getByRole("alertdialog")).toMatchTextContent("Becomes: Dentist");
  // Somebody else has made the change in the meantime. After the next read the question would
  // propose the role that Noor already has, so it closes.
  setSeats([owner, rand, { ...noor, role: "clinician" }]);
  reloadScreen();
  await expect.element(page.getByRole("alertdialog")).not.toBeInTheDocument();
});

test("a phone shows the first four seats, and the form for a new one when asked", async () => {
  await page.viewport(390, 900);
  await renderCard([owner, rand, noor, ali, seat("Fifth"), seat("Sixth")]);
  // Six seats less the four that a phone shows leave the 2 on the button.
  await page.getByRole("button", { name: "Show the rest (2)" }).click();
  await expect.element(row("Dr. Sixth")).toBeVisible();
  await page.getByRole("button", { name: "Add a colleague" }).click();
  // The form was folded away until now, so the focus goes to its first field.
  await expect.element(field("Full name")).toHaveFocus();
});
