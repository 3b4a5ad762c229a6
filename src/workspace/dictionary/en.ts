export const texts = {
  notifChat: "Team chat",
  notifPassword: "Password",
  noteAnchorPrefix: "Note",
  notifArchiveTitle: "Archive",
  notifArchiveLede: "Closed and dismissed notifications — nothing here is deleted.",
  notifArchiveEmpty: "Nothing archived yet.",
  notifArchiveLoading: "Loading…",
  notifArchiveLoadError: "Could not load the archive.",
  notifArchiveRetry: "Retry",
  notifArchiveLoadMore: "Load older",
  notifArchiveFilterType: "Type",
  notifArchiveFilterSender: "Sender",
  notifArchiveAllTypes: "All types",
  notifArchiveAllSenders: "All senders",
  notifArchiveReasonClosed: "Closed",
  notifArchiveReasonDismissed: "Dismissed by you",
  alertClose: "Close",
};

/** What every other language has to have, no more and no less. */
export type StaffTexts = typeof texts;
