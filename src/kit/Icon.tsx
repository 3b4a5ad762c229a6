// The drawn signs of the app, on one grid and with one stroke. They look alike on every device, which letters such as ✎ and ✓
// don't. A sign says nothing to a screen reader: the button's own words do.

const DRAWINGS = {
  // the screens
  home: "M3.5 11 12 4l8.5 7M6 9.5V20h12V9.5M10 20v-5.5h4V20",
  newPatient: "M6.25 8a3.75 3.75 0 1 0 7.5 0 3.75 3.75 0 1 0-7.5 0M3 20a7 7 0 0 1 10.5-6M18 14v6M15 17h6",
  file: "M7.5 3.5h9A2.5 2.5 0 0 1 19 6v12a2.5 2.5 0 0 1-2.5 2.5h-9A2.5 2.5 0 0 1 5 18V6a2.5 2.5 0 0 1 2.5-2.5zM9 8.5h6M9 12h6M9 15.5h6",
  calendar:
    "M6 5.5h12A2.5 2.5 0 0 1 20.5 8v10a2.5 2.5 0 0 1-2.5 2.5H6A2.5 2.5 0 0 1 3.5 18V8A2.5 2.5 0 0 1 6 5.5zM3.5 10.5h17M8 3v4.5M16 3v4.5",
  bill: "M6 3.5h12v17L16 19l-2 1.5-2-1.5-2 1.5L8 19l-2 1.5zM9.5 8h5M9.5 12h5",
  figures: "M4 4v16h16M8 15.5l3.5-4.5 3 2.5L20 7",
  speech:
    "M6 4.5h12A2.5 2.5 0 0 1 20.5 7v7a2.5 2.5 0 0 1-2.5 2.5h-6.5L7 20.5v-4H6A2.5 2.5 0 0 1 3.5 14V7A2.5 2.5 0 0 1 6 4.5z",
  panels: "M4 4h6.5v6.5H4zM13.5 4H20v6.5h-6.5zM4 13.5h6.5V20H4zM13.5 13.5H20V20h-6.5z",
  globe: "M3.5 12a8.5 8.5 0 1 0 17 0 8.5 8.5 0 1 0-17 0M3.5 12h17M12 3.5c5 5 5 12 0 17-5-5-5-12 0-17z",
  shield: "M12 3.5 19 6v5.5c0 4.2-2.8 7.4-7 9-4.2-1.6-7-4.8-7-9V6zM9 12l2.2 2.2L15 10",
  gear: "M9 12a3 3 0 1 0 6 0 3 3 0 1 0-6 0M10 5.4l.3-2.2h3.4l.3 2.2 1.2.5 1.9-1.3 2.3 2.3-1.3 1.9.5 1.2 2.2.3v3.4l-2.2.3-.5 1.2 1.3 1.9-2.3 2.3-1.9-1.3-1.2.5-.3 2.2h-3.4l-.3-2.2-1.2-.5-1.9 1.3-2.3-2.3 1.3-1.9-.5-1.2-2.2-.3v-3.4l2.2-.3.5-1.2-1.3-1.9 2.3-2.3 1.9 1.3z",
  box: "M12 3.5l8 4v9l-8 4-8-4v-9zM4 7.5l8 4 8-4M12 11.5v9",
  paper: "M13.5 3.5h-8v17h13v-12zM13.5 3.5v5h5M9 12.5h6M9 16h6",

  // what a press does
  pencil: "M4 20l1-4.5 11-11a2.1 2.1 0 0 1 3 0l.5.5a2.1 2.1 0 0 1 0 3l-11 11zM14 6.5l3.5 3.5",
  tick: "m5 12.5 4.5 4.5L19 7.5",
  cross: "m6.5 6.5 11 11M17.5 6.5l-11 11",
  plus: "M12 5v14M5 12h14",
  minus: "M5 12h14",
  bin: "M4.5 6.5h15M9.5 6.5v-3h5v3M6.5 6.5l1 14h9l1-14M10 10.5v6M14 10.5v6",
  search: "M4 10.5a6.5 6.5 0 1 0 13 0 6.5 6.5 0 1 0-13 0M15.3 15.3 20 20",
  zoomIn: "M4 10.5a6.5 6.5 0 1 0 13 0 6.5 6.5 0 1 0-13 0M15.3 15.3 20 20M10.5 7.5v6M7.5 10.5h6",
  zoomOut: "M4 10.5a6.5 6.5 0 1 0 13 0 6.5 6.5 0 1 0-13 0M15.3 15.3 20 20M7.5 10.5h6",
  print: "M7 8V3.5h10V8M7 17H3.5V8h17v9H17M7 13.5h10v7H7z",
  call: "M7 3.5h2.5l1.7 4.3-2.1 1.6a12 12 0 0 0 5.5 5.5l1.6-2.1 4.3 1.7V17a3.5 3.5 0 0 1-3.5 3.5A13.5 13.5 0 0 1 3.5 7 3.5 3.5 0 0 1 7 3.5z",
  copy: "M9 8.5h10.5V20H9zM15 8.5V4H4.5v11.5H9",
  duplicate:
    "M11 9h7a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2h-7a2 2 0 0 1-2-2v-7a2 2 0 0 1 2-2zM15 5H6a2 2 0 0 0-2 2v9M14.5 12v5M12 14.5h5",
  download: "M12 4v11M7 10.5l5 5 5-5M5 20h14",
  upload: "M12 16V4M7 9l5-5 5 5M4 16v4h16v-4",
  renew: "M20 11a8 8 0 1 0-2.3 6.6M20 5v6h-6",
  restore: "M4 5v5h5M4.5 10a8 8 0 1 1-.5 4",
  undo: "M9 5 4.5 9.5 9 14M4.5 9.5H14a5 5 0 0 1 0 10H9",
  swap: "M4 8.5h15M15.5 5 19 8.5 15.5 12M20 15.5H5M8.5 12 5 15.5 8.5 19",
  more: "M4.75 12a.75.75 0 1 0 1.5 0 .75.75 0 1 0-1.5 0M11.25 12a.75.75 0 1 0 1.5 0 .75.75 0 1 0-1.5 0M17.75 12a.75.75 0 1 0 1.5 0 .75.75 0 1 0-1.5 0",
  grip: "M9.5 6h.01M14.5 6h.01M9.5 12h.01M14.5 12h.01M9.5 18h.01M14.5 18h.01",
  share: "M12 14.5V3.5M8.5 6.5 12 3.2l3.5 3.3M8 10H5.5v10.5h13V10H16",
  pin: "M8.5 3.5h7l-1 6.5 3.5 3.5v1.5H6v-1.5L9.5 10zM12 15v6",
  beside: "M4 5h6.5v14H4zM13.5 5H20v14h-6.5z",
  view: "M12 3v18M3 12h18M9 6l3-3 3 3M9 18l3 3 3-3M6 9l-3 3 3 3M18 9l3 3-3 3",
  arrow: "M5 19 19 5M10 5h9v9",
  ellipse: "M12 5a8 7 0 1 0 0 14 8 7 0 1 0 0-14z",
  letters: "M5 8V5h14v3M12 5v14M9 19h6",
  symbols: "M3.5 12a8.5 8.5 0 1 0 17 0 8.5 8.5 0 1 0-17 0M12 8v8M8 12h8",

  // directions; the first ones turn with the language
  back: "M14.5 5.5 8 12l6.5 6.5",
  onward: "M9.5 5.5 16 12l-6.5 6.5",
  leave: "M10 4H5.5v16H10M10 12h10M16.5 8.5 20 12l-3.5 3.5",
  go: "M5 12h14M13 6l6 6-6 6",
  send: "M4 4.5 20.5 12 4 19.5 6.5 12zM6.5 12h6",
  reply: "M9.5 6 4.5 11l5 5M4.5 11H14a5.5 5.5 0 0 1 5.5 5.5V19",
  outside: "M10 5H5v14h14v-5M13.5 4.5h6v6M19.5 4.5 11 13",
  up: "M6.5 14.5 12 9l5.5 5.5",
  down: "M6.5 9.5 12 15l5.5-5.5",
  /** On what unfolds: it points up while that is open. */
  fold: "M6.5 9.5 12 15l5.5-5.5",
  upward: "M12 19.5v-15M6 10.5l6-6 6 6",
  downward: "M12 4.5v15M6 13.5l6 6 6-6",

  // what something is
  star: "m12 3.5 2.6 5.3 5.9.9-4.25 4.1 1 5.85L12 16.9l-5.25 2.75 1-5.85L3.5 9.7l5.9-.9z",
  warning: "M12 4 2.8 19.5h18.4zM12 10v4.5M12 17v.01",
  notice: "M3.5 12a8.5 8.5 0 1 0 17 0 8.5 8.5 0 1 0-17 0M12 7.5V13M12 16.3v.01",
  bell: "M5 17c1.3-1.3 1.5-3 1.5-6.5a5.5 5.5 0 0 1 11 0c0 3.5.2 5.2 1.5 6.5zM10 20.5h4",
  clock: "M3.5 12a8.5 8.5 0 1 0 17 0 8.5 8.5 0 1 0-17 0M12 7v5l3.5 2",
  lock: "M7.5 10.5h9A2.5 2.5 0 0 1 19 13v5a2.5 2.5 0 0 1-2.5 2.5h-9A2.5 2.5 0 0 1 5 18v-5a2.5 2.5 0 0 1 2.5-2.5zM8 10.5v-3a4 4 0 0 1 8 0v3",
  key: "M4 15.5a4 4 0 1 0 8 0 4 4 0 1 0-8 0M11 12.5 19.5 4M16 7.5l3 3",
  eye: "M9.25 12a2.75 2.75 0 1 0 5.5 0 2.75 2.75 0 1 0-5.5 0M2.75 12C5 7.75 8.25 5.75 12 5.75S19 7.75 21.25 12C19 16.25 15.75 18.25 12 18.25S5 16.25 2.75 12z",
  hidden:
    "M9.25 12a2.75 2.75 0 1 0 5.5 0 2.75 2.75 0 1 0-5.5 0M2.75 12C5 7.75 8.25 5.75 12 5.75S19 7.75 21.25 12C19 16.25 15.75 18.25 12 18.25S5 16.25 2.75 12zM4.5 4.5l15 15",
  person: "M8.25 8a3.75 3.75 0 1 0 7.5 0 3.75 3.75 0 1 0-7.5 0M5 20a7 7 0 0 1 14 0",
  people:
    "M5.75 8a3.25 3.25 0 1 0 6.5 0 3.25 3.25 0 1 0-6.5 0M3 19.5a6 6 0 0 1 12 0M15.5 5a3.25 3.25 0 0 1 0 6M17.5 14a6 6 0 0 1 3.5 5.5",
  phone:
    "M9 3h6a2.5 2.5 0 0 1 2.5 2.5v13A2.5 2.5 0 0 1 15 21H9a2.5 2.5 0 0 1-2.5-2.5v-13A2.5 2.5 0 0 1 9 3zM10.5 17.5h3",
  picture:
    "M7.25 9.5a1.5 1.5 0 1 0 3 0 1.5 1.5 0 1 0-3 0M6 4.5h12A2.5 2.5 0 0 1 20.5 7v10a2.5 2.5 0 0 1-2.5 2.5H6A2.5 2.5 0 0 1 3.5 17V7A2.5 2.5 0 0 1 6 4.5zM4 17.5l5-4.5 3 2.5 4-4 4.5 4",
  film: "M3 5h18v14H3zM10 9v6l5-3z",
  camera: "M4 7h4l2-3h4l2 3h4v12H4zM8.5 13a3.5 3.5 0 1 0 7 0 3.5 3.5 0 1 0-7 0",
  capsule: "M5.2 12.3l7.1-7.1a4.5 4.5 0 0 1 6.4 6.4l-7.1 7.1a4.5 4.5 0 0 1-6.4-6.4M8.8 8.8l6.4 6.4",
  prescription: "M6 17.5V4.5h5.5a3.75 3.75 0 0 1 0 7.5H6M10.5 12l8.5 8.5M19 13l-7.5 7.5",
  money: "M3 6.5h18v11H3zM9.5 12a2.5 2.5 0 1 0 5 0 2.5 2.5 0 1 0-5 0M6 9.3v.01M18 14.7v.01",
  card: "M5.5 5.5h13A2.5 2.5 0 0 1 21 8v8a2.5 2.5 0 0 1-2.5 2.5h-13A2.5 2.5 0 0 1 3 16V8a2.5 2.5 0 0 1 2.5-2.5zM3 10h18M6.5 14.5h4",
  store: "M4 6c0-4 16-4 16 0s-16 4-16 0v12c0 4 16 4 16 0V6M4 12c0 4 16 4 16 0",
  table:
    "M5.5 4.5h13a2 2 0 0 1 2 2v11a2 2 0 0 1-2 2h-13a2 2 0 0 1-2-2v-11a2 2 0 0 1 2-2zM3.5 9.5h17M3.5 14.5h17M9.5 9.5v10",
  sliders: "M4 6.5h3M11 6.5h9M4 12h9M17 12h3M4 17.5h2M10 17.5h10M9 4.5v4M15 10v4M8 15.5v4",
  contrast:
    "M3.5 12a8.5 8.5 0 1 0 17 0 8.5 8.5 0 1 0-17 0M12 3.5v17M12 7h6.7M12 10.3h8.2M12 13.7h8.2M12 17h6.7",
  palette:
    "M12 3a9 9 0 1 0 0 18c1.4 0 2-.9 2-1.8 0-1.3-1-1.6-1-2.7 0-.9.7-1.5 1.6-1.5H17a4 4 0 0 0 4-4c0-4.4-4-8-9-8zM7.5 12h.01M9.5 7.8h.01M14.5 7.8h.01",
} as const;

/**
 * The names come from the keys of `DRAWINGS`, so a new drawing can be used at once, and removing
 * one makes its remaining uses fail to compile. `MOVING` is checked against the same names and may
 * leave out those that stay still. `fold` and `down` share one path but not one name: only `fold`
 * has the class by which the sheet turns it, so `down` on something that unfolds would keep
 * pointing down.
 */
export type IconName = keyof typeof DRAWINGS;

/** The global sheet mirrors those that point the way in which people read, and turns the arrow of what is unfolded. */
const MOVING: Partial<Record<IconName, string>> = {
  back: "icon icon-turning",
  onward: "icon icon-turning",
  leave: "icon icon-turning",
  go: "icon icon-turning",
  send: "icon icon-turning",
  reply: "icon icon-turning",
  outside: "icon icon-turning",
  fold: "icon icon-fold",
};

/**
 * No other attribute reaches the `svg`: a class, a label or a press handler belongs to the element
 * around it. A button that holds nothing but an icon therefore needs an `aria-label`, or it has no
 * name for a screen reader.
 */
type IconProps = {
  /**
   * Picks both the path and the class. The check is made by the compiler alone: a plain string
   * from elsewhere, cast to this type, would find no path if it were unknown, and React would then
   * leave out `d` and draw an empty sign without an error.
   */
  name: IconName;
  /** As large as the text beside it, unless told otherwise. Style sheets may set it too. */
  size?: number | string;
  /**
   * Fills the shape with the colour of the surrounding text. This suits closed outlines such as
   * `star`. An open line is filled as if its ends were joined, so `tick` would turn into a
   * triangle, while `plus`, made of straight lines, encloses nothing and gains no fill. When it is
   * not set there is no inline style, and the fill is left to the style sheets; when it is set,
   * the inline style wins over their ordinary rules.
   */
  isFilled?: boolean;
};

/**
 * Every drawing uses the 24 × 24 grid of the `viewBox`, so a new one has to keep within 0 to 24,
 * stroke included, or its edge may be cut off. The default size follows the font: beside 16px
 * text, 1.25em is 20px, and one unit of the grid is about 0.83px. `width` and `height` are
 * attributes rather than inline styles, which is why a rule in a style sheet can override them.
 * The classes in `MOVING` already contain `icon`, so they replace the default instead of adding to
 * it: `back` gets "icon icon-turning", `bin` just "icon".
 */
export const Icon = ({ name, size = "1.25em", isFilled }: IconProps) => (
  <svg
    viewBox="0 0 24 24"
    width={size}
    height={size}
    className={MOVING[name] ?? "icon"}
    style={isFilled ? { fill: "currentColor" } : undefined}
    aria-hidden="true"
  >
    <path d={DRAWINGS[name]} />
  </svg>
);
