import { expect, test } from "vitest";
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
