import type { Notification } from "../../data/records/alerts.ts";
import { joinParts } from "../../kit/join-parts.tsx";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { senderOf } from "./notif-types.ts";

/**
 * What a notification says. A colleague's message has the direction of its own text; "name · event · time", which the
 * server puts together, has that of the page.
 */
export const AlertText = ({ n, className }: { n: Notification; className?: string }) =>
  senderOf(n) ? (
    <span className={className} {...AUTO_DIR}>
      {n.body}
    </span>
  ) : (
    <span className={className}>{joinParts(n.body.split(" · "))}</span>
  );
