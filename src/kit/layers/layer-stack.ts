// The layers that lie over the page, the lowest first. What is inert, who takes Escape, where the focus may go and
// where it returns to all follow from this one list.
import { isSecondPress } from "../second-press.ts";
import { tabStops } from "./tab-stops.ts";

export type OpenLayer = {
  /** Counts the openings. What opened later, or within another layer, lies above. */
  order: number;
  element: HTMLElement | null;
  /** Nothing below can be used. One that isn't modal closes when the person turns to something else. */
  isModal: boolean;
  /** What a popover belongs to: to use it is no turning away. */
  anchor: Element | null;
  /** What had the focus before. */
  opener: Element | null;
  givesFocusBack: boolean;
  /** The layer's owner may leave it open. None while it is busy. */
  onClose: (() => void) | null;
};

let openings = 0;
let layers: OpenLayer[] = [];
let madeInert: HTMLElement[] = [];
/** The topmost layer when the last press began; a press that closes a popover does no more than that. */
let topAtPress: OpenLayer | undefined;

/** Where the focus returns to when the element that should have it went with its own layer. */
const openers = new WeakMap<Element, Element | null>();

/**
 * To be called while the layer is drawn for the first time: then its opener still has the focus. Not every browser
 * gives it to a button that is pressed, so whoever knows the opener names it.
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

/** Answers the function that takes the layer off the list again. */
export function openLayer(layer: OpenLayer, element: HTMLElement, takesFocus: boolean): () => void {
  layer.element = element;
  openers.set(element, layer.opener);
  if (layers.length === 0) listen();
  layers = [...layers, layer].sort((a, b) => a.order - b.order);
  arrange();
  fitView();
  if (takesFocus && !element.contains(document.activeElement)) focusInto(layer);
  return () => {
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
 * What lies above every layer, serves them all and looks after itself: a dialog of the browser's own, and whatever
 * bears the mark. It has to be a child of the app's root.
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

/** Puts the layers over each other, and out of use whatever lies below the uppermost modal one. */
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

/** To the element marked `data-first-focus`, or to the layer itself, whose name is then read out. */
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

/** What was pressed may be gone now, and the focus with it. */
export function keepFocus(layer: OpenLayer): void {
  if (layer.isModal && layer === topmost() && document.activeElement === document.body) focusInto(layer);
}

function askToClose(layer: OpenLayer, givesFocusBack: boolean): void {
  if (!layer.onClose) return;
  layer.givesFocusBack = givesFocusBack;
  layer.onClose();
}

/**
 * For a phone's back button, which closes what lies uppermost before it leads anywhere. Answers whether something lay
 * over the page; what is busy or insists on an answer stays.
 */
export function closeUppermost(): boolean {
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

/** A key that is held down closes one layer, not all. */
function takeEscape(layer: OpenLayer, event: KeyboardEvent): void {
  event.preventDefault();
  if (!event.repeat) askToClose(layer, true);
}

/** A key that was pressed in the layer and that nothing in it has used. */
export function pressKey(layer: OpenLayer, event: KeyboardEvent): void {
  if (event.defaultPrevented || event.isComposing) return;
  if (event.key === "Escape") takeEscape(layer, event);
  if (event.key === "Tab" && layer.element) turnAtEdge(layer, layer.element, event);
}

/**
 * The Tab key goes round within a modal layer and what lies over it. From a popover it goes on beside what the popover
 * belongs to.
 */
function turnAtEdge(layer: OpenLayer, element: HTMLElement, event: KeyboardEvent): void {
  const stops = tabStops(element);
  const [first = element, last = element] = [stops[0], stops.at(-1)];
  const isLeaving = event.shiftKey
    ? event.target === first || event.target === element
    : event.target === last || stops.length === 0;
  if (!isLeaving) return;
  if (layer.isModal) {
    event.preventDefault();
    const over = [...document.querySelectorAll("[data-over-layers]")].flatMap(tabStops);
    focusOn(event.shiftKey ? (over.at(-1) ?? last) : (over[0] ?? first));
  } else if (focusOn(layer.anchor ?? layer.opener) && event.shiftKey) event.preventDefault();
}

/** A press on the dimmed ground beside a modal layer's panel. */
export function pressGround(layer: OpenLayer, event: MouseEvent): void {
  const { element } = layer;
  if (!layer.isModal || !element || event.target !== element) return;
  const x = event.clientX - element.getBoundingClientRect().left - element.clientLeft;
  if (x < 0 || x >= element.clientWidth) return; // its scroll bar
  event.preventDefault(); // the focus would be lost
  // whoever opens a layer with a double click wants it open
  if (event.button === 0 && layer === topAtPress && !isSecondPress(event)) askToClose(layer, true);
}

function onKeyDown(event: KeyboardEvent): void {
  const top = topmost();
  const { target } = event;
  if (!top || holds(top, target) || isOverLayers(target)) return; // a layer's own content hears its keys first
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
  // A web view that doesn't know `inert` lets the focus out, and so does what the page draws anew.
  if (modal && !usableLayers().some((layer) => holds(layer, target))) focusInto(modal);
}

function leavePopovers(target: EventTarget | null): void {
  for (const layer of [...layers].reverse()) {
    if (layer.isModal || holds(layer, target)) return;
    if (!(target instanceof Node && layer.anchor?.contains(target))) askToClose(layer, false);
  }
}

/** The on-screen keyboard covers the page's lower part: a layer ends above it, with the field that is typed in. */
function fitView(): void {
  const view = window.visualViewport;
  if (!view) return;
  const isCovered = view.scale < 1.05 && document.documentElement.clientHeight - view.height > 100;
  for (const { element } of layers) {
    element?.style.setProperty("--view-top", isCovered ? `${view.offsetTop}px` : null);
    element?.style.setProperty("--view-height", isCovered ? `${view.height}px` : null);
  }
  const { activeElement } = document;
  if (isCovered && layers.some((layer) => holds(layer, activeElement))) {
    activeElement?.scrollIntoView({ block: "nearest" });
  }
}

function listen(): void {
  document.addEventListener("keydown", onKeyDown, true);
  document.addEventListener("pointerdown", onPointerDown, true);
  document.addEventListener("focusin", onFocusIn, true);
  window.visualViewport?.addEventListener("resize", fitView);
  window.visualViewport?.addEventListener("scroll", fitView);
}

function stopListening(): void {
  document.removeEventListener("keydown", onKeyDown, true);
  document.removeEventListener("pointerdown", onPointerDown, true);
  document.removeEventListener("focusin", onFocusIn, true);
  window.visualViewport?.removeEventListener("resize", fitView);
  window.visualViewport?.removeEventListener("scroll", fitView);
}
