/** Beside the words of a button that prints. It is drawn, because many devices have no font with such a sign. */
export const PrintSign = () => (
  <svg
    viewBox="0 0 24 24"
    style={{ display: "inline-block", flex: "none", width: "1.15em", verticalAlign: "-0.2em" }}
    aria-hidden="true"
  >
    <path d="M7 8V3.5h10V8M7 17H3.5V8h17v9H17M7 13.5h10v7H7z" />
  </svg>
);
