// The ids of the demonstration's records are the same in every store, so that records and journeys can name them.

/** All of them begin with this. */
export const ID_START = "7a3d";

/** `group` is four hexadecimal digits, different for each kind of records. */
export const idsOf =
  (group: string) =>
  (number: number): string =>
    `${ID_START}${group}-0000-4000-8000-${String(number).padStart(12, "0")}`;
