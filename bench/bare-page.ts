// A page that Playwright does not watch. Playwright would decode every answer a second time on the page's own thread,
// and with thousands of patients that takes longer than what is measured.
import type { Browser } from "playwright";
import type { Session } from "./page-load.ts";

export type BarePage = Awaited<ReturnType<typeof openBarePage>>;

/** `prepare` runs in the page before its own scripts do. */
export async function openBarePage(
  browser: Browser,
  { cookies }: Session,
  address: string,
  prepare: () => void,
) {
  const devtools = await browser.newBrowserCDPSession();
  // Playwright does not watch a context that it did not make.
  const context = await devtools.send("Target.createBrowserContext", { disposeOnDetach: true });
  await devtools.send("Storage.setCookies", {
    ...context,
    cookies: cookies.map(({ name, value, domain, path, httpOnly }) => ({
      name,
      value,
      domain,
      path,
      httpOnly,
    })),
  });
  const target = await devtools.send("Target.createTarget", { ...context, url: "about:blank" });
  const { sessionId } = await devtools.send("Target.attachToTarget", target);

  const waiting = new Map<number, (answer: { result: unknown; error?: { message: string } }) => void>();
  const listeners = new Map<string, (event: never) => void>();
  devtools.on("Target.receivedMessageFromTarget", ({ message }) => {
    const answer = JSON.parse(message);
    waiting.get(answer.id)?.(answer);
    listeners.get(answer.method)?.(answer.params as never);
  });
  let sent = 0;
  const send = (method: string, params = {}) =>
    new Promise<unknown>((resolve, reject) => {
      const id = ++sent;
      waiting.set(id, ({ result, error }) => (error ? reject(new Error(error.message)) : resolve(result)));
      const message = JSON.stringify({ id, method, params });
      devtools.send("Target.sendMessageToTarget", { sessionId, message }).catch(reject);
    });

  await send("Page.enable");
  await send("Page.addScriptToEvaluateOnNewDocument", { source: `(${prepare})()` });
  await send("Page.navigate", { url: address });

  return {
    send,
    on: (event: string, listener: (event: never) => void) => listeners.set(event, listener),
    /** Runs the function in the page, so it can use nothing from here but its argument. */
    async run<Given, Result>(work: (given: Given) => Result, given: Given): Promise<Awaited<Result>> {
      const expression = `(${work})(${JSON.stringify(given)})`;
      const answer = await send("Runtime.evaluate", { expression, awaitPromise: true, returnByValue: true });
      const { result, exceptionDetails } = answer as {
        result: { value: Awaited<Result> };
        exceptionDetails?: { exception?: { description?: string } };
      };
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
      return result.value;
    },
    async press(key: string): Promise<void> {
      const text = key.length === 1 ? key : undefined;
      const windowsVirtualKeyCode = key === "Backspace" ? 8 : undefined;
      await send("Input.dispatchKeyEvent", { type: "keyDown", key, text, windowsVirtualKeyCode });
      await send("Input.dispatchKeyEvent", { type: "keyUp", key, windowsVirtualKeyCode });
    },
    /** Closes the page's context too. */
    close: () => devtools.detach(),
  };
}
