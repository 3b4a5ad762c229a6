/*
 * Checks in a real browser that a very long text is cut to its first 2000 characters in the
 * bubble, the quote, the announcement and the reply bar. The first test needs a whole conversation
 * of limited height, because opening the rest corrects the scroll position of the area around the
 * message.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { ReplyBar } from "./Composer.tsx";
import { Conversation } from "./Conversation.tsx";
import { Message, Quote } from "./Message.tsx";

/**
 * The numbers make the words differ, so a piece from the wrong place can't pass. 3000 words come
 * to 25889 characters.
 */
const words = (count: number) => Array.from({ length: count }, (_, index) => `كلمة${index}`).join(" ");

test("a very long message shows its beginning, and the rest below it for whoever wants more", async () => {
  const text = words(3000);
  const lines = [{ id: "1", text }];
  const draw = (messages: typeof lines) => (
    <div dir="rtl" style={{ display: "flex", height: 400 }}>
      <Conversation messages={messages} announce={(line) => line.text} empty="" toNewest="Newest">
        {(line) => (
          <Message
            text={line.text}
            more="More"
            note="09:05"
            quote={<Quote who="" missing="" text={text} />}
          />
        )}
      </Conversation>
    </div>
  );
  const view = await render(draw(lines));
  const message = document.querySelector("li p") as HTMLElement;
  const shown = () => message.textContent ?? "";
  expect(shown()).toBe(`${text.slice(0, 2000)}…`);
  // The quote ends without the "…" that the bubble adds.
  expect(document.querySelector("[data-msg-quote]")?.textContent).toBe(text.slice(0, 2000));

  await userEvent.tab();
  await expect.element(page.getByRole("button", { name: "More" })).toHaveFocus();
  const top = message.getBoundingClientRect().top;
  await userEvent.keyboard("{Enter}");
  expect(shown()).toBe(text);
  // Zero digits allow a shift of less than half a pixel.
  expect(message.getBoundingClientRect().top).toBeCloseTo(top, 0);
  expect(document.activeElement?.textContent).toBe(text.slice(2000));

  await view.rerender(draw([...lines, { id: "2", text }]));
  // Waits for the announcement first, since the length below is read only once.
  await expect.element(page.getByRole("status")).toMatchTextContent(/^كلمة0 .{1900}/);
  expect(page.getByRole("status").element().textContent).toHaveLength(2000);
});

test("the message that is being answered shows only its beginning too", async () => {
  await render(<ReplyBar label="" who="" text={words(3000)} cancelLabel="Cancel" onCancel={() => {}} />);
  expect(document.querySelector("[data-reply-bar] span")?.textContent).toHaveLength(2000);
});
