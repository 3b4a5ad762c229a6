/*
 * Renders buttons of 20 pixels in a real browser and measures them before and after the root gets
 * data-phone. The button outside the chats screen shows that the larger size stays within that
 * screen.
 */
import { afterEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import "./touch.css";

const root = document.documentElement;
// The root element outlives what a test renders, so the attribute would carry over into the next
// test.
afterEach(() => root.removeAttribute("data-phone"));

const heightOf = (name: string) =>
  page.getByRole("button", { name }).element().getBoundingClientRect().height;
const small = { height: 20, border: 0, padding: 0 };

test("on phones the buttons of the chats screen are large enough for a finger, the small reply button by an area above it", async () => {
  await render(
    <>
      <main data-chats-screen="">
        <button type="button" style={small}>
          send
        </button>
        <p style={{ height: 60 }}>message</p>
        <button type="button" style={{ ...small, display: "block" }} data-msg-reply="">
          reply
        </button>
        <p>next message</p>
      </main>
      <button type="button" style={small}>
        elsewhere
      </button>
    </>,
  );
  expect(heightOf("send")).toBe(20);
  root.setAttribute("data-phone", "");
  expect(["send", "reply", "elsewhere"].map(heightOf)).toEqual([44, 20, 20]);

  const reply = page.getByRole("button", { name: "reply" }).element();
  const { left, top, bottom } = reply.getBoundingClientRect();
  // The reply button still measures 20, so its larger area shows only by hit testing: 21 above, 20
  // and 3 below make 44, and 5 below is outside.
  const pressed = [top - 21, bottom + 3, bottom + 5].map(
    (y) => document.elementFromPoint(left + 5, y) === reply,
  );
  expect(pressed).toEqual([true, true, false]);
});
