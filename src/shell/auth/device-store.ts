// What a sign-out does with the clinic's data on this device. The offline store registers itself here, so that the
// pages outside the app don't have to load it.

export type DeviceStore = {
  /** How many writes the server has not got yet, with those under way. Null when the store can't be read. */
  waiting(): Promise<number | null>;
  /** Sends the waiting writes now. Ends when all are sent or none gets through, and nothing is under way. */
  drain(): Promise<unknown>;
  /** Deletes everything of the person. `keepsUnsent`: but not their unsent writes, which stay sealed until they return. */
  wipe(keepsUnsent: boolean): Promise<unknown>;
  /** Forgets what this page remembers of the person. */
  forgetPage(): void;
};

let registered: DeviceStore | null = null;

export function setDeviceStore(store: DeviceStore | null): void {
  registered = store;
}

export function getDeviceStore(): DeviceStore | null {
  return registered;
}
