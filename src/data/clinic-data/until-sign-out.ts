// A screen may still be saving one thing after another when the person signs out. What it saves next must not be stored in
// the name of whoever comes after them.
import { checkPerson, type PersonCheck } from "../offline/check-person.ts";
import type { ClinicData } from "./clinic-data.ts";

const checks = new WeakMap<ClinicData, PersonCheck>();

/** For writes that may wait on this device before they call a method of `data`. */
export const refuseAfterSignOut = (data: ClinicData, what: string): void => checks.get(data)?.(what);

/** The same data for the person who is signed in now. After their sign-out every call fails. */
export function untilSignOut(data: ClinicData): ClinicData {
  const check = checkPerson();
  const methods = Object.entries(data) as [string, (...args: unknown[]) => Promise<unknown>][];
  const guarded = Object.fromEntries(
    methods.map(([name, method]) => [
      name,
      async (...args: unknown[]) => {
        check(name);
        return method(...args);
      },
    ]),
  ) as ClinicData;
  checks.set(guarded, check);
  return guarded;
}
