// How the parts of an archive are fetched from the platform and sent to it. It may be away for a while: what it can't answer
// now can be asked again.
import { asNetworkError, isApiNetworkError } from "../../../data/requests/api-fetch.ts";
import { isRetryable } from "../../../data/requests/request-errors.ts";
import { staffFetch } from "../../../data/requests/staff-fetch.ts";
import { messageOf } from "../archive/move-archive.ts";
import { OutOfReach } from "../archive/transfer-parts.ts";

/** `read` gets every other answer, also a refusal. The connection may break while it reads. */
export async function askPlatform<Answer>(
  path: string,
  init: RequestInit,
  read: (response: Response) => Answer | Promise<Answer>,
): Promise<Answer> {
  try {
    const response = await staffFetch(path, init);
    if (!response.ok && isRetryable(response.status))
      throw new OutOfReach(`${path}: HTTP ${response.status}`, "server");
    return await read(response);
  } catch (error) {
    const failure = asNetworkError(error, path);
    throw isApiNetworkError(failure) ? new OutOfReach(messageOf(failure), "connection") : error;
  }
}
