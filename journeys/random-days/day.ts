// Plays one random day of a clinic and answers its story and what went wrong.
import type { Browser, Page } from "@playwright/test";
import { seats } from "../../platform/seed/people.ts";
import type { DayKey } from "../../src/data/records/session.ts";
import { DEFAULT_CLINIC_TZ, dayKeyInTz, localInputToISO } from "../../src/data/tables/clinic-days.ts";
import { addDays } from "../../src/data/tables/day-keys.ts";
import type { Clinic, Person } from "../clinic.ts";
import { sitDown } from "../operator.ts";
import { type Act, failureMessage, type Moment, messages } from "./act.ts";
import { ACTS } from "./acts.ts";
import { Device } from "./device.ts";
import { type Dice, diceOf } from "./dice.ts";
import {
  isAllSent,
  isStoreBlocked,
  openAttention,
  sendGivenUp,
  shownSyncStatus,
  waitUntilSent,
  wrongSums,
} from "./evening.ts";
import { Judge } from "./judge.ts";
import { ASIDE, fillIn, goTo, isIdle, isOpen, isOut, pressIfThere } from "./on-page.ts";
import { Troubles } from "./troubles.ts";
import { type PatientHere, prepareMorning, type World } from "./world.ts";

/** Writes that may wait are safe on the device when their answer is so late. */
const SAFE_AFTER_MS = 2000;

/** To look for faults of some acts: their rows in the table, from 0. */
const ONLY = (process.env.TAVRIN_ACTS ?? "").split(",").filter(Boolean).map(Number);

/** A write about which the person has been told nothing yet. */
type Underway = { act: Act; page: Page; device: Device; since: number; mayFail: boolean };

/** True when they don't save it. `before`: what the clinic had before it. */
type BeforeSaving = (act: Act, before: string | number) => Promise<boolean> | boolean;

export type Played = { story: string[]; faults: string[] };

/** `acts`: how many rows of the table people know. With other ones the same seed is another day. */
export async function playDay(
  seed: number,
  browser: Browser,
  clinic: Clinic,
  acts = ACTS.length,
): Promise<Played> {
  const day = new Day(seed, browser, clinic, acts);
  try {
    await withinReason(day.play());
  } catch (error) {
    day.faults.push(`the day could not be played on: ${(error as Error).stack}`);
  }
  await day.end();
  return day;
}

/** A day that hangs still tells its story. */
async function withinReason(day: Promise<void>): Promise<void> {
  const limit = new Promise<never>((_, reject) =>
    setTimeout(reject, 500_000, new Error("the day hangs")).unref(),
  );
  await Promise.race([day, limit]);
}

class Day {
  readonly story: string[] = [];
  readonly faults: string[] = [];
  readonly #seed: number;
  readonly #browser: Browser;
  readonly #clinic: Clinic;
  readonly #judge: Judge;
  #world: World = { patients: [], bookings: [], secrets: [], hiring: new Set() };
  #devices: Device[] = [];
  #teams = new Map<Device, Person[]>();
  #underway: Underway[] = [];
  /** What there is to do today: rows of the table of acts. */
  #kinds: number[];
  readonly #all: number[];
  /** Whether there are nights and texts that nobody saves. Days that are known by an earlier number of acts have none. */
  readonly #isAsToday: boolean;
  #isSecondDay = false;
  readonly #troubles = new Troubles();

  constructor(seed: number, browser: Browser, clinic: Clinic, acts: number) {
    this.#seed = seed;
    this.#all = [...ACTS.keys()].slice(0, acts);
    this.#kinds = ONLY.length ? ONLY : this.#all;
    this.#isAsToday = acts === ACTS.length;
    this.#browser = browser;
    this.#clinic = clinic;
    this.#judge = new Judge(clinic);
  }

  async play(): Promise<void> {
    const dice = diceOf(this.#seed);
    const teams: Person[][] = dice.chance(50)
      ? [["reception", "dentist"], ["owner"]]
      : [["dentist", "secondOwner"], ["reception"]];
    // So early that no evening ends the day before its time.
    this.#clinic.platform.clock.set(atHour(9, this.#today));
    await this.#clinic.ask("secondOwner", "POST", "/consent");
    this.#world = await prepareMorning(this.#clinic, teams.flat());
    for (const [place, team] of teams.entries()) {
      const device = await Device.start(this.#browser, this.#clinic, place ? "phone" : "desk");
      this.#devices.push(device);
      this.#teams.set(device, team);
      device.isOperators = team.includes("secondOwner") && dice.chance(40);
      await this.#signIn(device, team[0] as Person);
      if (dice.chance(40)) await device.openWindow(ASIDE);
    }
    // On many days people do the same few things again and again, so that those meet.
    if (!ONLY.length && dice.chance(60)) this.#kinds = [0, 1, 2].map(() => dice.pick(this.#all));
    const steps = 4 + dice.roll(12);
    for (let step = 1; step <= steps; step++) {
      // Each step has its own dice, so that a step that goes differently doesn't change those after it.
      const stepDice = diceOf(this.#seed * 1000 + step);
      if (step === 1) await this.#beginTrouble(dice.pick(this.#devices), stepDice);
      else await this.#step(stepDice, step * 10);
    }
    await this.#evening();
  }

  async end(): Promise<void> {
    for (const { context } of this.#devices) await context.close();
  }

  #tell(who: Device, text: string): void {
    const time = new Date(this.#clinic.platform.clock.now()).toISOString().slice(11, 19);
    this.story.push(`${time}  ${who.person ?? "nobody"} at the ${who.name}: ${text}`);
  }

  async #step(dice: Dice, number: number): Promise<void> {
    const device = dice.pick(this.#devices);
    const kind = dice.roll(100);
    if (kind < 22) return this.#beginTrouble(device, dice);
    if (kind < 32) {
      await this.#endTrouble(dice);
      return;
    }
    if (!device.person) {
      await this.#signIn(device, dice.pick(this.#teams.get(device) ?? []));
      return;
    }
    if (kind < 38) {
      this.#tell(device, "opens another window");
      await device.openWindow(ASIDE);
      return;
    }
    if (device.isOperators && kind < 55) return this.#move(device, dice, number);
    if (this.#isAsToday) {
      if (dice.chance(5)) return this.#sleep();
      if (dice.chance(12)) return this.#typeAndGo(device, dice, number);
    }
    const isSlow = this.#troubles.at(device).some((trouble) => trouble.isSlow);
    const burst = dice.chance(isSlow ? 25 : 60) ? 1 : 2 + dice.roll(2);
    const ending = dice.roll(100);
    const isPatient = burst === 1 && ending < 70;
    const page = dice.pick(device.windows);
    for (let turn = 0; turn < burst; turn++) {
      const moment = this.#momentOf(device.person, dice, number + turn);
      await this.#do(device, dice.chance(50) ? dice.pick(device.windows) : page, moment, isPatient);
      if (!device.person) return;
    }
    if (isPatient) return;
    const wait = dice.pick([0, 0, 3000]);
    if (wait) {
      this.#tell(device, "waits three seconds");
      await device.live(wait);
    }
    if (ending < 40) await this.#signOut(device, dice.chance(70));
    else if (ending < 60) await this.#leave(device, page, "reloads the page");
    else if (ending < 80) await this.#leave(device, page, "closes the window");
  }

  get #today(): DayKey {
    return dayKeyInTz(this.#clinic.platform.clock.now(), DEFAULT_CLINIC_TZ);
  }

  /** All go home, and leave their devices as they are. An operator would have to choose the clinic anew. */
  async #sleep(): Promise<void> {
    if (this.#isSecondDay || this.#devices.some(({ isOperators }) => isOperators)) return;
    this.#isSecondDay = true;
    const { clock } = this.#clinic.platform;
    const ms = atHour(8, addDays(this.#today, 1)) - clock.now();
    clock.advance(ms);
    for (const device of this.#devices) await device.sleep(ms);
    this.story.push("          a night passes");
  }

  /** Somebody types a text and goes before it is saved. They have to be asked then, unless the app saves it by itself. */
  async #typeAndGo(device: Device, dice: Dice, number: number): Promise<void> {
    const [page] = device.windows as [Page];
    const moment = this.#momentOf(device.person as Person, dice, number);
    await this.#do(device, page, moment, false, async (act, before) => {
      if (!act.fields || act.savesItself || isOut(page)) return false;
      await this.#judge.note(act.effect, false, before);
      this.#tell(device, `${act.says}, but doesn't press the button`);
      const signsOut = act.isDraft && dice.chance(60);
      const isAsked = signsOut
        ? await this.#signOut(device, dice.chance(50))
        : await this.#leave(device, page, "reloads the page");
      const isSaved = async () => (await act.effect.look(this.#clinic)) !== before;
      if (!isAsked && !(await device.until(isSaved, 25))) {
        this.faults.push(`NOT ASKED: a text got lost when somebody ${act.says}`);
      }
      return true;
    });
  }

  /** The operator saves a form after they have moved to another clinic somewhere else. */
  async #move(device: Device, dice: Dice, number: number): Promise<void> {
    const { person } = device;
    const next = this.#teams.get(device)?.find((other) => other !== person);
    if (!person || !next || !this.#isServed(device)) return;
    const go = () => {
      sitDown(this.#clinic, next);
      return false;
    };
    const page = dice.pick(device.windows);
    await this.#do(device, page, this.#momentOf(person, dice, number), false, go);
    if (!device.person) return;
    go();
    this.#tell(device, `has moved to the clinic of ${next}`);
    await device.live(3000);
    device.hasWarned = false;
    const isShown = await device.follow(next);
    await this.#settle((write) => write.device === device, { isPromised: !device.hasWarned });
    if (!isShown && !device.windows.some(isOut)) {
      this.faults.push(`a page doesn't show that the operator is with ${next}`);
    }
  }

  #patientsOf(person: Person): PatientHere[] {
    return this.#world.patients.filter(({ of }) => seats[of].clinicId === seats[person].clinicId);
  }

  #momentOf(person: Person, dice: Dice, number: number): Moment {
    const patients = this.#patientsOf(person);
    const own = patients.find(({ of, isNew }) => of === person && !isNew);
    if (!own) throw new Error(`${person} has no patient`);
    return {
      person,
      patient: dice.chance(60) ? own : dice.pick(patients),
      own,
      world: this.#world,
      today: this.#today,
      dice,
      number,
    };
  }

  async #beginTrouble(device: Device, dice: Dice): Promise<void> {
    const told = await this.#troubles.begin({ clinic: this.#clinic, device, dice });
    if (told) this.#tell(device, told);
    // What was pressed a moment ago may still meet it.
    const now = this.#clinic.platform.clock.now();
    for (const write of this.#underway) {
      const isRefused = this.#troubles.at(write.device).some((trouble) => trouble.isRefusing);
      if (isRefused && now - write.since < SAFE_AFTER_MS) write.mayFail = true;
    }
  }

  /** False when there is no trouble. */
  async #endTrouble(dice: Dice): Promise<boolean> {
    const told = await this.#troubles.endOne(dice);
    if (told) this.story.push(`          ${told}`);
    return Boolean(told);
  }

  /** Whether somebody can sign in here now. */
  #isServed(device: Device): boolean {
    return device.isReachable && !this.#troubles.at(device).some(({ isDoorShut }) => isDoorShut);
  }

  async #signIn(device: Device, person: Person): Promise<boolean> {
    if (!this.#isServed(device)) return false;
    const isIn = await device.signIn(person);
    this.#tell(device, isIn ? "signs in" : `${person} can't sign in`);
    if (!isIn) return false;
    // Whoever signs in looks at these pages until all is there, so that the device has copies of them.
    const [page] = device.windows as [Page];
    const own = this.#world.patients.filter(({ of, isNew }) => of === person && !isNew);
    const files = own.flatMap(({ id }) => [
      [`/app/profiles?id=${id}`, "[data-role=profile-root]"],
      [`/app/finance?id=${id}`, "[data-mx-visit]"],
    ]);
    for (const [path = "", content = ""] of [["/app/reservations", "[data-role=res-day-item]"], ...files]) {
      await goTo(page, path);
      const isLoaded = async () =>
        (await page.locator(content).count()) > 0 &&
        (await page.getByText(/جارٍ التحميل…|جارٍ تحميل الدفعات/).count()) === 0 &&
        device.isQuiet;
      await device.until(isLoaded, 25);
      await this.#checkSecrets(device, page);
    }
    return true;
  }

  /** Does something on a page. When `isPatient`, the person waits for the answer, and tries again after a failure. */
  async #do(
    device: Device,
    page: Page,
    moment: Moment,
    isPatient: boolean,
    beforeSaving: BeforeSaving = () => false,
  ): Promise<void> {
    const { dice, person } = moment;
    const act = pickAct(moment, this.#kinds, this.#all);
    const desk = `${person} at the ${device.name}`;
    await goTo(page, ASIDE);
    // The same patient's chart opens another section only when it is opened anew.
    const chart = page.locator("[data-role=profile-root]");
    await device.until(async () => isOut(page) || (await chart.count()) === 0, 25);
    await goTo(page, act.path);
    const form = act.form(page);
    const button = form.getByRole("button", { name: act.button, exact: true });
    await device.until(async () => isOut(page) || (await isOpen(page, act)), 120);
    if (!(await form.isVisible())) {
      return this.#tell(device, `can't do this now: ${act.says}${await this.#whereIs(device, page)}`);
    }
    // Whoever types over a record that is still being saved changes it, and adds no other one.
    if (
      (act.closes || act.isTold) &&
      act.fields &&
      "adds" in act.effect &&
      (await form
        .getByLabel(Object.keys(act.fields)[0] ?? "")
        .first()
        .inputValue())
    ) {
      return this.#tell(device, `can't do this before the last one is saved: ${act.says}`);
    }
    await this.#checkSecrets(device, page);
    if (act.isTold) await waitUntilToldAll(device, page);
    const before = await this.#judge.expects(act.effect, desk);
    // A lost session takes the form away while it is being filled in.
    if (
      !(await fillIn(form, act).then(
        () => true,
        () => false,
      ))
    ) {
      return this.#tell(device, `is interrupted: ${act.says}${await this.#whereIs(device, page)}`);
    }
    const troubles = this.#troubles.at(device);
    const isSlow = troubles.some((trouble) => trouble.isSlow);
    const mayFail = troubles.some((trouble) => trouble.isRefusing) || (await isStoreBlocked(page));

    if (await beforeSaving(act, before)) return;
    for (let tries = 1; ; tries++) {
      // Not with a key: the chart may just be moving the focus to the section that the address names.
      const isPressed =
        (act.savesItself && tries === 1) ||
        (await button.dispatchEvent("click").then(
          () => true,
          () => false,
        ));
      // A lost session takes the form away, and what was to be removed may be gone.
      if (!isPressed) {
        this.#tell(device, `is interrupted: ${act.says}${await this.#whereIs(device, page)}`);
        return tries > 1 ? this.#judge.note(act.effect, false, before) : undefined;
      }
      await pressIfThere(act.agree?.(page));
      const write = { act, page, device, since: this.#clinic.platform.clock.now(), mayFail };
      if (!isPatient) {
        this.#underway.push(write);
        return this.#tell(device, `${act.says}, and goes on`);
      }
      if (isSlow) await device.live(dice.pick([1000, 3000, 35_000]));
      const failure = act.isTold
        ? failureMessage(page)
        : act.closes
          ? button
          : form.getByRole("alert").first();
      const saved = act.saved?.(page).or(failure).first();
      const isAnswered = await device.until(async () => {
        if (isOut(page)) return true;
        const isOver = (act.isTold || (await isIdle(page, form))) && (!saved || (await saved.isVisible()));
        // The question may come only after a look into the clinic's records.
        if (!isOver) await pressIfThere(act.agree?.(page));
        return isOver;
      }, 180);
      if (!isAnswered || isOut(page)) {
        this.#underway.push(write);
        return this.#tell(device, `${act.says}, and gets no answer${await this.#whereIs(device, page)}`);
      }
      if (!(await failure.isVisible())) {
        await this.#judge.note(act.effect, true);
        await act.whenSaved?.(page);
        return this.#tell(device, `${act.says}: done`);
      }
      const reason = (await failure.allInnerTexts()).join().trim();
      this.#tell(device, `${act.says}: "${reason}"`);
      // What was to be removed may be gone, although the answer got lost.
      const canRepeat = await button.isVisible();
      if (tries === 3 || dice.chance(40) || !canRepeat) {
        if (act.mayWait === "in the window") this.#underway.push(write);
        else await this.#judge.note(act.effect, false, before);
        return;
      }
      this.#tell(device, "tries again");
      if (act.isTold) await waitUntilToldAll(device, page);
    }
  }

  /** After a lost session the app leads to the sign-in page. */
  async #whereIs(device: Device, page: Page): Promise<string> {
    if (!isOut(page)) return "";
    await this.#settle(({ device: where }) => where === device);
    device.person = null;
    return ", because the session is over";
  }

  /** Answers whether the browser has asked. */
  async #leave(device: Device, page: Page, how: "reloads the page" | "closes the window"): Promise<boolean> {
    // This may take longer than the answers that the browser would ask about.
    if (how === "closes the window" && device.windows.length === 1) await device.openWindow(ASIDE);
    device.hasWarned = false;
    const unsaved = this.#underway.filter((write) => write.page === page);
    const isSlow = this.#troubles.at(device).some((trouble) => trouble.isSlow);
    const mustAsk =
      isSlow && unsaved.length > 0 && device.hasJustSent(page) && unsaved.every(({ act }) => !act.mayWait);
    if (how === "reloads the page") await page.reload({ waitUntil: "commit" });
    else await device.closeWindow(page);
    this.#tell(device, `${how}${device.hasWarned ? ", although the browser asks" : ""}`);
    if (mustAsk && !device.hasWarned) {
      this.faults.push(`NOT ASKED: the page was left while somebody ${unsaved[0]?.act.says}`);
    }
    await this.#settle((write) => write.page === page, {
      isPromised: !device.hasWarned,
      isUploaded: !device.hasWarned,
    });
    return device.hasWarned;
  }

  /**
   * Nobody will be told any more what has become of these writes. `isPromised`: what may wait on the device is sent later.
   * `isSafe`: also what was written just now. `isUploaded`: also what may wait in its window only.
   */
  async #settle(
    isMeant: (write: Underway) => boolean,
    { isPromised = true, isSafe = false, isUploaded = false } = {},
  ): Promise<void> {
    const now = this.#clinic.platform.clock.now();
    const settled = this.#underway.filter(isMeant);
    this.#underway = this.#underway.filter((write) => !settled.includes(write));
    for (const { act, device, since, mayFail } of settled) {
      const isOld = isSafe || now - since >= SAFE_AFTER_MS;
      const isRefused = act.refusal !== undefined && device.hasTold(act.refusal);
      const isKept = isPromised && isOld && !mayFail && !isRefused;
      await this.#judge.note(
        act.effect,
        act.mayWait === "in the window" ? isUploaded : act.mayWait && isKept,
      );
    }
  }

  /** False when they have left without a question. */
  async #signOut(device: Device, stays: boolean): Promise<boolean> {
    const [page] = device.windows as [Page];
    const person = device.person as Person;
    await goTo(page, ASIDE);
    const stay = page.getByRole("button", { name: "البقاء في الحساب" });
    const dialog = page.getByRole("dialog").filter({ has: stay });
    const leave = dialog.getByRole("button", { name: "تسجيل الخروج" });
    const out = page.getByRole("button", { name: "تسجيل الخروج", exact: true });
    await device.until(async () => {
      if (isOut(page) || (await out.isVisible())) return true;
      await pressIfThere(page.getByRole("button", { name: /^حسابي/ }));
      return out.isVisible();
    }, 25);
    if (!(await out.isVisible())) {
      if (!isOut(page)) this.faults.push(`${device.person} finds no way to sign out`);
      this.#tell(device, `can't sign out${await this.#whereIs(device, page)}`);
      return true;
    }
    await out.press("Enter");
    await device.until(async () => isOut(page) || (await stay.isVisible()), 60);
    const isAsked = await stay.isVisible();
    const question = isAsked ? await dialog.innerText() : "";
    const [asked] = question.split("\n");
    if (isAsked && stays) {
      await stay.press("Enter");
      this.#tell(device, `wants to sign out, is asked "${asked}", and stays`);
      return true;
    }
    // Not what was only typed, nor what stays on the device while nobody knows whether it was sent.
    const deletes = question.includes("يُحذف نهائياً");
    if (isAsked) await leave.press("Enter");
    if (!(await device.until(async () => isOut(page), 60))) this.faults.push(`${person} could not sign out`);
    this.#tell(device, `signs out, ${isAsked ? `although asked "${asked}"` : "and isn't asked anything"}`);
    await this.#settle((write) => write.device === device, {
      isPromised: !deletes,
      isSafe: true,
      isUploaded: !isAsked,
    });
    if (deletes) await this.#judge.forgive(`${person} at the ${device.name}`);
    for (const other of device.windows.slice(1)) await device.closeWindow(other);
    device.person = null;
    return isAsked;
  }

  async #checkSecrets({ person }: Device, page: Page): Promise<void> {
    const text = await page.locator("body").innerText();
    for (const secret of this.#world.secrets) {
      if (secret.of !== person && text.includes(secret.text)) {
        this.faults.push(`SEEN BY SOMEBODY ELSE: "${secret.text}" is shown to ${person}`);
      }
    }
  }

  /** All troubles end, everybody comes back once more and waits until nothing waits, and the clinic's records are read. */
  async #evening(): Promise<void> {
    while (await this.#endTrouble(diceOf(0)));
    this.story.push("          the evening: everybody comes back and waits until everything is sent");
    for (const device of this.#devices) {
      const others = [...device.people].filter((person) => person !== device.person);
      if (device.person) await this.#waitForAll(device);
      for (const person of others) {
        if (device.person) await this.#signOut(device, false);
        if (await this.#signIn(device, person)) await this.#waitForAll(device);
        else this.faults.push(`${person} can't sign in again`);
      }
      this.faults.push(...device.thrown.map((error) => `an error on a page of the ${device.name}: ${error}`));
    }
    this.faults.push(...(await this.#judge.verdict()));
  }

  async #waitForAll(device: Device): Promise<void> {
    const [page] = device.windows as [Page];
    await device.until(async () => this.#underway.length === 0 || device.isQuiet, 60);
    // Uploads go on by themselves, unless the session is over.
    for (const { act, page } of this.#underway.filter((write) => write.device === device)) {
      if (act.mayWait !== "in the window") continue;
      const isThere = async () => isOut(page) || (await act.effect.look(this.#clinic)) === 1;
      await device.until(isThere, 300);
    }
    await this.#settle((write) => write.device === device, {
      isSafe: true,
      isUploaded: !device.windows.some(isOut),
    });
    if (!(await waitUntilSent(device, page))) {
      this.#tell(device, `still sees "${await shownSyncStatus(page)}", and reloads the page`);
      await page.reload();
      await waitUntilSent(device, page);
    }
    const person = device.person as Person;
    if (isOut(page)) {
      device.person = null;
      if (await this.#signIn(device, person)) return this.#waitForAll(device);
    }
    // A slow page may have noticed only now what waits.
    if (!(await device.until(() => isAllSent(page), 900))) {
      this.faults.push(`${person} at the ${device.name} still sees: ${await shownSyncStatus(page)}`);
    }
    const givenUp = await sendGivenUp(device, page);
    if (givenUp) this.#tell(device, `sends again what the app had given up: ${givenUp}`);
    for (const entry of await (await openAttention(device, page)).allInnerTexts()) {
      this.faults.push(`GIVEN UP: ${entry.replaceAll(/\s+/g, " ")}`);
    }
    const patients = this.#patientsOf(person);
    this.faults.push(...(await wrongSums(device, page, { clinic: this.#clinic, person, patients })));
  }
}

/** In the clinic, on this day. */
const atHour = (hour: number, day: DayKey): number =>
  Date.parse(localInputToISO(`${day}T0${hour}:00`, DEFAULT_CLINIC_TZ) as string);

/** What the app tells of earlier changes must not be taken for the answer to the next one. */
const waitUntilToldAll = (device: Device, page: Page) =>
  device.until(async () => (await messages(page).count()) === 0, 25);

function pickAct(moment: Moment, kinds: number[], all: number[]): Act {
  for (let tries = 1; ; tries++) {
    const act = ACTS[moment.dice.pick(tries < 10 ? kinds : all)]?.(moment);
    if (act) return act;
  }
}
