// Tells the lists on this page that somebody's wish for a new password was decided.

const CHANGED = "dc-password-requests-changed";

export function broadcastPasswordRequestsChanged(): void {
  window.dispatchEvent(new Event(CHANGED));
}

/** Answers the function that stops listening. */
export function onPasswordRequestsChanged(listener: () => void): () => void {
  const heard = () => listener();
  window.addEventListener(CHANGED, heard);
  return () => window.removeEventListener(CHANGED, heard);
}
