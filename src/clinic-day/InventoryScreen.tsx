// The clinic's back office in three views: the day with its rooms, assistants and devices, the stock, and one's own day.
export function InventoryScreen() {
  return null;
}
