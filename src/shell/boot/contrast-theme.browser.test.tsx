/*
 * Renders chosen and unchosen controls under emulated forced colours with the global stylesheet,
 * and compares their computed styles with the theme's own colours. Inline styles play the part of
 * what components set, so the tests show what is left of them. The last test renders nothing: it
 * parses the source text of the stylesheets and looks for small round elements.
 */
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { showContrastTheme } from "./contrast-theme-fixture.ts";
import "./global.css";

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

/**
 * React leaves out an attribute whose value is undefined, so the unchosen set also covers a
 * missing `aria-current`. The label carries no mark of its own: its state comes from the radio
 * input inside.
 */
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

test.each(["light", "dark"] as const)(
  "in a %s contrast theme people see what is chosen, and can read it",
  async (scheme) => {
    await showContrastTheme(scheme);
    const { container } = await render(
      <>
        <i style={{ forcedColorAdjust: "none", background: "Highlight", color: "HighlightText" }} />
        <Choices isOn />
        <Choices isOn={false} />
      </>,
    );
    const looks = (selector: string, property: "color" | "backgroundColor") =>
      [...container.querySelectorAll(selector)].map((part) => getComputedStyle(part)[property]);
    // The `i` opts out of forced colours and names the system colours itself, so it yields the
    // emulated theme's real values to compare with.
    const [highlight] = looks("i", "backgroundColor");
    const [highlightText] = looks("i", "color");
    // Five marked buttons and one label make 6 chosen elements; with a `span` and a `b` in each,
    // that is 12 texts. Their own ground has to be transparent, or it would cover the highlight
    // behind the words.
    expect(looks("i + section > *", "backgroundColor")).toEqual(Array(6).fill(highlight));
    expect(looks("section + section > *", "backgroundColor")).not.toContain(highlight);
    expect(looks("i + section :is(span, b)", "color")).toEqual(Array(12).fill(highlightText));
    expect(looks("i + section :is(span, b)", "backgroundColor")).toEqual(Array(12).fill("rgba(0, 0, 0, 0)"));
  },
);

test("colour samples keep their colours, also on what is chosen, and icons have that of their text", async () => {
  await showContrastTheme();
  const { container } = await render(
    ["false", "true"].map((isOn) => (
      <button key={isOn} type="button" aria-pressed={isOn === "true"}>
        <span className="colour-sample" style={{ background: "rgb(1, 2, 3)" }}>
          <i style={{ background: "rgb(4, 5, 6)" }} />
        </span>
        <svg className="icon" style={{ color: "#1257c6", stroke: "#1257c6" }} />
        Text
      </button>
    )),
  );
  for (const button of container.querySelectorAll("button")) {
    const looks = [...button.querySelectorAll("span, i, svg")].map((part) => getComputedStyle(part));
    expect(looks.slice(0, 2).map((look) => look.backgroundColor)).toEqual(["rgb(1, 2, 3)", "rgb(4, 5, 6)"]);
    const { color } = getComputedStyle(button);
    expect(looks[2]).toMatchObject({ color, stroke: color });
  }
});

const SHEETS = import.meta.glob<string>("/src/**/*.css", { query: "?raw", import: "default", eager: true });

/**
 * Goes down into rules that hold others, such as media queries, so that dots styled inside them
 * are found too.
 */
const rulesOf = (rules: CSSRuleList): CSSStyleRule[] =>
  [...rules].flatMap((rule) => [
    ...(rule instanceof CSSStyleRule ? [rule] : []),
    ...("cssRules" in rule ? rulesOf(rule.cssRules as CSSRuleList) : []),
  ]);

test("dots keep their colour, because there is nothing else to see of them", () => {
  const dots = Object.entries(SHEETS).flatMap(([file, text]) => {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(text);
    // A rule without a width parses to NaN, which fails the comparison, so it drops out.
    return rulesOf(sheet.cssRules)
      .filter(({ style }) => style.borderRadius === "50%" && Number.parseFloat(style.width) <= 12)
      .filter(({ style }) => style.background)
      .map(({ selectorText, style }) => [file, selectorText, style.getPropertyValue("forced-color-adjust")]);
  });
  // Without this, a search that finds nothing would let the next check pass.
  expect(dots.length).toBeGreaterThan(15);
  expect(dots.filter(([, , adjust]) => adjust !== "none")).toEqual([]);
});
