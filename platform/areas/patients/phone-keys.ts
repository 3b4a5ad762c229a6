// Beside each phone number of a patient or booking the store keeps the form in which numbers are compared. An earlier version of
// the platform may have written it by another rule, and a clinic may have gone back to one for some days.
import { phoneKey } from "../../../src/data/tables/phones.ts";
import { addToSql, type Store } from "../../core/store.ts";

addToSql("phoneKeyOf", phoneKey);

/**
 * Runs at every start, before there are triggers: the one that corrects bookings together with their patient's file would take
 * the new key for a new number, and write a father's over his son's.
 */
export function renewPhoneKeys(store: Store, table: "patients" | "reservations"): void {
  if (store.isReadOnly) return;
  store.run(
    `update ${table} set phoneKey = phoneKeyOf(mobilePhone) where phoneKey is not phoneKeyOf(mobilePhone)`,
  );
}
