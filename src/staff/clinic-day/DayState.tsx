// What a view of the clinic's day shows while it isn't known, when it can't be, and when there is nothing on it.
import type { ReactNode } from "react";
import { SkeletonRow, SkeletonScreen } from "../../kit/skeletons/Skeletons.tsx";
import { ReadFailure } from "../workspace/reads/ReadFailure.tsx";
import type { AnyRead } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./DayState.module.css";

const COPY = {
  en: {
    day: "Could not load the day",
    names: "Some names and choices could not be loaded",
    loading: "Loading the day…",
  },
  ar: {
    day: "تعذّر تحميل اليوم",
    names: "تعذّر تحميل بعض الأسماء والخيارات",
    loading: "جارٍ تحميل اليوم…",
  },
};

type DayFailureProps = {
  /** What the day consists of. */
  day: AnyRead[];
  /** What its rows need besides. */
  names: AnyRead[];
  mark: `data-${string}`;
};

export function DayFailure({ day, names, mark }: DayFailureProps) {
  const copy = COPY[useStaff().lang];
  const isDayMissing = day.some(({ failure }) => failure !== undefined);
  return (
    <ReadFailure reads={[...day, ...names]} mark={mark}>
      {isDayMissing ? copy.day : copy.names}
    </ReadFailure>
  );
}

export function DayLoading({ mark }: { mark: `data-${string}` }) {
  const { lang } = useStaff();
  return (
    <div {...{ [`${mark}-loading`]: "" }}>
      <SkeletonScreen label={COPY[lang].loading} style={{ display: "grid", gap: 8 }}>
        <SkeletonRow h={60} />
        <SkeletonRow h={60} />
        <SkeletonRow h={60} />
      </SkeletonScreen>
    </div>
  );
}

export const DayEmpty = ({ mark, children }: { mark: `data-${string}`; children: ReactNode }) => (
  <div className={styles.empty} {...{ [`${mark}-empty`]: "" }}>
    {children}
  </div>
);
