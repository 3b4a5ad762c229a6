// The clinic's price list of drugs and materials.
export function BillableItemsCard() {
  return null;
}
