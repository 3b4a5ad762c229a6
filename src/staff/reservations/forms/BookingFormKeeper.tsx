// Card and dialog of a booking have the same form. A card goes when its booking is accepted, for example, and what was typed
// there and not saved is in the dialog then.
import type { ReactNode } from "react";
import type { Id } from "../../../data/records/session.ts";
import { DraftKeeper } from "../../workspace/drafts.tsx";

export const BookingFormKeeper = ({ id, children }: { id: Id; children: ReactNode }) => (
  <DraftKeeper name={`booking:${id}`} placeOf={() => 0}>
    {children}
  </DraftKeeper>
);
