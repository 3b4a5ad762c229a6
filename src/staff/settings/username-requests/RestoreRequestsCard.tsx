// Patients who forgot their username and wait for a call.
import { useRef } from "react";
import type { UsernameRestoreRequest } from "../../../data/records/administration.ts";
import { relDayLabel } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { ShowMore } from "../../../kit/capped-list/ShowMore.tsx";
import { useCappedList } from "../../../kit/capped-list/use-capped-list.ts";
import { SkeletonBlock } from "../../../kit/skeletons/Skeletons.tsx";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import badge from "../../staff-kit/sections/badge.module.css";
import requestList from "../../staff-kit/sections/requests.module.css";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { NotLoaded } from "../parts/NotLoaded.tsx";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./RestoreRequestsCard.module.css";

/**
 * Holds just the text for a failed read. The card's other wording comes from `useSettingsTexts`.
 */
const COPY = {
  en: { unavailable: "The requests could not be read." },
  ar: { unavailable: "تعذّرت قراءة الطلبات." },
};

/**
 * The read list may hold requests with another status. The tag, the rows and the empty text are
 * based on what passes here.
 */
const isOpen = ({ status }: UsernameRestoreRequest) => status === "open";

/** On a phone. */
const SHOWN_FIRST = 4;

export function RestoreRequestsCard() {
  const { lang, isAr, session, role } = useStaff();
  const texts = useSettingsTexts();
  // Decides twice: it is the condition for the read, and it makes the card render nothing for
  // other roles.
  const isVisible = session.isSuperAdmin || role === "receptionist";
  // The condition goes in as an argument because a hook can't stand behind an `if`.
  const requests = useClinicReadWhen(isVisible, "getUsernameRequests");
  // `value` is undefined until a list has been read, and the fallback gives the hooks below an
  // array in that case too. An empty `open` can thus mean "not read", so the empty text further
  // down also asks for `requests.value`.
  const open = requests.value?.filter(isOpen) ?? [];
  const { rows, hidden, expand } = useCappedList(open, SHOWN_FIRST);
  // The button of a resolved row goes away together with its row. The body has `tabIndex={-1}`, so
  // that it can take the focus by script without being a stop for the Tab key.
  const body = useRef<HTMLDivElement>(null);
  const lostFocus = useLostFocus(body);
  // Has to stay below the hooks: React needs the same hooks in the same order at each render, also
  // when the role changes.
  if (!isVisible) return null;

  // Changes the list that was read, not `open`. Since `open` is worked out from it at the next
  // render, tag, rows and empty text follow together: with two open requests, taking one out
  // leaves a tag for 1.
  const takeOut = (id: string) => requests.change((all) => all.filter((request) => request.id !== id));
  // With no open request this is `false`, which React doesn't draw, so there is no tag for 0.
  const count = open.length > 0 && <span className={badge.badge}>{texts.rrOpenTag(open.length)}</span>;
  return (
    <SettingsBlock
      isCard
      icon="key"
      title={texts.rrTitle}
      tag={count}
      hint={texts.rrLede}
      data-restore-requests=""
    >
      <div ref={body} className={styles.body} tabIndex={-1} {...lostFocus}>
        {requests.isLoading && (
          <div data-rr-loading="">
            <SkeletonBlock h={44} />
          </div>
        )}
        {!requests.isLoading && !requests.value && (
          <NotLoaded text={COPY[lang].unavailable} onRetry={requests.retry} data-rr-unavailable="" />
        )}
        {requests.value && open.length === 0 && <p data-rr-empty="">{texts.rrEmpty}</p>}
        {rows.length > 0 && (
          <ul className={requestList.list}>
            {rows.map((request) => (
              <RequestRow key={request.id} request={request} onResolved={() => takeOut(request.id)} />
            ))}
          </ul>
        )}
        <ShowMore hidden={hidden} onClick={expand} isAr={isAr} />
      </div>
      <p className={styles.hint}>{texts.rrHint}</p>
    </SettingsBlock>
  );
}

type RequestRowProps = { request: UsernameRestoreRequest; onResolved: () => void };

/**
 * Has a guarded write of its own, so `busy` disables the button of this row and not those of its
 * neighbours.
 */
function RequestRow({ request, onResolved }: RequestRowProps) {
  const { id, phone, patientId, createdAt } = request;
  const { db, isAr, refreshNotifications, showToast } = useStaff();
  const texts = useSettingsTexts();
  const zone = useClinicZone();
  // A request may come without a patient. The condition is then false, and the empty string merely
  // fills the parameter.
  const { value: patient } = useClinicReadWhen(Boolean(patientId), "getPatient", patientId ?? "");
  /** A file whose name isn't read yet is no missing one. */
  const name = patientId && !patient ? "…" : inLanguage(patient?.fullName, patient?.fullNameAr, isAr);
  const { busy, save } = useGuardedWrite();

  async function resolve(): Promise<void> {
    // The text for a failure is a function, so it is looked up when it is needed.
    const isResolved = await save(
      () => db.resolveUsernameRequest(id),
      () => texts.rrResolveFailed,
    );
    // After a failure the row stays where it is, and its button can be pressed again.
    if (!isResolved) return;
    // Comes after the write has succeeded, so that a request leaves the list only once it is
    // resolved.
    onResolved();
    void refreshNotifications(); // its alert is closed
    showToast(texts.rrResolved);
  }

  return (
    <li className={requestList.row} data-rr-row={id}>
      <p className={styles.who}>
        <bdi dir="ltr" className={styles.phone} data-rr-phone="">
          {phone}
        </bdi>{" "}
        <bdi>{name || "—"}</bdi>
        <small>{relDayLabel(createdAt, isAr, zone)}</small>
      </p>
      <button
        type="button"
        data-btn="solid"
        disabled={busy}
        onClick={() => void resolve()}
        data-rr-resolve={id}
      >
        {texts.rrResolve}
      </button>
    </li>
  );
}
