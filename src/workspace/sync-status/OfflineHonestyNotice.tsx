/**
 * Draws nothing, takes no props and reads no state.
 */
export const OfflineHonestyNotice = () => null;
