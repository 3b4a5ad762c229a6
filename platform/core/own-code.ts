// Threads and processes beside the server may begin when an update already lies in the project's folder. Its code wouldn't fit
// the server that still runs, so they read the copy that `npm start` keeps.
const project = new URL("../../", import.meta.url);
let code = project;

export function readCodeFrom(folder: URL): void {
  code = folder;
}

/** `script` is a file of the platform. */
export const ownCode = (script: URL): URL => new URL(script.href.replace(project.href, code.href));
