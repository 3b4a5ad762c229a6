// Where the reception bills: whom to bill on one side, and the patient who was picked on the other. The patient is in
// the address, so that the back button leads to the list and a reload comes back to the patient.
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useSearch } from "wouter";
import { firstIdOf } from "../../data/offline/server-id.ts";
import type { Patient } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { Icon } from "../../kit/Icon.tsx";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { backToList, FROM_LIST, useShellRouter } from "../../shell/routes/router.ts";
import { ScreenHead } from "../staff-kit/ScreenHead.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./FinanceScreen.module.css";
import { OpenedPatient } from "./patient/OpenedPatient.tsx";
import { FinanceQueue } from "./queue/FinanceQueue.tsx";

const PATH = "/app/finance";

export function FinanceScreen() {
  const { t } = useStaff();
  const { isPhone, isWide } = usePhoneTier();
  const router = useShellRouter();
  const openedId = new URLSearchParams(useSearch()).get("id");
  const [listed, setListed] = useState<Patient>();
  /** In one column the patient takes the place of the list. */
  const isListHidden = !isWide && openedId !== null;

  const open = useCallback(
    (patient: Patient) => {
      setListed(patient);
      // On a wide screen the next patient is picked beside the last one, which is not the list.
      router.push(
        `${PATH}?${new URLSearchParams({ id: patient.id })}`,
        location.search ? undefined : FROM_LIST,
      );
    },
    [router],
  );
  const file = openedId && firstIdOf(openedId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another patient, or the list, begins at the top
  useLayoutEffect(() => void scrollTo(0, 0), [file]);
  useFocusOnOpened(file);

  return (
    <section className={styles.screen} data-screen-label="Finance">
      {!isListHidden && <ScreenHead lede={!isPhone && t.finLede} />}
      <div className={styles.columns}>
        <FinanceQueue openedId={openedId} onOpen={open} isHidden={isListHidden} />
        {openedId ? (
          <OpenedPatient
            patientId={openedId}
            listed={listed?.id === openedId ? listed : undefined}
            onBack={() => backToList(() => router.push(PATH))}
          />
        ) : (
          isWide && <NobodyPicked />
        )}
      </div>
    </section>
  );
}

/** Between the pressed row and the patient's card lie all the other rows, and on a phone the row is gone. */
function useFocusOnOpened(file: Id | null): void {
  const before = useRef(file);
  useEffect(() => {
    const left = before.current;
    before.current = file;
    if (left === file) return;
    const next = file ? "[data-fin-patient-header] h2" : `[data-fin-queue-row="${left}"]`;
    document.querySelector<HTMLElement>(next)?.focus({ preventScroll: file !== null });
  }, [file]);
}

function NobodyPicked() {
  const { t } = useStaff();
  return (
    <div className={styles.nobody} data-fin-empty="">
      <Icon name="money" />
      <h2>{t.finSelectTitle}</h2>
      <p>{t.finSelectHint}</p>
    </div>
  );
}
