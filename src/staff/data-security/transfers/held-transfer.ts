// What is held while an archive is moved: the transfer, its progress, and what was opened for it. Pressing twice begins nothing
// twice, and nothing is closed while a run still needs it.
import { useEffect, useState } from "react";
import { untilForgotten } from "../../../data/page-memory.ts";
import { createStore, useStore } from "../../../kit/store.ts";
import type { ArchiveTransfer } from "../archive/archive-transfer.ts";
import { messageOf } from "../archive/move-archive.ts";
import { IDLE_PROGRESS, OutOfReach, type TransferProgress } from "../archive/transfer-parts.ts";

type Opened = {
  engine: ArchiveTransfer;
  /** Follows once the whole archive has been moved. */
  finish?: () => Promise<unknown>;
  /** Gives back what was opened for the transfer. */
  close?: () => Promise<unknown>;
};

type Held<Transfer> = {
  progress: TransferProgress;
  /** From a start, resume or cancel until all of it has ended. */
  busy: boolean;
  /** Null before the first start, and after a cancel. */
  transfer: Transfer | null;
};

/** Leaving the screen pauses the transfer, and so does a sign-out. */
export function useHeldTransfer<Transfer extends Opened>() {
  const [holder] = useState(() => createHolder<Transfer>());
  const held = useStore(holder.held);
  useEffect(() => holder.enter(), [holder]);
  return { ...held, actions: holder };
}

/** Nothing runs before `enter` was called, nor after the function that it returns. */
export function createHolder<Transfer extends Opened>() {
  const nothing: Held<Transfer> = { progress: IDLE_PROGRESS, busy: false, transfer: null };
  const held = createStore(nothing);
  const show = (change: Partial<Held<Transfer>>) => held.write({ ...held.read(), ...change });
  let isHere = false;
  let isOpening = false;
  let isCancelling = false;
  let run: Promise<unknown> = Promise.resolve();
  let stopListening = () => {};

  /** What fails outside a run looks like a failed run. */
  const tell = (error: unknown) => {
    const missing = error instanceof OutOfReach ? error.missing : null;
    show({ progress: { ...held.read().progress, phase: "error", error: messageOf(error), missing } });
  };

  async function work(step: () => Promise<unknown>): Promise<void> {
    if (held.read().busy) return;
    show({ busy: true });
    await step().catch(tell);
    show({ busy: isCancelling });
  }

  function runOn({ engine, finish }: Transfer): Promise<unknown> {
    run = engine.run().then(({ ok }) => (ok ? finish?.() : undefined));
    return run;
  }

  function letGo(): void {
    const { transfer } = held.read();
    stopListening();
    show({ transfer: null });
    void run.then(() => transfer?.close?.()).catch(() => {});
  }

  /** What was moved stays where it is. */
  function stop(): void {
    held.read().transfer?.engine.pause();
    letGo();
    show({ progress: IDLE_PROGRESS });
  }

  async function hold(open: () => Promise<Transfer | null>): Promise<Transfer | null> {
    if (!held.read().transfer) show({ progress: IDLE_PROGRESS });
    const signedIn = untilForgotten();
    isOpening = true;
    const transfer = await open().finally(() => {
      isOpening = false;
    });
    if (!transfer) return null;
    letGo();
    show({ transfer, progress: transfer.engine.progress });
    if (!isHere || signedIn.aborted) {
      stop();
      return null;
    }
    signedIn.addEventListener("abort", stop, { once: true });
    stopListening = transfer.engine.subscribe((progress) => show({ progress }));
    return transfer;
  }

  return {
    held,

    enter() {
      isHere = true;
      return () => {
        isHere = false;
        stop();
      };
    },

    /** `open` resolves with null when the person has chosen no folder. Then a transfer from before stays. */
    start: (open: () => Promise<Transfer | null>) =>
      work(async () => {
        const transfer = await hold(open);
        if (transfer) await runOn(transfer);
      }),

    /** Takes a transfer without starting it. */
    take: (transfer: Transfer) => work(() => hold(async () => transfer)),

    /** Once more, for what somebody wants only after the end. */
    finish: () =>
      work(async () => {
        const { progress, transfer } = held.read();
        if (progress.phase === "done") await transfer?.finish?.();
      }),

    pause: () => held.read().transfer?.engine.pause(),

    resume: () =>
      work(async () => {
        const { transfer } = held.read();
        if (transfer) await runOn(transfer);
      }),

    /** When it can't be done, the progress tells that, and the transfer stays. */
    async cancel(): Promise<void> {
      const { transfer } = held.read();
      if (!transfer || isOpening) return;
      isCancelling = true;
      show({ busy: true });
      await transfer.engine.cancel().then(letGo, () => {});
      isCancelling = false;
      show({ busy: false });
    },

    stop,

    /** One that can still go on stays. */
    forgetEnded(): void {
      const { busy, transfer, progress } = held.read();
      if (busy || (transfer && progress.phase !== "done")) return;
      letGo();
      held.write(nothing);
    },
  };
}
