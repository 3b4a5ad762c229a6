// Stands in for the browser's downloads in a test file: nothing is saved, and the test sees the names of the files.
import { afterEach, beforeEach } from "vitest";

/** The list is emptied before each test. */
export function catchDownloads(): string[] {
  const names: string[] = [];
  const catchOne = (event: Event) => {
    if (!(event.target instanceof HTMLAnchorElement)) return;
    event.preventDefault();
    names.push(event.target.download);
  };
  beforeEach(() => {
    names.length = 0;
    document.addEventListener("click", catchOne);
  });
  afterEach(() => document.removeEventListener("click", catchOne));
  return names;
}
