/** Calls `run` whenever somebody comes back to the page. Returns the function that ends it. */
export function onReturn(run: () => void): () => void {
  const look = () => {
    if (!document.hidden) run();
  };
  window.addEventListener("focus", look);
  document.addEventListener("visibilitychange", look);
  return () => {
    window.removeEventListener("focus", look);
    document.removeEventListener("visibilitychange", look);
  };
}
