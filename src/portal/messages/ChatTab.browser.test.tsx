/*
 * Draws the chat in a real browser and checks what the patient reads, what the keys do and what
 * stays in view. `Page` keeps the draft, since `ChatTab` hands each change up and shows what it is
 * given. `open` draws it and returns the spy for sending; as that spy does nothing, the text stays
 * in the field afterwards. Messages have their id as their text unless a test says otherwise, so
 * `shown` can find them by their words.
 */
import { type CSSProperties, useState } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { PatientQuery } from "../../data/records/messages.ts";
import type { ClinicBrand } from "../../data/records/portal.ts";
import { texts as arabic } from "../dictionary/ar.ts";
import { texts as english } from "../dictionary/en.ts";
import { ChatTab } from "./ChatTab.tsx";

const BRAND = { nameAr: "عيادة النخلة", nameEn: "Nakhla Dental", timezone: "Asia/Baghdad" } as ClinicBrand;

/**
 * `fields` come last and win. An empty `createdAt` stands for a message that is still on its way.
 */
const message = (id: string, fields: Partial<PatientQuery>): PatientQuery => ({
  id,
  patientId: "patient",
  authorRole: "clinician",
  body: id,
  bodyAr: id,
  status: "answered",
  createdAt: "2025-03-09T21:30:00.000Z",
  replyTo: null,
  ...fields,
});

/**
 * The strip left free below the page, as for a navigation. A keyboard covers this part first, so
 * the page has to give up less than the keyboard's height.
 */
const NAV = 60;

type PageProps = { queries?: PatientQuery[]; isAr?: boolean };

function Page({ queries = [], isAr = false, onSend }: PageProps & { onSend: () => void }) {
  const [chatDraft, onChatDraft] = useState("");
  return (
    <div style={{ position: "fixed", inset: `0 0 ${NAV}px` }}>
      <ChatTab
        {...{ isAr, queries, chatDraft, onChatDraft, onSend }}
        t={isAr ? arabic : english}
        brand={BRAND}
        chatSending={false}
        wasSent={false}
      />
    </div>
  );
}

async function open(props: PageProps = {}) {
  const onSend = vi.fn();
  await render(<Page {...props} onSend={onSend} />);
  return onSend;
}

const field = page.getByRole("textbox", { name: "Write a message…" });
const typed = () => (field.element() as HTMLTextAreaElement).value;

/**
 * `textContent` puts no spaces between elements, so name, quote, text and time run together in
 * what the tests expect.
 */
const shown = (id: string) => document.querySelector(`[data-msg-id="${id}"]`)?.textContent;

test("messages say who wrote them, when by the clinic's clocks, and what they answer", async () => {
  await open({
    queries: [
      message("May I eat?", { authorRole: "patient" }),
      message("Yes", { replyTo: "May I eat?" }),
      message("And now?", { replyTo: "a message that is gone", body: "", bodyAr: "والآن؟" }),
      message("Thanks", { authorRole: "patient", createdAt: "" }),
    ],
  });
  // The record says 21:30 UTC on 9 March. Baghdad is three hours ahead, so there it is already the
  // next day.
  const time = "10 Mar 2025 · 00:30";
  expect(shown("May I eat?")).toBe(`YouMay I eat?${time}`);
  expect(shown("Yes")).toBe(`Nakhla DentalIn reply to · YouMay I eat?Yes${time}`);
  // Better in Arabic than an empty bubble.
  expect(shown("And now?")).toBe(`Nakhla DentalIn reply to · Quoted messageQuoted messageوالآن؟${time}`);
  expect(shown("Thanks")).toBe("YouThanksSending…");
});

test("in Arabic, messages that were written in English run from left to right", async () => {
  await open({ isAr: true, queries: [message("1", { body: "Yes", bodyAr: "" })] });
  const text = page.getByText("Yes");
  await expect.element(text).toHaveAttribute("lang", "en");
  await expect.element(text).toHaveAttribute("dir", "ltr");
  expect(shown("1")).toMatch(/^عيادة النخلة/);
});

test("Enter sends what is written, and nothing but spaces is never sent", async () => {
  const onSend = await open();
  // The two spaces stay in the field, which is why the next lines expect them before "Hi".
  await userEvent.type(field, "  {Enter}");
  expect(onSend).not.toHaveBeenCalled();
  expect(typed()).toBe("  ");
  // Enter with Shift neither sends nor adds a line break.
  await userEvent.type(field, "Hi{Shift>}{Enter}{/Shift}");
  expect(typed()).toBe("  Hi");
  expect(onSend).not.toHaveBeenCalled();
  await userEvent.type(field, "{Enter}");
  expect(onSend).toHaveBeenCalledOnce();
});

test("the field says near its end how much it takes, and then takes no more", async () => {
  await open();
  // Puts the letters in at the cursor in one go, as pasting does, so the field must have the focus
  // first.
  const insert = (count: number) => document.execCommand("insertText", false, "ب".repeat(count));
  await field.click();
  // Leaves 110 letters, just more than the 100 from which the field begins to count.
  insert(1890);
  await expect.poll(typed).toHaveLength(1890);
  await expect.element(page.getByText("Letters left")).not.toBeInTheDocument();
  insert(80);
  await expect.element(page.getByText("Letters left: 30")).toBeVisible();
  // Only 30 of these 50 still fit after 1970; the rest is dropped.
  insert(50);
  await expect.element(page.getByText("Letters left: 0")).toBeVisible();
  // The field is full: neither an inserted letter nor a typed one may get in.
  insert(1);
  await userEvent.type(field, "ب");
  expect(typed()).toHaveLength(2000);
});

const thirtyMessages = Array.from({ length: 30 }, (_, index) => message(`Message ${index}`, {}));
const newest = () => page.getByText("Message 29").element().getBoundingClientRect();
const fieldBox = () => field.element().getBoundingClientRect();

test("neither a phone's keyboard nor a card over the page's end hides the field or the newest message", async () => {
  await page.viewport(390, 800);
  const [keyboard, card] = [320, 220];
  let height = 800;
  // The getter reads `height` at each call, so lowering the variable and sending a resize acts as
  // a keyboard that opens. The spy sits on a prototype that the whole page shares, hence the
  // restoring at the end.
  vi.spyOn(VisualViewport.prototype, "height", "get").mockImplementation(() => height);
  onTestFinished(() => void vi.restoreAllMocks());
  await render(
    <div style={{ "--covered": `${card}px` } as CSSProperties}>
      <Page queries={thirtyMessages} onSend={vi.fn()} />
    </div>,
  );
  // Proves the starting point: the field reaches below 480, where the keyboard will begin, so it
  // has to move for the later checks to pass.
  expect(fieldBox().bottom).toBeGreaterThan(800 - keyboard);
  expect(newest().bottom).toBeLessThanOrEqual(fieldBox().top - card);

  height -= keyboard;
  window.visualViewport?.dispatchEvent(new Event("resize"));
  await expect.poll(() => Math.round(fieldBox().bottom)).toBeLessThanOrEqual(800 - keyboard);
  // The keyboard lies over the card too.
  expect(newest().bottom).toBeLessThanOrEqual(fieldBox().top);
  // The room for the card must not be added to that for the keyboard: the newest message ends less
  // than 110px above the field.
  expect(newest().bottom).toBeGreaterThan(fieldBox().top - card / 2);
});
