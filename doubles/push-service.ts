// Stands for the browser's push service in tests. It keeps subscriptions over reloads and for all tabs, as a browser
// does. `installPushService` runs inside the page, so it uses nothing from outside itself. A journey installs it before
// the page loads: `page.addInitScript(installPushService)`.

export type PushServiceOptions = {
  /** The message with which every subscription fails. */
  fails?: string;
};

export function installPushService({ fails }: PushServiceOptions = {}): void {
  const KEPT = "push-service-double";
  type Kept = { endpoint: string; key: number[] };
  const read = (): Kept | null => JSON.parse(localStorage.getItem(KEPT) ?? "null");

  function subscriptionOf({ endpoint, key }: Kept) {
    return {
      endpoint,
      expirationTime: null,
      options: { userVisibleOnly: true, applicationServerKey: Uint8Array.from(key).buffer },
      toJSON: () => ({
        endpoint,
        expirationTime: null,
        keys: {
          p256dh: "BCVxsr7N_eNgVRqvHtD0zTZsEc6-VV-JvLexhqUzORcxaOzi6-AYWXvTBHm4bjyPjs7Vd8pZGH6SRpkNtoIAiw4",
          auth: "BTBZMqHH6r4Tts7J_aSIgg",
        },
      }),
      // Browsers end the present subscription, even when it is a newer one.
      async unsubscribe() {
        const wasThere = read() !== null;
        localStorage.removeItem(KEPT);
        return wasThere;
      },
    } as unknown as PushSubscription;
  }

  PushManager.prototype.getSubscription = async () => {
    const kept = read();
    return kept && subscriptionOf(kept);
  };
  PushManager.prototype.subscribe = async (options) => {
    if (fails !== undefined) throw new DOMException(fails, "AbortError");
    const key = [...new Uint8Array(options?.applicationServerKey as ArrayBuffer)];
    const present = read();
    if (present && String(present.key) !== String(key)) {
      throw new DOMException("subscribed with another key", "InvalidStateError");
    }
    const kept = present ?? { endpoint: `https://push.invalid/${crypto.randomUUID()}`, key };
    localStorage.setItem(KEPT, JSON.stringify(kept));
    return subscriptionOf(kept);
  };
}
