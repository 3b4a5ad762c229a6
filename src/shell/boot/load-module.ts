// How the built app imports the parts that it loads later. Browsers never ask again for a module's file that failed to
// arrive, until the page is loaded anew. So the files are fetched as plain ones first, which can be tried again, and the
// import finds them in the browser's cache.

const IN_PAGE = "link[rel=modulepreload], link[rel=stylesheet], script[src]";

/** By address. A file that failed is not in here. */
const arrivals = new Map<string, Promise<unknown>>();
for (const tag of document.querySelectorAll<HTMLLinkElement & HTMLScriptElement>(IN_PAGE)) {
  arrivals.set(tag.href || tag.src, Promise.resolve());
}

/** The build calls this for every `import()`, with all files that the module needs. */
export async function loadModule<Module>(load: () => Promise<Module>, files: string[] = []): Promise<Module> {
  await Promise.all(files.map(arrivalOf));
  return load();
}

function arrivalOf(file: string): Promise<unknown> {
  const address = new URL(import.meta.env.BASE_URL + file, location.origin).href;
  const known = arrivals.get(address);
  if (known) return known;
  const arrival = address.endsWith(".css") ? addStyles(address) : fetchWhole(address);
  arrivals.set(address, arrival);
  arrival.catch(() => arrivals.delete(address));
  return arrival;
}

async function fetchWhole(address: string): Promise<void> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`${address} answered ${response.status}`);
  await response.arrayBuffer();
}

function addStyles(address: string): Promise<void> {
  const link = document.createElement("link");
  Object.assign(link, { rel: "stylesheet", crossOrigin: "", href: address });
  const arrival = new Promise<void>((resolve, reject) => {
    link.onload = () => resolve();
    link.onerror = () => {
      link.remove();
      reject(new Error(`${address} could not be loaded`));
    };
  });
  document.head.append(link);
  return arrival;
}
