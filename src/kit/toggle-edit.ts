type RowEditor = {
  alreadyOpen: boolean;
  /** It holds changes that nobody has saved. */
  dirty: boolean;
  close: () => void;
  open: () => void;
  /** Tells the person that his changes are gone. */
  notifyDiscarded: () => void;
};

/** What the button of a row's editor does: the one that opens it also closes it. */
export function toggleEdit({ alreadyOpen, dirty, close, open, notifyDiscarded }: RowEditor): void {
  if (alreadyOpen) {
    close();
    if (dirty) notifyDiscarded();
  } else {
    open();
  }
}
