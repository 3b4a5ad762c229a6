// The order of the notifications in the drawer: pinned ones in a list of their own, then the urgent ones, colleagues'
// warnings before arrivals, then the rest. In the rest, a type with several notifications is folded into one group.
import { isWarning, type Notification } from "../../../data/records/alerts.ts";
import { newestFirst } from "./notification-list.ts";

export type NotificationGroup = { key: string; type: Notification["type"]; items: Notification[] };
type DrawerEntry = Notification | NotificationGroup;

const FOLDED_FROM = 3;

export const isGroup = (entry: DrawerEntry): entry is NotificationGroup => "items" in entry;

const newestOf = (entry: DrawerEntry) => (isGroup(entry) ? (entry.items[0] as Notification) : entry);

/** Whether a colleague's warning still has to be dealt with. */
const waits = (n: Notification) => isWarning(n) && !n.doneAt;

export function groupDrawerNotifications(list: Notification[]): {
  pinned: Notification[];
  rest: DrawerEntry[];
} {
  const unpinned = list.filter((n) => !n.pinned);
  const urgent = unpinned
    .filter((n) => n.urgent)
    .sort((a, b) => Number(waits(b)) - Number(waits(a)) || newestFirst(a, b));
  const byType = Map.groupBy(
    unpinned.filter((n) => !n.urgent),
    ({ type }) => type,
  );
  const others = [...byType].flatMap(([type, found]): DrawerEntry[] => {
    const items = found.sort(newestFirst);
    return items.length < FOLDED_FROM ? items : [{ key: `group:${type}`, type, items }];
  });
  others.sort((a, b) => newestFirst(newestOf(a), newestOf(b)));
  return { pinned: list.filter((n) => n.pinned), rest: [...urgent, ...others] };
}
