// Runs before every file of browser tests: the browser keeps what the file before it left, such as somebody signed in.
import { clearDevice } from "./device-fixture.ts";

await clearDevice();
sessionStorage.clear();
for (const { name = "" } of await cookieStore.getAll()) await cookieStore.delete(name);
