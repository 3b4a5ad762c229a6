// Asks before somebody loses their place at the clinic.
import type { Seat } from "../../../data/records/administration.ts";
import { DeleteQuestion } from "../../staff-kit/sections/DeleteQuestion.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import { useAccessTexts, useSeatName } from "./access-texts.ts";
import type { SeatWrites } from "./use-seat-writes.ts";

export function RevokeQuestion({ seat, writes }: { seat: Seat; writes: SeatWrites }) {
  const texts = useSettingsTexts();
  const copy = useAccessTexts();
  const name = useSeatName()(seat);
  const { busy, openPanel, revoke } = writes;
  return (
    <DeleteQuestion
      question={texts.acRevokeTitle(name)}
      more={texts.acRevokeWhat}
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
