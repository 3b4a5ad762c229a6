/*
 * Drives the card for the second factor in a real browser against a sign-in service kept in
 * memory. The service holds the factors and whether the session has passed a code, and its
 * functions change both as requests come in. Each function can be put out of reach or made to lose
 * its answer, and to the card these two look the same. The tests go through turning the factor on
 * and off, and mostly check what the card makes of an outcome it couldn't see.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { Factor } from "../../../data/records/hosted-account.ts";
import type { HostedClient } from "../../../data/requests/hosted-client.ts";
import { sessionFixture, verifiedFactor } from "../../../data/requests/session-fixture.ts";
import { pressIfThere } from "../../../kit/press-fixture.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { SECOND_FACTOR_TEXTS } from "./second-factor-texts.ts";
import { TwoFactorCard } from "./TwoFactorCard.tsx";

const texts = SECOND_FACTOR_TEXTS.en;
const CODE = "429585";
const PICTURE =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path fill="#000" d="M0 0h9v9"/></svg>';

/** The sign-in service: what it keeps, and what becomes of the next requests of a kind. */
let factors: Factor[];
/** Whether the browser's session has passed a code. It only learns so from an answer. */
let hasPassed: boolean;
/**
 * "away" means that the work isn't done, "answer lost" that it is done and the caller still gets
 * an error.
 */
let troubles: Partial<Record<keyof HostedClient, "away" | "answer lost">>;
/**
 * Each request with its arguments, in the order they came. It is a constant, so it is emptied in
 * place between tests.
 */
const asked: string[] = [];

/**
 * A factor that was begun but has not been confirmed with a code.
 */
const begun = (id: string): Factor => ({ id, factor_type: "totp", status: "unverified" });
const session = () => sessionFixture("one", { aal: "aal2", factors: structuredClone(factors) });
const refusal = { status: 422, code: "invalid_code", message: "" };
const unreached = { __isAuthError: true, name: "AuthRetryableFetchError", message: "" } as const;

/**
 * Gives a function of the service its three outcomes. When the work returns null the answer is a
 * refusal, when there is trouble it is the error for an unreached service, and otherwise it is the
 * data.
 */
function serve<Data>(name: keyof HostedClient, work: (...args: string[]) => Data | null) {
  return async (...args: string[]) => {
    asked.push([name, ...args].join(" "));
    const trouble = troubles[name];
    // With a lost answer the work still runs here, and its result is thrown away below.
    const data = trouble === "away" ? null : work(...args);
    if (trouble) return { data: null, error: unreached };
    return data ? { data, error: null } : { data: null, error: refusal };
  };
}

const backend = {
  listFactors: serve("listFactors", () => structuredClone(factors)),
  enrolFactor: serve("enrolFactor", () => {
    factors.push(begun("new"));
    return { id: "new", totp: { qr_code: PICTURE, secret: "KEY234" } };
  }),
  unenrolFactor: serve("unenrolFactor", (id) => {
    // A confirmed factor can only be removed by a session that has passed a code. One that was
    // merely begun can go at any time.
    if (!hasPassed && factors.some((factor) => factor.id === id && factor.status === "verified")) return null;
    factors = factors.filter((factor) => factor.id !== id);
    return { id };
  }),
  challengeFactor: serve("challengeFactor", () => ({ id: "challenge" })),
  verifyFactor: serve("verifyFactor", (id, _challenge, code) => {
    if (code !== CODE) return null;
    // When the answer is lost the factor still becomes verified, but the session doesn't learn
    // that it has passed. Removing the factor is then refused until the session is refreshed.
    hasPassed = !troubles.verifyFactor;
    factors = factors.map((factor) => (factor.id === id ? { ...factor, status: "verified" } : factor));
    return session();
  }),
  refreshSession: serve("refreshSession", () => {
    // Catches up on what a lost answer didn't tell the session.
    hasPassed = true;
    return session();
  }),
};
// Vitest moves this above the imports. That works because backend is only read when the client is
// asked for, and by then it has its value.
vi.mock("../../../data/requests/hosted-client.ts", () => ({ getBackendClient: () => backend }));

beforeEach(() => {
  factors = [];
  troubles = {};
  hasPassed = true;
  asked.length = 0;
});

const open = () => renderStaff(<TwoFactorCard />, { session: { isSuperAdmin: true } });
const button = (name: string) => page.getByRole("button", { name, exact: true });
const title = () => page.getByText(texts.title, { exact: true });
const field = () => page.getByRole("textbox");
/**
 * Undefined while the card shows no tag, as during setting up or when the state couldn't be read.
 */
const tag = () => document.querySelector("[data-role=two-factor-status]")?.textContent;

async function enter(code: string) {
  await field().fill(code);
  await userEvent.keyboard("{Enter}");
}

test.each([
  ["a dentist", {}],
  ["the owner as a receptionist", { isSuperAdmin: true, role: "receptionist" } as const],
])("%s doesn't see the card, and nothing is read for them", async (_, session) => {
  const { container } = await renderStaff(<TwoFactorCard />, { session });
  expect(container.querySelector("[data-role=two-factor-card]")).toBeNull();
  // The requests are checked too, since a hidden card could still have read the factors.
  expect(asked).toEqual([]);
});

test("it is turned on with a code, after what was begun and never confirmed is cleared", async () => {
  factors = [begun("old"), begun("older")];
  await open();
  await expect.poll(tag).toBe(texts.statusOff);
  await button(texts.enable).click();
  const picture = page.getByRole("img", { name: "QR" });
  await expect.element(picture).toBeVisible();
  // An image that failed to load can be visible as well. Only a decoded one has a width.
  await expect.poll(() => (picture.element() as HTMLImageElement).naturalWidth).toBeGreaterThan(0);
  await expect.element(page.getByText("KEY234")).toBeVisible();
  // Both leftovers were removed, and only the factor that was just begun remains.
  expect(factors.map(({ id }) => id)).toEqual(["new"]);
  expect(tag()).toBeUndefined();

  // One digit short, so confirming has to stay impossible.
  await field().fill("42958");
  await expect.element(button(texts.confirm)).toBeDisabled();
  await enter("111111");
  await expect.element(page.getByText(texts.refused)).toBeVisible();
  await expect.element(field()).toHaveValue("");
  await expect.element(field()).toHaveFocus();
  // Arabic digits and a space between them are accepted and turned into the plain code.
  await field().fill("٤٢٩ ٥٨٥");
  await expect.element(field()).toHaveValue(CODE);
  await button(texts.confirm).click();
  await expect.poll(tag).toBe(texts.statusOn);
  await expect.element(title()).toHaveFocus();
  // The key was only for setting up and may not stay on the page afterwards.
  expect(document.body.textContent).not.toContain("KEY234");
});

test("cancelling removes the new authenticator", async () => {
  await open();
  await button(texts.enable).click();
  await button("Cancel").click();
  await expect.element(title()).toHaveFocus();
  // The service already had the new factor when the key was shown, so closing the form alone would
  // leave it behind.
  expect(factors).toEqual([]);
});

test("it is turned off only with a right code", async () => {
  factors = [verifiedFactor];
  await open();
  await button(texts.disable).click();
  await expect.element(field()).toHaveFocus();
  await enter("111111");
  await expect.element(page.getByText(texts.refused)).toBeVisible();
  await expect.element(field()).toHaveValue("");
  // A wrong code may not change anything: the factor is still there and the tag still says on.
  expect(factors).toEqual([verifiedFactor]);
  expect(tag()).toBe(texts.statusOn);
  await enter(CODE);
  await expect.poll(tag).toBe(texts.statusOff);
  await expect.element(title()).toHaveFocus();
});

type Trouble = {
  what: string;
  /** On from the beginning, so the code is for turning it off. */
  from?: Factor[];
  /** Changed in another window while the code is typed. */
  meanwhile?: Factor[];
  troubles?: typeof troubles;
  says?: string;
  /** What the tag says in the end; null while the code is still asked for. */
  tag: string | null;
  /**
   * What the field holds in the end. An empty text means that the field is there and was cleared;
   * left out, the field has to be gone.
   */
  left?: string;
};
const { statusOn, statusOff } = texts;
/**
 * Shared by several cases. Removing a factor makes a new array, so this one stays as it is.
 */
const on = [verifiedFactor];
const second: Factor = { ...verifiedFactor, id: "f2" };
// The same lost answer ends differently in the two directions. When turning on, the factor has
// become verified, which can be read afterwards. When turning off it was verified before, so
// reading it again tells nothing about the code.
test.each<Trouble>([
  {
    what: "on: no answer about the code",
    troubles: { verifyFactor: "away" },
    says: texts.unreached,
    tag: null,
    left: CODE,
  },
  {
    what: "on: the service is away",
    troubles: { listFactors: "away" },
    says: texts.unreached,
    tag: null,
    left: CODE,
  },
  {
    what: "on: the answer is lost",
    troubles: { verifyFactor: "answer lost" },
    says: texts.enabled,
    tag: statusOn,
  },
  { what: "on: another window was faster", meanwhile: [begun("new"), second], tag: statusOn },
  {
    what: "on: another window began anew",
    meanwhile: [begun("other")],
    says: texts.startFailed,
    tag: statusOff,
  },
  {
    what: "off: no answer about the code",
    from: on,
    troubles: { verifyFactor: "answer lost" },
    says: texts.unreached,
    tag: statusOn,
    left: CODE,
  },
  { what: "off: another window was faster", from: on, meanwhile: [], tag: statusOff },
  {
    what: "off: the answer is lost",
    from: on,
    troubles: { unenrolFactor: "answer lost" },
    says: texts.disabled,
    tag: statusOff,
  },
  {
    what: "off: it stays",
    from: on,
    troubles: { unenrolFactor: "away" },
    says: texts.notDisabled,
    tag: statusOn,
    left: "",
  },
  { what: "off: there is another one", from: [...on, second], says: texts.anotherLeft, tag: statusOn },
])("turning it $what", async ({ from = [], meanwhile, troubles: coming = {}, says, tag: shown, left }) => {
  factors = from;
  await open();
  await button(from.length ? texts.disable : texts.enable).click();
  await expect.element(field()).toBeVisible();
  // Set only after the field is shown, because turning on has put its new factor among the others
  // by then. An empty array counts as a change as well: it means that another window removed
  // everything.
  factors = meanwhile ?? factors;
  // Also set late, so that opening the card and beginning are not disturbed.
  troubles = coming;
  await enter(CODE);
  if (says) await expect.element(page.getByText(says)).toBeVisible();
  if (left === undefined) await expect.element(field()).not.toBeInTheDocument();
  else await expect.element(field()).toHaveValue(left);
  await expect.poll(() => tag() ?? null).toBe(shown);
});

test.each<{ press: string; troubles?: typeof troubles; shows: string; hasPassed?: boolean }>([
  { press: texts.confirm, shows: statusOn },
  { press: "Cancel", shows: statusOff },
  { press: "Cancel", troubles: { refreshSession: "away" }, shows: statusOn, hasPassed: false },
  { press: "Cancel", troubles: { listFactors: "away" }, shows: texts.unavailable },
])("a code was taken without an answer: then $press shows $shows", async (now) => {
  await open();
  await button(texts.enable).click();
  // The factor is now verified in the service, but neither the answer nor a refreshed session
  // reaches the card, which has to go on asking for the code.
  troubles = { verifyFactor: "answer lost", refreshSession: "away" };
  await enter(CODE);
  await expect.element(page.getByText(texts.unreached)).toBeVisible();
  troubles = now.troubles ?? {};
  // Cancelling now has to remove a verified factor, which needs a session that has passed. With
  // the refresh back it works and the card shows off; with it still away the removal is refused
  // and the card shows on.
  await button(now.press).click();
  const fault = () =>
    document.querySelector("[data-role=two-factor-card] [role=alert]")?.firstChild?.textContent;
  // The tag if there is one, and otherwise the card's error, so that one table can expect either.
  await expect.poll(() => tag() ?? fault()).toBe(now.shows);
  expect(hasPassed).toBe(now.hasPassed ?? true);
});

test("what can't be read is not shown as off, and can be read again", async () => {
  troubles = { listFactors: "away" };
  await open();
  await expect.element(page.getByRole("alert")).toMatchTextContent(texts.unavailable);
  // Showing "off" here would be a claim about something that was never read.
  expect(tag()).toBeUndefined();
  troubles = {};
  pressIfThere(button("Retry"));
  await expect.poll(tag).toBe(statusOff);
  troubles = { enrolFactor: "away" };
  await button(texts.enable).click();
  await expect.element(page.getByText(texts.startFailed)).toBeVisible();
  // After a failed beginning it has to be possible to try again.
  await expect.element(button(texts.enable)).toBeEnabled();
});
