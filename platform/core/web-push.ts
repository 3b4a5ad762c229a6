// Alerts to browsers, by the open standards of web push: encrypted for the browser that subscribed (RFC 8291), signed
// with the key of this platform (RFC 8292) and handed to the push service of the browser's maker (RFC 8030).
import {
  createCipheriv,
  createECDH,
  createPrivateKey,
  createPublicKey,
  generateKeyPairSync,
  hkdfSync,
  type KeyObject,
  randomBytes,
  sign,
} from "node:crypto";
import { existsSync, mkdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { writeWhole } from "./flush.ts";
import { refuseInsideHost } from "./outside-hosts.ts";

/** As the browser gave them: its public key and a secret, in base64url. */
export type SubscriptionKeys = { p256dh: string; auth: string };
export type Subscription = { endpoint: string; keys: SubscriptionKeys };

const AT_ONCE = 8;
/** Somebody may have subscribed addresses that never answer. They must not delay the alerts of others. */
const AT_ONCE_FOR_ACCOUNT = 2;
const TIME_LIMIT_MS = 10_000;
/** How long the service keeps an alert for a browser that is not running. */
const KEPT_SECONDS = 24 * 60 * 60;
const SIGNED_SECONDS = 12 * 60 * 60;
/** Where the push services can write to us. */
const CONTACT = "mailto:platform@tavrin.example";

/**
 * Sends from a queue, so that no request waits for it. What fails is not sent again. A browser gets one alert after the other: on a
 * slow line the reminder of a visit would otherwise replace the news that it was moved.
 */
export class WebPush {
  readonly #key: KeyObject;
  readonly #serviceHere: string | null;
  readonly #waiting: { endpoint: string; accountId: string; post: () => Promise<void> }[] = [];
  /** The endpoints to which something is being sent, and whose they are. */
  readonly #busy = new Map<string, string>();
  #senders = 0;
  #hasFailed = false;

  /** `serviceHere` is the origin of the one push service that may be on this machine. */
  constructor(key: string, serviceHere: string | null) {
    this.#key = createPrivateKey(key);
    this.#serviceHere = serviceHere;
  }

  /** `forget` is called when the browser has given up the subscription. */
  send(accountId: string, subscription: Subscription, message: object, forget: () => void): void {
    const post = async () => {
      try {
        const status = await this.#post(subscription, JSON.stringify(message));
        if (status === 404 || status === 410) forget();
        else if (status >= 300) throw new Error(`the push service answered ${status}`);
        this.#hasFailed = false;
      } catch (error) {
        if (!this.#hasFailed) console.error(`An alert did not reach a browser: ${reasonOf(error)}.`);
        this.#hasFailed = true;
      }
    };
    this.#waiting.push({ endpoint: subscription.endpoint, accountId, post });
    if (this.#senders === AT_ONCE) return;
    this.#senders++;
    setImmediate(() => this.#work());
  }

  async #work(): Promise<void> {
    for (let next = this.#takeNext(); next; next = this.#takeNext()) {
      this.#busy.set(next.endpoint, next.accountId);
      await next.post();
      this.#busy.delete(next.endpoint);
    }
    this.#senders--;
  }

  #takeNext() {
    const served = [...this.#busy.values()];
    const mayBeServed = (accountId: string) =>
      served.filter((other) => other === accountId).length < AT_ONCE_FOR_ACCOUNT;
    const place = this.#waiting.findIndex(
      ({ endpoint, accountId }) => !this.#busy.has(endpoint) && mayBeServed(accountId),
    );
    return place < 0 ? undefined : this.#waiting.splice(place, 1)[0];
  }

  async #post({ endpoint, keys }: Subscription, message: string): Promise<number> {
    const url = new URL(endpoint);
    if (url.origin !== this.#serviceHere) await refuseInsideHost(url);
    const answer = await fetch(url, {
      method: "POST",
      headers: {
        authorization: `vapid t=${this.#tokenFor(url.origin)}, k=${publicKeyOf(this.#key)}`,
        "content-encoding": "aes128gcm",
        "content-type": "application/octet-stream",
        ttl: String(KEPT_SECONDS),
        urgency: "high",
      },
      body: new Uint8Array(encrypt(keys, message)),
      redirect: "manual",
      signal: AbortSignal.timeout(TIME_LIMIT_MS),
    });
    await answer.body?.cancel();
    return answer.status;
  }

  /** Uses the real time: tests may have moved the platform's clock. */
  #tokenFor(audience: string): string {
    const exp = Math.floor(Date.now() / 1000) + SIGNED_SECONDS;
    const parts = [
      { typ: "JWT", alg: "ES256" },
      { aud: audience, exp, sub: CONTACT },
    ];
    const signed = parts.map((part) => Buffer.from(JSON.stringify(part)).toString("base64url")).join(".");
    const signature = sign("sha256", Buffer.from(signed), { key: this.#key, dsaEncoding: "ieee-p1363" });
    return `${signed}.${signature.toString("base64url")}`;
  }
}

/** `fetch` itself only says "fetch failed"; the reason is in its cause. */
function reasonOf(error: unknown): string {
  const { message, cause } = error as Error;
  return cause instanceof Error ? cause.message || String((cause as NodeJS.ErrnoException).code) : message;
}

/** Encrypts the message as one record. Only tests pass a salt and a key; otherwise every message gets new ones. */
export function encrypt(
  { p256dh, auth }: SubscriptionKeys,
  message: string,
  salt = randomBytes(16),
  privateKey?: Buffer,
): Buffer {
  const sender = createECDH("prime256v1");
  if (privateKey) sender.setPrivateKey(privateKey);
  else sender.generateKeys();
  const [receiverKey, senderKey] = [Buffer.from(p256dh, "base64url"), sender.getPublicKey()];
  const derive = (secret: Buffer, salt: Buffer, info: (string | Buffer)[], length: number) =>
    Buffer.from(
      hkdfSync("sha256", secret, salt, Buffer.concat(info.map((part) => Buffer.from(part))), length),
    );
  const secret = derive(
    sender.computeSecret(receiverKey),
    Buffer.from(auth, "base64url"),
    ["WebPush: info\0", receiverKey, senderKey],
    32,
  );
  const key = derive(secret, salt, ["Content-Encoding: aes128gcm\0"], 16);
  const nonce = derive(secret, salt, ["Content-Encoding: nonce\0"], 12);
  const cipher = createCipheriv("aes-128-gcm", key, nonce);
  const recordSize = Buffer.alloc(4);
  recordSize.writeUInt32BE(4096);
  return Buffer.concat([
    ...[salt, recordSize, Buffer.from([senderKey.length]), senderKey],
    // The byte 2 marks the last record.
    ...[cipher.update(message), cipher.update(Buffer.from([2])), cipher.final(), cipher.getAuthTag()],
  ]);
}

/**
 * The platform's private key. It is made once and kept, because the browsers' subscriptions belong to it. When it is lost or
 * damaged, they get no alerts until they next open a page, which subscribes them to the new one.
 */
export function keptPushKey(dataFolder: string): string {
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
  const file = join(dataFolder, "web-push-key.pem");
  const kept = existsSync(file) ? readFileSync(file, "utf8") : "";
  if (isPrivateKey(kept)) return kept;
  const { privateKey } = generateKeyPairSync("ec", {
    namedCurve: "prime256v1",
    privateKeyEncoding: { type: "pkcs8", format: "pem" },
    publicKeyEncoding: { type: "spki", format: "pem" },
  });
  writeWhole(file, privateKey, 0o600);
  return privateKey;
}

function isPrivateKey(text: string): boolean {
  try {
    return createPrivateKey(text).asymmetricKeyType === "ec";
  } catch {
    return false;
  }
}

/** The public half in base64url, as the pages are built with it. */
export function publicKeyOf(key: string | KeyObject): string {
  const { x = "", y = "" } = createPublicKey(key as KeyObject).export({ format: "jwk" });
  return Buffer.concat([Buffer.from([4]), Buffer.from(x, "base64url"), Buffer.from(y, "base64url")]).toString(
    "base64url",
  );
}
