// The clinic's materials, what was used of them, and the deductions that the reception confirms.
export function StockFacet(_props: { canManage: boolean }) {
  return null;
}
