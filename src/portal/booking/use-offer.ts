// What the clinic offers for online booking: its services, and the people of its public team.
import { useCallback, useEffect, useState } from "react";
import { fetchSiteTeam } from "../../data/api/portal/booking.ts";
import type { OfferedService, SiteColleague } from "../../data/records/portal.ts";

/** Null while it is being read for the first time. `isUnread`: it couldn't be. */
export type Offered<Item> = { list: Item[]; isUnread?: boolean } | null;

export function useOffer(getServices: () => Promise<OfferedService[]>) {
  const [services, setServices] = useState<Offered<OfferedService>>(null);
  const [team, setTeam] = useState<Offered<SiteColleague>>(null);

  /** What is known stays until the answer, and also when there is none. */
  const readOffer = useCallback(() => {
    getServices().then(
      (list) => setServices({ list }),
      () => setServices((known) => known ?? { list: [], isUnread: true }),
    );
    fetchSiteTeam().then(
      ({ members }) => setTeam({ list: members }),
      () => setTeam((known) => known ?? { list: [], isUnread: true }),
    );
  }, [getServices]);
  useEffect(readOffer, [readOffer]);

  const retry = () => {
    // What has come can be used meanwhile.
    setServices((known) => (known?.isUnread ? null : known));
    setTeam((known) => (known?.isUnread ? null : known));
    readOffer();
  };
  return { services, team, readOffer, retry };
}
