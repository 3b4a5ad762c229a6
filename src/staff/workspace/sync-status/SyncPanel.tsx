// Opens from the sync chip: the state of the connection, and each write that the server refused or has not answered.
import { type ReactNode, useCallback, useEffect, useState } from "react";
import type { AttentionEntry, QueuedWrite } from "../../../data/offline/queued-write.ts";
import type { SyncSnapshot } from "../../../data/offline/sync-status.ts";
import { hasUnresolvedPending } from "../../../data/offline/writes/id-map.ts";
import {
  dismissAttention,
  isAbout,
  isKnownPhone,
  listAttention,
  retryAttention,
} from "../../../data/offline/writes/write-queue.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { likeliestFirst } from "../../../data/tables/likeliest-first.ts";
import { toothLabel } from "../../../data/tables/teeth.ts";
import { copyText } from "../../../kit/copy-text.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { useNewestAnswer } from "../../../kit/newest-answer.ts";
import { PressTwice } from "../../../kit/PressTwice.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { isAppleMobile } from "../../../shell/bridges/apple-mobile.ts";
import { detectShell } from "../../../shell/bridges/detect-shell.ts";
import { isInstalledWebApp } from "../../../shell/bridges/phone-shell.ts";
import { useFilesWithPhone } from "../reads/use-files-with-phone.ts";
import { reloadScreen, useClinicReadWhen } from "../reads/use-read.ts";
import { useStaff } from "../staff-context.tsx";
import { refusalOf, WHY_REFUSED } from "../why-refused.ts";
import { PANEL_COPY, type PanelCopy } from "./panel-copy.ts";
import styles from "./sync-status.module.css";
import { WhoseWrite } from "./WhoseWrite.tsx";

/**
 * The caller hands in the snapshot, while the entries themselves are read from the queue by
 * `useAttentionList`. Every button that changes the queue goes through `afterwards`, so the list
 * is read again when the change is done.
 */
export function SyncPanel({ sync }: { sync: SyncSnapshot }) {
  const { lang } = useStaff();
  const t = PANEL_COPY[lang];
  const { connectivity, disputed, queued, lastSyncAt } = sync;
  const { entries, afterwards } = useAttentionList(sync);
  // One id for the whole panel: copying a second entry takes the word "copied" off the first, and
  // a copy that fails takes it off altogether.
  const [copiedId, setCopiedId] = useState<string | null>(null);
  // Held here and not in each button, so at most one entry is armed: arming another disarms the
  // first.
  const [armedId, setArmedId] = useState<string | null>(null);
  // The clinic's numbering is asked for only when some entry is about a tooth. Until the answer is
  // there, `partsOf` falls back to "fdi".
  const hasTeeth = entries.some(({ write }) => isOfTooth(write));
  const { last: numbering } = useClinicReadWhen(hasTeeth, "getToothNumbering");

  const copy = ({ id, write }: AttentionEntry) =>
    copyText(JSON.stringify(write, null, 2)).then((isCopied) => setCopiedId(isCopied ? id : null));
  /** What waits for it goes along. The screen is read again, because it doesn't show yet what the clinic has now. */
  const retry = async (entry: AttentionEntry) => {
    const waiting = entries.filter(({ write }) => isAbout(write, entry.write));
    // Oldest first, so that changes to the same record are repeated in the order in which they
    // were made. `filter` has made a new array, so sorting it leaves the state alone.
    waiting.sort((one, other) => one.write.createdAt - other.write.createdAt);
    // One after another, the entry itself before those that wait for it: with an entry from 100
    // and waiting ones from 300 and 200, the order is 100, 200, 300. Sent together, a write could
    // overtake the one it depends on.
    for (const { id } of [entry, ...waiting]) await retryAttention(id);
    reloadScreen();
  };
  const discard = ({ id }: AttentionEntry) => {
    setArmedId(null);
    afterwards(dismissAttention(id));
  };
  const copyButton = (entry: AttentionEntry) => (
    <button type="button" data-btn="back" onClick={() => copy(entry)} data-sync-copy="">
      {copiedId === entry.id ? t.copied : t.copy}
    </button>
  );

  const stuck = entries.filter(({ reason }) => reason === "stuck");
  // Everything that isn't stuck, in one list: `reasonOf` searches it for the write that another
  // one waits for, whichever group either is in.
  const refused = entries.filter(({ reason }) => reason !== "stuck");
  // The two filters are opposites, so each refused entry lands in exactly one group. A group
  // without entries is dropped together with its heading.
  const groups = [
    { title: t.earlierGroup, yes: t.send, list: refused.filter(({ reason }) => reason === "earlier") },
    { title: t.refusedGroup, yes: t.retry, list: refused.filter(({ reason }) => reason !== "earlier") },
  ].filter(({ list }) => list.length > 0);
  // In the heading a dispute outranks the connection: "offline" is looked at only when nothing is
  // disputed, and any other connectivity counts as connected.
  return (
    <div role="dialog" aria-label={t.panel} className={styles.panel} data-sync-panel="">
      <h2>{disputed ? t.disputed : connectivity === "offline" ? t.noConnection : t.connected}</h2>
      <p className={styles.quiet} data-sync-lastsync-text="">
        {t.lastSynced}
        {ageOf(lastSyncAt, t)}
      </p>
      {queued > 0 && <p>{t.savedHere(queued)}</p>}
      {queued > 0 && isEmptiedUnused() && <p>{t.onceAWeek}</p>}

      {stuck.length > 0 && (
        <section className={styles.offline} data-sync-stuck-group="">
          <h3>{t.stuckGroup}</h3>
          <ul>
            {stuck.map((entry) => (
              <Entry key={entry.id} entry={entry} name={nameOf(entry, t, numbering)} about={t.stuck}>
                {copyButton(entry)}
                <button
                  type="button"
                  data-btn="back"
                  onClick={() => afterwards(dismissAttention(entry.id))}
                  data-sync-stuck-dismiss=""
                >
                  {t.gotIt}
                </button>
              </Entry>
            ))}
          </ul>
        </section>
      )}

      {groups.map(({ title, yes, list }) => (
        <section key={title} className={styles.attention}>
          <h3>{title}</h3>
          <ul>
            {list.map((entry) => (
              <Entry
                key={entry.id}
                entry={entry}
                name={nameOf(entry, t, numbering)}
                about={reasonOf(entry, refused, lang)}
              >
                <button
                  type="button"
                  data-btn="solid"
                  // The entry is gone after the first click, so a double click would also retry the next one.
                  onClick={(event) => isSecondPress(event) || afterwards(retry(entry))}
                  data-sync-retry=""
                >
                  {yes}
                </button>
                {copyButton(entry)}
                <PressTwice
                  isArmed={armedId === entry.id}
                  onArm={() => setArmedId(entry.id)}
                  onConfirm={() => discard(entry)}
                  question={t.discard}
                  data-btn="danger"
                  data-sync-dismiss=""
                >
                  {t.dismiss}
                </PressTwice>
              </Entry>
            ))}
          </ul>
        </section>
      ))}
    </div>
  );
}

/** Safari deletes what a site has stored when nobody has used it for a week, unless it is on the home screen. */
const isEmptiedUnused = () => isAppleMobile() && detectShell() === "web" && !isInstalledWebApp();

type EntryProps = { entry: AttentionEntry; name: ReactNode; about: ReactNode; children: ReactNode };

/**
 * The buttons come as children, because a stuck entry can only be copied or dismissed, while the
 * others can also be sent again.
 */
function Entry({ entry, name, about, children }: EntryProps) {
  const { id, reason, write } = entry;
  return (
    <li
      data-sync-attention-item=""
      data-sync-attention-stuck={reason === "stuck" ? "" : undefined}
      data-sync-attention-id={id}
    >
      <p className={styles.label} data-sync-attention-payload="">
        {name}
        <WhoseWrite write={write} />
      </p>
      <p className={styles.quiet}>{about}</p>
      <div className={styles.buttons}>{children}</div>
    </li>
  );
}

function useAttentionList({ attention, queued }: SyncSnapshot) {
  const [entries, setEntries] = useState<AttentionEntry[]>([]);
  const askForNewest = useNewestAnswer();
  // If `askForNewest` answers nothing, the entries shown stay as they are.
  const readList = useCallback(async () => {
    const newest = await askForNewest("list", listAttention);
    if (newest) setEntries(newest.value);
  }, [askForNewest]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list is another one when these numbers change
  useEffect(() => void readList(), [readList, attention, queued]);
  // Waits for the change before reading; a list read at the same time could still hold the entry
  // that was just dismissed.
  const afterwards = (change: Promise<unknown>) => void change.then(readList);
  return { entries, afterwards };
}

const nameOf = (...given: Parameters<typeof partsOf>): ReactNode => joinParts(partsOf(...given));

const isOfTooth = ({ op }: QueuedWrite): boolean => op === "putTooth" || op === "clearTooth";

/** Teeth have the numbers of the clinic's own charts. Otherwise a refused mark would be made again on another tooth. */
function partsOf({ write }: AttentionEntry, t: PanelCopy, numbering?: string | null): string[] {
  // A label is a kind followed by its details, parted by " · ". A kind without a translation is
  // shown as it was written.
  const [kind = "", ...rest] = write.label.split(" · ");
  // Drops a part of eight or more characters with which the record's id begins. A short one such
  // as "11" stays, even if the id happens to begin with it.
  const parts = rest.filter((part) => !isPieceOfId(part, write));
  const nameInChart = (part: string) => t.teeth[part] ?? toothLabel(part, numbering ?? "fdi");
  // Only for writes about teeth; in any other label a bare number would be mistaken for a tooth.
  const words = isOfTooth(write) ? parts.map(nameInChart) : parts;
  // An amount is recognised only if the whole part is digits and the currency: "50000 IQD" becomes
  // `t.dinars("50000")`, but "50,000 IQD" stays as it is.
  return [
    t.kinds[kind] ?? kind,
    ...words.map((part) => part.replace(/^(\d+) IQD$/, (_, amount) => t.dinars(amount))),
  ];
}

/** `WhoseWrite` says in words what the record is. */
const isPieceOfId = (part: string, { args: [id] }: QueuedWrite): boolean =>
  part.length >= 8 && String(id).startsWith(part);

/**
 * The first case that fits wins: a phone number already known, then waiting for another refused
 * write, then being from earlier, and only then the refusal itself.
 */
function reasonOf(entry: AttentionEntry, refused: AttentionEntry[], lang: Lang): ReactNode {
  const t = PANEL_COPY[lang];
  if (isKnownPhone(entry)) return <KnownPhone write={entry.write} />;
  const { reason, status, message, write } = entry;
  // Comes before the entry's own reason, because `retry` on the other write takes this one along.
  const awaited = refused.find((other) => isAbout(write, other.write));
  if (awaited) return t.waitsFor(partsOf(awaited, t).join(" · "));
  if (reason === "earlier") return t.earlier(fmtDMY(write.createdAt));
  // No status, and the arguments still hold an id that is pending: this is told as "gone", without
  // looking at the message.
  const isAlone = status === null && hasUnresolvedPending(write.args);
  const why = isAlone ? "gone" : refusalOf(write.op, new Error(message));
  // From the most exact to the least: words for this very entry, then those for the kind of
  // refusal, and on the next line the bare status if there are neither.
  const words = t.words(entry) ?? (why && WHY_REFUSED[lang][why]);
  return joinParts([reason === "exhausted" ? t.exhausted : t.refused, words ?? status]);
}

/** Of a large family the likeliest. */
const MOST_FILES = 5;

/** Says whose the files with the new patient's number are. One of them may be theirs. */
function KnownPhone({ write }: { write: QueuedWrite }) {
  const { lang, isAr } = useStaff();
  const t = PANEL_COPY[lang];
  // The new patient is the write's first argument. The defaults let the panel render even if it,
  // its name or its number is missing.
  const [{ fullName = "", mobilePhone = "" } = {}] = write.args as [Partial<Patient>?];
  const { seen } = useFilesWithPhone(mobilePhone);
  // Sorted before it is cut, so the files left out are the least likely ones.
  const files = likeliestFirst({ name: fullName, nameAr: "" }, seen).slice(0, MOST_FILES);
  // With seven files, five names and " …" are shown; with exactly five, the names end in a full
  // stop. While none has been read, the colon is left out too.
  return (
    <>
      {t.knownPhone}
      {files.length > 0 && ": "}
      {joinParts(files.map((file) => inLanguage(file.fullName, file.fullNameAr, isAr)))}
      {seen.length > MOST_FILES ? " …" : "."} {t.createsAnyway}
    </>
  );
}

/** Worked out when the panel renders; it doesn't tick. */
function ageOf(lastSyncAt: number, t: PanelCopy): string {
  // Zero stands for no sync yet; counted as a time, it would give an age of decades.
  if (lastSyncAt === 0) return t.never;
  // If the device's clock was set back since the last sync, the difference is negative and counts
  // as 0 seconds.
  const seconds = Math.max(0, Math.round((Date.now() - lastSyncAt) / 1000));
  if (seconds < 60) return t.secondsAgo(seconds);
  const minutes = Math.round(seconds / 60);
  if (minutes < 60) return t.minutesAgo(minutes);
  // Each unit is rounded from the one before, not from the seconds: 5370 seconds make 90 minutes
  // (89.5 rounded up), and those make 2 hours (1.5 rounded up).
  const hours = Math.round(minutes / 60);
  // Days are rounded as well: 35 hours are told as 1 day, 36 hours as 2.
  return hours < 24 ? t.hoursAgo(hours) : t.daysAgo(Math.round(hours / 24));
}
