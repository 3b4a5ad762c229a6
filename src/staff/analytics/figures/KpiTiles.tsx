// The four figures at the top: each with its trend and, where there is room, its way through the period.

import type { AnalyticsReport } from "../../../data/records/analytics.ts";
import { fmtExactMoney, fmtExactMoneyParts, fmtMoney } from "../../../data/tables/money.ts";
import { Icon, type IconName } from "../../../kit/Icon.tsx";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { Money } from "../../staff-kit/payments/Money.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useToday } from "../../workspace/use-chosen-day.ts";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import colours from "./colours.module.css";
import styles from "./KpiTiles.module.css";
import { sparkPaths } from "./spark-paths.ts";

/** Early in a month its revenue is small, and so is the year's forecast, which is twelve times that. */
const RUNNING = { en: "The month isn’t over yet", ar: "الشهر لم ينتهِ بعد" };

/**
 * `as const` keeps the names as literal types, so that `kpis[tile.kpi]` and `t[tile.label]` are
 * checked. `key` does more than tell the tiles apart: "web" and "rev" choose special cases in
 * `KpiTile`, and each key is part of a gradient's id.
 */
const TILES = [
  { key: "web", kpi: "websiteBookings", label: "anWebBookings", sub: "anWebSub", accent: "#2f6f97" },
  { key: "mrr", kpi: "mrr", label: "anMrr", sub: "anMrrSub", accent: "#237a50" },
  { key: "arr", kpi: "arr", label: "anArr", sub: "anArrSub", accent: "#8a5a93" },
  { key: "rev", kpi: "revenue", label: "anRevenue", sub: "anRevSub", accent: "#8a6012" },
] as const;

type Kpis = AnalyticsReport["kpis"];

/** `lastMonth`: of the period, such as "2025-03". */
export function KpiTiles({ kpis, lastMonth }: { kpis: Kpis; lastMonth: string | undefined }) {
  // The first seven characters of today's date are its month, such as "2025-03". Without a
  // `lastMonth` nothing matches, and no tile carries the notice.
  const isRunning = useToday().slice(0, 7) === lastMonth;
  return (
    <div className={styles.tiles} data-screen-section="kpis">
      {TILES.map((tile) => (
        <KpiTile
          key={tile.key}
          tile={tile}
          isRunning={isRunning && (tile.kpi === "mrr" || tile.kpi === "arr")}
          {...kpis[tile.kpi]}
        />
      ))}
    </div>
  );
}

/**
 * The shape of the revenue figure stands for all four, since each is spread into the same tile.
 */
type KpiTileProps = Kpis["revenue"] & { tile: (typeof TILES)[number]; isRunning: boolean };

function KpiTile({ tile, isRunning, value, deltaPct, spark }: KpiTileProps) {
  const { lang } = useStaff();
  const t = useAnalyticsTexts();
  const { isPhone } = usePhoneTier();
  // Comparing the two texts shows whether the short one lost digits. Values are in thousands:
  // 12345.678 is "12.3M IQD" in short and "12,345,678 IQD" in full, so the revenue tile shows
  // both. 57.5 loses nothing and is shown once.
  const isRounded = fmtMoney(lang, value) !== fmtExactMoney(lang, value);
  // The bookings are a count and skip the money format. A phone has no sparkline, and its foot
  // appears only to say that the month is still running.
  return (
    <section className={styles.tile}>
      <header>
        <h2>{t[tile.label]}</h2>
        <Trend deltaPct={deltaPct} />
      </header>
      <p className={styles.value}>
        {tile.key === "web" ? value : <Money parts={cutAtBlank(fmtMoney(lang, value))} />}
        {tile.key === "rev" && isRounded && (
          <Money parts={fmtExactMoneyParts(lang, value)} plain className={styles.whole} data-anx-whole="" />
        )}
      </p>
      {!isPhone && <Sparkline name={`spk-${tile.key}`} accent={tile.accent} spark={spark} />}
      {(!isPhone || isRunning) && (
        <p className={styles.foot}>
          {!isPhone && `${t[tile.sub]} · `}
          {isRunning ? RUNNING[lang] : t.anVsPrev}
        </p>
      )}
    </section>
  );
}

/** Only the digits are large: "12.5K" and "IQD", but «١٢٫٥» and «ألف د.ع». */
function cutAtBlank(money: string) {
  // Everything after the first blank is the unit, because Arabic units can have two words. The
  // formatted text must hold an ordinary blank there, or all of it would count as the amount.
  const [amount = "", ...unit] = money.split(" ");
  return { amount, unit: unit.join(" ") };
}

function Trend({ deltaPct }: { deltaPct: number }) {
  // Only a rise needs its sign added, as a negative number brings its own: 12.5 gives "+12.5%", -3
  // gives "-3%" and 0 gives "0%".
  const [look, sign, plus]: [string | undefined, IconName, string] =
    deltaPct > 0
      ? [styles.up, "up", "+"]
      : deltaPct < 0
        ? [styles.down, "down", ""]
        : [styles.level, "minus", ""];
  // The fixed direction keeps the sign in front of the digits on an Arabic page.
  return (
    <span className={look} dir="ltr">
      <Icon name={sign} /> {`${plus}${deltaPct}%`}
    </span>
  );
}

/**
 * `name` becomes the id of the gradient, and ids hold for the whole page. Two sparklines with one
 * name would both be filled by the first one's gradient.
 */
function Sparkline({ name, accent, spark }: { name: string; accent: string; spark: number[] }) {
  const { line, area } = sparkPaths(spark);
  return (
    <svg
      className={`${styles.spark} ${colours.colour}`}
      viewBox="0 0 100 26"
      preserveAspectRatio="none"
      aria-hidden="true"
    >
      <linearGradient id={name} x2="0" y2="1">
        <stop stopColor={accent} stopOpacity="0.24" />
        <stop offset="1" stopColor={accent} stopOpacity="0" />
      </linearGradient>
      <path fill={`url(#${name})`} d={area} />
      <path className={styles.line} stroke={accent} d={line} />
    </svg>
  );
}
