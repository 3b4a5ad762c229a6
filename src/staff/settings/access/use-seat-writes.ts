// What the owner does to the seats in the list. Each change first asks in a panel under its seat; one panel is open at a
// time. A new password is kept here, in memory only, until it is hidden, replaced, or the screen is left.
import { useRef, useState } from "react";
import type { Seat, SeatRoster } from "../../../data/records/administration.ts";
import { newClientRef } from "../../../data/requests/client-ref.ts";
import { codeOf, isRetryable, statusOf } from "../../../data/requests/request-errors.ts";
import { keyOfRead, type Read, reloadAnswersTo } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { useSettingsTexts } from "../use-settings-texts.ts";
import { useAccessTexts } from "./access-texts.ts";

/** `seat` is as it was when the panel was opened. */
export type Panel = { seat: Seat; kind: "reset" | "revoke" | "role" };
export type Revealed = { who: Seat; password: string };
export type SeatWrites = ReturnType<typeof useSeatWrites>;

export const otherRole = ({ role }: Seat): Seat["role"] =>
  role === "clinician" ? "receptionist" : "clinician";

const keyOf = (panel: Panel | null) => (panel ? `${panel.kind} ${panel.seat.id}` : undefined);

export function useSeatWrites(read: Read<SeatRoster>) {
  const { db, t, showToast } = useStaff();
  const texts = useSettingsTexts();
  const copy = useAccessTexts();
  const [panel, setPanel] = useState<Panel | null>(null);
  const { busy, save } = useGuardedWrite(keyOf(panel));
  const [revealed, setRevealed] = useState<Revealed | null>(null);
  /** The `clientRef` of each reset without a clear answer. Asked again with it, the clinic tells the same new password. */
  const unclear = useRef(new Map<string, string>());

  /** Closes the panel from which something was done, unless another one is open by now. */
  const close = () => setPanel((now) => (keyOf(now) === keyOf(panel) ? null : now));

  /** Shows at once what has become of the seats, and reads them again. */
  const changeRoster = (change: (roster: Seat[]) => Seat[]) =>
    read.change((answer) => {
      const roster = change(answer.roster);
      return { ...answer, roster, unlinked: roster.filter(({ linked }) => linked === false).length };
    });

  /** A new password and a revoked seat also end the person's request for another password. */
  const reloadRequests = () => reloadAnswersTo(keyOfRead("getPasswordRequests"));

  /** One of their own needs `currentPassword`. `refused` has the words for why that isn't taken. */
  async function resetPassword(
    seat: Seat,
    currentPassword?: string,
    refused: Record<string, string> = {},
  ): Promise<void> {
    const asked = JSON.stringify([seat.id, currentPassword]);
    const clientRef = unclear.current.get(asked) ?? newClientRef();
    unclear.current.set(asked, clientRef);
    const isReset = await save(
      async () => {
        const { password } = await db.resetSeatPassword(seat.id, { currentPassword, clientRef });
        if (!password) throw new Error("an answer without a password");
        unclear.current.delete(asked);
        setRevealed({ who: seat, password });
      },
      (error) => {
        if (isRetryable(statusOf(error))) return copy.resetUnclear;
        unclear.current.delete(asked);
        const code = codeOf(error) ?? "";
        return code === "not_linked" ? copy.notLinked : (refused[code] ?? copy.resetFailed);
      },
    );
    if (!isReset) return void read.reload();
    close();
    reloadRequests();
  }

  async function changeRole(seat: Seat): Promise<void> {
    const role = otherRole(seat);
    const isChanged = await save(
      () => db.changeSeatRole(seat.id, role),
      () => texts.acRoleFailed,
    );
    if (!isChanged) return void read.reload();
    showToast(texts.acRoleDone(role === "clinician" ? t.roleDentist : t.roleReceptionist));
    close();
    changeRoster((roster) =>
      roster.map((other) => (other.id === seat.id ? { ...other, role, seatOrder: null } : other)),
    );
  }

  async function revoke(seat: Seat): Promise<void> {
    const isRevoked = await save(
      () => db.revokeSeat(seat.id),
      () => texts.acRevokeFailed,
    );
    if (!isRevoked) return void read.reload();
    showToast(texts.acRevokeDone);
    close();
    setRevealed((now) => (now?.who.id === seat.id ? null : now));
    changeRoster((roster) => roster.filter(({ id }) => id !== seat.id));
    reloadRequests();
  }

  return {
    panel,
    /** Does nothing while the change of the open panel runs, except that a role's panel may be left. */
    openPanel: (next: Panel | null) => {
      if (!busy || panel?.kind === "role") setPanel(next);
    },
    busy,
    resetPassword,
    changeRole,
    revoke,
    changeRoster,
    revealed,
    reveal: setRevealed,
  };
}
