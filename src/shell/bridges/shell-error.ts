/** The errors of a shell may come as a text, or as an object that only looks like an error. */
export const shellErrorText = (error: unknown): string =>
  String((error as { message?: unknown } | null | undefined)?.message ?? error);
