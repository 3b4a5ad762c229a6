// The desktop app has no push. So while somebody is signed in, the page itself looks for new notifications, and raises
// one alert for them when the window is not in front.
import { isOfflineReadFailure } from "../../../data/offline/reads/read-signals.ts";
import type { Notification } from "../../../data/records/alerts.ts";
import { alertLink } from "../../../data/tables/alert-links.ts";
import { counted } from "../../../data/tables/counted.ts";
import { isLeaving } from "../../../data/tables/leaving.ts";
import { onReturn } from "../../../kit/on-return.ts";
import { docIsArabic } from "../../../shell/boot/language.ts";
import { deliverLocalNotification } from "../../../shell/notify/local-alerts.ts";
import {
  appIsAway,
  readSeenIds,
  selectNewForNotify,
  writeSeenIds,
} from "../../../shell/notify/seen-alerts.ts";
import { isShellRoute, shellHref } from "../../../shell/routes/routes.ts";

declare global {
  interface Window {
    /** The desktop app calls it with the address of an alert that was clicked. */
    __tvrNotifyOpen?: (address: unknown) => void;
  }
}

const POLL_MS = 30_000;

const COPY = {
  en: {
    one: "New notification",
    urgent: "Urgent alert",
    open: "Open Tavrin to read it.",
    several: "New notifications",
    count: counted("en", {
      one: "You have 1 new notification.",
      other: "You have {n} new notifications.",
    }),
  },
  ar: {
    one: "إشعار جديد",
    urgent: "تنبيه عاجل",
    open: "افتح تافرين لقراءة التفاصيل.",
    several: "إشعارات جديدة",
    count: counted("ar", {
      one: "لديك إشعار جديد.",
      two: "لديك إشعاران جديدان.",
      few: "لديك {n} إشعارات جديدة.",
      many: "لديك {n} إشعاراً جديداً.",
      other: "لديك {n} إشعار جديد.",
    }),
  },
};

type DesktopAlerts = {
  personId: string;
  /** Reads the list and shows it on the page. */
  readNotifications: () => Promise<Notification[]>;
  openPage: (href: string) => void;
};

/** Answers a function that stops it. */
export function startDesktopAlerts({ personId, readNotifications, openPage }: DesktopAlerts): () => void {
  let isPolling = false;
  let isOver = false;
  let oldestKnown = "";

  async function poll(): Promise<void> {
    if (isPolling || isOver) return;
    isPolling = true;
    try {
      const list = await readNotifications();
      if (isOver) return;
      const { fresh, latch } = selectNewForNotify(list, readSeenIds(personId));
      writeSeenIds(latch, personId);
      // The server sends only the newest notifications and those that are pinned. When some are cleared, older ones move up.
      // Those are not new, and neither are the ones already read, such as the person's own messages.
      const news = fresh.filter(({ createdAt, readAt }) => !readAt && createdAt >= oldestKnown);
      oldestKnown = list.findLast(({ pinned }) => !pinned)?.createdAt ?? oldestKnown;
      // Nobody could take an alert back that is raised during a sign-out.
      if (news.length > 0 && appIsAway() && !isLeaving()) void raiseAlert(news, personId);
    } catch (error) {
      if (!isOfflineReadFailure(error)) console.error("[notify] desktop feed poll failed", error);
    } finally {
      isPolling = false;
    }
  }

  void poll();
  const timer = setInterval(poll, POLL_MS);
  const stopLooking = onReturn(poll);
  window.__tvrNotifyOpen = (address) => {
    if (typeof address === "string" && isShellRoute(address) && address.startsWith("/app")) {
      openPage(shellHref(address));
    }
  };
  return () => {
    isOver = true;
    clearInterval(timer);
    stopLooking();
    delete window.__tvrNotifyOpen;
  };
}

function raiseAlert(news: Notification[], personId: string) {
  const [first, ...others] = news;
  const link = first && others.length === 0 ? alertLink(first) : null;
  const alert = {
    ...describe(news, docIsArabic()),
    ...{ url: link?.path ?? "/app", kind: "notification", tag: "tvr-notif" },
    pushKind: others.every(({ type }) => type === first?.type) ? first?.type : undefined,
  };
  return deliverLocalNotification(alert, { identity: personId });
}

/** Shows nothing of what the notifications say: others may see the screen. */
function describe(news: Notification[], isAr: boolean): { title: string; body: string } {
  const t = COPY[isAr ? "ar" : "en"];
  if (news.length > 1) return { title: t.several, body: t.count(news.length) };
  return { title: news[0]?.urgent ? t.urgent : t.one, body: t.open };
}
