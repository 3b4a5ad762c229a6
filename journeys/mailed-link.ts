// Mails that invite somebody or offer a new password end in a link, which leads to choosing one.
import type { Page } from "@playwright/test";
import { readOutbox } from "../platform/core/outbox.ts";
import type { Clinic } from "./clinic.ts";

function mailedLink({ platform }: Clinic): string {
  const mail = readOutbox(platform).findLast(({ kind }) => kind === "mail")?.content as { text: string };
  return /\S+$/.exec(mail.text)?.[0] ?? "";
}

/** Follows the link of the last mail and leaves the person at the sign-in. */
export async function choosePassword(page: Page, clinic: Clinic, password: string): Promise<void> {
  await page.goto(mailedLink(clinic));
  await page.getByLabel("كلمة المرور الجديدة").fill(password);
  await page.getByLabel("اكتبها مرة أخرى").fill(password);
  await page.getByRole("button", { name: "حفظ" }).click();
  await page.getByRole("link", { name: "تسجيل الدخول" }).click();
}
