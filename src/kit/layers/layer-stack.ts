// The open layers, the lowest first. This list decides what can't be used, which layer takes Escape, and where the
// focus may go and returns to.
import { isSecondPress } from "../second-press.ts";
import { setCloseUppermost } from "./close-uppermost.ts";
import { awaitsFocus, watchFocusAgain } from "./focus-again.ts";
import { tabStops } from "./tab-stops.ts";

export type OpenLayer = {
  /** Number of the opening. What opened later, or within another layer, lies above. */
  order: number;
  element: HTMLElement | null;
  /** Nothing below a modal layer can be used. Any other layer closes when something else is used. */
  isModal: boolean;
  /** The element that a popover belongs to. Using it does not close the popover. */
  anchor: Element | null;
  /** What had the focus before. */
  opener: Element | null;
  givesFocusBack: boolean;
  /** Asks the owner to close the layer, who may leave it open. Null while it is busy. */
  onClose: (() => void) | null;
};

let openings = 0;
let layers: OpenLayer[] = [];
let madeInert: HTMLElement[] = [];
/** The topmost layer when the last press began. A press that closes a popover must not close the dialog below, too. */
let topAtPress: OpenLayer | undefined;

/** By layer, what had the focus before: for when the element that should get it back has gone with its own layer. */
const openers = new WeakMap<Element, Element | null>();

/**
 * Call this during the layer's first render, while its opener still has the focus. Not every browser focuses a button
 * that is pressed, so pass the opener where it is known.
 */
export const newLayer = (opener?: Element | null): OpenLayer => ({
  order: openings++,
  element: null,
  isModal: true,
  anchor: null,
  opener: opener ?? document.activeElement,
  givesFocusBack: true,
  onClose: null,
});

/** Returns the function that takes the layer off the list. */
export function openLayer(layer: OpenLayer, element: HTMLElement, takesFocus: boolean): () => void {
  layer.element = element;
  openers.set(element, layer.opener);
  if (layers.length === 0) listen();
  layers = [...layers, layer].sort((a, b) => a.order - b.order);
  arrange();
  fitView();
  if (takesFocus && !element.contains(document.activeElement)) focusInto(layer);
  const stopWatching = watchFocusAgain(element);
  return () => {
    stopWatching();
    layers = layers.filter((other) => other !== layer);
    if (layers.length === 0) stopListening();
    arrange();
    giveFocusBack(layer, element);
  };
}

export function setModal(layer: OpenLayer, isModal: boolean): void {
  if (layer.isModal === isModal) return;
  layer.isModal = isModal;
  arrange();
}

/**
 * Whether it lies above all layers and handles its focus and keys itself: a native dialog, or an element marked
 * `data-over-layers`, which has to be a child of the app's root.
 */
const isOverLayers = (target: unknown) =>
  target instanceof Element && target.closest("dialog[open], [data-over-layers]") !== null;

const topmost = () => layers.at(-1);
const topModal = () => layers.filter(({ isModal }) => isModal).at(-1);
const holds = ({ element }: OpenLayer, target: unknown) =>
  target instanceof Node && element?.contains(target) === true;

function usableLayers(): OpenLayer[] {
  const modal = topModal();
  return modal ? layers.slice(layers.indexOf(modal)) : layers;
}

/** Stacks the layers, and makes everything below the topmost modal one inert. */
function arrange(): void {
  for (const [place, { element }] of layers.entries())
    element?.style.setProperty("--layer-place", `${place}`);
  for (const element of madeInert) element.inert = false;
  madeInert = [];
  const usable = usableLayers();
  const isUsed = (element: Element) =>
    usable.some((layer) => layer.element && element.contains(layer.element));
  let box = topModal()?.element?.parentElement;
  for (; box && box !== document.documentElement; box = box.parentElement) {
    for (const child of box.children) {
      if (!(child instanceof HTMLElement) || child.inert || isOverLayers(child) || isUsed(child)) continue;
      child.inert = true;
      madeInert.push(child);
    }
  }
}

function focusOn(element: Element | null | undefined): boolean {
  (element as HTMLElement | null | undefined)?.focus?.({ preventScroll: true });
  return element != null && document.activeElement === element;
}

/** Focuses the element marked `data-first-focus`, or else the layer itself: a screen reader then says its name. */
function focusInto({ element }: OpenLayer): void {
  focusOn(element?.querySelector("[data-first-focus]")) || focusOn(element);
}

function giveFocusBack(layer: OpenLayer, element: HTMLElement): void {
  const { activeElement } = document;
  const isElsewhere = activeElement && activeElement !== document.body && !element.contains(activeElement);
  if (isElsewhere || !layer.givesFocusBack) return;
  let target = layer.opener;
  while (target && !target.isConnected) {
    const gone = target.closest("[data-layer]");
    target = gone && (openers.get(gone) ?? null);
  }
  const below = topmost();
  if (!focusOn(target) && below) focusInto(below);
}

/** The element that was pressed may be gone or disabled, and the focus with it. Keys still have to work. */
export function keepFocus(layer: OpenLayer): void {
  if (!layer.isModal || layer !== topmost() || document.activeElement !== document.body) return;
  if (layer.element && awaitsFocus(layer.element)) focusOn(layer.element);
  else focusInto(layer);
}

function askToClose(layer: OpenLayer, givesFocusBack: boolean): void {
  if (!layer.onClose) return;
  layer.givesFocusBack = givesFocusBack;
  layer.onClose();
}

function closeTop(): boolean {
  const dialog = document.querySelector<HTMLDialogElement>("dialog[open]");
  const palette = document.querySelector('[role="dialog"][data-over-layers]');
  const top = topmost();
  if (dialog) {
    if (dialog.getAttribute("closedby") !== "none") dialog.close();
  } else if (palette) {
    palette.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true, cancelable: true }));
  } else if (top) askToClose(top, true);
  return Boolean(dialog || palette || top);
}
setCloseUppermost(closeTop);

let backWatcher: CloseWatcher | undefined;

/**
 * In a phone's browser the back button closes a layer too, where it would otherwise leave the page. On a desk the watcher
 * would take every Escape, also one that a field in the layer has used.
 */
function watchBack(): void {
  if (!("CloseWatcher" in window) || !matchMedia("(pointer: coarse)").matches) return;
  backWatcher = new CloseWatcher();
  backWatcher.onclose = () => {
    closeTop();
    if (layers.length > 0) watchBack();
  };
}

/** A key that is held down closes only one layer. */
function takeEscape(layer: OpenLayer, event: KeyboardEvent): void {
  event.preventDefault();
  if (!event.repeat) askToClose(layer, true);
}

/** Handles a key that was pressed in the layer, unless something in it has already done so. */
export function pressKey(layer: OpenLayer, event: KeyboardEvent): void {
  if (event.defaultPrevented || event.isComposing) return;
  if (event.key === "Escape") takeEscape(layer, event);
  if (event.key === "Tab" && layer.element) turnAtEdge(layer, layer.element, event);
}

/**
 * The Tab key cycles through a modal layer and what lies above all layers. From a popover it goes on at the popover's
 * anchor.
 */
function turnAtEdge(layer: OpenLayer, element: HTMLElement, event: KeyboardEvent): void {
  const stops = tabStops(element);
  const [first = element, last = element] = [stops[0], stops.at(-1)];
  // A focused title, which is no stop itself, may stand before the first one.
  const isAfterFirst = first.compareDocumentPosition(event.target as Node) & Node.DOCUMENT_POSITION_FOLLOWING;
  const isLeaving = stops.length === 0 || (event.shiftKey ? !isAfterFirst : event.target === last);
  if (!isLeaving) return;
  if (layer.isModal) {
    event.preventDefault();
    const over = [...document.querySelectorAll("[data-over-layers]")].flatMap(tabStops);
    focusOn(event.shiftKey ? (over.at(-1) ?? last) : (over[0] ?? first));
  } else if (focusOn(layer.anchor ?? layer.opener) && event.shiftKey) event.preventDefault();
}

/** Closes a modal layer when somebody presses the dimmed area beside its panel. */
export function pressGround(layer: OpenLayer, event: MouseEvent): void {
  const { element } = layer;
  if (!layer.isModal || !element || event.target !== element) return;
  const x = event.clientX - element.getBoundingClientRect().left - element.clientLeft;
  if (x < 0 || x >= element.clientWidth) return; // on the scroll bar
  event.preventDefault(); // keeps the focus
  // the second click of a double click that opened the layer must not close it
  if (event.button === 0 && layer === topAtPress && !isSecondPress(event)) askToClose(layer, true);
}

function onKeyDown(event: KeyboardEvent): void {
  const top = topmost();
  const { target } = event;
  if (!top || holds(top, target) || isOverLayers(target)) return; // its keys are handled where they are pressed
  if (event.key === "Escape" && !event.isComposing) {
    event.stopPropagation();
    takeEscape(top, event);
  } else if (event.key === "Tab" && !usableLayers().some((layer) => holds(layer, target)) && topModal()) {
    event.preventDefault();
    focusInto(top);
  }
}

function onPointerDown({ target }: Event): void {
  if (isOverLayers(target)) return;
  topAtPress = topmost();
  leavePopovers(target);
}

function onFocusIn({ target }: Event): void {
  if (isOverLayers(target)) return;
  leavePopovers(target);
  const modal = topModal();
  // The focus can get out where a web view doesn't know `inert`, or when the page below renders something new.
  if (modal && !usableLayers().some((layer) => holds(layer, target))) focusInto(modal);
}

function leavePopovers(target: EventTarget | null): void {
  for (const layer of [...layers].reverse()) {
    if (layer.isModal || holds(layer, target)) return;
    if (!(target instanceof Node && layer.anchor?.contains(target))) askToClose(layer, false);
  }
}

/** Less leaves too little between the title and the foot of a dialog, as on a phone that lies on its side. */
const LOW_PX = 280;

/** Layers end above the on-screen keyboard, and the focused field stays in view. */
function fitView(): void {
  const view = window.visualViewport;
  if (!view) return;
  const isCovered = view.scale < 1.05 && document.documentElement.clientHeight - view.height > 100;
  for (const { element } of layers) {
    element?.toggleAttribute("data-low", view.height * view.scale < LOW_PX);
    element?.style.setProperty("--view-top", isCovered ? `${view.offsetTop}px` : null);
    element?.style.setProperty("--view-height", isCovered ? `${view.height}px` : null);
  }
  const { activeElement } = document;
  if (isCovered && layers.some((layer) => holds(layer, activeElement))) {
    activeElement?.scrollIntoView({ block: "nearest" });
  }
}

function listen(): void {
  watchBack();
  document.addEventListener("keydown", onKeyDown, true);
  document.addEventListener("pointerdown", onPointerDown, true);
  document.addEventListener("focusin", onFocusIn, true);
  window.visualViewport?.addEventListener("resize", fitView);
  window.visualViewport?.addEventListener("scroll", fitView);
}

function stopListening(): void {
  backWatcher?.destroy();
  document.removeEventListener("keydown", onKeyDown, true);
  document.removeEventListener("pointerdown", onPointerDown, true);
  document.removeEventListener("focusin", onFocusIn, true);
  window.visualViewport?.removeEventListener("resize", fitView);
  window.visualViewport?.removeEventListener("scroll", fitView);
}
