// What the browser keeps for whoever has signed in, apart from the clinic's records.
import { forgetAllergyOff } from "./allergy-off.ts";
import { tabStorage } from "./device-storage.ts";
import { forgetRebookHandoffs } from "./rebook-handoff.ts";

/** Through which paths the header's back button leads. */
export const BACK_STACK_KEY = "dc_navstack";

/** The workspace forgets the last two when it closes, too. But the page may be loaded anew before that. */
export function forgetKeptForPerson(): void {
  forgetAllergyOff();
  forgetRebookHandoffs();
  tabStorage.remove(BACK_STACK_KEY);
}
