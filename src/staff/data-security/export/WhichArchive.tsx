// Names an archive, because there may be several.
import type { ExportJob } from "../../../data/records/administration.ts";
import { fmtClock } from "../../../data/tables/dates.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import { createdDay, exportJobLabel } from "./job-label.ts";

/** `job` is undefined while the jobs haven't been read, and when the clinic no longer knows it. */
export const WhichArchive = ({ job, ...marks }: Marks & { job: ExportJob | undefined }) =>
  job && <Name job={job} {...marks} />;

/**
 * Holds the hooks that need a job, so that WhichArchive can render nothing without one and no hook
 * runs conditionally. The time stands after the day because two archives of the same scope may be
 * from one day.
 */
function Name({ job, ...marks }: Marks & { job: ExportJob }) {
  const { lang } = useStaff();
  const texts = useDataSecurityTexts();
  const zone = useClinicZone();
  // Reads one patient, and only for a job that has one. Until the name arrives, the label of such
  // a job ends after its dash.
  const patient = useClinicReadWhen(job.patientId !== null, "getPatient", job.patientId ?? "").value;
  const what = exportJobLabel(job, { patients: patient ? [patient] : [], texts, lang });
  return (
    <p {...marks}>
      <strong>
        {joinParts([what, createdDay(job.createdAt, lang, zone), fmtClock(lang, job.createdAt, zone)])}
      </strong>
    </p>
  );
}
