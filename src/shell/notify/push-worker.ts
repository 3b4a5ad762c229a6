// The site's service worker shows the pushes that this browser gets, and opens the page that a pressed alert is about. The
// build compiles it to `PUSH_WORKER_PATH`, together with `../kept-pages/page-worker.ts` (scripts/static-pages.ts).
import { NOTIFY_PRIVATE_LINE } from "../../data/tables/notify-detail.ts";
import { surfaceOf } from "../boot/language.ts";
import { shellHref } from "../routes/routes.ts";
import { webNotificationIdentity } from "./local-alerts.ts";
import { sameOriginNotificationPath } from "./notification-links.ts";
import { FIRST_PAGE, haveAlertsEnded } from "./shown-alerts.ts";

type Waits = { waitUntil(work: Promise<unknown>): void };
type WorkerEvents = {
  install: Waits;
  activate: Waits;
  push: Waits & { data: { json(): unknown } | null };
  notificationclick: Waits & { notification: Notification };
};
type PageWindow = {
  url: string;
  focus(): Promise<unknown>;
  navigate(url: string): Promise<unknown>;
  postMessage(message: PressedAlert, ports: [MessagePort]): void;
};
/** What the worker sends to the app. Whoever opens the path answers through the port. */
export type PressedAlert = { pressedAlert: string };
/** The parts of its global scope that the worker uses. The pages' type library doesn't have them. */
export type PushWorkerScope = {
  location: { origin: string };
  registration: Pick<ServiceWorkerRegistration, "showNotification">;
  clients: {
    claim(): Promise<void>;
    matchAll(options: { type: "window" }): Promise<readonly PageWindow[]>;
    openWindow(url: string): Promise<unknown>;
  };
  skipWaiting(): Promise<void>;
  addEventListener<Name extends keyof WorkerEvents>(
    name: Name,
    listener: (event: WorkerEvents[Name]) => void,
  ): void;
};

export function startPushWorker(scope: PushWorkerScope): void {
  // A worker can only navigate pages that it controls, so it takes control at once.
  scope.addEventListener("install", (event) => event.waitUntil(scope.skipWaiting()));
  scope.addEventListener("activate", (event) => event.waitUntil(scope.clients.claim()));

  scope.addEventListener("push", (event) => event.waitUntil(show(scope, alertOf(event.data))));

  scope.addEventListener("notificationclick", (event) => {
    event.notification.close();
    const { origin } = scope.location;
    const path = sameOriginNotificationPath(event.notification.data?.url, origin);
    if (path) event.waitUntil(open(scope, shellHref(path)));
  });
}

/** What arrives after its person has signed out says nothing of what it is about. */
async function show({ registration }: PushWorkerScope, alert: ReturnType<typeof alertOf>): Promise<void> {
  const surface = surfaceOf(alert.data.url ?? "");
  const late = {
    ...alertOf(null),
    data: { url: FIRST_PAGE[surface] },
    tag: `tvr-late-${surface}`,
    silent: true,
  };
  const { title, ...options } = (await haveAlertsEnded(surface)) ? late : alert;
  await registration.showNotification(title, options);
}

/**
 * Browsers withdraw the permission from a site that shows nothing for a push, so even an unreadable one shows an alert.
 */
function alertOf(data: { json(): unknown } | null) {
  const message = fieldsOf(readJson(data));
  const details = fieldsOf(message.data);
  const first = (...values: unknown[]) => values.find((value): value is string => !!value && isText(value));
  const title = first(message.title, details.title);
  const body = first(message.body, details.body);
  const tag = first(details.tag);
  const unread = NOTIFY_PRIVATE_LINE;
  return {
    title: title ?? `${unread.titleAr} · ${unread.title}`,
    body: body ?? (title ? "" : `${unread.bodyAr} · ${unread.body}`),
    ...webNotificationIdentity(),
    data: { url: first(details.url) ?? (title ? null : "/"), kind: first(details.kind) ?? "notification" },
    ...(details.silent === true && { silent: true }),
    // An alert that replaces an older one sounds again.
    ...(tag && { tag, renotify: true }),
  };
}

const isText = (value: unknown) => typeof value === "string";
const fieldsOf = (value: unknown) => (Object(value) === value ? value : {}) as Record<string, unknown>;

function readJson(data: { json(): unknown } | null): unknown {
  try {
    return data?.json();
  } catch {
    return null;
  }
}

/** Uses a window that shows the same part of the site, the staff's or the patients', else opens a new one. */
async function open({ clients, location }: PushWorkerScope, path: string): Promise<void> {
  const url = new URL(path, location.origin).href;
  const partOf = (address: string) => new URL(address).pathname.split("/")[1];
  const windows = await clients.matchAll({ type: "window" });
  const page = windows.find((shown) => partOf(shown.url) === partOf(url));
  if (!page) {
    await clients.openWindow(url);
    return;
  }
  // Even if the system refuses to bring the window to the front, it opens the address.
  await page.focus().catch(() => {});
  if (!(await opensItself(page, path)) && page.url !== url) await page.navigate(url);
}

const ANSWER_MS = 1000;

/**
 * The app turns to the page without being loaded anew, which would lose what somebody has begun to type. An app that is
 * still loading, or that is older than this worker, doesn't answer.
 */
function opensItself(page: PageWindow, pressedAlert: string): Promise<boolean> {
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = () => resolve(true);
    setTimeout(resolve, ANSWER_MS, false);
    page.postMessage({ pressedAlert }, [port2]);
  });
}
