// Tells the lists on this page that a request for a new password was accepted or declined.

const CHANGED = "dc-password-requests-changed";

export function broadcastPasswordRequestsChanged(): void {
  window.dispatchEvent(new Event(CHANGED));
}

/** Returns the function that stops listening. */
export function onPasswordRequestsChanged(listener: () => void): () => void {
  const heard = () => listener();
  window.addEventListener(CHANGED, heard);
  return () => window.removeEventListener(CHANGED, heard);
}
