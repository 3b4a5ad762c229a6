// The clinic's export jobs: what has been prepared, and how the owner has more prepared.
import { useEffect, useRef, useState } from "react";
import { untilForgotten } from "../../../data/page-memory.ts";
import type { ExportJob } from "../../../data/records/administration.ts";
import type { DayKey, Id } from "../../../data/records/session.ts";
import { onWriteElsewhere } from "../../../data/requests/api-fetch.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useVisibleInterval } from "../../../kit/use-visible-interval.ts";
import { useFormReference } from "../../workspace/form-reference.ts";
import { type Read, useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import { isArchive } from "./job-state.ts";
import { isKeyKnown, receiveKey, splitAnswer } from "./received-keys.ts";
import { useWaitingJobs } from "./use-waiting-jobs.ts";

/** The platform uses only what fits the scope. */
export type ExportChoice = { scope: ExportJob["scope"]; patientId: Id; from: DayKey; to: DayKey };

export type ExportJobs = {
  read: Read<ExportJob[]>;
  /** The newest first. */
  list: ExportJob[];
  /** What was requested since the screen was opened. */
  current: ExportJob | undefined;
  /** The newest archive, unless a newer one is on its way. */
  readyArchive: ExportJob | undefined;
  isPreparingArchive: boolean;
  /** Has the clinic's data prepared. */
  request: (format: ExportJob["format"], choice: ExportChoice) => Promise<void>;
  isRequesting: boolean;
  /** Has a job prepared again that has failed. */
  retry: (id: Id) => Promise<void>;
  isRetrying: (id: Id) => boolean;
};

const NONE: never[] = [];
const MINUTE_MS = 60_000;

export function useExportJobs(): ExportJobs {
  const { db, showToast } = useStaff();
  const texts = useDataSecurityTexts();
  const isHere = useIsHere();
  const read = useClinicRead("getExportJobs");
  const list = read.value ?? NONE;
  const [requestedId, setRequestedId] = useState("");
  // The platform says what has expired, because this device's clock may be wrong.
  useVisibleInterval(() => void read.reload(), MINUTE_MS);
  // A new archive may have been requested in another window.
  useEffect(() => onWriteElsewhere(() => void read.reload()), [read.reload]);

  const reference = useFormReference(false);
  const lastAsked = useRef("");
  const { busy: isRequesting, save } = useGuardedWrite();
  const { isBusy: isRetrying, run } = useOneWrite();

  async function request(format: ExportJob["format"], choice: ExportChoice): Promise<void> {
    const signedIn = untilForgotten();
    const asked = { format, ...choice };
    // Another choice is another job, also when nobody knows what became of the last one.
    if (JSON.stringify(asked) !== lastAsked.current) reference.end();
    lastAsked.current = JSON.stringify(asked);

    await save(async () => {
      const answer = await reference.save(asked, ({ format, scope, ...rest }) =>
        db.requestExport(scope, format, rest),
      );
      if (!answer || signedIn.aborted) return;
      const { job, key } = splitAnswer(answer);
      if (key) receiveKey(job.id, key);
      // To the owner this is a refusal. The next press makes a new archive.
      else if (isArchive(job)) throw staffFailure("/exports", 409);
      setRequestedId(job.id);
      read.change((jobs) => [job, ...jobs.filter(({ id }) => id !== job.id)]);
    });
  }

  /** Answers whether the platform did. */
  async function resolve(id: Id): Promise<boolean> {
    try {
      const job = await db.resolveExport(id);
      read.change((jobs) => jobs.map((other) => (other.id === id ? job : other)));
      return true;
    } catch {
      void read.reload();
      return false;
    }
  }

  const told = useRef(new Set<Id>());
  const tellOnce = (id: Id) => {
    if (isHere.current && !told.current.has(id)) showToast(texts.dsResolveFailed);
    told.current.add(id);
  };

  // An archive that nobody can open would look like a backup. Left alone it expires.
  const waiting = list.filter((job) => job.status === "queued" && (!isArchive(job) || isKeyKnown(job.id)));
  useWaitingJobs(
    waiting.map(({ id }) => id),
    async (id) => void ((await resolve(id)) || tellOnce(id)),
  );

  // Whoever has just kept the key of a new archive must not be offered one that it doesn't open.
  const newestArchive = list.find(
    (job) => isArchive(job) && (["ready", "queued"].includes(job.status) || isRetrying(job.id)),
  );

  return {
    read,
    list,
    current: list.find(({ id }) => id === requestedId),
    readyArchive: newestArchive?.status === "ready" ? newestArchive : undefined,
    isPreparingArchive: waiting.some(isArchive),
    request,
    isRequesting,
    retry: async (id) => {
      const isAnswered = await run(() => resolve(id), id);
      if (isAnswered === false && isHere.current) showToast(texts.dsResolveFailed);
    },
    isRetrying,
  };
}
