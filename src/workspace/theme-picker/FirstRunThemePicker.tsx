/**
 * Draws nothing, keeps no choice and calls nobody back.
 */
export const FirstRunThemePicker = () => null;
