// One thing that people do on a random day: a form or a button of the app, and what it does to the clinic's records.
import type { Locator, Page } from "@playwright/test";
import type { DayKey } from "../../src/data/records/session.ts";
import type { Person } from "../clinic.ts";
import type { Dice } from "./dice.ts";
import type { Effect } from "./judge.ts";
import type { PatientHere, World } from "./world.ts";

export type Act = {
  /** Completes "the dentist …". */
  says: string;
  path: string;
  form(page: Page): Locator;
  /** Buttons that lead to the form: whichever is there is pressed, the first one first. */
  openers?(page: Page): Locator[];
  /** Clears what somebody has left in the form. */
  anew?(page: Page): Locator;
  /** It closes once it is saved, and the page tells a failure elsewhere. */
  closes?: true;
  /** To be picked on the page, which opens the form. */
  file?: { name: string; mimeType: string; buffer: Buffer };
  /** By their labels. */
  fields?: Record<string, string>;
  choices?: Record<string, string>;
  /** For what has no labels. */
  fill?(form: Locator): Promise<void>;
  /** Buttons to press before the one that saves. */
  first?: string;
  button: string | RegExp;
  /** The app may ask whether it is really meant. They press this then. */
  agree?(page: Page): Locator;
  /** It is saved without a press. The button is for another try. */
  savesItself?: true;
  /** The page shows the change before it is saved, and a message tells a failure. `saved` tells the success. */
  isTold?: true;
  /** Shows once it is saved. */
  saved?(page: Page): Locator;
  /** What is typed stays there when somebody goes to another screen. */
  isDraft?: true;
  /** The app promises to keep it until the clinic can be reached: on the device, or as long as the window is open. */
  mayWait: boolean | "in the window";
  /** The app may say this after a look at the clinic's records, and then saves nothing before the next press. */
  refusal?: string;
  effect: Effect;
  /** Gets what the page shows after it was saved. */
  whenSaved?(page: Page): Promise<void> | void;
};

export type Moment = {
  person: Person;
  /** Anybody's. */
  patient: PatientHere;
  /** The person's own. */
  own: PatientHere;
  world: World;
  today: DayKey;
  dice: Dice;
  /** Each act has another one. */
  number: number;
};

export const pressed = (page: Page | Locator, name: string) =>
  page.getByRole("button", { name, exact: true });

/** What the app tells people for a moment over whatever is open. */
export const messages = (page: Page) => page.locator("[data-over-layers] p");

export const failureMessage = (page: Page) => messages(page).and(page.getByRole("alert"));

/** For what the app tells in a message that begins with this text. */
export const told = (text: string): Pick<Act, "isTold" | "saved"> => ({
  isTold: true,
  saved: (page) => messages(page).filter({ hasText: new RegExp(`^\\s*${text}`) }),
});

/** Where notes on patients are written. Somebody may have begun one there. */
export const NOTE: Pick<Act, "form" | "button" | "isTold" | "isDraft" | "saved"> = {
  form: (page) => page.locator("[data-note-composer]"),
  button: "إرسال",
  isTold: true,
  isDraft: true,
  saved: (page) => page.locator("[data-note-composer] textarea:placeholder-shown"),
};
