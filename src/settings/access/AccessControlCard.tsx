// Who works at the clinic, what they may do, and how they sign in.
export function AccessControlCard() {
  return null;
}
