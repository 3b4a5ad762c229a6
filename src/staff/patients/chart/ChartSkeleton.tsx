// Stands in the place of a chart of which nothing is known yet, in the same order.
import {
  SkeletonBlock,
  SkeletonCard,
  SkeletonLines,
  SkeletonScreen,
  SkeletonSection,
} from "../../../kit/skeletons/Skeletons.tsx";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./ChartSkeleton.module.css";

/**
 * Each width is also the React key of its chip, so no width may occur twice.
 */
const CHIPS = [150, 84, 78, 130, 118, 96, 88];
/**
 * These names are only the keys of the grey cards in the tab panel. Their number decides how many
 * cards there are, and none of them is shown.
 */
const SECTIONS = ["baseline", "medical", "family", "notes"];

/**
 * Draws without waiting for any data. The names given to the sections and their order are compared
 * by the chart's browser test, so a part that moves on the chart has to move here and there as
 * well. The label of the screen is the only text.
 */
export function ChartSkeleton() {
  const { t } = useStaff();
  const { isPhone } = usePhoneTier();
  // The side of the square beside the name. Its corner radius goes with it: 42 with 13 on a phone,
  // 50 with 15 elsewhere. The other blocks choose their sizes by `isPhone` in the same way, so
  // that the grey shapes fit a narrow screen, where the middle of the pin bar takes 70% instead of
  // 220.
  const figure = isPhone ? 42 : 50;
  return (
    <div className={styles.chart}>
      <SkeletonScreen label={t.skLoading}>
        <div className={styles.parts}>
          <SkeletonCard>
            <SkeletonSection name="namepanel">
              <div className={styles.who}>
                <SkeletonBlock w={figure} h={figure} r={isPhone ? 13 : 15} />
                <div className={styles.names}>
                  <SkeletonBlock w={isPhone ? 170 : 220} h={isPhone ? 20 : 26} />
                  <SkeletonBlock w={120} />
                </div>
              </div>
              <div className={styles.chips}>
                {CHIPS.map((width) => (
                  <SkeletonBlock key={width} w={width} h={36} r={999} />
                ))}
              </div>
            </SkeletonSection>
            <SkeletonSection name="pinbar">
              <div className={styles.row}>
                <SkeletonBlock w={isPhone ? 16 : 120} h={16} r={999} />
                <SkeletonBlock w={isPhone ? "70%" : 220} h={30} r={999} />
                <SkeletonBlock w={isPhone ? 16 : 120} h={16} r={999} />
              </div>
            </SkeletonSection>
          </SkeletonCard>
          <SkeletonSection name="profile-summary">
            <SkeletonCard>
              <SkeletonBlock w={140} h={16} />
              <SkeletonLines n={4} />
            </SkeletonCard>
          </SkeletonSection>
          <SkeletonSection name="profile-tabstrip">
            <SkeletonBlock h={48} r={14} />
          </SkeletonSection>
          <SkeletonSection name="profile-tabpanel">
            <div className={styles.sections}>
              {SECTIONS.map((section) => (
                <SkeletonCard key={section} pad={isPhone ? 20 : 23}>
                  <SkeletonBlock w={180} h={16} />
                </SkeletonCard>
              ))}
            </div>
          </SkeletonSection>
        </div>
      </SkeletonScreen>
    </div>
  );
}
