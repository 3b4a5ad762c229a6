/*
 * Puts staff rows on the page in two lists and moves a real pointer over them, comparing the
 * computed background. The colours the test needs are set on the root element first.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { STAFF_ROW_CLASS, StaffRowStyle, staffRowBox } from "./staff-row.tsx";

/**
 * Each list brings its own `StaffRowStyle`, yet the test expects a single style element.
 * `aria-disabled` alone doesn't stop a button from being hovered.
 */
const List = ({ names }: { names: string[] }) => (
  <div>
    <StaffRowStyle />
    {names.map((name) => (
      <button
        key={name}
        type="button"
        className={STAFF_ROW_CLASS}
        style={staffRowBox("compact", false)}
        aria-disabled={name === "closed"}
      >
        {name}
      </button>
    ))}
  </div>
);

const ground = (name: string) => getComputedStyle(page.getByText(name).element()).backgroundColor;
/**
 * How browsers report a background that is fully transparent.
 */
const NONE = "rgba(0, 0, 0, 0)";

test("a row shows that it can be pressed, unless it is disabled", async () => {
  document.documentElement.style.setProperty("--cta", "#1257c6");
  document.documentElement.style.setProperty("--card-bg", "#fff");
  await render(
    <>
      <List names={["open", "closed"]} />
      <List names={["other"]} />
    </>,
  );
  expect(document.querySelectorAll("style[data-href='ui2-staff-row']")).toHaveLength(1);
  expect(page.getByText("open").element().getBoundingClientRect().height).toBeGreaterThanOrEqual(44);
  await userEvent.hover(page.getByText("open"));
  await expect.poll(() => ground("open")).not.toBe(NONE);
  // Moving to "closed" also takes the pointer off "open", whose background has to go again.
  await userEvent.hover(page.getByText("closed"));
  await expect.poll(() => ground("open")).toBe(NONE);
  expect(ground("closed")).toBe(NONE);
});
