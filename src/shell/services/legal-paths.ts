// Pages of the public web site that the app links to. They open outside the app.

export const LEGAL_PATHS = {
  privacy: "/privacy",
  terms: "/terms",
  agreement: "/terms#agreement",
  deleteAccount: "/legal/delete-account",
  download: "/download",
} as const;
