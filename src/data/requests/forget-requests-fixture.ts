// Runs before every file of browser tests. A request that a test leaves without an answer would keep waiting what isn't urgent in
// the tests after it, which would look for its end every 200 ms of their clocks.
import { afterEach } from "vitest";
import { forgetRequests } from "./running-requests.ts";

afterEach(forgetRequests);
