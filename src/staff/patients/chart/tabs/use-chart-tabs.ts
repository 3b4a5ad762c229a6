// Which tab of the chart is shown, and which of its sections is open: one at most. The device remembers both for each
// patient and person.
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useSearch } from "wouter";
import { readStoredObject, writeStoredObject } from "../../../../data/device-storage.ts";
import type { Id } from "../../../../data/records/session.ts";
import { intoView } from "../../../../kit/into-view.ts";
import { restOnce } from "../../../../kit/moved-rows.ts";
import { scrollBehavior } from "../../../../kit/scroll-behavior.ts";
import { touches } from "../../../../kit/touches.ts";
import { useShellRouter } from "../../../../shell/routes/router.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { profileScrollTo, profileScrollTop } from "../../profile-scroll.ts";
import { TAB_PREFIX } from "../own-storage.ts";
import {
  CHART_TABS,
  type ChartTab,
  FIXED_SECTIONS,
  type LiveSections,
  resolveSectionKey,
  tabOfSection,
} from "./section-keys.ts";

type ChartTabState = { tab: ChartTab; acc: string | null };

const AT_FIRST: ChartTabState = { tab: "info", acc: "baseline" };
const PULSE_MS = 650;

const keyOf = (patientId: Id) => TAB_PREFIX + patientId;

/** The section that the address asks for, or else what the person has left open. Somebody else begins at the first one. */
function firstState(asked: string | null, patientId: Id, staffId: Id): ChartTabState {
  // Which examinations there are is not known yet.
  const key = resolveSectionKey(asked, { ...FIXED_SECTIONS, exam: [] });
  if (key) return { tab: tabOfSection(key), acc: key };
  const { tab, acc, sid } = readStoredObject(keyOf(patientId));
  if (sid !== staffId) return AT_FIRST;
  return {
    tab: CHART_TABS.find((known) => known === tab) ?? "info",
    acc: typeof acc === "string" ? resolveSectionKey(acc) : null,
  };
}

export type ChartTabs = ReturnType<typeof useChartTabs>;

/** `live` is null until the chart's records are read. */
export function useChartTabs(patientId: Id, live: LiveSections | null) {
  const staffId = useStaff().session.clinician.id;
  const asked = new URLSearchParams(useSearch()).get("section");
  const [state, setState] = useState(() => firstState(asked, patientId, staffId));
  const [touchedBefore] = useState(touches);
  const [pulse, setPulse] = useState<string | null>(null);
  const { tab, acc } = state;

  const show = useCallback(
    (next: ChartTabState) => {
      setState(next);
      writeStoredObject(keyOf(patientId), { ...next, sid: staffId });
    },
    [patientId, staffId],
  );

  /** Opens a section and brings it into view, or only the `part` of it that a selector names. */
  const reveal = useCallback(
    (key: string, part = cardOf(key), behavior = scrollBehavior()) => {
      show({ tab: tabOfSection(key), acc: key });
      const before = touches();
      onceDrawn(() => {
        if (touches() !== before) return;
        scrollToPart(part, behavior);
        setPulse(key);
      });
    },
    [show],
  );

  useEffect(() => {
    if (!pulse) return;
    const timer = setTimeout(setPulse, PULSE_MS, null);
    return () => clearTimeout(timer);
  }, [pulse]);

  // The address names a section only once ("?section=billing"). It is brought into view when everything above it has its
  // full height, unless the person has touched the chart by then, or comes back to what they have begun to write. An alert
  // may name one while the chart is open. All this happens at once when the chart is drawn, because an effect that runs
  // later could take somebody back who has just left.
  const router = useShellRouter();
  const isComplete = useRef(false);
  const followed = useRef<string | null>(null);
  useLayoutEffect(() => {
    if (!live) return;
    const isOpen = isComplete.current;
    isComplete.current = true;
    // A tab that was left with examinations may have none by now.
    if (!isOpen && live[state.tab].length === 0) setState(AT_FIRST);
    if (asked === followed.current) return;
    followed.current = asked;
    if (!asked) return;
    router.replace(`/app/profiles/${encodeURIComponent(patientId)}`);
    const key = resolveSectionKey(asked, live);
    if (!key) return;
    if (isOpen) reveal(key);
    else if (touches() === touchedBefore && !isWriting()) reveal(key, cardOf(key), "instant");
    else show(state);
  }, [asked, live, patientId, reveal, show, router, state, touchedBefore]);

  return {
    tab,
    /** Null when the section that was open is no longer shown. */
    openKey: acc !== null && (!live || live[tab].includes(acc)) ? acc : null,
    pulse,
    select: (next: ChartTab) =>
      show({ tab: next, acc: acc !== null && tabOfSection(acc) === next ? acc : null }),
    toggle: (key: string) => {
      const card = document.querySelector(cardOf(key));
      const topOfCard = () => card?.getBoundingClientRect().top ?? 0;
      const before = topOfCard();
      show({ tab: tabOfSection(key), acc: acc === key ? null : key });
      if (acc === key) return;
      requestAnimationFrame(() => {
        // A long section above it may have folded. Then it would be out of the window, or begin there.
        profileScrollTo(profileScrollTop() + topOfCard() - before);
        // It may unfold below the window's edge.
        requestAnimationFrame(() => intoView(card));
      });
    },
    reveal,
  };
}

const cardOf = (key: string) => `[data-acc-section="${CSS.escape(key)}"]`;

const onceDrawn = (act: () => void) => requestAnimationFrame(() => requestAnimationFrame(act));

const isWriting = () => Boolean(document.activeElement?.closest("input, textarea, [data-editor]"));

/**
 * Brings a part of the chart to the top, where the style sheets keep it clear of the header. Its first button, or that
 * of its section, gets the focus, so that the Tab key goes on from there. What moves meanwhile takes no press.
 */
export function scrollToPart(selector: string, behavior = scrollBehavior()): void {
  const part = document.querySelector(selector);
  const button = (place: Element | null | undefined) => place?.querySelector<HTMLElement>("button:enabled");
  (button(part) ?? button(part?.closest("[data-acc-section]")))?.focus({ preventScroll: true });
  part?.scrollIntoView({ block: "start", behavior });
  // On a slow line, something above it may come or go on the way there.
  const before = touches();
  const correct = () => {
    if (touches() === before) part?.scrollIntoView({ block: "start", behavior: "instant" });
  };
  document.addEventListener("scrollend", correct, { once: true, capture: true });
  restOnce(part?.closest('[data-role="profile-root"]'));
}
