// Shows the chart of the patient whose id is in the address, otherwise the list of patients. The list doesn't wait for the
// chart's code, which is much larger.
import { useState } from "react";
import { useSearch } from "wouter";
import { useLatePart } from "../../shell/boot/use-late-part.ts";
import { whenIdle } from "../../shell/boot/when-idle.ts";
import { useLastingFile } from "../staff-kit/use-lasting-file.ts";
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
  const [isMissing, setMissing] = useState(false);
  const Chart = useLatePart(loadChart, Boolean(id) && !isMissing, () => setMissing(true)) ?? loaded;
  if (!id) return <ProfilesList />;
  if (Chart) return <OpenFile id={id} Chart={Chart} />;
  return isMissing ? <FileUnavailable failure="failed" retry={() => setMissing(false)} /> : <ChartSkeleton />;
}

function OpenFile({ id, Chart }: { id: string; Chart: typeof PatientProfile }) {
  return <Chart key={useLastingFile(id)} patientId={id} />;
}
