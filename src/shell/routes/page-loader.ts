// Lets a screen fetch another page's code, and know whether its own has loaded. `src/pages` registers how it is
// fetched.
import { createContext } from "react";

type LoadPage = (path: string) => Promise<void>;

let load: LoadPage = async () => {};

export const setPageLoader = (loader: LoadPage): void => {
  load = loader;
};

/** Fetches the code of a page before the person opens it. Fails when it can't be fetched. */
export const fetchPage = (path: string): Promise<void> => load(path);

/** Whether the code of the current page is there. While it is missing, it is fetched again every few seconds. */
export type PageCode = "here" | "coming" | "missing";

export const PageCodeContext = createContext<PageCode>("here");
