// The operator enters a clinic in one of its seats, or looks at its portal as a patient. The platform makes the switch. So
// whenever it isn't clear whether one is open, the platform is asked, or the switch is ended: none stays open unseen.
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { enterClinic, enterPortal, type WantedSeat } from "../../../data/api/operator.ts";
import type { SwitchMinutes, SwitchRole } from "../../../data/records/operator.ts";
import type { Id } from "../../../data/records/session.ts";
import { isBundledShell } from "../../../data/requests/api-fetch.ts";
import { leaveClinic } from "../../../data/requests/leave-clinic.ts";
import { codeOf, isRetryable, statusOf } from "../../../data/requests/request-errors.ts";
import { staffFetch } from "../../../data/requests/staff-fetch.ts";
import { onReturn } from "../../../kit/on-return.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { loadAnew } from "../../../shell/auth/load-anew.ts";
import { mayLosePage } from "../../../shell/boot/reload-page.ts";
import { isInstalledWebApp, openExternalUrl } from "../../../shell/bridges/phone-shell.ts";
import { readSwitch, rereadOperatorSwitch } from "../../workspace/operator-session/use-operator-switch.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { clearStoredLens } from "../../workspace/staff-lens.ts";
import { useConsoleTexts } from "../use-console-texts.ts";

const COPY = {
  en: { notEnded: "Could not end the session — try again" },
  ar: { notEnded: "تعذّر إنهاء الجلسة — أعد المحاولة" },
};

export type ClinicSwitch = ReturnType<typeof useClinicSwitch>;

/** `clinicId` is the chosen clinic's. `reloadTrail` reads again what the operator did. */
export function useClinicSwitch(clinicId: Id | null, reloadTrail: () => Promise<void>) {
  const { lang, showFailure } = useStaff();
  const t = useConsoleTexts();
  const { isBusy, run } = useOneWrite();
  const [minutes, setMinutes] = useState<SwitchMinutes>(60);
  const [pending, setPending] = useState<SwitchRole | null>(null);
  /** The patient's seat with which the operator looks at a portal. */
  const [preview, setPreview] = useState<WantedSeat | null>(null);
  const isHere = useIsHere();
  const chosen = useRef(clinicId);
  chosen.current = clinicId;

  async function enter(role: SwitchRole): Promise<void> {
    // A look at a portal leaves this page as it is.
    if (!clinicId || (role !== "patient" && !(await mayLosePage("goOn")))) return;
    setPending(role);
    const wanted = { clinicId, role, minutes };
    try {
      await takeSeat(wanted);
    } catch (error) {
      setPending(null);
      if (isHere.current) showFailure(whyNot(error));
      return rereadOperatorSwitch();
    }
    clearStoredLens();
    const isUnseen = !isHere.current || (role === "patient" && chosen.current !== clinicId);
    if (isUnseen) {
      await leaveClinic(staffFetch).catch(() => {});
      rereadOperatorSwitch();
    } else if (role === "patient") setPreview(wanted);
    else {
      loadAnew("/app");
      // The pressed button says "…" until the page has gone.
      return;
    }
    setPending(null);
  }

  function whyNot(error: unknown): string {
    const code = codeOf(error);
    if (code === "seat_banned") return t.saToastSwitchSeatBanned;
    return code === "no_seat" ? t.saToastSwitchNoSeat : t.saToastSwitchInvalid;
  }

  /** Answers whether the look at the portal has ended. */
  async function end(): Promise<boolean> {
    const isEnded = await run(async () => {
      const hasLeft = await leaveClinic(staffFetch).then(
        () => true,
        () => false,
      );
      clearStoredLens();
      if (hasLeft) setPreview(null);
      else showFailure(COPY[lang].notEnded);
      void reloadTrail();
      rereadOperatorSwitch();
      return hasLeft;
    }, "end");
    return isEnded ?? false;
  }

  async function openPortal(): Promise<void> {
    try {
      // The browser in which an installed app would open the portal doesn't get this page's cookies.
      if (isBundledShell() || isInstalledWebApp()) throw new Error("the portal can't be reached from here");
      await enterPortal();
      openExternalUrl("/portal");
    } catch {
      showFailure(t.saToastEnterFailed);
      void reviewPreview();
    }
  }

  /** The operator may have ended it in the portal, or its time has run out. */
  async function reviewPreview(): Promise<void> {
    if (preview && (await hasSeat(preview)) === false) setPreview((last) => (last === preview ? null : last));
  }
  const review = useEffectEvent(reviewPreview);
  useEffect(() => onReturn(review), []);

  return {
    ...{ minutes, setMinutes, pending, hasPreview: preview !== null, isEnding: isBusy("end"), end },
    enter: (role: SwitchRole) => (pending ? undefined : run(() => enter(role), "enter")),
    openPortal: () => run(openPortal, "open"),
  };
}

/**
 * When no clear answer came, the platform tells whether the operator has the seat. The request is sent once more by itself
 * then, and gets a 403 if the first one has already put the operator in the seat.
 */
async function takeSeat(wanted: WantedSeat): Promise<void> {
  try {
    await enterClinic(wanted);
  } catch (error) {
    const status = statusOf(error);
    const isThere = (isRetryable(status) || status === 403) && (await hasSeat(wanted));
    if (!isThere) throw error;
  }
}

/** Undefined when the platform doesn't tell. */
async function hasSeat({ clinicId, role }: WantedSeat): Promise<boolean | undefined> {
  const present = await readSwitch();
  return present ? present.active && present.clinicId === clinicId && present.role === role : undefined;
}
