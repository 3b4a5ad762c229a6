import { Children, type ReactNode } from "react";
import styles from "./DrawerSection.module.css";

type DrawerSectionProps = { title: string; testId: string; emptyText?: string; children: ReactNode };

/** A titled list of the drawer. `emptyText` shows when there are no rows. */
export const DrawerSection = ({ title, testId, emptyText, children }: DrawerSectionProps) => (
  <section className={styles.section} aria-label={title} data-testid={testId}>
    <h3>{title}</h3>
    {Children.count(children) > 0 ? <ul>{children}</ul> : emptyText && <p>{emptyText}</p>}
  </section>
);
