// Lets a screen fetch the code of a page before anybody goes there. The pages themselves say how.

type LoadPage = (path: string) => Promise<void>;

let load: LoadPage = async () => {};

export const setPageLoader = (loader: LoadPage): void => {
  load = loader;
};

/** Fails when the page can't be fetched. */
export const fetchPage = (path: string): Promise<void> => load(path);
