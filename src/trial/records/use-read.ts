// The reads of this page: after every write all of them are asked again.
import { useEffect, useRef } from "react";
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import * as reads from "../../staff/workspace/reads/use-read.ts";
import { useRecordsPage } from "./page-context.ts";

export function useClinicRead<Name extends keyof ClinicData>(
  name: Name,
  ...args: Parameters<ClinicData[Name]>
) {
  const { round } = useRecordsPage();
  const read = reads.useClinicRead(name, ...args);
  const { reload } = read;
  const readIn = useRef(round);
  useEffect(() => {
    if (readIn.current !== round) void reload();
    readIn.current = round;
  }, [round, reload]);
  return read;
}
