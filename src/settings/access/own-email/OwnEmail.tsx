// The owner changes the e-mail with which they sign in.
export function OwnEmail() {
  return null;
}
