// The push service of a browser's maker, for tests: it takes subscriptions and keeps them, as a browser does, over
// reloads and for all tabs. `installPushService` runs inside the page and uses nothing from outside itself, so that a
// journey can hand it over before the page loads: `page.addInitScript(installPushService)`.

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
      // Browsers end whatever subscription there is by now.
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
