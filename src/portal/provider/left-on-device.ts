// What a patient's session leaves on the device. Its code is downloaded when somebody signs in, not before.
export { forgetPageMemory } from "../../data/page-memory.ts";
export { forgetNotifyPrefs } from "../../shell/notify/preferences.ts";
export { forgetPushSession, releasePushDevice } from "../../shell/notify/push-owner.ts";
