// Apple's phones and tablets: the pages install, get alerts and pick photos differently there.

/** A tablet reports that it is a Mac, but Macs can't be touched. */
export const isAppleMobile = (): boolean =>
  /iPad|iPhone|iPod/.test(navigator.userAgent) ||
  (navigator.userAgent.includes("Mac") && "ontouchend" in document);
