/** Latin words and signs that keep their own order within Arabic text: ".txt" stays ".txt". */
export const latin = (text: string): string => `\u2066${text}\u2069`;
