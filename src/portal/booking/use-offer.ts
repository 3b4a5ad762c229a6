// What the clinic offers for online booking: its services, and the people of its public team.
import { useCallback, useEffect, useState } from "react";
import { fetchSiteTeam } from "../../data/api/portal/booking.ts";
import type { OfferedService, SiteColleague } from "../../data/records/portal.ts";

export type Services = { list: OfferedService[]; isUnread?: boolean };

export function useOffer(getServices: () => Promise<OfferedService[]>) {
  const [services, setServices] = useState<Services | null>(null);
  const [teamMembers, setTeamMembers] = useState<SiteColleague[]>([]);

  /** What is known stays until the answer, and also when there is none. */
  const readOffer = useCallback(() => {
    getServices().then(
      (list) => setServices({ list }),
      () => setServices((known) => known ?? { list: [], isUnread: true }),
    );
    fetchSiteTeam().then(({ members }) => setTeamMembers((known) => (members.length > 0 ? members : known)));
  }, [getServices]);
  useEffect(readOffer, [readOffer]);

  const retry = () => {
    setServices(null);
    readOffer();
  };
  return { services, teamMembers, readOffer, retry };
}
