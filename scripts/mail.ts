// `npm run mail`: the last mail that the local platform would have sent, such as one with the link for a new password.
// Reads the platform's data, whether it runs or not.
import { existsSync } from "node:fs";
import { resolve } from "node:path";
import { readOutbox } from "../platform/core/outbox.ts";
import { Store, storeFile } from "../platform/core/store.ts";
import { dataFolderOf } from "../platform/settings.ts";

const folder = resolve(dataFolderOf(process.env));
const file = storeFile(folder);
const store = existsSync(file) ? new Store(file) : null;
const mail = store && readOutbox({ store }).findLast(({ kind }) => kind === "mail");
store?.close();
if (mail) {
  const { subject, text } = mail.content as { subject: string; text: string };
  console.log(`To ${mail.recipient}, ${mail.at}\n${subject}\n\n${text}`);
} else {
  console.error(`There is no mail in ${folder} yet.`);
  process.exitCode = 1;
}
