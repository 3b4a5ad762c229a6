// Leads to an export's zip file, as long as that can be had. Where the pages have another origin than the platform, a link
// would arrive there without the session, so the file is fetched.
import type { ReactNode } from "react";
import type { ExportJob } from "../../../data/records/administration.ts";
import { isBundledShell } from "../../../data/requests/api-fetch.ts";
import { staffFetch } from "../../../data/requests/staff-fetch.ts";
import type { Marks } from "../../../kit/marks.ts";
import { deliverAnswer, TooLargeForPhone } from "../../../shell/files/deliver-file.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import { useTimeLeft } from "./job-state.ts";

type ZipLinkProps = Marks & {
  job: ExportJob;
  /** For a link that shows only a sign. */
  label?: string;
  className?: string;
  children: ReactNode;
};

export function ZipLink({ job, label, children, ...rest }: ZipLinkProps) {
  const { t } = useStaff();
  const texts = useDataSecurityTexts();
  const { busy, save } = useGuardedWrite();
  const path = job.downloadUrl;
  const hasExpired = useTimeLeft(job) === 0;
  if (!path || hasExpired) return null;
  const look = { "aria-label": label, title: label, ...rest };
  if (!isBundledShell()) {
    return (
      <a href={path} download="" {...look}>
        {children}
      </a>
    );
  }
  const fetchFile = async () =>
    deliverAnswer(await staffFetch(path), "clinic-backup.zip", { chooserTitle: t.fileChooseFolder });
  const whyNot = (error: unknown) =>
    error instanceof TooLargeForPhone ? texts.dsTooLargeForPhone : t.fileSaveFailed;
  return (
    <button
      type="button"
      aria-busy={busy}
      disabled={busy}
      onClick={() => void save(fetchFile, whyNot)}
      {...look}
    >
      {children}
    </button>
  );
}
