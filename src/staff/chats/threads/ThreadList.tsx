// The conversations to choose from: patients, whom one can search, and the team.

import { type ReactNode, useMemo, useRef, useState } from "react";
import type { Patient } from "../../../data/records/patients.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { searchFor } from "../../../data/tables/search-text.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { ListEnd } from "../../../kit/list-window/ListEnd.tsx";
import { useListWindow } from "../../../kit/list-window/use-list-window.ts";
import { restMovedRows } from "../../../kit/moved-rows.ts";
import { nameInitial } from "../../../kit/name-initial.ts";
import { SearchField } from "../../staff-kit/patient-search/SearchField.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { noName, ON_THEIR_WAY } from "../patient-name.ts";
import type { PatientThread, TeamThread, ThreadKey } from "../threads.ts";
import styles from "./ThreadList.module.css";

const COPY = { en: { former: "Former colleagues" }, ar: { former: "زملاء سابقون" } };

type ThreadListProps = {
  /**
   * No row is drawn from this array. The component only hands it to `noName` and compares it with
   * `ON_THEIR_WAY`; the rows themselves come from `patientThreads`.
   */
  patients: Patient[];
  patientThreads: PatientThread[];
  teamThreads: TeamThread[];
  selectedKey: ThreadKey;
  onSelect: (key: ThreadKey) => void;
};

export function ThreadList(props: ThreadListProps) {
  const { patients: files, patientThreads, teamThreads, selectedKey, onSelect } = props;
  const { isAr, lang, t } = useStaff();
  const [search, setSearch] = useState("");
  const field = useRef<HTMLInputElement>(null);
  // `searchFor` turns the search text into a predicate once, and that runs over every patient
  // conversation. It expects the field names of a patient file, so the thread's `name`, `nameAr`
  // and `phone` are renamed for it, and a phone number finds a conversation as a name does.
  const found = useMemo(() => {
    const isFound = searchFor(search);
    return patientThreads.filter(({ name, nameAr, phone }) =>
      isFound({ fullName: name, fullNameAr: nameAr, mobilePhone: phone }),
    );
  }, [patientThreads, search]);
  // Each window says how many rows are drawn. Where there are more, a `ListEnd` stands below them
  // and asks for the next ones. It has the size as its key, so after each growth a new one is
  // mounted and can ask again.
  const patients = useListWindow(search);
  const team = useListWindow("team");

  // Former colleagues leave the windowed list and get a section of their own, which is drawn whole
  // and only if there are any.
  const present = teamThreads.filter(({ kind }) => kind !== "former");
  const former = teamThreads.filter(({ kind }) => kind === "former");

  // This compares by identity: the parent has to pass `ON_THEIR_WAY` itself, since an equal array
  // would read as "no results" during loading. It is shown only for a search that isn't blank.
  const nobody = files === ON_THEIR_WAY ? t.skLoading : t.noResults;

  // Both kinds of conversation share this row. The key serves React, the comparison with
  // `selectedKey` and the call of `onSelect`, so it has to be the full one, such as `patient:ali`.
  // Patients' rows pass no mark and get no empty span for it.
  const row = (key: ThreadKey, name: string, badge: ReactNode, mark?: ReactNode) => (
    <li key={key}>
      <button
        type="button"
        className={styles.row}
        aria-current={key === selectedKey || undefined}
        onClick={() => onSelect(key)}
        data-chats-thread={key}
      >
        {mark && (
          <span className={styles.mark} data-is-all={key === "all" || undefined} aria-hidden="true">
            {mark}
          </span>
        )}
        <span className={styles.name} dir="auto" data-chats-thread-label="">
          {name || "—"}
        </span>
        {badge}
      </button>
    </li>
  );

  // `count > 0 &&` gives false for 0, which React leaves out; `count &&` would print the 0 itself.
  const teamRow = ({ key, name, count }: TeamThread) =>
    row(
      key,
      name,
      count > 0 && (
        <span className={styles.count} data-chats-thread-badge="">
          {count}
        </span>
      ),
      key === "all" ? <Icon name="people" /> : nameInitial(name, name, isAr, "·"),
    );

  return (
    // On a phone the highlighted notes come late and push the conversations down.
    <div ref={restMovedRows} className={styles.list} data-chats-list="">
      <section>
        <h3>{t.chatTabPatients}</h3>
        <SearchField
          field={field}
          initial=""
          label={t.searchPatients}
          mark="data-chats-search"
          onSearch={setSearch}
        />
        {found.length === 0 && <p className={styles.none}>{search.trim() ? nobody : t.chatNoQueries}</p>}
        <ul>
          {found.slice(0, patients.size).map(({ pid, name, nameAr, openCount }) =>
            row(
              `patient:${pid}`,
              inLanguage(name, nameAr, isAr) || noName(files),
              openCount > 0 && (
                <span className={styles.open} data-chats-thread-badge="">
                  {t.chatOpenCount(openCount)}
                </span>
              ),
            ),
          )}
        </ul>
        {found.length > patients.size && (
          <ListEnd key={patients.size} onNear={patients.grow} data-chats-sentinel="patients" />
        )}
      </section>
      <section>
        <h3>{t.chatTabTeam}</h3>
        <ul>{present.slice(0, team.size).map(teamRow)}</ul>
        {present.length > team.size && (
          <ListEnd key={team.size} onNear={team.grow} data-chats-sentinel="team" />
        )}
      </section>
      {former.length > 0 && (
        <section>
          <h3>{COPY[lang].former}</h3>
          <ul>{former.map(teamRow)}</ul>
        </section>
      )}
    </div>
  );
}
