/*
 * Mounts small screens in a real browser and drives them with clicks, keys and focus calls to pin
 * down how layers stack, close and hand the focus back. The helpers build the screens: a button
 * with local state mounts a layer, which may hold more such buttons, and a page around them
 * supplies the root into which layers are portalled. Checks read what the browser itself reports,
 * such as the focused element, the body's inline style or a bounding box. Some tests replace
 * browser globals before they render, because layers pick those up when they mount.
 */
import { type ReactNode, StrictMode, useRef, useState } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Layer, type LayerKind } from "./Layer.tsx";
import { LayerFrame } from "./LayerFrame.tsx";

const { body } = document;
/**
 * The match is exact because names overlap: a loose "Edit" would also find "Close Edit", and both
 * are on the page while the layer is open.
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
/**
 * Hands out the DOM element itself, for calling `focus()` without a pointer press. That separates
 * what a moved focus does from what a press does.
 */
const elementOf = (name: string) => button(name).element() as HTMLElement;
const layer = (name: string) => page.getByRole("dialog", { name, exact: true });

// Globals belong to the whole page, so a stubbed `matchMedia`, `CloseWatcher` or `visualViewport`
// would otherwise reach the tests that follow.
afterEach(() => vi.unstubAllGlobals());

/** A button that opens a layer, as screens have them; what the layer holds may hold more of them. */
type OpenerProps = { name: string; kind?: LayerKind; busy?: boolean; children?: ReactNode };
/**
 * Closing unmounts the layer instead of hiding it, so each opening starts afresh. The button sets
 * the state to true and doesn't toggle it: a second press on it can't be what closes the layer.
 */
function Opener({ name, kind = "dialog", busy, children }: OpenerProps) {
  const [isOpen, setOpen] = useState(false);
  const anchor = useRef<HTMLButtonElement>(null);
  const close = () => setOpen(false);
  return (
    <>
      <button ref={anchor} type="button" onClick={() => setOpen(true)}>
        {name}
      </button>
      {isOpen && (
        <Layer kind={kind} aria-label={`${name} layer`} onClose={close} busy={busy} anchor={anchor}>
          <button type="button" onClick={close}>
            Close {name}
          </button>
          {children}
        </Layer>
      )}
    </>
  );
}

/**
 * StrictMode runs effects an extra time on mounting in development, so a layer's effects must
 * survive being undone and run again. The height of 2000 makes the page scrollable in a lower
 * window. The `key` makes a renamed button a new element, not the old one with another text.
 */
const Page = ({ children, name = "Behind" }: { children: ReactNode; name?: string }) => (
  <StrictMode>
    <style>{"* { box-sizing: border-box }"}</style>
    <div data-app-root="" style={{ minHeight: 2000 }}>
      <button key={name} type="button">
        {name}
      </button>
      {children}
      <button type="button">After</button>
    </div>
  </StrictMode>
);

test.each<LayerKind>(["dialog", "drawer"])(
  "while a %s is open the page can't be used, and the focus stays inside and returns afterwards",
  async (kind) => {
    const screen = (name: string) => (
      <Page name={name}>
        <Opener name="Edit" kind={kind} />
      </Page>
    );
    const { rerender } = await render(screen("Behind"));
    await button("Edit").click();
    await expect.element(layer("Edit layer")).toHaveFocus();
    // The attribute is empty, so its dataset value is "". With any parent that lacks it, the value
    // would be undefined and the check would fail.
    expect(layer("Edit layer").element().parentElement?.dataset.appRoot).toBe("");
    // The scroll lock shows as an inline style on the body, which is what the tests read to tell
    // whether the page is held.
    expect(body.style.position).toBe("fixed");
    // The layer itself has the focus at first and holds a single button. The first Tab enters that
    // button, and the second, like both backward ones, has nowhere else to go and must come round
    // to it again.
    for (const keys of ["{Tab}", "{Tab}", "{Shift>}{Tab}{/Shift}", "{Shift>}{Tab}{/Shift}"]) {
      await userEvent.keyboard(keys);
      await expect.element(button("Close Edit")).toHaveFocus();
    }
    // what the page renders meanwhile can't be used either
    await rerender(screen("Redrawn"));
    // Searches the plain DOM by text, so finding the button doesn't depend on whether role queries
    // still see what lies behind a modal layer.
    const redrawn = [...document.querySelectorAll("button")].find((one) => one.textContent === "Redrawn");
    redrawn?.focus();
    expect(layer("Edit layer").element().contains(document.activeElement)).toBe(true);

    await userEvent.keyboard("{Escape}");
    await expect.element(button("Edit")).toHaveFocus();
    expect(body.style.position).toBe("");
    expect(document.querySelector("[inert]")).toBeNull();
  },
);

/**
 * Disabling a focused button makes the browser drop its focus, which is the state the test needs.
 * The promise comes from outside, so the test decides how long the saving lasts.
 */
function SaveButton({ answer }: { answer: Promise<void> }) {
  const [isSaving, setSaving] = useState(false);
  const save = async () => {
    setSaving(true);
    await answer;
    setSaving(false);
  };
  return (
    <button type="button" disabled={isSaving} onClick={save}>
      Save
    </button>
  );
}

test("a button that is disabled while it saves has the focus again afterwards", async () => {
  const answer = Promise.withResolvers<void>();
  await render(
    <Page>
      <Layer kind="dialog" aria-label="Form" onClose={() => {}}>
        <SaveButton answer={answer.promise} />
      </Layer>
    </Page>,
  );
  await button("Save").click();
  await expect.poll(() => document.activeElement).toBe(body);
  // Only `SaveButton` renders again after this, not the layer around it. The focus therefore can't
  // come back merely because the layer's own effects ran on a render.
  answer.resolve();
  await expect.element(button("Save")).toHaveFocus();
});

test("a web view that doesn't know inert keeps the focus in a dialog too", async () => {
  // The descriptor is kept because the prototype is shared by the whole page: `finally` puts the
  // property back even when an expectation fails, or later tests would run without it.
  const inert = Object.getOwnPropertyDescriptor(HTMLElement.prototype, "inert") as PropertyDescriptor;
  Reflect.deleteProperty(HTMLElement.prototype, "inert");
  try {
    await render(
      <Page>
        <Opener name="Edit" />
      </Page>,
    );
    const behind = elementOf("Behind");
    await button("Edit").click();
    // Focus is set from code, as nothing else in this test tries to leave the dialog. It has to
    // end up on the layer again.
    behind.focus();
    await expect.element(layer("Edit layer")).toHaveFocus();
  } finally {
    Object.defineProperty(HTMLElement.prototype, "inert", inert);
  }
});

test("Escape closes the topmost layer only", async () => {
  await render(
    <Page>
      <Opener name="One">
        <Opener name="Two" kind="dialog">
          <Opener name="Three" kind="popover" />
        </Opener>
      </Opener>
    </Page>,
  );
  // The order matters: each button after the first lies in the layer that the one before it opens.
  for (const name of ["One", "Two", "Three"]) await button(name).click();
  // Goes from the innermost layer outwards. The repeated keydowns of one held Escape must close
  // one layer, so the next round first checks that the layer below is still there.
  for (const name of ["Three", "Two", "One"]) {
    await expect.element(layer(`${name} layer`)).toBeVisible();
    // held down for a while
    await userEvent.keyboard("{Escape>3/}");
    await expect.element(layer(`${name} layer`)).not.toBeInTheDocument();
    await expect.element(button(name)).toHaveFocus();
  }
});

/**
 * One list holds the names of the open layers, and each handler replaces it whole. "More" gives
 * Menu, "Delete" gives Menu and Question, "Sure" leaves Question alone, so the lower layer goes
 * first. `only()` without names closes both.
 */
function MenuThatAsks() {
  const [open, setOpen] = useState<string[]>([]);
  const only =
    (...names: string[]) =>
    () =>
      setOpen(names);
  return (
    <Page>
      <button type="button" onClick={only("Menu")}>
        More
      </button>
      {open.includes("Menu") && (
        <Layer kind="popover" aria-label="Menu" onClose={only()}>
          <button type="button" onClick={only("Menu", "Question")}>
            Delete
          </button>
        </Layer>
      )}
      {open.includes("Question") && (
        <Layer kind="dialog" aria-label="Question" onClose={only()}>
          <button type="button" onClick={only("Question")}>
            Sure
          </button>
        </Layer>
      )}
    </Page>
  );
}

test("in a phone's browser the back button closes one layer after the other", async () => {
  // Is set anew by each watcher that gets constructed, so a press goes to the latest one.
  let pressBack = () => {};
  // Answers yes to whatever media query is asked, which makes the code under test take the browser
  // for a phone's.
  vi.stubGlobal("matchMedia", () => ({ matches: true }));
  vi.stubGlobal(
    "CloseWatcher",
    class extends CloseWatcher {
      constructor() {
        super();
        pressBack = () => this.requestClose();
      }
    },
  );
  await render(
    <Page>
      <Opener name="Edit">
        <Opener name="Delete" />
      </Opener>
    </Page>,
  );
  await button("Edit").click();
  await button("Delete").click();
  await expect.element(layer("Delete layer")).toBeVisible();
  pressBack();
  await expect.element(layer("Delete layer")).not.toBeInTheDocument();
  await expect.element(layer("Edit layer")).toBeVisible();
  pressBack();
  await expect.element(layer("Edit layer")).not.toBeInTheDocument();
});

test("layers may close in any order, and the focus returns to what is still there", async () => {
  await render(<MenuThatAsks />);
  await button("More").click();
  await button("Delete").click();
  await button("Sure").click();
  await expect.element(layer("Menu")).not.toBeInTheDocument();
  // The menu vanished from under the question, and that must not pull the focus out of the
  // question.
  await expect.element(button("Sure")).toHaveFocus();
  // Two modal or non-modal neighbours may come and go, but the page stays locked as long as the
  // question, a modal layer, is open.
  expect(body.style.position).toBe("fixed");
  await userEvent.keyboard("{Escape}");
  // The question was opened from "Delete", which went away with the menu. The focus has to fall
  // back further, to the button that opened the menu.
  await expect.element(button("More")).toHaveFocus();
  expect(body.style.position).toBe("");
});

/**
 * Three pixels from the upper left corner of the layer's outer element, which surrounds the panel.
 * A click there counts as a press beside the panel.
 */
const corner = { position: { x: 3, y: 3 } };

test("a native dialog stays usable when a layer opens below it", async () => {
  const agree = vi.fn();
  // The inline `ref` function runs again on each render, so it looks at `open` first and calls
  // `showModal` only once.
  const screen = (isOpen: boolean) => (
    <div data-app-root="">
      <dialog ref={(dialog) => void (dialog?.open || dialog?.showModal())}>
        <button type="button" onClick={agree}>
          Agree
        </button>
      </dialog>
      {isOpen && (
        <Layer kind="dialog" aria-label="Theme" onClose={() => {}}>
          <button type="button">Choose</button>
        </Layer>
      )}
    </div>
  );
  const { rerender } = await render(screen(false));
  await rerender(screen(true));
  // Were the native dialog made inert along with the page, it would refuse this focus, and Enter
  // would press nothing.
  elementOf("Agree").focus();
  await expect.element(button("Agree")).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  expect(agree).toHaveBeenCalledOnce();
});

test("a palette above the layers can be used from them, and handles Escape itself", async () => {
  const insert = vi.fn();
  await render(
    <Page>
      <div data-over-layers="" style={{ position: "fixed", zIndex: 2000, top: 0 }}>
        <button type="button" onClick={insert}>
          Insert
        </button>
      </div>
      <Opener name="Edit">
        <Opener name="More" kind="popover" />
      </Opener>
    </Page>,
  );
  await button("Edit").click();
  await button("More").click();
  await button("Insert").click();
  await expect.element(button("Insert")).toHaveFocus();
  await userEvent.keyboard("{Enter}{Escape}");
  // One call comes from the click and one from Enter. Escape was pressed with the focus in the
  // palette, so the layers leave it alone.
  expect(insert).toHaveBeenCalledTimes(2);
  await expect.element(layer("More layer")).toBeVisible();
});

test("a press closes the topmost layer only if it began beside it", async () => {
  await render(
    <Page>
      <Opener name="Edit">
        <p>A long remark</p>
        <Opener name="More" kind="popover" />
      </Opener>
    </Page>,
  );
  await button("Edit").click();
  const dialog = layer("Edit layer");
  // The press begins on the text and ends on the ground, and the browser then reports a click on
  // the element around both. Going by that click would close the dialog, hence the layer judges by
  // where the mouse went down.
  await userEvent.dragAndDrop(page.getByText("A long remark"), dialog, { targetPosition: corner.position });
  await expect.element(dialog).toBeVisible();

  await button("More").click();
  // The same spot is pressed twice: the first press closes the popover and leaves the dialog,
  // although it lands on the dialog's ground. The second closes the dialog.
  await dialog.click(corner);
  await expect.element(layer("More layer")).not.toBeInTheDocument();
  await expect.element(dialog).toBeVisible();
  await dialog.click(corner);
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(button("Edit")).toHaveFocus();
});

test("a layer that is opened with a double click stays open", async () => {
  await render(
    <Page>
      <Opener name="Edit" />
    </Page>,
  );
  // The first click opens the dialog over the button, so the second one lands in the layer and
  // must not count as a press beside the panel.
  await button("Edit").dblClick({ delay: 80 });
  await expect.element(layer("Edit layer")).toBeVisible();
});

test("a double click that opens a layer presses nothing in it, and later ones do", async () => {
  const pressed = vi.fn();
  // The rule stretches the opener over the whole window, so that Save appears right under the
  // pointer. `Page` is left out because its own buttons would be stretched too.
  await render(
    <div data-app-root="">
      <style>{"[data-app-root] > button { position: fixed; inset: 0 }"}</style>
      <Opener name="Pay">
        <button type="button" onClick={pressed} style={{ width: 300, height: 300 }}>
          Save
        </button>
      </Opener>
    </div>,
  );
  await button("Pay").dblClick({ delay: 80 });
  await expect.element(button("Save")).toBeVisible();
  expect(pressed).not.toHaveBeenCalled();
  // The first click of this burst marks the layer as clicked in, which lets the second through
  // although it is a second press. Both count, which makes two.
  await button("Save").dblClick();
  expect(pressed).toHaveBeenCalledTimes(2);
});

test("a text for screen readers far down in a dialog doesn't make the page around it scroll", async () => {
  await render(
    <Layer kind="dialog" aria-label="Long" onClose={() => {}}>
      <LayerFrame title="Long" close={{ "aria-label": "Close" }}>
        <div style={{ height: 3000 }} />
        <span style={{ position: "absolute" }}>Saved</span>
      </LayerFrame>
    </Layer>,
  );
  // The element with the dialog role carries `data-layer` itself, so `closest` returns that same
  // element. Any overflow here would mean that the text escaped the frame's own scrolling part.
  const ground = layer("Long").element().closest("[data-layer]") as HTMLElement;
  // It still rises into its place.
  await expect.poll(() => ground.scrollHeight - ground.clientHeight).toBe(0);
});

test("a busy layer can't be closed", async () => {
  await render(
    <Page>
      <Opener name="Save" busy />
    </Page>,
  );
  // While `busy` is set, the layer's record holds null in place of `onClose`, so neither the key
  // nor the press has anything to call.
  await button("Save").click();
  await userEvent.keyboard("{Escape}");
  await layer("Save layer").click(corner);
  await expect.element(layer("Save layer")).toBeVisible();
});

/**
 * The form stays mounted in "asking", so what was typed in its uncontrolled field survives the
 * question. The question is a child of the form's layer in React, though both are portalled into
 * the same root.
 */
function Form() {
  const [state, setState] = useState<"closed" | "open" | "asking">("open");
  if (state === "closed") return null;
  return (
    <Layer kind="dialog" aria-label="Form" onClose={() => setState("asking")}>
      <input aria-label="Name" data-first-focus="" />
      {state === "asking" && (
        <Layer kind="dialog" aria-label="Drop the changes?" onClose={() => setState("open")}>
          <button type="button" onClick={() => setState("closed")}>
            Drop
          </button>
        </Layer>
      )}
    </Layer>
  );
}

test("the owner of a layer may ask before it closes", async () => {
  await render(
    <Page>
      <Form />
    </Page>,
  );
  const name = page.getByLabelText("Name");
  await expect.element(name).toHaveFocus();
  // The first Escape turns "open" into "asking", and the second closes the question, which turns
  // it back into "open". Both reach different layers without a pause between them.
  await userEvent.keyboard("Zahra{Escape}{Escape}");
  await expect.element(layer("Drop the changes?")).not.toBeInTheDocument();
  await expect.element(name).toHaveFocus();
  await expect.element(name).toHaveValue("Zahra");
  await userEvent.keyboard("{Escape}");
  // Sets "closed", which unmounts both layers at once. The page must be usable again whichever of
  // them is cleaned up first.
  await button("Drop").click();
  await expect.element(layer("Form")).not.toBeInTheDocument();
  expect(document.querySelector("[inert]")).toBeNull();
});

test("the content of a layer handles keys before the layer does, and the screen around it gets no events", async () => {
  // One spy stands for everything that must stay silent: the document, the row around the layer
  // and the layer's `onClose`.
  const heard = vi.fn();
  // By preventing the default, the field claims Escape for itself, and the layer then doesn't
  // close.
  const editing = vi.fn((event: React.KeyboardEvent) => event.key === "Escape" && event.preventDefault());
  document.addEventListener("keydown", heard);
  await render(
    <Page>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a row that opens on a click */}
      <div onClick={heard} onKeyDown={heard} onSubmit={heard}>
        <Layer kind="dialog" aria-label="Row" onClose={heard}>
          <form action={() => {}}>
            <input aria-label="Label" onKeyDown={editing} />
            <button type="submit">Save</button>
          </form>
        </Layer>
      </div>
    </Page>,
  );
  await page.getByLabelText("Label").click();
  await userEvent.keyboard("{Escape}");
  await button("Save").click();
  expect(editing).toHaveBeenCalledOnce();
  expect(heard).not.toHaveBeenCalled();
  // The listener sits on the document, which outlives the rendered page.
  document.removeEventListener("keydown", heard);
});

test("a popover leaves the page usable, and closes when something else is used", async () => {
  await render(
    <Page>
      <Opener name="Pick" kind="popover" />
    </Page>,
  );
  const popover = layer("Pick layer");
  await button("Pick").click();
  expect(body.style.position).toBe("");
  // A press on the anchor isn't a press on something else, so the popover stays.
  await button("Pick").click();
  await expect.element(popover).toBeVisible();
  await button("Behind").click();
  await expect.element(popover).not.toBeInTheDocument();
  // The focus stays with what was pressed and doesn't jump back to the popover's opener.
  await expect.element(button("Behind")).toHaveFocus();

  await button("Pick").click();
  // Moves the focus without any press, which has to close the popover just the same.
  elementOf("After").focus();
  await expect.element(popover).not.toBeInTheDocument();
  await expect.element(button("After")).toHaveFocus();

  // the Tab key goes on at the popover's anchor
  await button("Pick").click();
  // In the DOM the popover comes after "After", at the end of the root. Tab must still go from the
  // anchor into it, and from there to what follows the anchor.
  await userEvent.keyboard("{Tab}");
  await expect.element(button("Close Pick")).toHaveFocus();
  await userEvent.keyboard("{Tab}");
  await expect.element(button("After")).toHaveFocus();
  await expect.element(popover).not.toBeInTheDocument();
});

/**
 * Each change opens the list, and `takesFocus={false}` leaves the caret in the field. The given
 * role replaces the layer's default "dialog", so the list is looked up as a listbox.
 */
function Search() {
  const [isOpen, setOpen] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  return (
    <>
      <input ref={field} aria-label="Patient" onChange={() => setOpen(true)} />
      {isOpen && (
        <Layer
          kind="popover"
          role="listbox"
          aria-label="Found"
          takesFocus={false}
          anchor={field}
          onClose={() => setOpen(false)}
        >
          <div role="option" aria-selected={false} tabIndex={-1}>
            Zahra
          </div>
        </Layer>
      )}
    </>
  );
}

test("while the person goes on typing, Escape closes the list under the field and not the dialog around it", async () => {
  await render(
    <Page>
      <Opener name="Book">
        <Search />
      </Opener>
    </Page>,
  );
  await button("Book").click();
  await page.getByLabelText("Patient").click();
  // "Z" already opens the list. That "a" arrives in the field as well shows that the list didn't
  // take the focus.
  await userEvent.keyboard("Za");
  await expect.element(page.getByRole("listbox")).toBeVisible();
  await expect.element(page.getByLabelText("Patient")).toHaveValue("Za");
  // The key is pressed in the dialog's field, so it passes through the dialog's own handler, yet
  // the list above must be the one to close.
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByRole("listbox")).not.toBeInTheDocument();
  await expect.element(layer("Book layer")).toBeVisible();
  await expect.element(page.getByLabelText("Patient")).toHaveFocus();
});

test("a layer ends above the on-screen keyboard", async () => {
  // A real event target, so listeners can be attached and resizes dispatched. The window keeps its
  // height, as it does in browsers where the keyboard merely covers it.
  const view = Object.assign(new EventTarget(), { height: innerHeight, offsetTop: 0, scale: 1 });
  vi.stubGlobal("visualViewport", view);
  await render(
    <Page>
      <Opener name="Note" kind="drawer" />
    </Page>,
  );
  await button("Note").click();
  const bottom = () => layer("Note layer").element().getBoundingClientRect().bottom;
  expect(bottom()).toBe(innerHeight);
  view.height = innerHeight - 250;
  view.dispatchEvent(new Event("resize"));
  // Measured straight after the event, without waiting: the new edge must be in place by then.
  // With 250 pixels covered, the layer ends 250 pixels higher.
  expect(bottom()).toBe(innerHeight - 250);
  view.height = innerHeight;
  view.dispatchEvent(new Event("resize"));
  expect(bottom()).toBe(innerHeight);
});

test("on a phone that lies on its side, the keyboard leaves room for the field of a dialog", async () => {
  const view = Object.assign(new EventTarget(), { height: innerHeight, offsetTop: 0, scale: 1 });
  vi.stubGlobal("visualViewport", view);
  await render(
    <Layer kind="dialog" onClose={() => {}}>
      <LayerFrame title="Delete" close={{ "aria-label": "Cancel" }} foot={<button type="button">Yes</button>}>
        <p style={{ height: 300 }}>What happens next</p>
        <textarea aria-label="Reason" style={{ height: 60 }} />
      </LayerFrame>
    </Layer>,
  );
  const reason = page.getByLabelText("Reason");
  await reason.click();
  // The paragraph and the field need 360 pixels together, and only 160 are left, title and foot
  // included. The field can be seen only if it is scrolled into view.
  view.height = 160;
  view.dispatchEvent(new Event("resize"));
  await expect.element(reason).toBeInViewport({ ratio: 0.99 });
});

/**
 * The layer stays mounted and only its `hidden` changes, so the uncontrolled field keeps its text
 * in the DOM. Each opening still counts as a new one, with its own opener.
 */
function Album() {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Album
      </button>
      <Layer kind="dialog" aria-label="Album layer" hidden={!isOpen} onClose={() => setOpen(false)}>
        <input aria-label="Caption" />
      </Layer>
    </>
  );
}

test("what was begun in a layer is there when it opens again, and the page is free while it is hidden", async () => {
  await render(
    <Page>
      <Album />
    </Page>,
  );
  // Two rounds: the first finds the field empty and leaves "Before" in it, the second finds
  // "Before" there.
  for (const text of ["Before", "After"]) {
    // The hidden layer is still in the DOM, but role queries pass over hidden elements.
    await expect.element(layer("Album layer")).not.toBeInTheDocument();
    // This click gets through only if the hidden layer blocks nothing. It also takes the focus
    // elsewhere before the album is opened.
    await button("Behind").click();
    await button("Album").click();
    await expect.element(layer("Album layer")).toHaveFocus();
    const caption = page.getByRole("textbox", { name: "Caption" });
    await expect.element(caption).toHaveValue(text === "Before" ? "" : "Before");
    await caption.fill(text);
    await userEvent.keyboard("{Escape}");
    await expect.element(button("Album")).toHaveFocus();
  }
});
