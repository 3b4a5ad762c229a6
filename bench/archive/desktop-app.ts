// The desktop app's part, on a thread of its own as the real one is a program of its own. Its commands come as requests,
// so that bytes pass as they are.
import { createServer } from "node:http";
import { buffer } from "node:stream/consumers";
import { parentPort, workerData } from "node:worker_threads";
import { createDesktopHost } from "../../doubles/desktop-host.ts";

const host = createDesktopHost(workerData as string);

const server = createServer(async (request, response) => {
  response.setHeader("access-control-allow-origin", "*");
  response.setHeader("access-control-allow-headers", "*");
  response.setHeader("access-control-max-age", "7200");
  if (request.method === "OPTIONS") return response.end();
  try {
    const body = await buffer(request);
    const isRaw = request.headers["content-type"] === "application/octet-stream";
    const given = isRaw ? body : JSON.parse(body.toString());
    const answer = await host.run(
      decodeURIComponent((request.url ?? "").slice(1)),
      given,
      request.headers as Record<string, string>,
    );
    response.end(answer instanceof Uint8Array ? answer : JSON.stringify(answer ?? null));
  } catch (error) {
    response.writeHead(500).end(String(error));
  }
});
server.listen(0, "127.0.0.1", () => {
  const address = server.address();
  if (address && typeof address === "object") parentPort?.postMessage(`http://127.0.0.1:${address.port}`);
});
