// What the clinic offers for online booking: its services, and the people of its public team.
import { useCallback, useEffect, useState } from "react";
import { fetchSiteTeam } from "../../data/api/portal/booking.ts";
import type { SiteColleague, SiteService } from "../../data/records/portal.ts";

export type Services = { list: SiteService[]; isUnread?: boolean };

export function useOffer(getServices: () => Promise<SiteService[]>) {
  const [services, setServices] = useState<Services | null>(null);
  const [teamMembers, setTeamMembers] = useState<SiteColleague[]>([]);

  const readServices = useCallback(() => {
    setServices(null);
    getServices().then(
      (list) => setServices({ list }),
      () => setServices({ list: [], isUnread: true }),
    );
  }, [getServices]);
  useEffect(readServices, [readServices]);
  useEffect(() => {
    fetchSiteTeam().then(({ members }) => setTeamMembers(members));
  }, []);

  return { services, readServices, teamMembers };
}
