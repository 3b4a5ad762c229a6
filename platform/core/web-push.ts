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
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { refuseInsideHost } from "./outside-hosts.ts";

/** As the browser gave them: its public key and a secret, in base64url. */
export type SubscriptionKeys = { p256dh: string; auth: string };
export type Subscription = { endpoint: string; keys: SubscriptionKeys };

const AT_ONCE = 8;
const TIME_LIMIT_MS = 10_000;
/** How long the service keeps an alert for a browser that is not running. */
const KEPT_SECONDS = 24 * 60 * 60;
const SIGNED_SECONDS = 12 * 60 * 60;
/** Whom the makers of the browsers may write to. */
const CONTACT = "mailto:platform@tavrin.example";

/** Requests never wait for it: what is sent stands in a queue, and what fails is not tried again. */
export class WebPush {
  readonly #key: KeyObject;
  readonly #serviceHere: string | null;
  readonly #waiting: (() => Promise<void>)[] = [];
  #senders = 0;
  #hasFailed = false;

  /** `serviceHere` is the origin of a push service that may stand on this machine. */
  constructor(key: string, serviceHere: string | null) {
    this.#key = createPrivateKey(key);
    this.#serviceHere = serviceHere;
  }

  /** `forget` is called when the browser has given up the subscription. */
  send(subscription: Subscription, message: object, forget: () => void): void {
    this.#waiting.push(async () => {
      try {
        const status = await this.#post(subscription, JSON.stringify(message));
        if (status === 404 || status === 410) forget();
        else if (status >= 300) throw new Error(`the push service answered ${status}`);
        this.#hasFailed = false;
      } catch (error) {
        if (!this.#hasFailed) console.error(`An alert did not reach a browser: ${reasonOf(error)}.`);
        this.#hasFailed = true;
      }
    });
    if (this.#senders === AT_ONCE) return;
    this.#senders++;
    setImmediate(() => this.#work());
  }

  async #work(): Promise<void> {
    for (let next = this.#waiting.shift(); next; next = this.#waiting.shift()) await next();
    this.#senders--;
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

  /** By the time of the world outside: the platform's own clock may have been set. */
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

/** The first word of a network failure is hidden behind "fetch failed". */
function reasonOf(error: unknown): string {
  const { message, cause } = error as Error;
  return cause instanceof Error ? cause.message || String((cause as NodeJS.ErrnoException).code) : message;
}

/** The message in one record. A salt and a key of its own, which only tests name, make each one different. */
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
    // The 2 ends the last record.
    ...[cipher.update(message), cipher.update(Buffer.from([2])), cipher.final(), cipher.getAuthTag()],
  ]);
}

/** The platform's private key, made at the first start: browsers subscribe to it, and would not know another one. */
export function keptPushKey(dataFolder: string): string {
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
  const file = join(dataFolder, "web-push-key.pem");
  try {
    return readFileSync(file, "utf8");
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ENOENT") throw error;
  }
  const { privateKey } = generateKeyPairSync("ec", {
    namedCurve: "prime256v1",
    privateKeyEncoding: { type: "pkcs8", format: "pem" },
    publicKeyEncoding: { type: "spki", format: "pem" },
  });
  writeFileSync(file, privateKey, { mode: 0o600, flag: "wx" });
  return privateKey;
}

/** The public half as pages are built with it: the point on the curve in base64url. */
export function publicKeyOf(key: string | KeyObject): string {
  const { x = "", y = "" } = createPublicKey(key as KeyObject).export({ format: "jwk" });
  return Buffer.concat([Buffer.from([4]), Buffer.from(x, "base64url"), Buffer.from(y, "base64url")]).toString(
    "base64url",
  );
}
