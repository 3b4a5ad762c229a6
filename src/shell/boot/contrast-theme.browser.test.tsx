import { afterEach, expect, test } from "vitest";
import { cdp } from "vitest/browser";
import { render } from "vitest-browser-react";
import "./global.css";

const showAs = (forced: string, scheme = "") =>
  cdp().send("Emulation.setEmulatedMedia", {
    features: [
      { name: "forced-colors", value: forced },
      { name: "prefers-color-scheme", value: scheme },
    ],
  });
afterEach(() => showAs(""));

/** The value of each mark on what is chosen, and on what isn't. */
const MARKS = [
  ["aria-pressed", "true", "false"],
  ["aria-selected", "true", "false"],
  ["aria-checked", "true", "false"],
  ["aria-current", "true", undefined],
  ["aria-current", "page", "date"],
] as const;

/** Components give everything a ground and a colour of its own. */
const LOOK = { background: "#1257c6", color: "#fff" };
const Words = () => (
  <span style={{ background: "#fff", color: "#16241f" }}>
    Male <b style={{ color: "#aa3626" }}>1</b>
  </span>
);

const Choices = ({ isOn }: { isOn: boolean }) => (
  <section>
    {MARKS.map(([mark, on, off]) => (
      <button key={on + mark} type="button" style={LOOK} {...{ [mark]: isOn ? on : off }}>
        <Words />
      </button>
    ))}
    <label style={LOOK}>
      <input className="drawn-radio" type="radio" checked={isOn} readOnly />
      <Words />
    </label>
  </section>
);

test.each(["light", "dark"])(
  "in a %s contrast theme people see what is chosen, and can read it",
  async (scheme) => {
    await showAs("active", scheme);
    const { container } = await render(
      <>
        <i style={{ forcedColorAdjust: "none", background: "Highlight", color: "HighlightText" }} />
        <Choices isOn />
        <Choices isOn={false} />
      </>,
    );
    const looks = (selector: string, property: "color" | "backgroundColor") =>
      [...container.querySelectorAll(selector)].map((part) => getComputedStyle(part)[property]);
    const [highlight] = looks("i", "backgroundColor");
    const [highlightText] = looks("i", "color");
    expect(looks("i + section > *", "backgroundColor")).toEqual(Array(6).fill(highlight));
    expect(looks("section + section > *", "backgroundColor")).not.toContain(highlight);
    expect(looks("i + section :is(span, b)", "color")).toEqual(Array(12).fill(highlightText));
    expect(looks("i + section :is(span, b)", "backgroundColor")).toEqual(Array(12).fill("rgba(0, 0, 0, 0)"));
  },
);
