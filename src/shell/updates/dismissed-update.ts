// Remembers the update that the person answered with "Later". A newer one is offered again.
import { deviceStorage } from "../../data/device-storage.ts";

const KEY = "tvr_update_dismissed";

export function dismiss(dismissKey: string | undefined): void {
  if (dismissKey) deviceStorage.write(KEY, dismissKey);
}

export const isDismissed = (dismissKey: string | undefined): boolean =>
  Boolean(dismissKey) && deviceStorage.read(KEY) === dismissKey;
