/*
 * Opens the real question over one typed text with a known place, first signed in and then with
 * the session dropped. The place may appear only in the first round, while the question itself
 * comes in both.
 */
import { expect, onTestFinished, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { signIn } from "../../data/offline/device/device-fixture.ts";
import { watchLosses } from "../../data/page-losses.ts";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { dropHeldSession } from "../../data/requests/held-session.ts";
import { showLang } from "../boot/language.ts";
import { askAboutLosses } from "./loss-question.ts";

test("whoever reloads the page reads in whose file their text is, unless the session was lost: then anybody may read it", async () => {
  showLang("en");
  onTestFinished(watchLosses(() => ({ what: "text", where: "the file of Ali" })));
  const question = page.getByRole("dialog", { name: "Something you entered isn’t saved yet" });
  for (const isHere of [true, false]) {
    if (isHere) signIn("dentist");
    else dropHeldSession(documentCookies);
    const mayGo = askAboutLosses("reload");
    await expect.element(question).toBeVisible();
    expect(question.element().textContent?.includes("Ali")).toBe(isHere);
    await userEvent.keyboard("{Escape}");
    // Besides checking that Escape means staying, this waits until the first dialog is gone, so
    // the next round finds only its own.
    expect(await mayGo).toBe(false);
  }
});
