// The state of the one symbol palette: whether it is open, where it stands, and which field it writes into. That is the
// clinical field that had the focus last.
import type { MouseEvent } from "react";
import { readStoredObject, writeStoredObject } from "../../../data/device-storage.ts";
import { scrollerOf } from "../../../kit/keyboard/use-reveal-focused.ts";
import { createStore } from "../../../kit/store.ts";
import {
  findGlyphField,
  type GlyphField,
  insertAtCursor,
  isGlyphField,
  placeCursor,
  takesText,
} from "./glyph-field.ts";
import {
  appHeaderHeight,
  DEFAULT_H,
  DEFAULT_W,
  EDGE,
  fitPlace,
  fitSize,
  GLYPH_MIN_H,
  openingPlace,
  type Panel,
  type Place,
  placeBeside,
  type Size,
  scrollForRoom,
  type View,
  visibleView,
  type WishedSize,
} from "./panel-bounds.ts";

/** `tab` is the id of a category; the rest is in pixels of the window. */
export type GlyphState = Panel & { open: boolean; tab: string };

const PLACE_KEY = "dc_glyph_pos";
const SIZE_KEY = "dc_glyph_size";

/** Pressing anything else closes the palette. */
const KEEPS_OPEN = [
  "#glyph-pop",
  "[data-glyph-btn]",
  "input:not([type=button], [type=submit], [type=checkbox], [type=radio], [type=file])",
  "textarea",
  '[contenteditable="true"]',
].join();

const numberOrNull = (value: unknown) => (Number.isFinite(value) ? (value as number) : null);

function readPlace(): Place | null {
  const stored = readStoredObject(PLACE_KEY);
  const [x, y] = [numberOrNull(stored.x), numberOrNull(stored.y)];
  return x === null || y === null ? null : { x, y };
}

/** Scrolls the page so that the panel has room beside the field. */
function makeRoom(field: GlyphField, view: View): void {
  const page = scrollerOf(field);
  if (!page) return;
  const scrollable = page.scrollHeight - page.clientHeight - page.scrollTop;
  const top = scrollForRoom(field.getBoundingClientRect(), view, scrollable);
  page.scrollBy({ top, behavior: "instant" });
}

function readSize(): WishedSize {
  const { w, h } = readStoredObject(SIZE_KEY);
  return { w: numberOrNull(w), h: numberOrNull(h) };
}

const focusFirstGlyph = () => document.querySelector<HTMLElement>("#glyph-pop [data-code]")?.focus();

export function createPalette() {
  const state = createStore<GlyphState>({
    open: false,
    tab: "teeth",
    x: 0,
    y: 0,
    w: DEFAULT_W,
    h: DEFAULT_H,
  });
  let wished = readSize();
  let left = readPlace();
  let field: GlyphField | null = null;
  /** Fields that have had the focus. In any other the cursor is still before the text. */
  const visited = new WeakSet<GlyphField>();
  let isComposing = false;

  const show = (change: Partial<GlyphState>): void => state.write({ ...state.read(), ...change });

  /** The wished size and place, as far as the window and the field allow. */
  function fitted(placeFor: (size: Size, view: View) => Place, mayScroll = true): Panel {
    const view = visibleView();
    const size = fitSize(wished, view);
    const panel = { ...size, ...placeFor(size, view) };
    if (!field?.isConnected) return panel;
    const full = placeBeside(field.getBoundingClientRect(), panel, view, GLYPH_MIN_H);
    if (full) return full;
    if (mayScroll) makeRoom(field, view);
    return placeBeside(field.getBoundingClientRect(), panel, view) ?? panel;
  }

  function moveTo(place: Place): void {
    const panel = fitted((size, view) => fitPlace(place, size, view), false);
    left = { x: panel.x, y: panel.y };
    writeStoredObject(PLACE_KEY, left);
    show(panel);
  }

  function openGlyph(click: MouseEvent, fieldId?: string): void {
    click.preventDefault();
    click.stopPropagation();
    if (state.read().open) {
      show({ open: false });
      return;
    }
    const isTyping = field?.isConnected && field === document.activeElement;
    const asked = isTyping || fieldId === undefined ? null : findGlyphField(fieldId);
    if (asked && !visited.has(asked)) placeCursor(asked, asked.value.length);
    field = asked ?? field;
    show({ open: true, ...fitted((size, view) => openingPlace(left, size, view, appHeaderHeight())) });
    if (click.detail === 0) requestAnimationFrame(focusFirstGlyph); // pressed with the keyboard
  }

  function closeGlyph(restoreFocus = false): void {
    if (!state.read().open) return;
    show({ open: false });
    if (restoreFocus && field?.isConnected) field.focus();
  }

  /** Returns false when there is no field to write into. */
  function insert(text: string): boolean {
    if (!takesText(field)) return false;
    insertAtCursor(field, text, isComposing);
    isComposing = false;
    return true;
  }

  function followFocus(element: unknown): void {
    if (!isGlyphField(element)) return;
    field = element;
    visited.add(element);
    refit();
  }

  /** When the field grows, the page scrolls up and the panel stays, because somebody is pressing its keys. */
  function followGrowth(): void {
    const glyph = state.read();
    if (!glyph.open || !field) return;
    const { left, top, right, bottom } = field.getBoundingClientRect();
    const isAbovePanel = top < glyph.y && left < glyph.x + glyph.w && glyph.x < right;
    const grown = bottom + EDGE - glyph.y;
    if (isAbovePanel && grown > 0) scrollerOf(field)?.scrollBy({ top: grown, behavior: "instant" });
    refit(false);
  }

  function pressElsewhere({ target }: Event): void {
    if (target instanceof Element && !target.closest(KEEPS_OPEN)) closeGlyph();
  }

  /** Handles Escape before anything else does: closing the palette must not also discard what is in the field. */
  function pressEscape(event: KeyboardEvent): void {
    if (!state.read().open || event.key !== "Escape" || event.isComposing) return;
    event.preventDefault();
    event.stopPropagation();
    closeGlyph(true);
  }

  function refit(mayScroll = true): void {
    const glyph = state.read();
    if (glyph.open) show(fitted((size, view) => fitPlace(glyph, size, view), mayScroll));
  }

  return {
    state,

    /** Returns the function that ends it. */
    watchPage(): () => void {
      const listeners = new AbortController();
      const { signal } = listeners;
      followFocus(document.activeElement);
      document.addEventListener("focusin", ({ target }) => followFocus(target), { signal });
      for (const type of ["compositionstart", "compositionend"]) {
        document.addEventListener(type, () => (isComposing = type === "compositionstart"), { signal });
      }
      document.addEventListener("mousedown", pressElsewhere, { signal, capture: true });
      window.addEventListener("keydown", pressEscape, { signal, capture: true });
      document.addEventListener("input", () => queueMicrotask(followGrowth), { signal });
      document.addEventListener("scrollend", () => refit(false), { signal, capture: true });
      window.addEventListener("resize", () => refit(), { signal });
      window.visualViewport?.addEventListener("resize", () => refit(), { signal });
      window.visualViewport?.addEventListener("scroll", () => refit(false), { signal });
      return () => listeners.abort();
    },

    insert,
    operations: {
      openGlyph,
      closeGlyph,
      setGlyphTab: (tab: string) => show({ tab }),
      setGlyphPos: (x: number, y: number) => moveTo({ x, y }),
      /** Keeps the wished size, so that the panel grows back in a bigger window. Null stands for the default. */
      setGlyphSize(w: number | null, h: number | null): void {
        wished = { w, h };
        writeStoredObject(SIZE_KEY, wished);
        moveTo(state.read());
      },
    },
  };
}
