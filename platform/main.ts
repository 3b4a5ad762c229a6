// The local platform as `npm start` runs it: settings from the environment, and what a person has to know in the
// terminal.
import { createPlatform, type RunningPlatform } from "./app.ts";
import type { PlatformSettings } from "./core/platform.ts";
import { keepDemoPassword } from "./hosted-auth/accounts.ts";
import { demoSeats } from "./seed/people.ts";
import type { Address } from "./server.ts";
import { readListenSettings, readSettings } from "./settings.ts";

const PORTS_TO_TRY = 20;

export async function startPlatform(given: Pick<PlatformSettings, "pagesFolder">): Promise<Address> {
  try {
    const settings = { ...readSettings(process.env), ...given };
    const running = openPlatform(settings);
    if (!running.isFirstStart) await keepDemoPassword(running.platform);
    const address = await listenWherePossible(running);
    closeOnSignals(running);
    printAccounts(running);
    console.log(`Tavrin is ready: ${address.url}`);
    return address;
  } catch (error) {
    console.error(error instanceof Error ? error.message : error);
    process.exit(1);
  }
}

function openPlatform(settings: PlatformSettings): RunningPlatform {
  try {
    return createPlatform(settings);
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    // A refused folder, or a database that SQLite cannot open or write.
    if (!code || code === "ERR_INVALID_STATE") throw error;
    throw new Error(
      `The data folder ${settings.dataFolder} can't be used (${(error as Error).message}). Name another one in TAVRIN_DATA.`,
    );
  }
}

async function listenWherePossible(running: RunningPlatform): Promise<Address> {
  const { host, port, portIsGiven } = readListenSettings(process.env);
  for (let next = port; ; next++) {
    try {
      return await running.listen({ port: next, host });
    } catch (error) {
      const { code, message } = error as NodeJS.ErrnoException;
      if (code === "EADDRINUSE" && !portIsGiven && next < port + PORTS_TO_TRY) continue;
      if (code === "EADDRINUSE") throw new Error(`Port ${next} is taken. Name another one in PORT.`);
      throw new Error(`Port ${next} on ${host} can't be used (${message}).`);
    }
  }
}

function closeOnSignals(running: RunningPlatform): void {
  let closing = false;
  const close = async () => {
    // A terminal sends the signal to this process, and `npm` hands it on once more.
    if (closing) return;
    closing = true;
    await running.close();
    process.exit(0);
  };
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, close);
}

function printAccounts({ isFirstStart, platform: { settings } }: RunningPlatform): void {
  const width = Math.max(...demoSeats.map((seat) => seat.email.length));
  console.log("Demonstration accounts:");
  for (const seat of demoSeats) console.log(`  ${seat.email.padEnd(width)}  ${seat.about}`);
  if (isFirstStart) {
    console.log(`Their password, shown only this once: ${settings.demoPassword}`);
    console.log(`Authenticator key of the second factor: ${settings.demoTotpKey}`);
  } else if (settings.demoPassword) {
    console.log("Their password is the one in TAVRIN_DEMO_PASSWORD.");
  } else {
    console.log("Their password is the one printed at the first start.");
  }
  console.log("`npm run code` prints the present code of the second factor.");
}
