// Threads and processes beside the server begin long after it, and by then an update may lie in the project's folder. Its code
// expects other records, and answers in another way. So they read the copy that `npm start` keeps.
const project = new URL("../../", import.meta.url);
let code = project;

export function readCodeFrom(folder: URL): void {
  code = folder;
}

/** `script` is a file of the platform. */
export const ownCode = (script: URL): URL => new URL(script.href.replace(project.href, code.href));
