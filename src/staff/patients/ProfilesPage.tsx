// Shows the chart of the patient whose id is in the address, otherwise the list of patients. The list doesn't wait for the
// chart's code, which is much larger.
import { useState } from "react";
import { useSearch } from "wouter";
import { isPendingId } from "../../data/offline/read-policy.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { useLatePart } from "../../shell/boot/use-late-part.ts";
import { whenIdle } from "../../shell/boot/when-idle.ts";
import { useLastingFile } from "../staff-kit/use-lasting-file.ts";
import { useClinicReadWhen } from "../workspace/reads/use-read.ts";
import { OldPageNotice } from "../workspace/screens/OldPageNotice.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import { ChartSkeleton } from "./chart/ChartSkeleton.tsx";
import { FileUnavailable } from "./chart/FileUnavailable.tsx";
import type { PatientProfile } from "./chart/PatientProfile.tsx";
import { ProfilesList } from "./list/ProfilesList.tsx";

let loaded: typeof PatientProfile | null = null;

async function loadChart(): Promise<typeof PatientProfile> {
  loaded = (await import("./chart/PatientProfile.tsx")).PatientProfile;
  return loaded;
}

// This module is fetched early, so that the screen opens without a network. The chart follows it.
whenIdle(() => void loadChart().catch(() => {}));

export function ProfilesPage() {
  const id = new URLSearchParams(useSearch()).get("id");
  const [missing, setMissing] = useState<"unreached" | "updated" | null>(null);
  const onMissing = (isOldPage: boolean) => setMissing(isOldPage ? "updated" : "unreached");
  const Chart = useLatePart(loadChart, Boolean(id) && !missing, onMissing) ?? loaded;
  if (!id) return <ProfilesList />;
  if (Chart) return <OpenFile id={id} Chart={Chart} />;
  if (missing === "updated") return <OldPageNotice />;
  return missing ? <FileWithoutChart id={id} retry={() => setMissing(null)} /> : <ChartSkeleton />;
}

/** The chart's code could not be fetched. */
function FileWithoutChart({ id, retry }: { id: string; retry: () => void }) {
  const { isAr } = useStaff();
  const { value, isLoading } = useClinicReadWhen(isPendingId(id), "getPatient", id);
  if (isLoading) return <ChartSkeleton />;
  const savedName = value && inLanguage(value.fullName, value.fullNameAr, isAr);
  return <FileUnavailable failure="failed" retry={retry} savedName={savedName} />;
}

function OpenFile({ id, Chart }: { id: string; Chart: typeof PatientProfile }) {
  return <Chart key={useLastingFile(id)} patientId={id} />;
}
