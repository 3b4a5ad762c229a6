/** On the button of a message: takes back what it tells of. It stands alone, because the home loads few files. */
export const UNDO = { en: "Undo", ar: "تراجع" };
