// Browsers keep copies of files that they have shown. Whoever comes to the device next must not see a patient's.
import type { Page } from "@playwright/test";
import { startSession } from "../platform/hosted-auth/sessions.ts";
import { demoFiles } from "../platform/seed/patient-files.ts";
import { seats } from "../platform/seed/people.ts";
import { type Clinic, expect, openAs, signIn, signOut, test } from "./clinic.ts";
import { sessionIsKept } from "./network.ts";

const files = [demoFiles.mustafaPanorama, demoFiles.ahmedEstimate].map(
  ({ id }) => `/api/staff/media/${id}/file`,
);

async function signOutHere(page: Page): Promise<void> {
  await signOut(page);
  await expect(page).toHaveURL(/\/go$/);
}

async function seeFilesAndLeave(
  page: Page,
  clinic: Clinic,
  headers: Record<string, string>,
  leave = signOutHere,
) {
  /** Loads all files in the page and answers their statuses. */
  const load = (headers: Record<string, string>, cache: RequestCache = "default") =>
    page.evaluate(
      ({ addresses, headers, cache }) =>
        Promise.all(
          addresses.map(async (address) => {
            const answer = await fetch(address, { headers, cache });
            await answer.arrayBuffer();
            return answer.status;
          }),
        ),
      { addresses: files.map((path) => clinic.url + path), headers, cache },
    );
  const answered = async () => {
    const requests = await clinic.requests("/api/staff/media/");
    return requests.filter(({ method }) => method === "GET").map(({ status }) => status);
  };

  // The app shows no photo before it knows whose session this is.
  await sessionIsKept(page);
  expect(await load(headers)).toEqual([200, 200]);
  expect(await load(headers)).toEqual([200, 200]);
  // There are copies now, and the browser asks each time whether it may show them.
  expect(await answered()).toEqual([200, 200, 304, 304]);

  await leave(page);
  // Even when the page tells the browser to show its copies without asking.
  await expect.poll(() => load({}, "force-cache")).toEqual([401, 401]);
  for (const path of files) expect((await page.goto(clinic.url + path))?.status()).toBe(401);
}

test("after a sign-out the browser has no copy of a patient's photo or document", async ({
  page,
  clinic,
}) => {
  await openAs(page, "dentist", "/app");
  await seeFilesAndLeave(page, clinic, {});
});

test("nor has it once the session has ended elsewhere", async ({ page, clinic }) => {
  await openAs(page, "dentist", "/app");
  await seeFilesAndLeave(page, clinic, {}, async () => {
    await clinic.endSession("dentist", "revoke");
    await page.reload();
    await expect(page).toHaveURL(/\/login/);
  });
});

test("pages from another origin than the API leave no such copy either", async ({
  page,
  clinic,
  remotePages,
}) => {
  await signIn(page, "dentist", remotePages);
  const { access_token } = startSession(clinic.platform, seats.dentist.userId, "aal1");
  await seeFilesAndLeave(page, clinic, { authorization: `Bearer ${access_token}` });
});
