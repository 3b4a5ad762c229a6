// Shown until the first answer, in the layout of the loaded page.
import type { ReactNode } from "react";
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
import { AnalyticsHead } from "./AnalyticsHead.tsx";
import page from "./AnalyticsPage.module.css";
import styles from "./AnalyticsSkeleton.module.css";
import figures from "./figures/KpiTiles.module.css";

/** `h` is how high the loaded card usually is, so that little moves when the figures come. */
const Card = ({ h, children }: { h?: number; children: ReactNode }) => (
  <SkeletonCard style={{ alignContent: "start", height: h }}>{children}</SkeletonCard>
);

/**
 * Stands for the heading of a card. The filter card and the tiles have none and go without it.
 */
const Title = () => <SkeletonBlock w={160} h={16} />;

/**
 * Borrows the class names of the page and of the tiles, so a change to their grids reaches the
 * skeleton by itself. The heights are plain numbers and don't follow: whoever changes the height
 * of a loaded card has to change them here too. The head is the real one, because it needs no
 * figures.
 */
export function AnalyticsSkeleton() {
  const { t } = useStaff();
  // The phone is asked about first. The filter card is 122 high on a phone, 114 on an extra wide
  // screen and 162 in between. On a phone its row of three selects is left out, as are the small
  // charts in the tiles.
  const { isPhone, isXwide } = usePhoneTier();
  // The sections come in the order of the loaded page, from the head to the billing, or they would
  // seem to change places when the figures come. Cards without a height, such as the breakdowns,
  // grow with their content: 12 lines each, or 5 on a phone.
  return (
    <SkeletonScreen label={t.skLoading}>
      <div className={page.screen}>
        <AnalyticsHead data-skeleton-section="head" />
        <SkeletonSection name="filters">
          <Card h={isPhone ? 122 : isXwide ? 114 : 162}>
            <div className={styles.chips}>
              {times(5, (chip) => (
                <SkeletonBlock key={chip} w={84} h={isPhone ? 44 : 36} r={999} />
              ))}
            </div>
            {!isPhone && (
              <div className={styles.chips}>
                {times(3, (select) => (
                  <SkeletonBlock key={select} w="26%" h={40} r={10} />
                ))}
              </div>
            )}
          </Card>
        </SkeletonSection>
        <SkeletonSection name="kpis">
          <div className={figures.tiles}>
            {times(4, (tile) => (
              <Card key={tile} h={isPhone ? 84 : 180}>
                <SkeletonBlock w="60%" />
                <SkeletonBlock w="45%" h={28} />
                {!isPhone && <SkeletonBlock h={38} />}
              </Card>
            ))}
          </div>
        </SkeletonSection>
        <SkeletonSection name="storage">
          <Card h={isPhone ? 53 : 66}>
            <Title />
          </Card>
        </SkeletonSection>
        <SkeletonSection name="charts">
          <div className={page.charts}>
            {times(2, (chart) => (
              <Card key={chart} h={isPhone ? 190 : 276}>
                <Title />
                <SkeletonBlock h={isPhone ? 128 : 168} />
              </Card>
            ))}
          </div>
        </SkeletonSection>
        <SkeletonSection name="breakdowns">
          <div className={page.breakdowns}>
            {times(2, (card) => (
              <Card key={card}>
                <Title />
                <SkeletonLines n={isPhone ? 5 : 12} />
              </Card>
            ))}
          </div>
        </SkeletonSection>
        <SkeletonSection name="misses">
          <Card>
            <Title />
            {times(2, (row) => (
              <SkeletonRow key={row} />
            ))}
          </Card>
        </SkeletonSection>
        <SkeletonSection name="billing">
          <Card>
            <Title />
            <SkeletonBlock h={44} />
            {times(3, (row) => (
              <SkeletonRow key={row} />
            ))}
          </Card>
        </SkeletonSection>
      </div>
    </SkeletonScreen>
  );
}
