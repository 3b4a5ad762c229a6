// Staff answer patients and write to each other.
import type { Page } from "@playwright/test";
import { demoPatients } from "../platform/seed/patients.ts";
import { clinics, seats } from "../platform/seed/people.ts";
import type { Notification } from "../src/data/records/alerts.ts";
import { expect, nameOf, openAs, type Person, test } from "./clinic.ts";
import { cutNetwork, isKept, joinNetwork, SENT_BY } from "./network.ts";

const { sara, ahmed } = demoPatients;

/**
 * The key is "all" for the whole team, "team:" with a colleague's id, or "patient:" with a
 * patient's id.
 */
const open = (page: Page, key: string) => page.locator(`[data-chats-thread="${key}"]`).click();
const message = (page: Page, text: string) => page.locator("[data-msg-id]", { hasText: text });

test("an answer reaches only the patient for whom it was typed, although the clinic is slow", async ({
  page,
  clinic,
}) => {
  await openAs(page, "dentist", "/app/chats");
  await open(page, `patient:${sara.id}`);
  const answer = page.getByRole("textbox", { name: "اكتب رداً…" });
  await message(page, "شوكت ينرفع الجهاز").getByRole("button", { name: "رد" }).click();
  // The test goes on by keyboard alone, so the focus has to be in the field before anything is
  // typed.
  await expect(answer).toBeFocused();
  await page.keyboard.type("بعد شهر");
  // The delay leaves time to type the next text and change to another patient while the first
  // answer is still on its way.
  await clinic.rule({ path: `/api/staff/patients/${sara.id}/queries/answer`, delayMs: 1500, times: 1 });
  await page.keyboard.press("Enter");
  // This is a draft that is never sent. It must survive the late confirmation and stay with Sara.
  await page.keyboard.type("ولا تنسين الشمع");

  await open(page, `patient:${ahmed.id}`);
  // Neither the draft nor the quoted question may follow into another patient's conversation.
  await expect(answer).toHaveValue("");
  await expect(page.locator("[data-reply-bar]")).toHaveCount(0);
  await answer.fill("نعم، بالبطاقة");
  // Sara's confirmation arrives while Ahmed's conversation is open. The checks after it show that
  // it neither clears his draft nor puts her answer among his messages.
  await expect(page.getByText("تم إرسال الرد")).toBeVisible();
  await expect(answer).toHaveValue("نعم، بالبطاقة");
  await expect(message(page, "بعد شهر")).toHaveCount(0);

  await open(page, `patient:${sara.id}`);
  await expect(answer).toHaveValue("ولا تنسين الشمع");
  await expect(message(page, "بعد شهر").locator("[data-msg-quote]")).toContainText("شوكت ينرفع الجهاز");
  // Counts the stored messages with this text, so 1 and 0 mean sent once to Sara and never to
  // Ahmed.
  const answers = async ({ id }: { id: string }) => {
    const { items } = await clinic.ask("dentist", "GET", `/patients/${id}/queries`);
    return items.filter(({ body }: { body: string }) => body === "بعد شهر").length;
  };
  expect(await Promise.all([sara, ahmed].map(answers))).toEqual([1, 0]);
});

test("an answer whose confirmation is lost reaches the patient once, and leaves open what they wrote meanwhile", async ({
  page,
  clinic,
}) => {
  await openAs(page, "dentist", `/app/chats?patient=${sara.id}`);
  const answer = page.getByRole("textbox", { name: "اكتب رداً…" });
  await answer.fill("بعد شهر");
  const question = {
    patientId: sara.id,
    authorRole: "patient",
    body: "النزف لا يتوقف",
    bodyAr: "النزف لا يتوقف",
  };
  // Put straight into the clinic's store after the page was opened and the answer typed. The
  // dentist has not seen this question, so the answer must not count as answering it.
  clinic.platform.store.insert("patientQueries", {
    ...{ ...question, id: crypto.randomUUID(), clinicId: clinics.nakhla.id, status: "open" },
    createdAt: clinic.platform.clock.iso(),
  });
  // Nobody presses again in this test, so the page itself has to get from the lost answer to the
  // confirmation.
  await clinic.rule({ path: `/api/staff/patients/${sara.id}/queries/answer`, drop: "after" });
  await page.keyboard.press("Enter");
  await expect(page.getByText("تم إرسال الرد")).toBeVisible();
  await expect(answer).toHaveValue("");
  await expect(message(page, question.body)).toBeVisible();
  await expect(page.locator(`[data-chats-thread="patient:${sara.id}"]`)).toContainText("1 بلا رد");
  const { items } = await clinic.ask("dentist", "GET", `/patients/${sara.id}/queries`);
  // The last two entries, in order. Had the answer been saved twice, the second copy would push
  // the question out of this pair.
  expect(items.slice(-2)).toMatchObject([
    { body: question.body, status: "open" },
    { body: "بعد شهر", status: "answered" },
  ]);
});

test("a message to the team that was written without a network arrives once, and receptionists only read patients' questions", async ({
  page,
  context,
  clinic,
}) => {
  await openAs(page, "reception", "/app/chats");
  await open(page, `patient:${sara.id}`);
  await expect(page.getByText("للقراءة فقط")).toBeVisible();
  // Not merely disabled: a receptionist gets no field to write in at all.
  await expect(page.locator("[data-chats-pane] textarea")).toHaveCount(0);

  await open(page, "all");
  // The conversation has to be on the device before the network is cut.
  await isKept(page, "getComms");
  await cutNetwork(context);
  await page.getByRole("textbox", { name: "اكتب رسالة…" }).fill("انقطع الإنترنت");
  await page.getByRole("button", { name: "إرسال" }).click();
  await expect(message(page, "انقطع الإنترنت")).toContainText("بانتظار المزامنة");

  await joinNetwork(context);
  await expect(message(page, "انقطع الإنترنت")).not.toContainText("بانتظار", SENT_BY);
  // The waiting message must be replaced by the one from the clinic, not followed by it.
  await expect(message(page, "انقطع الإنترنت")).toHaveCount(1);
  // Asked as the dentist, so it also shows that a colleague receives it.
  const sent = await clinic.ask("dentist", "GET", "/comms");
  expect(sent.filter(({ body }: { body: string }) => body === "انقطع الإنترنت")).toHaveLength(1);
});

test("a warning to one colleague that waited for the network alerts them, leads to the conversation, and is read there", async ({
  page,
  context,
  clinic,
}) => {
  const warning = "حساسية من اللاتكس، لا تبدأ";
  // The alerts of one person whose text is exactly the warning.
  const heard = async (person: Person): Promise<Notification[]> =>
    (await clinic.ask(person, "GET", "/notifications")).filter(({ body }: Notification) => body === warning);
  await openAs(page, "reception", `/app/chats?thread=team:${seats.dentist.id}`);
  await isKept(page, "getComms");
  await page.locator("[data-chats-tags-toggle]").click();
  await page.locator("[data-chats-urgent-toggle]").click();
  await cutNetwork(context);
  await page.getByRole("textbox", { name: "اكتب رسالة…" }).fill(warning);
  await page.getByRole("button", { name: "إرسال" }).click();
  await expect(message(page, warning)).toContainText("بانتظار المزامنة");
  await joinNetwork(context);
  await expect.poll(async () => (await heard("dentist")).length).toBe(1);
  // Checked only once the dentist has the alert. Before that, an empty list could just mean that
  // the warning had not been sent yet.
  expect(await heard("owner")).toEqual([]);

  // Ends the receptionist's session, so that the dentist can sign in on the same page.
  await context.clearCookies();
  await openAs(page, "dentist", "/app");
  // The alerts are folded, as they are on a new device.
  const alert = page.locator("[data-role=home-alerts-strip] [data-attn-kind=alert]", { hasText: warning });
  await expect(alert).toContainText(nameOf("reception"));
  // The first press unfolds the alert, and only then is its button to the conversation used.
  await alert.getByRole("button", { name: warning }).click();
  await alert.getByRole("button", { name: "فتح المحادثة" }).click();
  await expect(message(page, warning)).toBeVisible();
  // Opening the conversation is what marks the alert as read. This may take a moment longer than
  // showing the message, hence the polling.
  await expect.poll(async () => (await heard("dentist"))[0]?.readAt).toBeTruthy();
});
