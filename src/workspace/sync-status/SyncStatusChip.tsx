/**
 * Draws nothing, wherever it is placed, and needs no context.
 */
export const SyncStatusChip = () => null;
