import { ApiNetworkError } from "../requests/api-fetch.ts";
import { markScope } from "./scope.ts";

/** Fails once the person for whom it was made has left. `what` they wanted goes into the error. */
export type PersonCheck = (what: string) => void;

/**
 * To be called before the first of several requests, and the check before each of the others: they must not be made in the
 * name of whoever has signed in since.
 */
export function checkPerson(): PersonCheck {
  const person = markScope();
  return (what) => {
    const { account, wipes } = markScope();
    // A session that has only run out is noticed, and told, by the request itself.
    if (wipes === person.wipes && (account === null || account === person.account)) return;
    throw new ApiNetworkError(what, false, "the person has signed out");
  };
}
