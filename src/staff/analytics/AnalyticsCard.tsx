// A card of the analytics, with its title. A phone has no room for the line under it.
import type { ReactNode } from "react";
import type { Marks } from "../../kit/marks.ts";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import styles from "./AnalyticsCard.module.css";

type AnalyticsCardProps = { title: string; sub?: string; children: ReactNode } & Marks;

export function AnalyticsCard({ title, sub, children, ...marks }: AnalyticsCardProps) {
  const { isPhone } = usePhoneTier();
  return (
    <section className={styles.card} {...marks}>
      <header>
        <h2>{title}</h2>
        {sub && !isPhone && <p>{sub}</p>}
      </header>
      {children}
    </section>
  );
}
