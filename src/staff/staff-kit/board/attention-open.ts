// Whether the home screen's panel of what needs attention was left open on this device.
import { deviceStorage } from "../../../data/device-storage.ts";

const KEY = "dc_home_attn_open";

export const readAttnOpen = (): boolean => deviceStorage.read(KEY) === "1";
export const writeAttnOpen = (isOpen: boolean): void => void deviceStorage.write(KEY, isOpen ? "1" : "0");
