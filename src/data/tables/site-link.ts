// The links on a clinic's public site, as people type them and as they are stored.

/** Whether the clinic can store it: an `https:` address, or no link at all. */
export const isSiteLink = (text: string): boolean => text === "" || isWebAddress(text);

/** The typed text as a link, with the `https://` that people leave out. What can't be one stays as it is. */
export function asSiteLink(text: string): string {
  const typed = text.trim();
  const link = `https://${typed.replace(/^(https?:)?\/\//i, "")}`;
  return isWebAddress(link) ? link : typed;
}

/** Whether the credit in the footer of a clinic's site can lead there. */
export const isCreditLink = (text: string): boolean => text.length <= 600 && /^https:\/\/\S+$/i.test(text);

function isWebAddress(text: string): boolean {
  // E-mail addresses and names such as "@clinic.baghdad" have an "@" before what would be the host.
  if (!/^https:\/\/[^\s@/?#]+([/?#]\S*)?$/i.test(text) || !URL.canParse(text)) return false;
  // A phone number or a word alone has no ending such as ".com".
  return /[^.]\.[a-z][^.]+$/.test(new URL(text).hostname);
}
