// The owner's second factor: codes of an authenticator app.
export function TwoFactorCard() {
  return null;
}
