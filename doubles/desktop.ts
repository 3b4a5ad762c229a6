// Stands for the desktop app around the pages in tests. `installDesktop` runs inside the page, so it uses nothing from
// outside itself. In unit tests it gives the answers that the test names. In journeys `startDesktop` of desktop-host.ts
// installs it, and the commands reach a host that really writes files.
export type DesktopOptions = {
  /** The host's own version. */
  version?: string;
  /** By command: another answer than the usual one, or the message with which the command fails. */
  answers?: Record<string, { gives?: unknown; fails?: string }>;
};

export type DesktopCommandBody = Record<string, unknown> | Uint8Array;

export type DesktopDouble = {
  /** What the pages asked of the host, the oldest first; headers go with a body of bytes. */
  calls: { command: string; with: DesktopCommandBody; headers?: Record<string, string> }[];
};

declare global {
  interface Window {
    desktopDouble?: DesktopDouble;
    /** Passes a command to the host, in journeys. */
    desktopHostRun?: (
      command: string,
      body: DesktopCommandBody,
      headers?: Record<string, string>,
    ) => Promise<unknown>;
  }
}

export function installDesktop({ version = "1.6.18", answers = {} }: DesktopOptions = {}): void {
  const calls: DesktopDouble["calls"] = [];
  window.desktopDouble = { calls };
  window.TavrinDesktop = {
    core: {
      async invoke(command, body, options) {
        calls.push({ command, with: body, headers: options?.headers });
        const answer = answers[command];
        if (answer?.fails !== undefined) throw new Error(answer.fails);
        if (answer && "gives" in answer) return answer.gives;
        return window.desktopHostRun?.(command, body, options?.headers);
      },
    },
  };
  const stamp = () => {
    const root = document.documentElement;
    if (root) Object.assign(root.dataset, { shell: "desktop", shellVersion: version });
    return Boolean(root);
  };
  // In a journey this runs before the page has a root element.
  if (!stamp()) {
    new MutationObserver((_, watch) => stamp() && watch.disconnect()).observe(document, { childList: true });
  }
}
