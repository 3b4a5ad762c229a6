// The reads of this page: after every write all of them are asked again.
import { useEffect, useRef } from "react";
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import * as reads from "../../workspace/reads/use-read.ts";
import { useRecordsPage } from "./page-context.ts";

function useEveryRound<Value>(read: reads.Read<Value>): reads.Read<Value> {
  const { round } = useRecordsPage();
  const { reload } = read;
  const readIn = useRef(round);
  useEffect(() => {
    if (readIn.current !== round) void reload();
    readIn.current = round;
  }, [round, reload]);
  return read;
}

export const useRead = <Value>(question: string, read: () => Promise<Value>) =>
  useEveryRound(reads.useRead(question, read));

export const useClinicRead = <Name extends keyof ClinicData>(
  name: Name,
  ...args: Parameters<ClinicData[Name]>
) => useEveryRound(reads.useClinicRead(name, ...args));
