// A phone's back button first closes what lies over the page. The button works on every page; what can lie over a page is
// downloaded only where something does.
let close = (): boolean => false;

/** Answers whether anything lay over the page, also when it stays open because it is busy or needs an answer. */
export const closeUppermost = (): boolean => close();

export const setCloseUppermost = (closer: () => boolean): void => {
  close = closer;
};
