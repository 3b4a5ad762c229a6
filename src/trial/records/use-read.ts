// The reads of this page: a kept copy shows at once where there is one, then the fresh value, and what a list may say
// of itself.
import { useEffect, useState } from "react";
import { type ClinicData, getClinicData } from "../../data/clinic-data/clinic-data.ts";
import { READ_POLICY } from "../../data/offline/read-policy.ts";
import { type ListReadVerdict, useListRead } from "../../data/offline/reads/list-read.ts";
import {
  NO_READ_SIGNALS,
  type ReadSignals,
  sampleReadSignals,
} from "../../data/offline/reads/read-signals.ts";
import { useRevalidated } from "../../workspace/reads/use-revalidated.ts";
import { useRecordsPage } from "./page-context.ts";

type Settled<Value> = { key: string; value?: Value; failure?: unknown; signals: ReadSignals };

export type Read<Value> = {
  /** Undefined until it is known. */
  value: Value | undefined;
  verdict: ListReadVerdict;
  retry: () => void;
};

/** A key tells one read from every other. */
export function useRead<Value>(key: string, read: () => Promise<Value>): Read<Value> {
  const { round } = useRecordsPage();
  const [settled, setSettled] = useState<Settled<Value> | null>(null);
  const [tries, setTries] = useState(0);
  const asRepainter = useRevalidated(key, (_, value) =>
    setSettled({ key, value: value as Value, signals: NO_READ_SIGNALS }),
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for `read`; the others ask for a new one
  useEffect(() => {
    let isWanted = true;
    const signals = sampleReadSignals();
    const settle = (outcome: Pick<Settled<Value>, "value" | "failure">) => {
      if (isWanted) setSettled({ key, ...outcome, signals: signals() });
    };
    asRepainter(read).then(
      (value) => settle({ value }),
      (failure) => settle({ failure }),
    );
    return () => {
      isWanted = false;
    };
  }, [key, round, tries, asRepainter]);

  const shown = settled?.key === key ? settled : null;
  const { value, failure, signals } = shown ?? {};
  const count = Array.isArray(value) ? value.length : Number(value !== undefined && value !== null);
  return {
    value,
    verdict: useListRead({ loaded: shown !== null, failure, count, signals }),
    retry() {
      setSettled(null);
      setTries(tries + 1);
    },
  };
}

type Method<Name extends keyof ClinicData> = (
  ...args: Parameters<ClinicData[Name]>
) => ReturnType<ClinicData[Name]>;

export function useClinicRead<Name extends keyof ClinicData>(
  name: Name,
  ...args: Parameters<ClinicData[Name]>
) {
  const method = getClinicData()[name] as Method<Name>;
  const key = READ_POLICY[name]?.(...args) ?? JSON.stringify([name, ...args]);
  return useRead(key, () => method(...args) as Promise<Awaited<ReturnType<ClinicData[Name]>>>);
}
