// The clinic's owner chooses who may edit the public site.
import { useId, useState } from "react";
import { siteContentJson } from "../../../data/api/site-content.ts";
import type { Id } from "../../../data/records/session.ts";
import type { ContentAdmin } from "../../../data/records/site.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { Pill } from "../../staff-kit/admin-form/Pill.tsx";
import { useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { ContentState } from "../parts/ContentState.tsx";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./ContentAdminsCard.module.css";

const PATH = "/api/staff/content-admins";

/**
 * No answer is thrown as an error, so that it shows as a failed read and not as a clinic without
 * staff.
 */
async function readAdmins(): Promise<ContentAdmin[]> {
  const answer = await siteContentJson<{ staff: ContentAdmin[] }>(PATH);
  if (!answer) throw new Error(`${PATH} → no answer`);
  return answer.staff;
}

/**
 * Succeeds if the right ends up as wanted, even when the request failed. After an error it reads
 * the list again: with `on` true and `flagOn` true the write had arrived, and nothing is thrown.
 */
async function setRight(staffId: Id, on: boolean): Promise<void> {
  try {
    await siteContentJson(PATH, { method: "POST", body: JSON.stringify({ staffId, on }) });
  } catch (error) {
    // Perhaps only the answer was lost.
    const staff = await readAdmins().catch(() => []);
    // Throws the first error, not that of the second read. If that read fails too, the list is
    // empty, `flagOn` is undefined and differs from either value, so the change counts as failed.
    if (staff.find(({ id }) => id === staffId)?.flagOn !== on) throw error;
  }
}

/**
 * A reload counts `attempt` up, and the new key mounts `Admins` afresh, with neither the old
 * failure nor a half-done change.
 */
export function ContentAdminsCard() {
  const [attempt, setAttempt] = useState(0);
  return <Admins key={attempt} onReload={() => setAttempt(attempt + 1)} />;
}

function Admins({ onReload }: { onReload: () => void }) {
  const { showToast } = useStaff();
  const t = useSiteTexts();
  const read = useRead("content-admins", readAdmins);
  const { save } = useGuardedWrite();
  /** Shows at once, until the clinic has said how it is. */
  const [changing, setChanging] = useState<{ id: Id; on: boolean } | null>(null);

  // Gets the person as the list has them, without the state shown in advance, so `!flagOn` is the
  // opposite of what was last known.
  async function change({ id, flagOn }: ContentAdmin): Promise<void> {
    // One change at a time, for the whole list: `changing` has room for a single person, and a
    // second one would overwrite it.
    if (changing) return;
    const on = !flagOn;
    setChanging({ id, on });
    const isSaved = await save(
      () => setRight(id, on),
      () => t.wcFailed,
    );
    // After a success the list is corrected on the spot, and after a failure it is read again, as
    // nobody knows then what the platform holds.
    if (isSaved) {
      // The next press counts at once, while the list is read again.
      read.change((all) => all.map((one) => (one.id === id ? { ...one, flagOn: on } : one)));
      showToast(on ? t.wcGranted : t.wcRevoked);
    } else await read.reload();
    // Comes last in both cases. Cleared before the reload, the switch would jump back and could be
    // pressed while its state is still unknown.
    setChanging(null);
  }

  // After a failed read the list from before may be wrong.
  const known = read.failure === undefined ? read.value : undefined;
  // `toSorted` leaves the list that was read untouched, and people with the same place keep their
  // order.
  const staff = (known ?? []).toSorted((one, other) => placeOf(one) - placeOf(other));
  // Gets `known` in place of the value, so an outdated list doesn't show beside a failure. A retry
  // goes to `onReload` and starts the card over.
  return (
    <ContentState read={{ ...read, value: known, retry: onReload }} inCard={{ spinner: 22, height: 140 }}>
      <div className={styles.admins}>
        <p>{t.wcLede}</p>
        {staff.length === 0 && <p>{t.wcEmpty}</p>}
        <ul aria-label={t.wcTitle}>
          {staff.map((person) => (
            <Person
              key={person.id}
              person={changing?.id === person.id ? { ...person, flagOn: changing.on } : person}
              isChanging={changing?.id === person.id}
              onSwitch={() => void change(person)}
            />
          ))}
        </ul>
      </div>
    </ContentState>
  );
}

/**
 * An owner who is also a receptionist gets 0, since that is asked first.
 */
const placeOf = ({ isSuperAdmin, role }: ContentAdmin) =>
  isSuperAdmin ? 0 : role === "receptionist" ? 1 : 2;

type PersonProps = { person: ContentAdmin; isChanging: boolean; onSwitch: () => void };

/**
 * The owner gets a fixed label and no switch. For the others `flagOn` may already be the state
 * that is still being written.
 */
function Person({ person, isChanging, onSwitch }: PersonProps) {
  const { isAr } = useStaff();
  const t = useSiteTexts();
  // The switch is disabled during its change and so drops the focus. This brings it back
  // afterwards for those who use the keyboard.
  const button = useFocusBack(isChanging);
  // The switch is labelled by the name and by itself, so a screen reader says whose right it is as
  // well as the state: "Dr. Ali No access".
  const [nameId, switchId] = [useId(), useId()];
  const { id, fullName, fullNameAr, role, isSuperAdmin, flagOn } = person;
  const name = inLanguage(fullName, fullNameAr, isAr) || "—";
  const roleWord = role === "receptionist" ? t.wcRoleReceptionist : t.wcRoleClinician;
  return (
    <li>
      <span className={styles.name}>
        <b id={nameId}>{name}</b>
        <small>{isSuperAdmin ? t.wcRoleSuper : roleWord}</small>
      </span>
      {isSuperAdmin ? (
        <span className={styles.always}>
          <Pill tone="live">{t.wcAlwaysOn}</Pill>
          {t.wcCanEdit}
        </span>
      ) : (
        <button
          ref={button}
          type="button"
          role="switch"
          aria-checked={flagOn}
          id={switchId}
          aria-labelledby={`${nameId} ${switchId}`}
          className={styles.switch}
          disabled={isChanging}
          onClick={(event) => isSecondPress(event) || onSwitch()}
          data-content-admin-toggle={id}
        >
          {flagOn ? t.wcCanEdit : t.wcCannotEdit}
        </button>
      )}
    </li>
  );
}
