// Shown until the first load has ended, in the layout of the loaded home.
import {
  SkeletonBlock,
  SkeletonCard,
  SkeletonLines,
  SkeletonRow,
  SkeletonScreen,
  SkeletonSection,
  times,
} from "../../kit/skeletons/Skeletons.tsx";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { Greeting } from "./Greeting.tsx";
import styles from "./HomeSkeleton.module.css";

const Heading = () => <SkeletonBlock w={120} h={14} />;
/**
 * The index that `times` hands over is a sufficient key, as these rows are never reordered.
 */
const rows = (count: number) => times(count, (row) => <SkeletonRow key={row} />);

/**
 * Block sizes and counts stand in for real content, so a change to the home's layout needs the
 * same change here. The browser test of the home compares the upper edges of the first two cards
 * of `dayrow`, the week and the board, before and after loading. They have to stay the first two
 * children of the one element inside that section.
 */
export function HomeSkeleton() {
  const { t, role } = useStaff();
  // Decides what CSS alone can't: a phone gets one column of two placeholder rows where wider
  // screens get three, and the bars for storage and summary fill the width instead of taking 220
  // pixels.
  const { isPhone } = usePhoneTier();
  // The place for the storage is left out for receptionists, so nothing is announced there that
  // doesn't follow.
  return (
    <SkeletonScreen label={t.skLoading}>
      <div className={styles.screen}>
        <div className={styles.head} data-skeleton-section="headrow">
          <Greeting data-skeleton-section="greeting" />
          {role !== "receptionist" && (
            <div className={styles.storage}>
              <SkeletonBlock w={isPhone ? "100%" : 220} h={14} />
            </div>
          )}
        </div>
        <SkeletonSection name="dayrow">
          <div className={styles.day}>
            <SkeletonCard>
              <div className={styles.week}>
                {times(7, (day) => (
                  <SkeletonBlock key={day} w={46} h={56} />
                ))}
              </div>
              <div className={styles.heading}>
                <Heading />
              </div>
              <div className={styles.summary}>
                <SkeletonBlock w={isPhone ? "100%" : 220} h={14} />
              </div>
            </SkeletonCard>
            <SkeletonCard>
              <div className={styles.columns}>
                {times(isPhone ? 1 : 3, (column) => (
                  <div key={column} className={styles.column}>
                    {rows(2)}
                  </div>
                ))}
              </div>
            </SkeletonCard>
            <div className={styles.columns}>
              {times(2, (box) => (
                <SkeletonCard key={box}>{rows(1)}</SkeletonCard>
              ))}
            </div>
            <SkeletonCard>
              <Heading />
            </SkeletonCard>
          </div>
        </SkeletonSection>
        <SkeletonSection name="bands">
          <div className={styles.columns}>
            {times(3, (band) => (
              <SkeletonCard key={band}>
                <Heading />
                <SkeletonBlock w={72} h={20} r={999} />
                <SkeletonLines />
              </SkeletonCard>
            ))}
          </div>
        </SkeletonSection>
      </div>
    </SkeletonScreen>
  );
}
