// The card of every section of a patient's chart: a header that folds it, and below it what the clinic knows. Until that
// is read nothing can be typed, so that nobody writes over what they have not seen.

import { type MouseEvent, type ReactNode, useLayoutEffect, useRef } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { SkeletonLines, SkeletonScreen } from "../../../kit/skeletons/Skeletons.tsx";
import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { type AnyRead, verdictOf } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import badges from "./badge.module.css";
import { PinToggle } from "./SectionActions.tsx";
import styles from "./SectionCard.module.css";

const COPY = { en: { unread: "Couldn’t be read" }, ar: { unread: "تعذّر التحميل" } };

/** What the chart gives to every card. */
export type SectionFold = {
  open: boolean;
  onToggleSection: () => void;
  /** Without the arrow; the title still folds. */
  hideToggle?: boolean;
  pinned?: boolean;
  /** Without it the section can't be pinned. */
  onTogglePin?: () => void;
};

type SectionCardProps = SectionFold &
  Marks & {
    title: string;
    /** Beside the title. */
    badge?: ReactNode;
    /** At the end of the header, in place of the star alone. */
    actions?: ReactNode;
    /** Between the star and the arrow. */
    controls?: ReactNode;
    /** More of the header, on lines of its own. */
    more?: ReactNode;
    /** Everything that the body shows or changes. */
    reads: AnyRead[];
    children: ReactNode;
  };

export function SectionCard(props: SectionCardProps) {
  const { open, onToggleSection, hideToggle, pinned = false, onTogglePin, ...content } = props;
  const { title, badge, actions, controls, more, reads, children, ...marks } = content;
  const { t, lang } = useStaff();
  // While it is folded, nobody may take a missing count for none. The body says it by itself.
  const isUnread = !open && reads.some(({ last, failure }) => last === undefined && failure !== undefined);
  const card = useRef<HTMLElement>(null);
  const header = useRef<HTMLElement>(null);
  const toggle = (event: MouseEvent) => isSecondPress(event) || onToggleSection();

  // Fields that are scrolled into view stop below the header where it is sticky.
  useLayoutEffect(() => {
    const watch = new ResizeObserver(() => {
      const height = Math.ceil(header.current?.offsetHeight ?? 0);
      card.current?.style.setProperty("--ag-scroll-top", `${height + 10}px`);
    });
    if (header.current) watch.observe(header.current);
    return () => watch.disconnect();
  }, []);

  return (
    <section ref={card} className={styles.card} {...marks}>
      <header ref={header} className={styles.head} data-role="sec-header">
        <div className={styles.line}>
          <h3 className={styles.title}>
            <button type="button" data-acc-toggle="" data-tap44="" onClick={toggle}>
              {title}
            </button>
          </h3>
          {badge || (isUnread && <span className={badges.badge}>{COPY[lang].unread}</span>)}
          <div className={styles.end}>
            {actions ?? (onTogglePin && <PinToggle section={title} pinned={pinned} onToggle={onTogglePin} />)}
            {controls}
          </div>
          {!hideToggle && (
            <button
              type="button"
              className={styles.arrow}
              data-acc-chev=""
              aria-expanded={open}
              aria-label={`${open ? t.accCollapse : t.accExpand}: ${title}`}
              onClick={toggle}
            >
              <Icon name="fold" />
            </button>
          )}
        </div>
        {more}
      </header>
      {open && (
        <div className={styles.body} data-acc-body="">
          <WhenRead reads={reads}>{children}</WhenRead>
        </div>
      )}
    </section>
  );
}

/** Shows its children once every read has an answer; before that, that it is loading, or why it can't be read. */
export function WhenRead({ reads, children }: { reads: AnyRead[]; children: ReactNode }) {
  const { t, isAr } = useStaff();
  const missing = reads.filter(({ last }) => last === undefined);
  const failed = missing.find(({ failure }) => failure !== undefined);
  if (failed) {
    const retry = () => {
      for (const read of missing) read.retry();
    };
    return <ListReadState verdict={verdictOf(failed)} scope="section" isAr={isAr} onRetry={retry} compact />;
  }
  if (missing.length === 0) return children;
  return (
    <SkeletonScreen label={t.skLoading}>
      <SkeletonLines n={3} />
    </SkeletonScreen>
  );
}
