// Ids of the demonstration's records. They are the same in every store, so that records and journeys can name them.

/** What all of them begin with. */
export const ID_START = "7a3d";

/** `group` is four hexadecimal digits of its own for every table of records. */
export const idsOf =
  (group: string) =>
  (number: number): string =>
    `${ID_START}${group}-0000-4000-8000-${String(number).padStart(12, "0")}`;
