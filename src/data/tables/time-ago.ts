import type { Lang } from "./in-language.ts";

const COPY = {
  en: {
    now: "just now",
    minutes: (n: number) => `${n}m ago`,
    hours: (n: number) => `${n}h ago`,
    days: (n: number) => `${n}d ago`,
  },
  ar: {
    now: "الآن",
    minutes: (n: number) => `قبل ${n} د`,
    hours: (n: number) => `قبل ${n} س`,
    days: (n: number) => `قبل ${n} ي`,
  },
};

/** How long before `now` that was, in short. A time after `now` counts as the same. */
export function timeAgo(at: string, now: number, lang: Lang): string {
  const t = COPY[lang];
  const minutes = Math.max(0, Math.floor((now - Date.parse(at)) / 60_000));
  if (minutes < 1) return t.now;
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (hours < 1) return t.minutes(minutes);
  if (days < 1) return t.hours(hours);
  return t.days(days);
}
