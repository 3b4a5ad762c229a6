// A button that is disabled while it saves loses the focus, and gets it back here when it can be used again.
export function watchFocusAgain(layer: HTMLElement): () => void {
  let last: EventTarget | null = null;
  const note = ({ target }: Event) => {
    if (target !== layer) last = target;
  };
  layer.addEventListener("focusin", note);
  const observer = new MutationObserver((changes) => {
    const isLost = [document.body, layer].includes(document.activeElement as HTMLElement);
    if (isLost && changes.some(({ target }) => target === last)) {
      (last as HTMLElement).focus({ preventScroll: true });
    }
  });
  observer.observe(layer, { subtree: true, attributeFilter: ["disabled"] });
  return () => {
    layer.removeEventListener("focusin", note);
    observer.disconnect();
  };
}
