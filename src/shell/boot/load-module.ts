// How the built app imports the parts that it loads later. Browsers never ask again for a module's file that failed to
// arrive, until the page is loaded anew. So the files are fetched as plain ones first, which can be tried again, and the
// import finds them in the browser's cache. What somebody has just opened comes before all that is only fetched ahead, and
// what was fetched ahead runs when the browser is idle.
import { isUnhurried, whenIdle } from "./when-idle.ts";

const IN_PAGE = "link[rel=modulepreload], link[rel=stylesheet], script[src]";

/** Of what is fetched ahead. Browsers fetch six files from one server, and the others are for what somebody waits for. */
const AT_A_TIME = 3;

/** By address. A file that failed is not in here. */
const arrivals = new Map<string, Promise<unknown>>();
/** The style sheets of the page, by address. */
const styles = new Map<string, Promise<void>>();
for (const tag of document.querySelectorAll<HTMLLinkElement & HTMLScriptElement>(IN_PAGE)) {
  // The build has put all style sheets that the page begins with into one.
  for (const address of [tag.href || tag.src, ...(tag.dataset.holds?.split(" ").map(addressOf) ?? [])]) {
    arrivals.set(address, Promise.resolve());
    styles.set(address, Promise.resolve());
  }
}

/** The files that wait for their turn, and how each begins. */
const waiting = new Map<string, () => void>();
let underWay = 0;

/** The build calls this for every `import()`, with all files that the module needs. */
export async function loadModule<Module>(load: () => Promise<Module>, files: string[] = []): Promise<Module> {
  const addresses = files.map(addressOf);
  const arrived = Promise.all(addresses.map(arrivalOf));
  const isAhead = isUnhurried();
  if (isAhead) beginNext();
  else addresses.forEach(begin);
  await arrived;
  const run = async () => {
    await Promise.all(addresses.filter((address) => address.endsWith(".css")).map(addStyles));
    return load();
  };
  return isAhead
    ? new Promise((resolve) => whenIdle(() => resolve(run()), { besideRequestsWithin: 10_000 }))
    : run();
}

/** `file` is relative to the built pages. */
function addressOf(file: string): string {
  return new URL(import.meta.env.BASE_URL + file, location.origin).href;
}

function arrivalOf(address: string): Promise<unknown> {
  const known = arrivals.get(address);
  if (known) return known;
  const arrival = fetchInTurn(address);
  arrivals.set(address, arrival);
  arrival.catch(() => arrivals.delete(address));
  return arrival;
}

async function fetchInTurn(address: string): Promise<void> {
  await new Promise<void>((resolve) => waiting.set(address, resolve));
  try {
    await fetchWhole(address);
  } finally {
    underWay -= 1;
    beginNext();
  }
}

function begin(address: string): void {
  const start = waiting.get(address);
  if (!start) return;
  waiting.delete(address);
  underWay += 1;
  start();
}

function beginNext(): void {
  for (const address of waiting.keys()) {
    if (underWay >= AT_A_TIME) return;
    begin(address);
  }
}

async function fetchWhole(address: string): Promise<void> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`${address} → ${response.status}`);
  await response.arrayBuffer();
}

function addStyles(address: string): Promise<void> {
  const known = styles.get(address);
  if (known) return known;
  const link = document.createElement("link");
  Object.assign(link, { rel: "stylesheet", crossOrigin: "", href: address });
  const arrival = new Promise<void>((resolve, reject) => {
    link.onload = () => resolve();
    link.onerror = () => {
      link.remove();
      styles.delete(address);
      reject(new Error(`${address} could not be loaded`));
    };
  });
  styles.set(address, arrival);
  document.head.append(link);
  return arrival;
}
