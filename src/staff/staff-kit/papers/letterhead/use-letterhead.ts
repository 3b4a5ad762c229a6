// How the clinic names itself at the head of every paper.
import { useEffect, useState } from "react";
import { fetchPrintHeader } from "../../../../data/clinic-data/print-header.ts";
import { PRINT_HEADER_GROUP } from "../../../../data/offline/read-policy.ts";
import type { PrintHeader } from "../../../../data/records/billing.ts";
import { type ClinicIdentity, clinicIdentity } from "../../../../data/tables/clinic-identity.ts";
import { useAuthedMediaSrcState } from "../../../../shell/images/authed-media.ts";
import { type Read, useRead } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { IMAGE_PATIENCE_MS } from "../frame/when-drawn.ts";

export type Letterhead = ClinicIdentity & {
  /** Null when there is none, or it can't be shown. */
  logo: string | null;
  onLogoError: () => void;
  /** False while part of it is still being read, so that no paper is printed without it. */
  isReady: boolean;
  /** What an editor changes. Without an answer of the clinic, there is nothing to edit. */
  header: Read<PrintHeader>;
};

export function useLetterhead(): Letterhead {
  const { session, isAr } = useStaff();
  const header = useRead(PRINT_HEADER_GROUP, fetchPrintHeader);
  const hasLogo = Boolean(header.value?.logoMediaId);
  const { src, failed } = useAuthedMediaSrcState(hasLogo ? "/api/staff/clinic-logo/stream" : null);
  const [isBroken, setBroken] = useState(false);
  const isLogoComing = hasLogo && src === null && !failed;
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    if (!isLogoComing) return;
    const timer = setTimeout(() => setLate(true), IMAGE_PATIENCE_MS);
    return () => clearTimeout(timer);
  }, [isLogoComing]);
  return {
    ...clinicIdentity(header.value, session.clinic, isAr),
    logo: isBroken ? null : src,
    onLogoError: () => setBroken(true),
    isReady: !header.isLoading && (!isLogoComing || isLate),
    header,
  };
}
