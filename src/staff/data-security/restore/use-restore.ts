// One restore at a time. It may take minutes and goes on when the owner leaves the screen. They are then told how it ended,
// and find that on the screen too when they come back.
import { useEffect, useRef, useState } from "react";
import { forget, recall, remember } from "../../../data/page-memory.ts";
import { RECOVERY_OUTCOMES } from "../../../data/tables/recovery-key.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useKept } from "../../workspace/use-kept.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import {
  isLastUnclear,
  type RestoreAnswer,
  type RestoreSource,
  restoreClinic,
  UNCLEAR,
} from "./restore-clinic.ts";

const KEY = "restore";
/** The owner looks into the files of patients whose pictures are lost, and comes back for the next one. */
const LOST = "restore-lost";
/** The full clinic was restored. The owner then adds what they had kept, which replaces nothing. */
const REPLACED = "restore-replaced";

type Running = Promise<RestoreAnswer>;
const running = () => recall<Running>(KEY, Number.POSITIVE_INFINITY);

/** `onEnded` is called if the owner is still on the screen. */
export function useRestore(onEnded: (outcome: RestoreAnswer["outcome"]) => void) {
  const { session, showToast, showFailure } = useStaff();
  const texts = useDataSecurityTexts();
  const [run, setRun] = useState(useKept(running));
  const [answer, setAnswer] = useState(() => {
    if (run) return null;
    return isLastUnclear(session.clinic.id) ? UNCLEAR : recall<RestoreAnswer>(LOST, Number.POSITIVE_INFINITY);
  });

  const tellAway = ({ outcome, merged }: RestoreAnswer) => {
    if (outcome === RECOVERY_OUTCOMES.OK) showToast(merged ? texts.dsRkMerged : texts.dsRkOutOk);
    else showFailure(texts.dsRkEnded);
  };
  const latest = useRef({ onEnded, tellAway });
  latest.current = { onEnded, tellAway };

  useEffect(() => {
    if (!run) return;
    let isHere = true;
    void run.then((answer) => {
      if (!isHere) return latest.current.tellAway(answer);
      forget(KEY);
      if (answer.outcome === RECOVERY_OUTCOMES.OK) {
        remember(LOST, answer.lost ? answer : null);
        if (!answer.merged) remember(REPLACED, true);
      }
      setRun(null);
      setAnswer(answer);
      latest.current.onEnded(answer.outcome);
    });
    return () => {
      isHere = false;
    };
  }, [run]);

  return {
    isRestoring: run !== null,
    /**
     * How the last restore ended, until the next one begins. The owner finds it again at every visit if it is unclear, or names
     * lost pictures.
     */
    answer,
    hideAnswer: () => setAnswer(null),
    /** An archive has already taken the place of what was here. */
    isReplaced: recall(REPLACED, Number.POSITIVE_INFINITY) !== null,
    start(source: RestoreSource, recoveryKey: string): void {
      // The state comes too late for a second press that follows at once.
      if (running()) return;
      const next = restoreClinic(session.clinic.id, source, recoveryKey);
      remember(KEY, next);
      setAnswer(null);
      setRun(next);
    },
  };
}
