/*
 * Runs the notice about unsent changes in a real browser, against the device's real queue. Each
 * test starts with changes stored for one account, drops the session, and lets a stubbed `fetch`
 * answer whether the account still exists. Only when it doesn't may the notice offer to delete
 * them.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { clearDevice, queuedWrite, signIn } from "../../data/offline/device/device-fixture.ts";
import { attentionAdd } from "../../data/offline/device/stored-attention.ts";
import { queueCount, queuePush } from "../../data/offline/device/stored-queue.ts";
import { type OfflineScope, writeScope } from "../../data/offline/scope.ts";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { dropHeldSession } from "../../data/requests/held-session.ts";
import { keepMovedRowsResting } from "../../kit/moved-rows-fixture.ts";
import type { Lang } from "../boot/language.ts";
import { UnsentHere } from "./UnsentHere.tsx";

let scope: OfflineScope;

// Five writes go to the queue and one refused write to the attention list. The notice counts both:
// the queued and the refused annotation make "2 notes". The last two queued writes are not named
// in it.
beforeEach(async () => {
  await clearDevice();
  signIn("sara");
  scope = writeScope("clinic", "sara");
  const made = (op: string, ...args: unknown[]) => ({ ...queuedWrite("علي"), op, args, account: "sara" });
  await queuePush(scope, made("invoice:createPayment", "ali", "visit", { amountIqd: 100_000 }));
  await queuePush(scope, made("invoice:createPayment", "ali", "visit", { kind: "refund" }));
  await queuePush(scope, made("addAnnotation", "ali", "علي يتحسس من البنسلين"));
  await queuePush(scope, made("markNotificationRead", "alert"));
  await queuePush(scope, made("ofAnotherVersion"));
  const write = made("addAnnotation", "ali", "refused");
  await attentionAdd(scope, { reason: "refused", status: 409, message: "", write });
});
// Gives the real `fetch` back, so that no answer reaches the next test.
afterEach(() => vi.unstubAllGlobals());

const notice = () => page.getByRole("alert");

test.each<[Lang, string, string]>([
  ["en", "Never sent from this device: a payment, a refund, and 2 notes", "gives this person a new one"],
  ["ar", "تغييرات لم تُرسل من هذا الجهاز: دفعة ومبلغ مُسترد وملاحظتان", "حساباً جديداً"],
])(
  "what a colleague without an account never sent is named by its kind, until they delete it (%s)",
  async (lang, text, howToSend) => {
    // Signing in was needed to store the changes; the notice is for the sign-in page, where nobody
    // is signed in.
    dropHeldSession(documentCookies);
    vi.stubGlobal("fetch", async () => Response.json({ exists: false }));
    await render(<UnsentHere lang={lang} />);
    await expect.element(notice()).toMatchTextContent(text);
    await expect.element(notice()).toMatchTextContent(howToSend);
    // Until `letGo` is called, clicks on the button must delete nothing, neither a double click
    // nor a forced one. The count of 5 proves it, as the refused write is not in the queue.
    const letGo = keepMovedRowsResting();
    await notice().getByRole("button").dblClick();
    await notice().getByRole("button").click({ force: true });
    expect(await queueCount(scope)).toBe(5);
    await letGo();
    await notice().getByRole("button").click();
    await expect.element(notice()).not.toBeInTheDocument();
    // The notice must not merely hide; the queue has to be empty too.
    expect(await queueCount(scope)).toBe(0);
  },
);

// A failed request counts like an account that exists: without a clear no, nothing may be deleted.
test.each<[string, () => Promise<Response>]>([
  ["there still is", async () => Response.json({ exists: true })],
  ["nobody can be asked about", () => Promise.reject(new TypeError("Failed to fetch"))],
])("the changes of an account that %s can't be deleted at the sign-in", async (_, answer) => {
  dropHeldSession(documentCookies);
  vi.stubGlobal("fetch", answer);
  await render(<UnsentHere lang="en" />);
  await expect.element(notice()).toMatchTextContent("signs in here again");
  // `elements()` looks at once and doesn't wait, so it comes after the awaited text.
  expect(notice().getByRole("button").elements()).toEqual([]);
});
