/** The message of a shell's error, which may be a text or a plain object instead of an `Error`. */
export const shellErrorText = (error: unknown): string =>
  String((error as { message?: unknown } | null | undefined)?.message ?? error);
