// One person's day: their appointments, and the rooms and devices that name them.
export function MyScheduleFacet(_props: { canPickPerson: boolean }) {
  return null;
}
