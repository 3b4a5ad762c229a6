// `npm run code [e-mail]`: the one-time code that an account's authenticator app would show now, for people who have lost
// theirs, or want to try the demonstration account that has one. Reads the platform's data, whether it runs or not.
import { existsSync } from "node:fs";
import { resolve } from "node:path";
import { Clock } from "../platform/core/clock.ts";
import { Store, storeFile } from "../platform/core/store.ts";
import { presentCode } from "../platform/hosted-auth/switches.ts";
import { dataFolderOf } from "../platform/settings.ts";

const email = process.argv[2] ?? "secure@clinic.example";
const folder = resolve(dataFolderOf(process.env));
const file = storeFile(folder);

function stop(message: string): never {
  console.error(message);
  process.exit(1);
}

if (!existsSync(file)) {
  stop(
    `There are no accounts in ${folder}: run \`npm start\` first, or name its data folder in TAVRIN_DATA.`,
  );
}
const store = new Store(file);
const present = presentCode({ store, clock: new Clock() }, email);
store.close();
if (!present) stop(`In ${folder}, ${email} has no account with a second factor.`);
console.log(`${present.code}   for ${email}, ${present.seconds} more seconds`);
