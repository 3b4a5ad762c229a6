// The colleagues with whom a note is shared.

import { useState } from "react";
import type { StaffMember } from "../../../data/records/session.ts";
import { searchNames } from "../../../data/tables/search-text.ts";
import { staffLabel } from "../../../data/tables/staff-label.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { openedIntoView } from "../../../kit/into-view.ts";
import { ReadFailure } from "../../workspace/reads/ReadFailure.tsx";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./NoteComposer.module.css";

/** How many colleagues are offered at a time. */
const STEP = 24;

const COPY = {
  en: { unread: "Your colleagues’ names could not be loaded" },
  ar: { unread: "تعذّر تحميل أسماء الزملاء" },
};

type ShareWithProps = {
  /** Notes can also be written when it can't be read. */
  staff: Read<StaffMember[]>;
  /** Ids, in the order in which they were chosen. */
  chosen: string[];
  onChange: (chosen: string[]) => void;
  /** With a search field, and only some colleagues at a time. Otherwise all are shown. */
  isSearched: boolean;
};

/**
 * The choice itself stays with the parent: a press only reports the next list through `onChange`.
 * The search narrows which chips are drawn, never `chosen`, so a colleague who was picked and then
 * filtered out stays chosen.
 */
export function ShareWith({ staff, chosen, onChange, isSearched }: ShareWithProps) {
  const { lang, isAr, t, session } = useStaff();
  const [search, setSearch] = useState("");
  const [shownCount, setShownCount] = useState(STEP);

  // Nobody shares a note with themselves, so the signed-in clinician is left out. Until the names
  // are read, or when that fails, the list is empty and the rest still renders.
  const colleagues = staff.value?.filter(({ id }) => id !== session.clinician.id) ?? [];
  const isNamed = searchNames(search);
  const matching = colleagues.filter(({ fullName, fullNameAr }) => isNamed(fullName ?? "", fullNameAr ?? ""));
  // With 60 matches and a count of 24, 24 chips are drawn and `hidden` is 36; one press on the
  // button below makes it 48 and 12. Without a search `hidden` is 0, so that button doesn't
  // appear.
  const shown = isSearched ? matching.slice(0, shownCount) : colleagues;
  const hidden = isSearched ? matching.length - shown.length : 0;

  return (
    <div ref={openedIntoView} className={styles.sharing} data-note-sharepicker={isSearched ? "" : undefined}>
      {isSearched && (
        <input
          data-field=""
          data-note-share-search=""
          aria-label={t.noteShareSearch}
          placeholder={t.noteShareSearch}
          value={search}
          onChange={(event) => {
            setSearch(event.target.value);
            // A count that was raised for the former search would otherwise carry over to the new
            // one.
            setShownCount(STEP);
          }}
        />
      )}
      <ReadFailure reads={[staff]} mark="data-note-share">
        {COPY[lang].unread}
      </ReadFailure>
      <div className={styles.chips} data-scrolls={isSearched || undefined}>
        {shown.map((member) => {
          const name = staffLabel(member, isAr);
          const isChosen = chosen.includes(member.id);
          // Keeps the order of choosing: with a and b chosen, pressing a leaves b, and pressing a
          // again gives b, a.
          const others = chosen.filter((id) => id !== member.id);
          return (
            <button
              key={member.id}
              type="button"
              data-note-sharechip=""
              aria-pressed={isChosen}
              title={name}
              onClick={() => onChange(isChosen ? others : [...chosen, member.id])}
            >
              {isChosen && <Icon name="tick" />} <bdi>{name}</bdi>
            </button>
          );
        })}
        {isSearched && staff.value && matching.length === 0 && <p>{t.noteShareNone}</p>}
      </div>
      {hidden > 0 && (
        <button
          type="button"
          data-btn="back"
          data-note-share-more=""
          onClick={() => setShownCount(shownCount + STEP)}
        >
          {t.noteShareMore} · +{hidden}
        </button>
      )}
    </div>
  );
}
