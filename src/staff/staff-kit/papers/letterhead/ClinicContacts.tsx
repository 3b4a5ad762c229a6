import { Icon } from "../../../../kit/Icon.tsx";
import type { Letterhead } from "./use-letterhead.ts";

/** How people reach the clinic: pieces of a line that a paper lays out. */
export const ClinicContacts = ({ letterhead: { phone, email, website } }: { letterhead: Letterhead }) => (
  <>
    {phone && (
      <span>
        <Icon name="call" /> <bdi dir="ltr">{phone}</bdi>
      </span>
    )}
    {email && <bdi dir="ltr">{email}</bdi>}
    {website && <bdi dir="ltr">{website}</bdi>}
  </>
);
