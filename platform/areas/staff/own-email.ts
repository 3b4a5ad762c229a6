// People change the e-mail with which they sign in: once in 30 days, and only with their password.
import type { OwnSignIn } from "../../../src/data/records/administration.ts";
import { readFields, trimmedText } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { accountOf, changeEmail, emailKey, isEmail } from "../../identity/accounts.ts";
import { journal } from "./activity.ts";
import { type PresentPassword, readPresentPassword, whyUnproven } from "./present-password.ts";
import type { Staff } from "./staff-access.ts";

const periodMs = 30 * 24 * 60 * 60_000;

export const ownEmail: Area = {
  name: "own-email",
  tables: `
    create table if not exists emailChanges (userId text not null, previousEmail text, at text not null);
  `,
};

export function emailAllowance(
  platform: Platform,
  userId: string,
): Pick<OwnSignIn, "changesLeft" | "nextEditableAt"> {
  const last = lastChange(platform, userId);
  const next = last ? Date.parse(last.at) + periodMs : 0;
  if (next <= platform.clock.now()) return { changesLeft: 1, nextEditableAt: null };
  return { changesLeft: 0, nextEditableAt: new Date(next).toISOString() };
}

/** Changes later than now don't count: the machine's clock was ahead. */
const lastChange = ({ store, clock }: Platform, userId: string) =>
  store.get<{ previousEmail: string; at: string }>(
    "select previousEmail, at from emailChanges where userId = ? and at <= ? order by at desc limit 1",
    userId,
    clock.iso(),
  );

type AskedChange = PresentPassword & { email: string };

/** Null when the body changes something else. Checks the password, which is slow. */
export async function readEmailChange(call: Call<Staff>): Promise<AskedChange | null> {
  const { body } = call;
  if (body.email === undefined && body.currentPassword === undefined) return null;
  const { email } = readFields(body, { email: trimmedText() });
  return { email, ...(await readPresentPassword(call)) };
}

/**
 * The session goes on. A repeated change finds the new e-mail in place and gets the same answer, so this doesn't look at
 * `isRepeated`: a first try with a wrong password must not make the next one look as if it had been done.
 */
export function changeOwnEmail(call: Call<Staff, "/:id">, asked: AskedChange): Response {
  const { platform, who, path } = call;
  const { userId } = who.access;
  const account = accountOf(platform, userId);
  // An operator in somebody's seat has an account of their own.
  if (!account || path.id !== who.seatId || who.operatorEmail !== null) throw new Refusal(403, "forbidden");
  const { email } = asked;
  if (!isEmail(email)) throw new Refusal(400, "invalid email");
  const reason = whyUnproven(call, asked);
  if (reason === "unavailable") return notNow(reason);
  if (reason) return Response.json({ reason }, { status: 400 });

  const isOther = emailKey(email) !== emailKey(account.email);
  if (isOther && emailAllowance(platform, userId).changesLeft === 0) return notNow("limit_reached");
  if (email !== account.email) changeEmail(platform, userId, email);
  if (isOther) {
    const at = platform.clock.iso();
    platform.store.insert("emailChanges", { userId, previousEmail: account.email, at });
    journal(platform, who.clinicId, who, { action: "staff.email_change" });
  }
  return Response.json({ ok: true, previousEmail: lastChange(platform, userId)?.previousEmail });
}

const notNow = (reason: "unavailable" | "limit_reached") => Response.json({ ok: false, reason });
