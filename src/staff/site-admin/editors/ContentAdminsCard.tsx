/**
 * Draws nothing: it answers null whenever it is rendered.
 */
export const ContentAdminsCard = () => null;
