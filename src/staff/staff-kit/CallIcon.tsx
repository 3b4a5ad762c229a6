/**
 * Draws a phone handset as one path that screen readers skip, so whatever holds it has to carry
 * the words.
 */
export const CallIcon = () => (
  <svg viewBox="0 0 24 24" aria-hidden="true">
    <path d="M7 3.5h2.5l1.7 4.3-2.1 1.6a12 12 0 0 0 5.5 5.5l1.6-2.1 4.3 1.7V17a3.5 3.5 0 0 1-3.5 3.5A13.5 13.5 0 0 1 3.5 7 3.5 3.5 0 0 1 7 3.5z" />
  </svg>
);
