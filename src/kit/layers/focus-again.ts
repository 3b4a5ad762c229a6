// A button that is disabled while it saves loses the focus, and gets it back here when it can be used again.

/** By layer, what had the focus last. */
const lastFocused = new WeakMap<Element, HTMLElement>();

export function watchFocusAgain(layer: HTMLElement): () => void {
  const note = ({ target }: Event) => {
    if (target !== layer) lastFocused.set(layer, target as HTMLElement);
  };
  layer.addEventListener("focusin", note);
  const observer = new MutationObserver((changes) => {
    const isLost = [document.body, layer].includes(document.activeElement as HTMLElement);
    const last = lastFocused.get(layer);
    if (isLost && changes.some(({ target }) => target === last)) last?.focus({ preventScroll: true });
  });
  observer.observe(layer, { subtree: true, attributeFilter: ["disabled"] });
  return () => {
    layer.removeEventListener("focusin", note);
    observer.disconnect();
  };
}

/** True while a disabled button of this layer is to get the focus back. */
export function awaitsFocus(layer: Element): boolean {
  const last = lastFocused.get(layer);
  return last !== undefined && layer.contains(last) && last.matches(":disabled");
}
