// The ways out of the account.
export function AccountSection() {
  return null;
}
