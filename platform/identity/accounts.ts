// The accounts that people sign in with: how the platform makes, finds and changes them.
import type { HostedUser } from "../../src/data/records/hosted-account.ts";
import type { Platform } from "../core/platform.ts";
import { Refusal } from "../core/refusal.ts";
import { forgetAttempts } from "./attempts.ts";
import { checkPassword, hashPassword, isSamePassword } from "./passwords.ts";

export type NewAccount = {
  id: string;
  email: string;
  /** Made by `hashPassword`, which is slow on purpose. */
  passwordHash: string;
  operator?: boolean;
  /** Base32 key of a second factor that is verified from the start. */
  totpSecret?: string;
  /**
   * Made with the demonstration clinic: the password follows the setting until somebody changes it, and the page that
   * stands in for Google, where a setting opens it, asks for none. Never true for an account that a person made.
   */
  demonstration?: boolean;
  /** True until they have chosen a password. */
  invited?: boolean;
};

export type Account = {
  id: string;
  email: string;
  passwordHash: string;
  operator: boolean;
  invited: boolean;
};

/** E-mails are compared without blanks around them and in lower case. */
export const emailKey = (email: string) => email.trim().toLowerCase();

/** Whether it looks like an e-mail. Whether mail arrives there, nobody knows. */
export const isEmail = (text: string): boolean =>
  text.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text.trim());

/** Refuses an e-mail that another account has: 409 `email_in_use`. */
export function createAccount(platform: Platform, account: NewAccount): void {
  const { store } = platform;
  store.transaction(() => {
    refuseTakenEmail(store, account.email);
    // People who come back may have tried their old password too often.
    forgetAttempts(platform, "sign-in", emailKey(account.email));
    store.insert("hostedAccounts", {
      id: account.id,
      email: account.email.trim(),
      emailKey: emailKey(account.email),
      passwordHash: account.passwordHash,
      operator: account.operator ?? false,
      demonstration: account.demonstration ?? false,
      passwordChanged: false,
      invited: account.invited ?? false,
    });
    if (!account.totpSecret) return;
    store.run(
      "insert into hostedFactors (id, userId, secret, verified) values (?, ?, ?, 1)",
      crypto.randomUUID(),
      account.id,
      account.totpSecret,
    );
  });
}

/** Finds the account however the e-mail's letters and blanks were typed. */
export function findAccount({ store }: Pick<Platform, "store">, email: string): Account | undefined {
  return readAccount(store, "emailKey = ?", emailKey(email));
}

export function accountOf({ store }: Pick<Platform, "store">, userId: string): Account | undefined {
  return readAccount(store, "id = ?", userId);
}

/** The account as its owner's client sees it. */
export function hostedUser(platform: Platform, userId: string): HostedUser {
  const account = accountOf(platform, userId);
  if (!account) throw new Error(`no account ${userId}`);
  const factors = platform.store.all<{ id: string; friendlyName: string | null; verified: boolean }>(
    "select id, friendlyName, verified from hostedFactors where userId = ? order by rowid",
    userId,
  );
  return {
    id: account.id,
    email: account.email,
    app_metadata: account.operator ? { platform_superadmin: true } : {},
    factors: factors.map((factor) => ({
      id: factor.id,
      factor_type: "totp",
      status: factor.verified ? "verified" : "unverified",
      ...(factor.friendlyName ? { friendly_name: factor.friendlyName } : {}),
    })),
  };
}

/**
 * Takes a hash of `hashPassword`. Ends all sessions but `keepSession`, all links for choosing a new password, and the
 * pause after too many guesses of the old one, so that the new one works at once.
 */
export function changePassword(
  platform: Platform,
  userId: string,
  passwordHash: string,
  keepSession?: string,
): void {
  platform.store.transaction(() => {
    // The request that the demonstration clinic begins with asks for the password that its account has already.
    platform.store.run(
      `update hostedAccounts set passwordHash = :passwordHash, invited = false,
         passwordChanged = passwordChanged or passwordHash <> :passwordHash
       where id = :userId`,
      { userId, passwordHash },
    );
    endSessions(platform, userId, keepSession);
    dropResetLinks(platform, userId);
    forgetAttempts(platform, "sign-in", emailKey(accountOf(platform, userId)?.email ?? ""));
  });
}

/** The old e-mail stops working at once. Refuses one that another account has: 409 `email_in_use`. */
export function changeEmail(platform: Platform, userId: string, email: string): void {
  const { store } = platform;
  store.transaction(() => {
    refuseTakenEmail(store, email, userId);
    store.run(
      "update hostedAccounts set email = ?, emailKey = ? where id = ?",
      email.trim(),
      emailKey(email),
      userId,
    );
    dropResetLinks(platform, userId);
  });
}

/** Links in mails that were already sent stop working. */
function dropResetLinks({ store }: Platform, userId: string): void {
  store.run("delete from hostedResetLinks where userId = ?", userId);
}

/** For people who have left. To come back, they get a new account, which may have the same e-mail. */
export function removeAccount(platform: Platform, userId: string): void {
  const { store } = platform;
  store.transaction(() => {
    endSessions(platform, userId);
    dropResetLinks(platform, userId);
    forgetAttempts(platform, "signed in", userId);
    store.run("delete from hostedSignInCodes where userId = ?", userId);
    store.run("delete from hostedFactors where userId = ?", userId);
    store.run("delete from hostedAccounts where id = ?", userId);
  });
}

/** Access tokens of ended sessions are refused from now on. */
export function endSessions({ store }: Platform, userId: string, keepSession = ""): void {
  store.run("delete from hostedSessions where userId = ? and id <> ?", userId, keepSession);
}

type DemoAccount = {
  id: string;
  email: string;
  passwordHash: string;
  operator: boolean;
  /** Null in a store of an earlier version, until a start has a password in its settings. */
  passwordChanged: boolean | null;
};

/** The demonstration accounts of people who haven't left. */
export const demoAccounts = ({ store }: Pick<Platform, "store">): DemoAccount[] =>
  store.all(
    `select id, email, passwordHash, operator, passwordChanged
     from hostedAccounts where demonstration = 1 order by rowid`,
  );

/**
 * The e-mail of the platform's operator while others have the same password: an earlier version drew one for all, and the
 * setting gives all the same. Null when that can't be, because somebody has changed it.
 */
export function operatorWhoShares(platform: Pick<Platform, "store" | "settings">): string | null {
  const accounts = demoAccounts(platform);
  const operator = accounts.find((account) => account.operator);
  const isFromSetting = ({ passwordChanged }: DemoAccount) =>
    platform.settings.demoPassword !== null && passwordChanged === false;
  const isShared = accounts.some(
    (other) =>
      operator &&
      other !== operator &&
      (isSamePassword(other.passwordHash, operator.passwordHash) ||
        (isFromSetting(other) && isFromSetting(operator))),
  );
  return operator && isShared ? operator.email : null;
}

/**
 * At every start after the first: gives the demonstration accounts the password in the settings, if any. Those whose password
 * somebody has changed keep it. Earlier versions didn't note that, so there any other password counts as changed.
 * `passwordGiven` is called for each who gets it.
 */
export async function keepDemoPassword(
  platform: Platform,
  passwordGiven: (platform: Platform, userId: string) => void,
): Promise<void> {
  const { store, settings } = platform;
  const password = settings.demoPassword;
  if (!password) return;
  const passwordHash = await hashPassword(password);
  const others: DemoAccount[] = [];
  for (const account of demoAccounts(platform)) {
    if (account.passwordChanged) continue;
    if (!(await checkPassword(account.passwordHash, password)).isRight) others.push(account);
  }
  // All at once: a start that dies half way leaves one password for all.
  store.transaction(() => {
    for (const { id, passwordChanged } of others) {
      if (passwordChanged === false) {
        changePassword(platform, id, passwordHash);
        passwordGiven(platform, id);
      }
      store.update("hostedAccounts", id, { passwordChanged: passwordChanged === null });
    }
    store.run("update hostedAccounts set passwordChanged = false where passwordChanged is null");
  });
}

function readAccount(store: Platform["store"], where: string, value: string): Account | undefined {
  return store.get<Account>(
    `select id, email, passwordHash, operator, invited from hostedAccounts where ${where}`,
    value,
  );
}

function refuseTakenEmail(store: Platform["store"], email: string, except?: string): void {
  const owner = readAccount(store, "emailKey = ?", emailKey(email));
  if (owner && owner.id !== except) throw new Refusal(409, "email_in_use");
}
