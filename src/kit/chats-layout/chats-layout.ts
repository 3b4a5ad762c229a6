// The sizes of the team chat's screen, some of which the note composer uses too, and its style rules for phones.
import sheet from "./chats-phone.css?inline";

/** Pixels left free below the columns, on a wide window and on a narrow one. */
export const DESK_GAP = 24;
export const PHONE_GAP = 12;

/** Minimum height of the columns in pixels, normally and in a narrow window with little room. */
export const ROW_MIN = 360;
export const ROW_MIN_TIGHT = 180;

/** On phones, where the panel then scrolls. */
export const NOTE_PANEL_MAX = "min(54dvh, 460px)";
export const NOTE_FEED_MAX_PHONE = 150;

export const RAIL_WIDTH = "clamp(300px, 24vw, 380px)";

/** How many messages a thread shows at first, and how many more each time its end comes near. */
export const THREAD_WINDOW = 30;

/** How many colleagues the note composer offers at a time. */
export const SHARE_WINDOW = 24;

/** The screen mounts it as the style element "chats-phone". */
export const CHATS_PHONE_CSS: string = sheet;
