// Asks before somebody loses their place at the clinic. It says how many visits then need another dentist, and whether the
// public site goes on showing the person.
import type { Seat } from "../../../data/records/administration.ts";
import { DeleteQuestion } from "../../staff-kit/sections/DeleteQuestion.tsx";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useSettingsTexts } from "../use-settings-texts.ts";
import { useAccessTexts, useSeatName } from "./access-texts.ts";
import type { SeatWrites } from "./use-seat-writes.ts";

/**
 * The count of visits informs but does not hold anything up: only `busy` goes to the buttons, so
 * the owner can say yes before it has arrived or when it has failed.
 */
export function RevokeQuestion({ seat, writes }: { seat: Seat; writes: SeatWrites }) {
  const texts = useSettingsTexts();
  const copy = useAccessTexts();
  const name = useSeatName()(seat);
  const { busy, openPanel, revoke } = writes;
  const { value: coming, failure } = useClinicRead("getComingVisits", seat.id);
  // A value comes first, then a failure, then the text for waiting. With 3 coming visits the
  // sentence names 3; with 0 this is false, which React renders as nothing. The line about the
  // public site needs the value too, so it is missing until then.
  const visits = coming
    ? coming.visits > 0 && copy.comingVisits(coming.visits)
    : failure
      ? copy.notCounted
      : copy.countingVisits;
  return (
    <DeleteQuestion
      question={texts.acRevokeTitle(name)}
      more={
        <>
          {texts.acRevokeWhat}{" "}
          <span role="status">
            {coming?.isOnSite && copy.staysOnSite} {visits}
          </span>
        </>
      }
      yes={busy ? copy.running : texts.acRevokeConfirm}
      busy={busy}
      onYes={() => void revoke(seat)}
      onNo={() => openPanel(null)}
      data-seat-confirm-panel={seat.id}
      data-seat-confirm-kind="revoke"
      questionMarks={{ "data-seat-confirm-who": "" }}
      moreMarks={{ "data-seat-confirm-what": "" }}
      yesMarks={{ "data-seat-confirm-go": "" }}
      noMarks={{ "data-seat-confirm-cancel": "" }}
    />
  );
}
