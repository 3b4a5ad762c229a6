// The icons of the buttons for a patient's media, chat and app.

type TriggerKind = "media" | "chat" | "portal";

/**
 * The Record makes a kind without a drawing a type error. The paths are outlines within the 20 by
 * 20 box of the svg below.
 */
const DRAWINGS: Record<TriggerKind, string> = {
  media:
    "M4.5 4h11A1.5 1.5 0 0 1 17 5.5v9a1.5 1.5 0 0 1-1.5 1.5h-11A1.5 1.5 0 0 1 3 14.5v-9A1.5 1.5 0 0 1 4.5 4ZM7 8.2v.01M3.4 14l4-3.6 2.8 2.4 3.1-3.2 3.5 3.3",
  chat: "M5 4h10a2 2 0 0 1 2 2v5.5a2 2 0 0 1-2 2H9.5L5.8 16.6v-3.1H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2Z",
  portal:
    "M7 2.8h6a1.6 1.6 0 0 1 1.6 1.6v11.2a1.6 1.6 0 0 1-1.6 1.6H7a1.6 1.6 0 0 1-1.6-1.6V4.4A1.6 1.6 0 0 1 7 2.8ZM9 14.6h2",
};

/**
 * It takes the colour of the text around it and is hidden from screen readers, so its button needs
 * words of its own.
 */
export const TriggerIcon = ({ kind }: { kind: TriggerKind }) => (
  <svg
    viewBox="0 0 20 20"
    width="20"
    height="20"
    fill="none"
    stroke="currentColor"
    strokeWidth="1.8"
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
  >
    <path d={DRAWINGS[kind]} />
  </svg>
);
