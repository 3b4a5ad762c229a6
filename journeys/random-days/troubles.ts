// What goes wrong on a random day. Each trouble answers how it ends.
import type { Rule } from "../../platform/test-switches.ts";
import type { Clinic } from "../clinic.ts";
import { cutNetwork, joinNetwork } from "../network.ts";
import type { Device } from "./device.ts";
import type { Dice } from "./dice.ts";

type Scene = { clinic: Clinic; device: Device; dice: Dice };

export type Trouble = {
  says: string;
  /** Of all devices, or of one. */
  of: "clinic" | "device";
  /** Answers come, but only after more than a second. */
  isSlow?: true;
  /** Writes fail at once, which nobody sees who has gone on. */
  isRefusing?: true;
  /** Nobody can sign in. */
  isDoorShut?: true;
  begin(scene: Scene): Promise<undefined | (() => Promise<unknown>)>;
};

const writesMeet =
  (rule: Partial<Rule>) =>
  async ({ clinic }: Scene) => {
    const set = async (how: Partial<Rule>) => {
      for (const method of ["POST", "PUT", "PATCH", "DELETE"]) {
        await clinic.rule({ method, path: "/api/staff/*", ...how });
      }
      await clinic.rule({ method: "PUT", path: "/uploads/*", ...how });
    };
    await set(rule);
    return () => set({ times: 0 });
  };

/** The browser's storage fails in one way or another; see `device.ts`. */
const storageIs =
  (how: "full" | "shut") =>
  async ({ device }: Scene) => {
    await device.markStorage(how);
    return () => device.markStorage("");
  };

const TROUBLES: Trouble[] = [
  // Longer than `Device.live` needs for half a minute.
  {
    says: "the clinic answers writes late",
    of: "clinic",
    isSlow: true,
    begin: writesMeet({ delayMs: 1500 }),
  },
  // That is longer than the pages wait, because their time passes faster.
  {
    says: "writes hang and reach the clinic late",
    of: "clinic",
    isSlow: true,
    begin: writesMeet({ delayMs: 5000 }),
  },
  { says: "the answers to writes get lost", of: "clinic", begin: writesMeet({ drop: "after" }) },
  { says: "writes don't reach the clinic", of: "clinic", begin: writesMeet({ drop: "before" }) },
  {
    says: "writes are done, but answered with a 502",
    of: "clinic",
    isRefusing: true,
    begin: writesMeet({ drop: "after", status: 502 }),
  },
  {
    says: "writes are answered with a 503",
    of: "clinic",
    isRefusing: true,
    begin: writesMeet({ status: 503 }),
  },
  {
    says: "the sign-in service is away, and this person's token has run out",
    of: "clinic",
    isDoorShut: true,
    async begin({ clinic, device }) {
      const rule = { path: "/hosted-auth/*" };
      await clinic.rule({ ...rule, drop: "before" });
      if (device.account) await clinic.endSession(device.account, "expire");
      return () => clinic.rule({ ...rule, times: 0 });
    },
  },
  {
    says: "the clinic can't be reached from here",
    of: "device",
    async begin({ device }) {
      await cutNetwork(device.context);
      device.isReachable = false;
      return async () => {
        device.isReachable = true;
        await joinNetwork(device.context);
      };
    },
  },
  { says: "this device is full", of: "device", isRefusing: true, begin: storageIs("full") },
  {
    says: "this device's storage doesn't open any more",
    of: "device",
    isRefusing: true,
    begin: storageIs("shut"),
  },
  {
    says: "this person's token runs out",
    of: "device",
    async begin({ clinic, device }) {
      if (device.account) await clinic.endSession(device.account, "expire");
      return undefined;
    },
  },
  {
    says: "this person's session is ended",
    of: "device",
    async begin({ clinic, device }) {
      if (device.account) await clinic.endSession(device.account, "revoke");
      return undefined;
    },
  },
  {
    says: "this device's clock jumps",
    of: "device",
    async begin({ clinic, device, dice }) {
      const hours = dice.pick([-5, -1, 2, 30]);
      await device.context.clock.setSystemTime(clinic.platform.clock.now() + hours * 60 * 60 * 1000);
      return undefined;
    },
  },
];

/** The troubles of a day that aren't over yet: at most one for the clinic and one for each device. */
export class Troubles {
  readonly #running = new Map<string, { trouble: Trouble; end: () => Promise<unknown> }>();

  /** Answers the story's line. */
  async begin(scene: Scene, trouble = scene.dice.pick(TROUBLES)): Promise<string | undefined> {
    const place = trouble.of === "clinic" ? "clinic" : scene.device.name;
    if (this.#running.has(place)) return undefined;
    const end = await trouble.begin(scene);
    if (end) this.#running.set(place, { trouble, end });
    return `TROUBLE${trouble.of === "clinic" ? " FOR ALL" : ""}: ${trouble.says}`;
  }

  async endOne(dice: Dice): Promise<string | undefined> {
    if (this.#running.size === 0) return undefined;
    const [place, { trouble, end }] = dice.pick([...this.#running]);
    this.#running.delete(place);
    await end();
    return `it is over that ${trouble.says}${place === "clinic" ? "" : ` (${place})`}`;
  }

  /** What this device has to do with now. */
  at(device: Device): Trouble[] {
    return ["clinic", device.name].flatMap((place) => this.#running.get(place)?.trouble ?? []);
  }
}
