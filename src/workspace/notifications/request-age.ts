/** How long a password request has been waiting. */
export function requestAge(createdAt: string, now: number, isAr: boolean): string {
  // A createdAt later than now, as when two clocks differ, counts as 0 minutes.
  const minutes = Math.max(0, Math.floor((now - Date.parse(createdAt)) / 60_000));
  if (minutes < 1) return isAr ? "الآن" : "just now";
  const hours = Math.floor(minutes / 60);
  // Every step rounds down: 119 minutes are 1 hour, 47 hours are 1 day.
  const days = Math.floor(hours / 24);
  if (hours < 1) return isAr ? `قبل ${minutes} د` : `${minutes}m ago`;
  if (days < 1) return isAr ? `قبل ${hours} س` : `${hours}h ago`;
  return isAr ? `قبل ${days} ي` : `${days}d ago`;
}
