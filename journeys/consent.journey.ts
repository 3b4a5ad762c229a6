// New staff must agree to the terms before they can work.
import { expect, isIn, signIn, test } from "./clinic.ts";

// Goes from the locked dialog to the consent that is kept on the server. The order matters: the
// refusals are tried before the consent succeeds, and the reload comes last.
test("a new person can do nothing until they agree to the terms, and is asked once", async ({
  page,
  clinic,
}) => {
  await signIn(page, "secondOwner");
  const dialog = page.getByRole("dialog", { name: "الموافقة على الشروط مطلوبة" });
  const box = dialog.getByRole("checkbox");
  const agree = dialog.getByRole("button", { name: "أوافق وأتابع" });
  await expect(box).toBeFocused();
  await expect(agree).toBeDisabled();

  // Neither the keyboard nor a click beside the dialog gets past it.
  await page.keyboard.press("Escape");
  // Browsers may close a native dialog on a second Escape even if the page has cancelled the
  // first.
  await page.keyboard.press("Escape");
  await page.mouse.click(5, 5);
  // Six presses go past the last control of the dialog, so focus has to come round inside it.
  for (let presses = 0; presses < 6; presses++) {
    await page.keyboard.press("Tab");
    await expect(dialog.locator(":focus")).toHaveCount(1);
  }
  // Focus set by script doesn't pass through the Tab key, so trapping that key alone would fail
  // here.
  await page.locator("[data-role=app-header] button").first().focus();
  await expect(dialog.locator(":focus")).toHaveCount(1);

  const opened = page.waitForEvent("popup");
  await dialog.getByRole("link", { name: "شروط الاستخدام" }).click();
  const terms = await opened;
  await expect(terms.getByRole("heading", { name: "شروط الاستخدام" })).toBeVisible();
  await terms.close();

  await box.check();
  // The first click has to use up both refusals, the request and its repetition, or the second
  // click would fail too.
  await clinic.rule({ method: "POST", path: "/api/staff/consent", status: 503, times: 2 });
  await agree.click();
  await expect(dialog.getByRole("alert")).toHaveText("تعذّر الحفظ، حاول مرة أخرى.");
  await agree.click();
  await expect(dialog).toBeHidden();
  await isIn(page, "secondOwner");

  // Listening starts before the reload, or a quick answer could be missed. Waiting for it also
  // gives the last check its meaning: a dialog that isn't drawn yet counts as hidden too.
  const answered = page.waitForResponse(/\/api\/staff\/consent$/);
  await page.reload();
  expect(await (await answered).json()).toEqual({ needed: false });
  await isIn(page, "secondOwner");
  await expect(dialog).toBeHidden();
});
