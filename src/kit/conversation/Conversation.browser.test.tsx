/*
 * Runs the conversation in a real browser, because what it draws and where it stands depend on
 * real layout and scrolling. `open` mounts it 400 pixels high and returns the scroll area, the
 * `onSeen` mock and ways to jump and to add messages. Several tests note a row's place, cause rows
 * to be added, and check that the row has not moved.
 */
import { createRef } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Composer } from "./Composer.tsx";
import { Conversation, type ConversationHandle } from "./Conversation.tsx";

type Line = { id: string };

/**
 * The number in the id also sets the row's height: m0 gets 40 pixels, m1 60, m2 80, and m3 40
 * again.
 */
const lines = (count: number): Line[] => Array.from({ length: count }, (_, index) => ({ id: `m${index}` }));

async function open(count: number) {
  const handle = createRef<ConversationHandle>();
  const onSeen = vi.fn();
  const draw = (messages: Line[]) => (
    <div style={{ display: "flex", height: 400 }}>
      <Conversation
        ref={handle}
        messages={messages}
        announce={({ id }) => `New: ${id}`}
        empty="Nothing yet"
        toNewest="Newest"
        onSeen={onSeen}
      >
        {/* Of different heights, as messages are. */}
        {({ id }) => <p style={{ height: 40 + (Number(id.slice(1)) % 3) * 20 }}>{id}</p>}
      </Conversation>
    </div>
  );
  const view = await render(draw(lines(count)));
  const area = document.querySelector("[data-conv-scroll]") as HTMLElement;
  return {
    area,
    onSeen,
    jumpTo: (id: string) => handle.current?.jumpTo(id),
    // Draws into the same mounted conversation, so its scroll position and window of messages
    // carry over.
    grow: (to: number) => view.rerender(draw(lines(to))),
  };
}

const row = (id: string) => document.querySelector(`[data-msg-id="${id}"]`) as HTMLElement;
const top = (id: string) => Math.round(row(id).getBoundingClientRect().top);
const drawn = () => document.querySelectorAll("[data-msg-id]").length;

test("a long conversation opens at its newest message, and older ones come without moving what somebody reads", async () => {
  const { area } = await open(5000);
  await expect.element(page.getByText("m4999", { exact: true })).toBeInViewport();
  const atFirst = drawn();
  expect(atFirst).toBeLessThan(100);

  const oldest = document.querySelector("[data-msg-id]")?.getAttribute("data-msg-id") ?? "";
  // Brings the upper end of the drawn rows near, which makes the window grow upwards.
  row(oldest).scrollIntoView({ block: "start" });
  const before = top(oldest);
  await expect.poll(drawn).toBeGreaterThan(atFirst);
  expect(top(oldest)).toBe(before);
  // The position counts from the bottom: 0 is the newest end, and further up is negative.
  expect(area.scrollTop).toBeLessThan(0);
});

test("it follows new messages at its end, and stays where somebody reads further up", async () => {
  const { area, grow } = await open(60);
  await grow(61);
  await expect.element(page.getByText("m60", { exact: true })).toBeInViewport();
  await expect.element(page.getByRole("status")).toMatchTextContent("New: m60");

  // Well beyond the 40 pixels within which somebody still follows new messages, so m61 and m62
  // must not move m50.
  area.scrollTop = -500;
  const before = top("m50");
  await grow(63);
  expect(top("m50")).toBe(before);
  await expect.element(page.getByRole("status")).toMatchTextContent("New: m61 New: m62");
});

test("the newest message is seen when it has been in view for a while", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const { area, grow, onSeen } = await open(60);
  // Each poll moves the faked clock on by half a second, so the test need not know how long the
  // wait is.
  const isSeen = () => {
    vi.advanceTimersByTime(500);
    return onSeen.mock.calls.length > 0;
  };
  await expect.poll(isSeen).toBe(true);

  area.scrollTop = -500;
  // With no timeout pending, nothing begun at the newest end can still call `onSeen` after the
  // mock is cleared.
  await expect.poll(() => vi.getTimerCount()).toBe(0);
  onSeen.mockClear();
  await grow(61);
  vi.advanceTimersByTime(60_000);
  expect(onSeen).not.toHaveBeenCalled();
  area.scrollTop = 0;
  await expect.poll(isSeen).toBe(true);
});

test("a quote leads far back to its message, without thousands in between, and a button back to the newest", async () => {
  const { area, jumpTo } = await open(5000);
  // m12 is not drawn yet; the jump first moves the window there and then scrolls without
  // animation.
  jumpTo("m12");
  await expect.element(row("m12")).toBeInViewport();
  await expect.element(row("m12")).toHaveAttribute("data-msg-highlight");
  await expect.element(row("m12")).not.toHaveAttribute("data-msg-highlight");

  const last = [...document.querySelectorAll("[data-msg-id]")].at(-1)?.getAttribute("data-msg-id") ?? "";
  // Here 0 is only the end of the drawn rows, not the newest message. Coming near it adds newer
  // rows below.
  area.scrollTop = 0;
  const before = top(last);
  await expect.poll(() => row(last).nextElementSibling).not.toBeNull();
  // Rows added below would push this one up, so the conversation has to correct its scroll
  // position, even this close to the end.
  expect(top(last)).toBe(before);
  expect(drawn()).toBeLessThan(200);

  await page.getByRole("button", { name: "Newest" }).click();
  await expect.element(page.getByText("m4999", { exact: true })).toBeInViewport();
  await expect.element(page.getByRole("button", { name: "Newest" })).not.toBeInTheDocument();
});

// The input starts at least 300 pixels down in a box of 200, and `clip` keeps that box from
// scrolling. Focus can bring the input into view only if something inside the box scrolls.
test("where a phone's keyboard leaves little room, everything under the field can still be reached", async () => {
  await render(
    <div style={{ display: "flex", flexDirection: "column", height: 200, overflow: "clip" }}>
      <Conversation messages={lines(3)} announce={() => ""} empty="" toNewest="Newest">
        {({ id }) => id}
      </Conversation>
      <Composer
        {...{
          value: "",
          onChange() {},
          onSend() {},
          placeholder: "Message",
          sendLabel: "Send",
          sendMark: {},
        }}
        panel={<input aria-label="Patient" style={{ marginTop: 300 }} />}
      />
    </div>,
  );
  const field = page.getByRole("textbox", { name: "Patient" });
  (field.element() as HTMLElement).focus();
  await expect.element(field).toBeInViewport({ ratio: 0.9 });
});
