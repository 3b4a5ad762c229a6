// The activity log: who changed what in the clinic, with an undo where one is possible.
export function ActivityLogCard() {
  return null;
}
