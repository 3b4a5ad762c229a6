// What people do on a page of the app, and what they see there.
import type { Locator, Page } from "@playwright/test";
import type { Act } from "./act.ts";

/** As a link inside the app does, which loads no new document. */
export const goTo = (page: Page, path: string) =>
  page.evaluate((path) => history.pushState(null, "", path), path);

/** Where somebody waits between two things that they do. */
export const ASIDE = "/app/profiles";

/** Only if it is there. It may vanish under the press, as when the session is over. */
export async function pressIfThere(button: Locator | undefined): Promise<boolean> {
  if (!(await button?.isVisible())) return false;
  await button?.dispatchEvent("click", {}, { timeout: 1000 }).catch(() => {});
  return true;
}

/** Whether the form shows. If not, this presses a button that leads to it. */
export async function isOpen(page: Page, act: Act): Promise<boolean> {
  const form = act.form(page);
  if (await pressIfThere(act.anew?.(page))) return false;
  if (await form.isVisible()) return true;
  const field = page.locator("input[type=file]");
  if (act.file && (await field.count())) {
    await field.setInputFiles(act.file);
    return form.waitFor().then(
      () => true,
      () => false,
    );
  }
  for (const opener of act.openers?.(page) ?? []) {
    if (await pressIfThere(opener)) break;
  }
  return form.isVisible();
}

export async function fillIn(
  form: Locator,
  { fields = {}, choices = {}, fill, first, button, savesItself }: Act,
): Promise<void> {
  for (const summary of Object.keys(fields).length
    ? await form.locator("details:not([open]) > summary").all()
    : []) {
    await summary.press("Enter");
  }
  for (const [label, value] of Object.entries(choices)) {
    await form.getByLabel(label, { exact: true }).selectOption(value);
  }
  for (const [label, value] of Object.entries(fields)) await form.getByLabel(label).fill(value);
  await fill?.(form);
  if (first) await form.getByRole("button", { name: first }).press("Enter");
  if (!savesItself) await form.getByRole("button", { name: button, exact: true }).waitFor();
}

/** Whether the page has left the workspace, after a sign-out or a lost session. */
export const isOut = (page: Page) => !new URL(page.url()).pathname.startsWith("/app");

/** A mark that may be saved can't be undone, so that button may rest for long. */
const BUSY = [
  ":is(button, fieldset):disabled:not([data-lb-undo])",
  "button:is([aria-disabled=true], [aria-busy=true])",
  "[role=progressbar]",
].join();

/** Whether the form has got its answer: its buttons can be pressed again, or another page has come. */
export const isIdle = async (page: Page, form: Locator) =>
  isOut(page) || (await form.locator(BUSY).count()) === 0;
