// A screen may still be saving one thing after another when the person signs out. What it saves next must not be stored in
// the name of whoever comes after them.
import { markScope } from "../offline/scope.ts";
import { ApiNetworkError } from "../requests/api-fetch.ts";
import type { ClinicData } from "./clinic-data.ts";

/** The same data for the person who is signed in now. After their sign-out every call fails. */
export function untilSignOut(data: ClinicData): ClinicData {
  const person = markScope();
  const isHere = () => {
    const { account, wipes } = markScope();
    // A session that has only run out is noticed, and told, by the request itself.
    return wipes === person.wipes && (account === null || account === person.account);
  };
  const methods = Object.entries(data) as [string, (...args: unknown[]) => Promise<unknown>][];
  return Object.fromEntries(
    methods.map(([name, method]) => [
      name,
      async (...args: unknown[]) => {
        if (!isHere()) throw new ApiNetworkError(name, false, "the person has signed out");
        return method(...args);
      },
    ]),
  ) as ClinicData;
}
