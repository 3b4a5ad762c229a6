/**
 * Whether cookies of this address are marked "Secure". By plain http, browsers take such cookies at most from their own
 * machine, and some not even from there. So only this machine does without the mark. Everybody else needs https to sign in.
 */
export const needSecureCookies = ({ protocol, hostname }: { protocol: string; hostname: string }): boolean =>
  protocol !== "http:" || !THIS_MACHINE.test(hostname.trim());

const THIS_MACHINE = /^(localhost|.+\.localhost|127(\.\d+){3}|::1|\[::1\]|0\.0\.0\.0)$/i;
