// Lets the page react to people before the next piece of work. Not with timers, because browsers slow those down in hidden
// pages, but with messages that the page sends to itself. Safari keeps a page that somebody leaves, and may lose the message
// that was on its way. So what still waits when they come back is called again.

const waiting: (() => void)[] = [];
let port: MessagePort | undefined;

export function runSoon(task: () => void): void {
  port ??= openPort();
  waiting.push(task);
  port.postMessage(null);
}

export const nextTask = () => new Promise<void>(runSoon);

function openPort(): MessagePort {
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => waiting.shift()?.();
  globalThis.addEventListener?.("pageshow", () => {
    for (const _ of waiting) port2.postMessage(null);
  });
  return port2;
}
