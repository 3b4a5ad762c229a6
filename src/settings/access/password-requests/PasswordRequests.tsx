// Password changes that wait for the owner's approval.
export function PasswordRequests() {
  return null;
}
