// The platform on a port of this machine.
import type { Server } from "node:http";
import type { AddressInfo } from "node:net";
import { createAdaptorServer, type HttpBindings } from "@hono/node-server";
import { RESPONSE_ALREADY_SENT } from "@hono/node-server/utils/response";
import { asSent, noteConnection } from "./core/client-address.ts";
import type { PlatformSettings } from "./core/platform.ts";
import { ConnectionDropped } from "./test-switches.ts";

const LAST_ANSWERS_MS = 500;
/** How long a request may take to arrive. A large scan needs many minutes on a slow line. */
const ARRIVES_WITHIN_MS = 60 * 60 * 1000;

export type Address = { port: number; address: string; url: string };

export function makeServer(
  settings: PlatformSettings,
  answer: (request: Request) => Promise<Response>,
): Server {
  return createAdaptorServer({
    fetch: async (arrived, env) => {
      const { remoteAddress } = (env as HttpBindings).incoming.socket;
      const request = asSent(settings, arrived, remoteAddress);
      noteConnection(request, remoteAddress);
      try {
        return await answer(request);
      } catch (error) {
        if (!(error instanceof ConnectionDropped)) throw error;
        (env as HttpBindings).outgoing.destroy();
        return RESPONSE_ALREADY_SENT;
      }
    },
    serverOptions: { requestTimeout: ARRIVES_WITHIN_MS },
  }) as Server;
}

/** Port 0 takes a free one. */
export function listen(server: Server, port: number, host: string): Promise<Address> {
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, host, () => {
      server.off("error", reject);
      const at = server.address() as AddressInfo;
      resolve({ port: at.port, address: at.address, url: `http://${nameOf(at)}:${at.port}` });
    });
  });
}

/** What a browser on this machine calls the address. */
function nameOf({ address, family }: AddressInfo): string {
  if (["127.0.0.1", "::1", "0.0.0.0", "::"].includes(address)) return "localhost";
  return family === "IPv6" ? `[${address}]` : address;
}

/** Running answers get a moment to finish, then all connections are closed: browsers keep idle ones open. */
export function stopListening(server: Server): Promise<void> {
  return new Promise((resolve) => {
    const last = setTimeout(() => server.closeAllConnections(), LAST_ANSWERS_MS);
    server.close(() => {
      clearTimeout(last);
      resolve();
    });
  });
}
