type ToggleEdit = {
  alreadyOpen: boolean;
  /** Something in the open form isn't saved. */
  dirty: boolean;
  close: () => void;
  open: () => void;
  notifyDiscarded: () => void;
};

/** For a button that opens a row's form, and closes it again. */
export function toggleEdit({ alreadyOpen, dirty, close, open, notifyDiscarded }: ToggleEdit): void {
  if (!alreadyOpen) open();
  else {
    close();
    if (dirty) notifyDiscarded();
  }
}
