// How much discount staff may give without the owner's approval.
export function DiscountCapCard() {
  return null;
}
