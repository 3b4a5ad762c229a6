/** For `toBeInViewport`: an element that is completely in view. Browsers compute 0.9999992 for some of them. */
export const WHOLE = { ratio: 0.99 };
