/*
 * Runs the palette in a real browser, because its behaviour depends on focus, selection, undo and
 * layout. `open` renders fields inside the provider with the popover beside them; the tests then
 * press and type like a user, and read back either the text that reached React state or the
 * rectangle of the panel. `speak` has to run before a render, since it builds the staff context
 * that `inWorkspace` reads. Places, sizes and the numbering live in `localStorage`, which is
 * emptied before each test.
 */
import { type ReactNode, StrictMode, useState } from "react";
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { GLYPH_CATEGORIES } from "../../../data/tables/glyphs.ts";
import "../../../shell/boot/global.css";
import { AutoGrowTextarea } from "../../../kit/AutoGrowTextarea.tsx";
import { closeUppermost } from "../../../kit/layers/close-uppermost.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { loadTexts, STR } from "../dictionary/dictionary.ts";
import { type StaffContext, StaffContextProvider } from "../staff-context.tsx";
import { GlyphButton } from "./GlyphButton.tsx";
import { GlyphPalettePopover } from "./GlyphPalettePopover.tsx";
import { GlyphProvider } from "./GlyphProvider.tsx";
import { glyphField } from "./glyph-field.ts";

const showToast = vi.fn();
/**
 * The staff object below has no `showToast` of its own; this nested shape is the way by which the
 * mock gets into the context.
 */
const stores = { toast: { toastsOfForm: () => ({ showToast }) } };
/**
 * `inWorkspace` reads this when it is called, so a change of language shows only after another
 * render.
 */
let staff: StaffContext;
const db = { getGlyphCategories: vi.fn() };

/**
 * Sets the direction of the document as well as the texts, because the layout and the resize
 * corner depend on it.
 */
function speak(lang: "ar" | "en"): void {
  document.documentElement.lang = lang;
  document.documentElement.dir = lang === "ar" ? "rtl" : "ltr";
  staff = { lang, isAr: lang === "ar", t: STR[lang], db, stores } as unknown as StaffContext;
}

// `speak` takes its texts from `STR`, so both languages have to be loaded before the first
// `beforeEach`.
beforeAll(() => Promise.all([loadTexts("ar"), loadTexts("en")]));

beforeEach(async () => {
  localStorage.clear();
  // The pixel numbers in the tests follow from this window: a panel 316 wide stands in the middle
  // at (1000 - 316) / 2 = 342.
  await page.viewport(1000, 800);
  // Set again for each test, because one of them makes the loading fail. The clone keeps a change
  // to the list in one test out of the next.
  db.getGlyphCategories.mockImplementation(async () => structuredClone([...GLYPH_CATEGORIES]));
  speak("en");
});

afterEach(() => vi.restoreAllMocks());

/** As on the screens, what is typed goes through React state. */
function Field({ id, text = "", ...rest }: { id: string; text?: string; readOnly?: boolean }) {
  // The `output` below shows this state and not the DOM value, so a symbol that is written without
  // React noticing makes the test fail.
  const [value, setValue] = useState(text);
  return (
    <p>
      <textarea
        aria-label={id}
        value={value}
        onChange={(event) => setValue(event.target.value)}
        {...glyphField(id)}
        {...rest}
      />
      <output aria-label={`Kept of ${id}`}>{value}</output>
      <GlyphButton field={id} />
    </p>
  );
}

/** A field that grows with its text, with room above and below. */
function AutoGrow({ id }: { id: string }) {
  const [value, setValue] = useState("");
  return (
    <div style={{ paddingBlock: 300 }}>
      <GlyphButton field={id} />
      <AutoGrowTextarea
        aria-label={id}
        style={{ width: "100%", lineHeight: "20px" }}
        value={value}
        onChange={(event) => setValue(event.target.value)}
        {...glyphField(id)}
      />
    </div>
  );
}

/**
 * StrictMode mounts effects twice in development, so the listeners of `watchPage` are also removed
 * and added again. The narrow `main` ends left of x = 326 and 342, where the panel stands in the
 * size test, so the field doesn't push it away there.
 */
const inWorkspace = (children: ReactNode) => (
  <StrictMode>
    <StaffContextProvider value={staff}>
      <GlyphProvider>
        <div data-app-root="">
          <header data-role="app-header" style={{ height: 55.5 }} />
          <main style={{ width: 300 }}>{children}</main>
          <GlyphPalettePopover />
        </div>
      </GlyphProvider>
    </StaffContextProvider>
  </StrictMode>
);
const open = (children: ReactNode) => render(inWorkspace(children));

const field = (name: string) => page.getByRole("textbox", { name, exact: true });
/**
 * An `output` element has the role `status`, which is how the kept text is found.
 */
const kept = (name: string) => page.getByRole("status", { name: `Kept of ${name}`, exact: true });
const symbolButton = (nth = 0) => page.getByRole("button", { name: "Insert clinical symbol" }).nth(nth);
const palette = page.getByRole("dialog", { name: /Clinical symbols|الرموز السريرية/ });
/**
 * A name can occur on more than one key, so the first is taken.
 */
const key = (name: string) => palette.getByRole("button", { name, exact: true }).first();
const select = (name: string, from: number, to = from) =>
  (field(name).element() as HTMLTextAreaElement).setSelectionRange(from, to);

test("symbols are inserted at the cursor one after another, and can be undone like typed text", async () => {
  await open(<Field id="notes" />);
  await userEvent.type(field("notes"), "caries on today");
  // "caries on" has 9 characters, so the symbols go in right after it. Each insertion has to leave
  // the cursor behind its text, or "18", "U" and "!" would come out in another order.
  select("notes", 9);
  await symbolButton().click();
  await key("FDI 18").click();
  await key("Upper jaw").click();
  await userEvent.keyboard("!");
  await expect.element(kept("notes")).toMatchTextContent("caries on18U! today");
  // Selects "caries", which the next symbol replaces instead of being put before it.
  select("notes", 0, 6);
  await key("Lower jaw").click();
  await expect.element(kept("notes")).toMatchTextContent("L on18U! today");
  await userEvent.keyboard("{Control>}z{/Control}");
  await expect.element(kept("notes")).toMatchTextContent("caries on18U! today");
  // The first undo brought back the replaced word; these three take away "!", "U" and "18", one
  // step each.
  await userEvent.keyboard("{Control>}zzz{/Control}");
  await expect.element(kept("notes")).toMatchTextContent("caries on today");
});

test("symbols are also inserted where `execCommand` does nothing", async () => {
  // A false result sends `insertAtCursor` on to `writeInto`, which sets the value and moves the
  // cursor itself: from 1 to 3 after "18", and to 4 after "U", where "!" is then typed.
  vi.spyOn(document, "execCommand").mockReturnValue(false);
  await open(<Field id="notes" text="ab" />);
  await field("notes").click();
  select("notes", 1);
  await symbolButton().click();
  await key("FDI 18").click();
  await key("Upper jaw").click();
  await userEvent.keyboard("!");
  await expect.element(kept("notes")).toMatchTextContent("a18U!b");
});

// Real composition events are sent through the browser's debugging protocol, as `userEvent` types
// finished letters. If "upper" were still being composed after the symbol, the "x" would replace
// it; setting the value ends the word, so "x" starts a new one.
test("a symbol doesn't change the word that the keyboard is still composing", async () => {
  const compose = (text: string) =>
    cdp().send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });
  await open(<Field id="notes" />);
  await field("notes").click();
  await compose("upper");
  await symbolButton().click();
  await key("FDI 18").click();
  await compose("x");
  await expect.element(kept("notes")).toMatchTextContent("upper18x");
});

test("the field keeps the focus wherever the palette is pressed", async () => {
  await open(<Field id="notes" />);
  await field("notes").click();
  // One listener covers all the presses below: keys, tabs, the numbering switch, plain text, the
  // resize corner and Close. A single blur would make a phone's keyboard go away.
  const lost = vi.fn();
  field("notes").element().addEventListener("blur", lost);
  await symbolButton().click();
  for (const name of ["Move palette", "Caries", "Universal", "Universal 9"]) {
    await palette.getByRole("tab", { name: "Conditions" }).click();
    await key(name).click();
  }
  await palette.getByText("Inserts at the text cursor").click();
  await palette.getByRole("separator").click();
  await key("Close").click();
  await expect.element(palette).not.toBeInTheDocument();
  expect(lost).not.toHaveBeenCalled();
});

test("works with the keyboard alone, and Escape leads back to the field without discarding its text", async () => {
  const discard = vi.fn();
  await open(
    // biome-ignore lint/a11y/noStaticElementInteractions: stands in for an editor that Escape closes
    <div onKeyDown={({ key }) => key === "Escape" && discard()}>
      <Field id="notes" />
    </div>,
  );
  await userEvent.type(field("notes"), "ab{ArrowLeft}");
  // Enter on the button gives a click with `detail` 0, which is how `openGlyph` knows the keyboard
  // and moves the focus to the first key.
  await userEvent.keyboard("{Tab}{Enter}");
  await expect.element(key("Upper jaw")).toHaveFocus();
  await userEvent.keyboard("{Enter}{ArrowRight}{Enter}"); // to "Lower jaw" beside it
  // The focus goes to the field and back to the key with each symbol, so the arrows carry on from
  // the last key pressed.
  await userEvent.keyboard("{ArrowDown}{ArrowDown}{ArrowDown}{ArrowLeft}{Enter}"); // to the lower teeth
  await expect.element(kept("notes")).toMatchTextContent("aUL33b");
  await userEvent.keyboard("{Escape}");
  await expect.element(palette).not.toBeInTheDocument();
  await expect.element(field("notes")).toHaveFocus();
  // "!" lands after "33", which shows that the cursor was kept. Four undos then remove "!", "33",
  // "L" and "U".
  await userEvent.keyboard("!{Control>}zzzz{/Control}");
  await expect.element(kept("notes")).toMatchTextContent("ab");
  // The editor around the field would get Escape by bubbling; `pressEscape` catches it on the
  // window in the capture phase and stops it there.
  expect(discard).not.toHaveBeenCalled();
});

// The two ways of closing take different paths: Escape is a key event, while `closeUppermost` is
// called directly. Both must leave the dialog's own `onClose` uncalled.
test.each([
  ["Escape", () => userEvent.keyboard("{Escape}")],
  ["a phone's back button", closeUppermost],
])("works in a dialog, and %s closes only the palette", async (_, closePalette) => {
  const close = vi.fn();
  await open(
    <Layer kind="dialog" aria-label="Visit" onClose={close}>
      <Field id="notes" />
    </Layer>,
  );
  await userEvent.type(field("notes"), "a{Tab}{Enter}");
  await expect.element(key("Upper jaw")).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  await key("FDI 18").click();
  await expect.element(kept("notes")).toMatchTextContent("aU18");
  await closePalette();
  await expect.element(field("notes")).toHaveFocus();
  expect(close).not.toHaveBeenCalled();
});

test("writes into the field that has the focus, else into the one whose button was pressed", async () => {
  // Quotes, a bracket and a backslash would break the attribute selector in `findGlyphField` if
  // the id weren't escaped.
  const odd = 'plan:"1"]\\2';
  await open(
    <>
      <Field id="edit" />
      <Field id={odd} text="crown" />
    </>,
  );
  await symbolButton(1).click();
  await key("FDI 18").click();
  await expect.element(kept(odd)).toMatchTextContent("crown18"); // it never had the focus, so the symbol goes to its end
  // Focusing "edit" makes it the palette's field, so 17 goes there although the palette was opened
  // from the other one.
  await field("edit").click(); // leaves the palette open
  await key("FDI 17").click();
  await symbolButton(1).click();
  await expect.element(palette).not.toBeInTheDocument();
  // "edit" still has the focus, and a focused clinical field wins over the button's own field. So
  // 16 follows 17 in "edit", and the other keeps "crown18".
  await symbolButton(1).click();
  await key("FDI 16").click();
  await expect.element(kept("edit")).toMatchTextContent("1716");
  await expect.element(kept(odd)).toMatchTextContent("crown18");
});

test("a press outside closes the palette, except in a text field, even one that takes no symbols", async () => {
  await open(
    <>
      <Field id="notes" />
      <input type="number" aria-label="Age" />
      <input type="password" aria-label="Password" />
      <div contentEditable="true" suppressContentEditableWarning>
        Dear
      </div>
      <input type="checkbox" aria-label="Urgent" />
      <p>Beside</p>
    </>,
  );
  await field("notes").click();
  await symbolButton().click();
  // None of these is a clinical field, so "notes" stays the target while the focus is elsewhere.
  // Typing through `execCommand` would put the "U" into the focused element, as "Dear" would show;
  // the value of "notes" is set directly instead.
  for (const other of [page.getByLabelText("Age"), page.getByLabelText("Password"), page.getByText("Dear")]) {
    await other.click();
    await key("Upper jaw").click();
    await expect.element(other).toHaveFocus();
  }
  await expect.element(kept("notes")).toMatchTextContent("UUU");
  await expect.element(page.getByText("Dear")).toMatchTextContent("Dear");
  for (const outside of [page.getByRole("checkbox"), page.getByText("Beside")]) {
    await outside.click();
    await expect.element(palette).not.toBeInTheDocument();
    // Opens the palette again, so that the next press outside has something to close.
    await symbolButton().click();
    await expect.element(palette).toBeVisible();
  }
});

test("shows a message when there is no field to write into", async () => {
  const { rerender } = await open(null);
  const show = (children: ReactNode) => rerender(inWorkspace(children));
  await show(<Field id="notes" text="ab" />);
  await field("notes").click();
  await symbolButton().click();
  // The field is still on the page but no longer matches `:read-write`, so `insert` returns false
  // and the text stays as it was.
  await show(<Field id="notes" text="ab" readOnly />); // as while it is being saved
  await key("Upper jaw").click();
  expect(showToast).toHaveBeenCalledExactlyOnceWith("Click into a clinical field first");
  await expect.element(kept("notes")).toMatchTextContent(/^ab$/);

  speak("ar");
  // Now the field is gone altogether while the palette stays open. The message follows the new
  // language, and Escape has to close without a field to return to.
  await show(null);
  await palette.getByRole("button", { name: "الفك العلوي" }).first().click();
  expect(showToast).toHaveBeenLastCalledWith("انقر داخل حقل سريري أولاً");
  await userEvent.keyboard("{Escape}");
  await expect.element(palette).not.toBeInTheDocument();
});

test("a marked number field keeps its number", async () => {
  await open(
    <>
      <input type="number" aria-label="Age" defaultValue="12" {...glyphField("age")} />
      <GlyphButton field="age" />
    </>,
  );
  // The field hasn't had the focus yet, so the first symbol is set as a value: "12U" isn't a
  // number, the browser empties the field, and `writeInto` puts 12 back. The second press comes
  // with the focus in the field and takes the typing path.
  await symbolButton().click();
  await key("Upper jaw").click();
  await page.getByLabelText("Age").click();
  await key("Upper jaw").click();
  await expect.element(page.getByLabelText("Age")).toHaveValue(12);
});

/**
 * Rounded because the header is 55.5 high: with a gap of 8 the panel starts at 63.5, which counts
 * as 64.
 */
const box = () => {
  const { left, top, width, height } = palette.element().getBoundingClientRect();
  return [left, top, width, height].map(Math.round);
};
const expectBox = (...expected: number[]) => expect.poll(box).toEqual(expected);

/**
 * The first press closes the open palette and the second opens it from the place and size that
 * were kept.
 */
async function reopen() {
  await symbolButton().click();
  await symbolButton().click();
}

test("opens under the header, can be moved and resized by keyboard, and keeps its place and size", async () => {
  const { unmount } = await open(<Field id="notes" />);
  await symbolButton().click();
  await expectBox(342, 64, 316, 470);
  (key("Move palette").element() as HTMLElement).focus();
  // Each arrow moves 16 pixels. Two left and one right make 342 - 16 = 326; two down and one up
  // make 64 + 16 = 80.
  await userEvent.keyboard("{ArrowLeft}{ArrowLeft}{ArrowRight}{ArrowDown}{ArrowDown}{ArrowUp}");
  await expectBox(326, 80, 316, 470);

  const grip = palette.getByRole("separator");
  (grip.element() as HTMLElement).focus();
  // Each step is 24 pixels, and "+" enlarges both sides: 316 + 24 + 24 = 364 wide, 470 + 24 + 24 =
  // 518 high.
  await userEvent.keyboard("{ArrowRight}{ArrowDown}+");
  await expectBox(326, 80, 364, 518);
  await expect.element(grip).toHaveAttribute("aria-valuetext", "364×518px");
  await userEvent.keyboard("{Home}");
  await expectBox(326, 80, 260, 260);
  await userEvent.keyboard("{End}{ArrowRight}");
  // At its largest the panel has to move up: 32 + 760 leaves 8 pixels below it. The last arrow
  // raises only the wished width, to 544, while 520 is still shown.
  await expectBox(326, 32, 520, 760);
  expect(localStorage.dc_glyph_size).toBe('{"w":544,"h":760}');

  await page.viewport(500, 600);
  // 500 less 8 on each side. The wish isn't changed by the small window, so the panel grows back
  // afterwards.
  await expect.poll(() => box()[2]).toBe(484);
  await page.viewport(1000, 800);
  // The left edge is left out, because the small window has moved the panel. That move isn't
  // stored, so after mounting again it stands at 326.
  await expect.poll(() => box().slice(1)).toEqual([32, 520, 760]);
  await unmount();
  await open(<Field id="notes" />);
  await symbolButton().click();
  await expectBox(326, 32, 520, 760);
  (grip.element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await reopen();
  await expectBox(326, 32, 316, 470);
});

/** Whether palette and field are both in the visible part of the window, and don't overlap. */
function standing(name: string): string {
  const [panel, text] = [palette, field(name)].map((part) => part.element().getBoundingClientRect());
  // Measured against the visual viewport, which a phone's keyboard makes smaller while the window
  // keeps its height.
  const { height = 0 } = window.visualViewport ?? {};
  if (!panel || !text) return "is missing";
  if (panel.top < 0 || panel.bottom > height || panel.height < 260) return "has no room";
  // At least 40 pixels of the window's height must remain between the field's near edge and the
  // window's far edge, so the field can still be seen.
  if (text.bottom < 40 || text.top > height - 40) return "has lost the field";
  const isBeside = panel.left >= text.right || panel.right <= text.left;
  return isBeside || panel.top >= text.bottom || panel.bottom <= text.top ? "is clear" : "covers it";
}
const expectClear = (name: string) => expect.poll(() => standing(name)).toBe("is clear");

const KEYBOARD = 330;
test.each([
  ["on a phone", 390, 844, 0],
  ["above a phone's keyboard", 390, 844, KEYBOARD],
  ["on a tablet", 800, 1100, 0],
  ["on a desk", 1280, 720, 0],
])("%s it never covers the field that it writes into", async (_, width, windowHeight, keyboard) => {
  await page.viewport(width, windowHeight);
  const height = windowHeight - keyboard;
  // Stands in for the browser's visual viewport, with just the properties and events that are
  // needed. Above the keyboard its height is 844 - 330 = 514.
  const seen = Object.assign(new EventTarget(), { scale: 1, offsetTop: 0, height });
  vi.spyOn(window, "visualViewport", "get").mockReturnValue(seen as unknown as VisualViewport);
  const names = ["first", "middle", "last"];
  await open(
    <div style={{ width: width - 32 }}>
      {names.map((name) => (
        <AutoGrow key={name} id={name} />
      ))}
      <div style={{ height: keyboard }} />
    </div>,
  );
  for (const [place, name] of names.entries()) {
    const text = field(name).element() as HTMLElement;
    // Puts the field in the middle, the hardest place. With 514 visible only 257 are above it,
    // less than the 260 that `standing` asks for, so the page has to scroll.
    window.scrollBy(0, text.getBoundingClientRect().top - height / 2);
    text.focus();
    // Opened once only; for the later fields the palette has to follow the focus.
    if (place === 0) await symbolButton().click();
    await expectClear(name);
    await userEvent.keyboard("{Enter}{Enter}{Enter}{Enter}");
    await key("Upper jaw").click();
    await expectClear(name);
  }
});

test("a field that grows pushes the page up, not the symbols that are being pressed", async () => {
  await page.viewport(390, 844);
  await open(["notes", "more"].map((id) => <AutoGrow key={id} id={id} />));
  await field("notes").click();
  await symbolButton().click();
  const bottom = () => field("notes").element().getBoundingClientRect().bottom;
  const [, top = 0] = box();
  expect(top).toBeGreaterThan(bottom());
  await userEvent.keyboard("{Enter}{Enter}{Enter}{Enter}");
  await expect.poll(() => window.scrollY).toBeGreaterThan(0);
  // Only the top is compared with its earlier value; the other three numbers come from the panel
  // as it is now.
  await expectBox(...box().with(1, top));
  expect(top).toBeGreaterThan(bottom());
  window.scrollTo(0, 0); // scrolling back by hand would put the field under the palette
  await expectClear("notes");
});

test("makes room for a phone's keyboard", async () => {
  const seen = Object.assign(new EventTarget(), { scale: 1, offsetTop: 0, height: 800 });
  vi.spyOn(window, "visualViewport", "get").mockReturnValue(seen as unknown as VisualViewport);
  await open(<Field id="notes" />);
  await symbolButton().click();
  const show = (change: Partial<typeof seen>) =>
    Object.assign(seen, change).dispatchEvent(new Event("resize"));
  show({ height: 400, offsetTop: 100 });
  // The visible part begins at 100 and is 400 high: 100 + 8 = 108, and 400 - 16 = 384. When the
  // keyboard goes, the height returns to 470 but the panel isn't moved back up.
  await expectBox(342, 108, 316, 384);
  show({ height: 800, offsetTop: 0 });
  await expectBox(342, 108, 316, 470);
});

test.each([
  ["en", 30, [402, 124, 346, 510]],
  ["ar", -30, [372, 124, 346, 510]],
] as const)("moves by its handle, and resizes by its corner (%s)", async (lang, outwards, expected) => {
  speak(lang);
  await open(<Field id="notes" />);
  await page
    .getByRole("button", { name: lang === "ar" ? "إدراج رمز سريري" : "Insert clinical symbol" })
    .click();
  const drag = async (element: Element | null, x: number, y: number) => {
    const from = (element as Element).getBoundingClientRect();
    // The target is measured from the document, the source from the element. Adding 20 to both
    // makes the distance dragged exactly x and y.
    const targetPosition = { x: from.left + 20 + x, y: from.top + 20 + y };
    await userEvent.dragAndDrop(element as Element, document.documentElement, {
      sourcePosition: { x: 20, y: 20 },
      targetPosition,
      force: true,
    });
  };
  const panel = palette.element();
  await drag(panel.querySelector("button"), 60, 60);
  await expectBox(402, 124, 316, 470);
  await drag(panel.querySelector("[data-glyph-resize]"), outwards, 40);
  await expectBox(...expected);
  await userEvent.dblClick(panel.querySelector("[data-glyph-resize]") as Element);
  await expect.poll(() => box().slice(2)).toEqual([316, 470]);
});

test("shows the teeth in the order of the mouth, in the numbering chosen on this device", async () => {
  // Has to be stored before the render, because the numbering is read at mount. With this value
  // the teeth come out in FDI numbers.
  localStorage.dc_teeth_sys = "palmer";
  speak("ar");
  const { unmount } = await open(<Field id="notes" />);
  const press = () => page.getByRole("button", { name: "إدراج رمز سريري" }).click();
  const teeth = () => {
    const keys = [...palette.element().querySelectorAll("[data-glyph-teeth] [data-code]")];
    const places = keys.map(
      (one) => [one.getBoundingClientRect(), one.querySelector("span")?.textContent] as const,
    );
    // Sorts by where the keys lie on the screen, so that a mirrored row in Arabic would be noticed
    // even if the order in the DOM were right.
    return places.sort(([a], [b]) => a.top - b.top || a.left - b.left).map(([, text]) => text);
  };
  await press();
  expect(teeth().join(" ")).toBe(
    "18 17 16 15 14 13 12 11 21 22 23 24 25 26 27 28 48 47 46 45 44 43 42 41 31 32 33 34 35 36 37 38",
  );
  await palette.getByRole("button", { name: "العالمي" }).click();
  expect(teeth().slice(0, 9)).toEqual(["#1", "#2", "#3", "#4", "#5", "#6", "#7", "#8", "#9"]);
  await unmount();
  await open(<Field id="notes" />);
  await press();
  await expect
    .element(palette.getByRole("button", { name: "العالمي" }))
    .toHaveAttribute("aria-pressed", "true");
});

test("loads its symbols when it is opened, if there was no network before", async () => {
  // A failure leaves the categories empty. Opening the palette then asks again, and by that time
  // the mock answers with the list.
  db.getGlyphCategories.mockRejectedValue(new TypeError("Failed to fetch"));
  await open(<Field id="notes" />);
  await expect.poll(() => db.getGlyphCategories.mock.calls.length).toBeGreaterThan(0);
  db.getGlyphCategories.mockResolvedValue(structuredClone([...GLYPH_CATEGORIES]));
  await symbolButton().click();
  await expect.element(key("Upper jaw")).toBeVisible();
});
