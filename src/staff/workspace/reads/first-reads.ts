// What screens ask the clinic first. It is asked as soon as somebody presses on the screen, while its code is still on its
// way, or before that when the browser is idle. The device keeps the answers, which the screen shows until it has newer ones.
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { NEWEST_PATIENTS } from "../../../data/offline/read-policy.ts";
import { spanOfDays, todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { addDays } from "../../../data/tables/day-keys.ts";
import type { ScreenKey } from "../screens/screen-table.ts";
import { isOnScreen, keyOfRead } from "./use-read.ts";

/** A read as `useClinicRead` gets it. Only those in `READ_POLICY` are kept; asking others ahead gains nothing. */
type Question = { [Name in keyof ClinicData]: [Name, ...Parameters<ClinicData[Name]>] }[keyof ClinicData];

const todayIn = (zone: string) => {
  const today = todayKeyInTz(zone);
  return spanOfDays(today, addDays(today, 1), zone);
};

const QUESTIONS: Partial<Record<ScreenKey, (zone: string) => Question[]>> = {
  reservations: (zone) => [
    ["listReservations", todayIn(zone)],
    ["listReservations", { status: "requested" }],
  ],
  profiles: () => [["listPatients", "", undefined, NEWEST_PATIENTS]],
  chats: () => [["getComms"], ["getAllPatientQueries"]],
};

/** `zone`: the clinic's time zone. */
export const firstQuestions = (screen: ScreenKey, zone: string): Question[] =>
  QUESTIONS[screen]?.(zone) ?? [];

/** Leaves out what the open screen asks by itself. */
export function askAhead(db: ClinicData, questions: Question[]): void {
  const keyOf = keyOfRead as (name: string, ...args: unknown[]) => string;
  for (const [name, ...args] of questions) {
    if (isOnScreen(keyOf(name, ...args))) continue;
    const ask = db[name] as (...args: unknown[]) => Promise<unknown>;
    ask(...args).catch(() => {}); // the screen asks again
  }
}
