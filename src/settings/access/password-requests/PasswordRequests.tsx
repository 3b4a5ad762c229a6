// Password changes that wait for the owner's approval.

export function PasswordRequests(_: { ownSeatId: string | undefined }) {
  return null;
}
