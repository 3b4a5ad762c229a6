/*
 * Checks under which network a request is counted, and when the terminal warns that a proxy hides
 * its clients. Each case opens a clinic with its own list of proxies, notes a connection for a
 * hand-made request and then asks for the network. The connection has to be noted first, because
 * the lookup finds it by the request object itself.
 */
import { expect, test, vi } from "vitest";
import { openClinic } from "../clinic-fixture.ts";
import { clientNetwork, noteConnection } from "./client-address.ts";

test.each([
  ["the connection counts", "203.0.113.5", undefined, "203.0.113.5"],
  ["a header that anybody can send is not believed", "203.0.113.5", "198.51.100.7", "203.0.113.5"],
  ["a proxy names the client", "10.0.0.1", "198.51.100.7", "198.51.100.7"],
  ["the client can't name another one", "10.0.0.1", "192.0.2.9, 198.51.100.7", "198.51.100.7"],
  ["two proxies in a row", "10.0.0.1", "198.51.100.7, 10.0.0.2", "198.51.100.7"],
  ["an address of version 4, written as version 6", "::ffff:203.0.113.5", undefined, "203.0.113.5"],
  ["all addresses of a home are one network", "2001:db8:1:2:aaaa::1", undefined, "2001:db8:1:2"],
  ["also when zeros are left out", "2001:db8::1", undefined, "2001:db8:0:0"],
])("%s", (_name, connection, forwarded, network) => {
  const { platform } = openClinic({ proxies: ["10.0.0.1", "10.0.0.2"] });
  const headers: HeadersInit = forwarded ? { "x-forwarded-for": forwarded } : {};
  const request = new Request("http://localhost/", { headers });
  noteConnection(request, connection);
  expect(clientNetwork(platform, request)).toBe(network);
});

const passedOn = { "x-forwarded-proto": "https", "x-forwarded-for": "203.0.113.5" };

test.each<[string, string[], string, HeadersInit, number]>([
  ["the settings don't name the proxy at this machine", [], "127.0.0.1", passedOn, 1],
  ["the proxy names no client", ["127.0.0.1"], "127.0.0.1", { "x-forwarded-proto": "https" }, 1],
  ["all is well", ["127.0.0.1"], "127.0.0.1", passedOn, 0],
  ["there is no proxy", [], "127.0.0.1", {}, 0],
  ["a stranger writes the header", [], "203.0.113.5", passedOn, 0],
])(
  "the terminal says once what keeps all clients one network: %s",
  (_name, proxies, from, headers, count) => {
    const lines = vi.spyOn(console, "error").mockReturnValue();
    const { platform } = openClinic({ proxies });
    // Both requests share one clinic's settings, so a count of 1 also shows that the second
    // request adds no line.
    for (const path of ["/login", "/portal/login"]) {
      const request = new Request(`http://clinic.example${path}`, { headers });
      noteConnection(request, from);
      clientNetwork(platform, request);
    }
    expect(lines.mock.calls.flat().filter((line) => / TAVRIN_PROXIES=127\.0\.0\.1,/.test(line))).toHaveLength(
      count,
    );
    lines.mockRestore();
  },
);
