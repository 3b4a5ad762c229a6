// Ids of the demonstration's records. They are the same in every store, so that records and journeys can name them.

/** `group` is four hexadecimal digits of its own for every table of records. */
export const idsOf =
  (group: string) =>
  (number: number): string =>
    `7a3d${group}-0000-4000-8000-${String(number).padStart(12, "0")}`;
