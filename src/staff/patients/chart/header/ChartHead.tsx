// The card at the top of a chart: who the patient is, and their treatment plan.
import type { ReactNode } from "react";
import { useChart } from "../chart-context.tsx";
import styles from "./ChartHead.module.css";
import { NamePanel } from "./NamePanel.tsx";
import { PlanBar } from "./PlanBar.tsx";
import type { PlanCardState } from "./use-plan-card.ts";

/** `children` stand below the plan. */
export function ChartHead({ plan, children }: { plan: PlanCardState; children?: ReactNode }) {
  const { patient } = useChart().file;
  return (
    <header className={styles.head} data-role="profile-head" data-row="">
      {patient && <NamePanel patient={patient} />}
      <div className={styles.bar} data-role="pinbar">
        <PlanBar plan={plan} />
        {children}
      </div>
    </header>
  );
}
