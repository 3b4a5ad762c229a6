import type { Notification } from "../../../data/records/alerts.ts";
import { alertParts } from "../../../data/tables/alert-parts.ts";
import { beginningOf } from "../../../data/tables/message-length.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../staff-context.tsx";
import { senderOf } from "./alert-sender.ts";

/**
 * What a notification says. A colleague's message has the direction of its own text; "name · event · time", which the
 * server puts together, has that of the page. A very long message shows its beginning: a browser needs seconds to draw it.
 */
export function AlertText({ n, className }: { n: Notification; className?: string }) {
  const { isAr } = useStaff();
  if (!senderOf(n)) return <span className={className}>{joinParts(alertParts(n.body, isAr))}</span>;
  const beginning = beginningOf(n.body);
  return (
    <span className={className} {...AUTO_DIR}>
      {beginning}
      {beginning !== n.body && "…"}
    </span>
  );
}
