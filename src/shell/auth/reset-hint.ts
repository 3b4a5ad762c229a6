// Another page can lead to the sign-in page with its panel "Forgot password" open.
import { tabStorage } from "../../data/device-storage.ts";

const HINT = "dc_pw_reset_hint";

export const hintReset = (): void => void tabStorage.write(HINT, "1");
export const isResetHinted = (): boolean => tabStorage.read(HINT) === "1";
/** Later sign-ins begin as usual. */
export const forgetResetHint = (): void => tabStorage.remove(HINT);
