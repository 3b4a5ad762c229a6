import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { signIn } from "../../data/offline/device/device-fixture.ts";
import { findLosses } from "../../data/page-losses.ts";
import { forgetPageMemory } from "../../data/page-memory.ts";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { dropHeldSession } from "../../data/requests/held-session.ts";
import { staffFailure } from "../../data/requests/request-errors.ts";
import { DraftKeeper, isWritten, useDraft, useDraftPlace, useDraftReference } from "./drafts.tsx";
import { type Given, renderStaff, SESSION } from "./staff-fixture.tsx";

/**
 * Each test decides when the clinic answers. It needs a new promise every time, since a resolved
 * one can't be held back again.
 */
let answer: PromiseWithResolvers<void>;

beforeEach(() => {
  forgetPageMemory();
  dropHeldSession(documentCookies);
  answer = Promise.withResolvers();
});
// Some tests replace `Date`, which would otherwise stay shifted for the next one.
afterEach(() => void vi.useRealTimers());

/** Cleared when the clinic has answered, unless something else was typed meanwhile. */
function Note() {
  const [text, setText] = useDraft("note", "", isWritten);
  const send = async () => {
    await answer.promise;
    // `text` is the value at the click, `now` the one when the answer comes. They differ if
    // somebody typed on meanwhile, and then the newer text stays. The setter writes to the draft's
    // store, so this works after the card is gone.
    setText((now) => (now === text ? "" : now));
  };
  return (
    <>
      <input aria-label="Note" value={text} onChange={(event) => setText(event.target.value)} />
      <button type="button" onClick={send}>
        Send
      </button>
      <p>Place: {useDraftPlace() ?? "top"}</p>
    </>
  );
}

/**
 * The key makes another name another screen. Without it the same keeper would stay mounted and
 * carry its draft over to the new name.
 */
const chart = (card = <Note />, name = "a") => (
  <DraftKeeper key={name} name={name} placeOf={() => 120}>
    {card}
  </DraftKeeper>
);
const note = page.getByLabelText("Note");
const { clinic, clinician } = SESSION;
const HOUR = 60 * 60_000;

test("what was typed is there again when the card, or the whole screen, was left meanwhile", async () => {
  const { show } = await renderStaff(chart());
  await note.fill("half");
  // Only the card goes here, while the keeper stays. Further down the keeper itself is replaced,
  // so the draft has to come back from the page's memory, along with the place 120 noted on
  // leaving.
  await show(chart(<p>Folded</p>));
  await show(chart());
  await expect.element(note).toHaveValue("half");

  await show(chart(<Note />, "b"));
  await expect.element(note).toHaveValue("");
  await show(chart());
  await expect.element(note).toHaveValue("half");
  await expect.element(page.getByText("Place: 120")).toBeVisible();
});

test.each([
  ["the card", chart(<p>Folded</p>)],
  ["the screen", <p key="list">List</p>],
])("a text that was sent before %s was left isn't there again once it is saved", async (_, elsewhere) => {
  const { show } = await renderStaff(chart());
  await note.fill("sent");
  await page.getByText("Send").click();
  await show(elsewhere);
  await show(chart());
  // Waiting for the old text first makes sure that the answer arrives after the return, when the
  // card that sent it is gone.
  await expect.element(note).toHaveValue("sent");
  answer.resolve();
  await expect.element(note).toHaveValue("");

  // The finished send must not clear what is typed after it.
  await note.fill("sent later");
  await show(elsewhere);
  await show(chart());
  await expect.element(note).toHaveValue("sent later");
});

const wouldBeLost = () => findLosses().length > 0;

test("whoever leaves the page is asked about a text until it is saved, also when its screen has been left", async () => {
  const { show } = await renderStaff(chart());
  for (const [text, isAsked] of [
    ["half", true],
    [" ", false],
    ["sent", true],
  ] as const) {
    // A blank text counts as nothing written, so the warning that "half" raised has to go again.
    await note.fill(text);
    expect(wouldBeLost()).toBe(isAsked);
  }
  await page.getByText("Send").click();
  await show(<p>List</p>);
  expect(wouldBeLost()).toBe(true);
  answer.resolve();
  // The text is cleared some moments after the promise resolves, hence the polling.
  await expect.poll(wouldBeLost).toBe(false);

  await show(chart());
  await note.fill("never sent");
  await show(<p>List</p>);
  // Only `Date` is replaced, so that real timers keep running. The draft was left more than 12
  // hours ago by this clock, and an expired draft no longer warns.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 12.1 * HOUR });
  expect(wouldBeLost()).toBe(false);
});

/** The device keeps what is being sent. */
function SentNote({ sending }: { sending: { current: boolean } }) {
  // `sending` is an object, so the check reads its state when asked, not when drawn.
  const [text, setText] = useDraft("note", "", (text) => isWritten(text) && !sending.current);
  return <input aria-label="Note" value={text} onChange={(event) => setText(event.target.value)} />;
}

test("a text that is left while it is being sent counts again when that comes to nothing", async () => {
  const sending = { current: false };
  const { show } = await renderStaff(chart(<SentNote sending={sending} />));
  await note.fill("sent");
  sending.current = true;
  await show(<p>List</p>);
  expect(wouldBeLost()).toBe(false);
  sending.current = false;
  // No render happens in between. The watch outlived the screen because the draft was begun, even
  // though it didn't count as unsaved at that moment.
  expect(wouldBeLost()).toBe(true);
});

// Without a keeper the text lives in the card's own store, so the watch ends with the card.
test("nobody is asked about a text that is gone with its form", async () => {
  const { show } = await renderStaff(<Note />);
  await note.fill("half");
  expect(wouldBeLost()).toBe(true);
  await show(<p>List</p>);
  expect(wouldBeLost()).toBe(false);
});

/**
 * Without `account` the session stays as it was; an empty one only drops it, and a name signs that
 * account in afterwards.
 */
type Return = { hours?: number; isSignedOut?: boolean; account?: string; session?: Given["session"] };

test.each<[person: string, shown: string, Return]>([
  ["the same person within 12 hours", "half", { hours: 11.9 }],
  ["the same person later", "", { hours: 12.1 }],
  ["somebody else", "", { session: { clinician: { ...clinician, id: "other" } } }],
  ["the same person at another clinic", "", { session: { clinic: { ...clinic, id: "other" } } }],
  ["the same person after a sign-out", "", { isSignedOut: true }],
  ["the same person while their session has run out", "half", { account: "" }],
  ["the dentist in whose seat the operator was", "", { account: "dentist" }],
])("to %s the screen shows %j", async (_, shown, given) => {
  const { hours = 0, isSignedOut = false, account, session = {} } = given;
  signIn("first");
  const first = await renderStaff(chart());
  await note.fill("half");
  // The memory is emptied while the screen still stands. The keeper's clean-up runs after that,
  // and must not bring the draft back.
  if (isSignedOut) forgetPageMemory();
  await first.unmount();
  if (account !== undefined) dropHeldSession(documentCookies);
  if (account) signIn(account);
  // The clock moves after the unmount, which noted the time of leaving: 11.9 and 12.1 lie on
  // either side of the 12 hours.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + hours * HOUR });
  await renderStaff(chart(), { session });
  await expect.element(note).toHaveValue(shown);
  expect(wouldBeLost()).toBe(shown !== "");
});

/** As the message "Change not saved" does it, which stays on the screen when people go elsewhere. */
function Undoable({ undo }: { undo: { run: () => void } }) {
  const [text, setText] = useDraft("note", "");
  // The function outlives the card and still writes to the draft that the reopened screen gets
  // back.
  undo.run = () => setText("cancelled");
  return <input aria-label="Note" value={text} readOnly />;
}

test("a cancelled text can be brought back after the screen was left", async () => {
  const undo = { run: () => {} };
  const { show } = await renderStaff(chart(<Undoable undo={undo} />));
  await expect.element(note).toHaveValue("");
  await show(<p>List</p>);
  undo.run();
  await show(chart());
  await expect.element(note).toHaveValue("cancelled");
});

/** The clinic gets the note, but its answer is lost. */
function LostForm({ sent }: { sent: string[] }) {
  const [text, setText] = useDraft("text", "");
  // The reference is itself kept as a draft, so the reopened form sends the same one until its
  // text is emptied.
  const reference = useDraftReference("form", text === "");
  const create = async ({ clientRef }: { clientRef: string }) => {
    sent.push(clientRef);
    throw staffFailure("/notes", 503);
  };
  return (
    <>
      <input aria-label="Note" value={text} onChange={(event) => setText(event.target.value)} />
      <button type="button" onClick={() => reference.save({ text }, create).catch(() => {})}>
        Send
      </button>
    </>
  );
}

test("a form that is left after a lost answer, and sent again, still makes one record", async () => {
  const sent: string[] = [];
  const { show } = await renderStaff(chart(<LostForm sent={sent} />));
  const send = page.getByText("Send");
  await note.fill("once");
  await send.click();
  await show(<p>List</p>);
  await show(chart(<LostForm sent={sent} />));
  await send.click();
  // Emptying the field ends the first record; what is typed next gets a new reference.
  await note.fill("");
  await note.fill("another");
  await send.click();
  const [first, again, other] = sent;
  expect(again).toBe(first);
  expect(other).not.toBe(first);
});
