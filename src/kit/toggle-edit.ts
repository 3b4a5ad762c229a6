type RowEditor = {
  alreadyOpen: boolean;
  /** It holds unsaved changes. */
  dirty: boolean;
  close: () => void;
  open: () => void;
  /** Tells people that their changes are gone. */
  notifyDiscarded: () => void;
};

/** The same button opens and closes the editor of a row. */
export function toggleEdit({ alreadyOpen, dirty, close, open, notifyDiscarded }: RowEditor): void {
  if (alreadyOpen) {
    close();
    if (dirty) notifyDiscarded();
  } else {
    open();
  }
}
