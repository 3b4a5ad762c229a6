// The heading above a part of the add-patient screen.
import styles from "./SectionDivider.module.css";

export const SectionDivider = ({ title }: { title: string }) => <h2 className={styles.divider}>{title}</h2>;
