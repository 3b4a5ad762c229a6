// What an entry of the clinic's price list can hold, for the form and for the platform.

/** The longest texts, in characters. */
export const PRICE_LIST_TEXTS = { name: 120, nameAr: 120, unit: 40 };

/** In whole dinars. */
export const MAX_UNIT_PRICE = 1_000_000_000;
