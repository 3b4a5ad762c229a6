// The signs of the portal's tabs, headings and buttons. They are as large as the text around them, unless told otherwise.
const PATHS = {
  calendar: "M4.5 6h15v14h-15zM4.5 10.5h15M8.5 3.5v4M15.5 3.5v4",
  shield: "M12 3.5 5 6v5.5c0 4.2 2.9 7.4 7 9 4.1-1.6 7-4.8 7-9V6zM9 11.8l2.2 2.2 4-4.2",
  speech:
    "M5 4.5h14a1.5 1.5 0 0 1 1.5 1.5v9a1.5 1.5 0 0 1-1.5 1.5h-7L7 20.5v-4H5A1.5 1.5 0 0 1 3.5 15V6A1.5 1.5 0 0 1 5 4.5z",
  bell: "M6.5 10a5.5 5.5 0 0 1 11 0c0 5 2 6.5 2 6.5h-15s2-1.5 2-6.5M10 19.5a2.2 2.2 0 0 0 4 0",
  clock: "M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17M12 7.5V12l3 2",
  tick: "m5 12.5 4.5 4.5L19 7.5",
  capsule: "M5.2 12.3 12.3 5.2a4.5 4.5 0 0 1 6.4 6.4l-7.1 7.1a4.5 4.5 0 0 1-6.4-6.4M8.8 8.8l6.4 6.4",
  warning: "M12 4 2.8 19.5h18.4zM12 10v4.5M12 17v.01",
  picture: "M4 5h16v14H4zM4 16l4.5-4.5 4 4 2.5-2.5 5 5M15 9.2v.01",
  paper: "M6 3.5h8l4.5 4.5v12.5H6zM14 3.5V8h4.5M9 12.5h6M9 16h6",
  phone: "M7 3h10v18H7zM10.5 18h3",
  share: "M12 14.5V3.5M8.5 6.5 12 3.2l3.5 3.3M8 10H5.5v10.5h13V10H16",
  plus: "M12 5v14M5 12h14",
  cross: "m6.5 6.5 11 11M17.5 6.5l-11 11",
  person: "M12 4a4 4 0 1 0 0 8 4 4 0 0 0 0-8M4.5 20c.8-3.6 3.7-5.5 7.5-5.5s6.7 1.9 7.5 5.5",
};

/**
 * Follows the keys of `PATHS`: a new sign needs only its path there, and a misspelt name fails the
 * type check.
 */
export type PortalSign = keyof typeof PATHS;

/**
 * The paths are drawn on a grid of 24 by 24 and scaled to `size`; the default gives 20px in text
 * of 16px. Screen readers skip the sign, so a button with nothing else in it needs a label. Fill
 * and stroke come from the styles around it: by SVG's defaults, bare lines such as `plus` would
 * not show.
 */
export const PortalIcon = ({ name, size = "1.25em" }: { name: PortalSign; size?: number | string }) => (
  <svg viewBox="0 0 24 24" width={size} height={size} aria-hidden="true" style={{ flex: "none" }}>
    <path d={PATHS[name]} />
  </svg>
);
