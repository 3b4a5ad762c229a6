/*
 * Runs the check on literal addresses, so that apart from localhost no name has to be looked up.
 */
import { expect, test } from "vitest";
import { refuseInsideHost } from "./outside-hosts.ts";

test.each([
  "http://93.184.215.14",
  "https://localhost",
  "https://127.0.0.1:8443",
  // 127.0.0.1 in another notation.
  "https://0x7f.1",
  "https://0.0.0.0",
  "https://10.1.2.3",
  "https://172.31.0.1",
  "https://192.168.1.1",
  "https://169.254.169.254",
  "https://[::1]",
  "https://[::ffff:10.0.0.1]",
  "https://[fd00::1]",
  "https://[fe80::1]",
  "https://[2002:a00:1::1]",
])("%s is never called", async (address) => {
  await expect(refuseInsideHost(new URL(address))).rejects.toThrow(/is not https|is in this network/);
});

test.each(["https://93.184.215.14", "https://172.32.0.1", "https://[2606:2800:21f::1]"])(
  "%s is outside",
  async (address) => {
    // A refusal rejects, and that alone fails the test.
    await refuseInsideHost(new URL(address));
  },
);
