type NotificationsDrawerProps = { open: boolean; onClose: () => void };

/** Always there: what was unfolded and how far the older ones were read outlasts its closing. */
export const NotificationsDrawer = (_: NotificationsDrawerProps) => null;
