// The last mails, pushes and messages. They lie in the store, so a request that fails has sent nothing. Only pushes to
// browsers really leave this machine.
import type { Platform } from "./platform.ts";

export type OutboxEntry = {
  kind: "mail" | "push" | "message";
  recipient: string;
  at: string;
  content: object;
};

export const outboxTable = `
  create table if not exists outbox (kind text not null, recipient text not null, at text not null, content json not null);
`;

const KEPT = 1000;

export function send(
  { store, clock }: Platform,
  kind: OutboxEntry["kind"],
  recipient: string,
  content: object,
) {
  store.insert("outbox", { kind, recipient, at: clock.iso(), content });
  store.run("delete from outbox where rowid <= (select max(rowid) from outbox) - ?", KEPT);
}

export const readOutbox = ({ store }: Pick<Platform, "store">) =>
  store.all<OutboxEntry>("select kind, recipient, at, content from outbox order by rowid");
