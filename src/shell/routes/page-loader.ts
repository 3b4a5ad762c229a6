// What a screen can know and ask about the code of pages. The pages themselves say how it is fetched.
import { createContext } from "react";

type LoadPage = (path: string) => Promise<void>;

let load: LoadPage = async () => {};

export const setPageLoader = (loader: LoadPage): void => {
  load = loader;
};

/** Fetches the code of a page before anybody goes there. Fails when it can't be fetched. */
export const fetchPage = (path: string): Promise<void> => load(path);

/** Whether the page of the present address can be shown. What is missing is asked for again and again. */
export type PageCode = "here" | "coming" | "missing";

export const PageCodeContext = createContext<PageCode>("here");
