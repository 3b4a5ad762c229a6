// A patient's profile as a Word document, which the clinic makes: it is fetched and given to the person.
import { catchUpFully } from "../../../../data/offline/reads/catch-up.ts";
import { getSyncSnapshot } from "../../../../data/offline/sync-status.ts";
import type { Id } from "../../../../data/records/session.ts";
import { staffFetch } from "../../../../data/requests/staff-fetch.ts";
import type { ProfileSection } from "../../../../data/tables/profile-sections.ts";
import type { Lang } from "../../../../shell/boot/language.ts";
import { deliverAnswer, type FileDeliveryResult } from "../../../../shell/files/deliver-file.ts";

/** What waits on this device is sent first. If that fails, no file is made: it could lack what was just written. */
export async function exportProfileDocx(
  patientId: Id,
  sections: ProfileSection[],
  lang: Lang,
  chooserTitle: string,
): Promise<FileDeliveryResult> {
  const [id] = await catchUpFully("exportProfileDocx", [patientId]);
  if (getSyncSnapshot().queued > 0) throw new Error("the clinic has not got everything yet");
  const response = await staffFetch(`/api/staff/patients/${encodeURIComponent(id)}/profile-docx`, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ sections, lang }),
  });
  return deliverAnswer(response, "patient-profile.docx", { chooserTitle });
}
