// The conversation that is open is in the address, so links, a reload and the back button lead to it.
import { useEffect, useRef, useState } from "react";
import { useSearch } from "wouter";
import { usePhoneTier } from "../kit/use-phone-tier.ts";
import { useShellRouter } from "../shell/routes/router.ts";
import { useNotifications } from "../workspace/staff-context.tsx";
import type { ThreadKey } from "./threads.ts";
import type { Chats } from "./use-chats.ts";

const PATH = "/app/chats";

/** The conversation that the address names, if any: `?thread=` and its key, or `?patient=` and an id. */
export function threadOf(search: string): ThreadKey | "" {
  const asked = new URLSearchParams(search);
  const [thread, patient] = [asked.get("thread") ?? "", asked.get("patient")];
  if (thread === "all" || /^team:./.test(thread)) return thread;
  if (patient) return `patient:${patient}`;
  return /^patient:./.test(thread) ? thread : "";
}

export function useThread({ patientThreads: [newest], verdict, readNews }: Chats) {
  const { isWide } = usePhoneTier();
  const router = useShellRouter();
  const asked = threadOf(useSearch());
  const openedFromList = useRef<ThreadKey>(null);

  /** Beside the list a conversation is open from the start. It stays when another patient writes. */
  const [first, setFirst] = useState<ThreadKey | "">("");
  if (!first && verdict.kind === "rows") setFirst(newest ? `patient:${newest.pid}` : "all");
  const thread = asked || (isWide ? first : "");

  // Somebody who opens a conversation, or was told of a message while one is open, wants to see what is new.
  const { notifications, isKnown } = useNotifications();
  const now = { asked, alert: isKnown ? notifications[0]?.id : null };
  const last = useRef(now);
  useEffect(() => {
    const { alert } = last.current;
    if (last.current.asked !== now.asked || (alert !== null && alert !== now.alert)) readNews();
    last.current = now;
  });

  function open(key: ThreadKey): void {
    const address = `${PATH}?${new URLSearchParams({ thread: key })}`;
    // Beside the list, going from one conversation to the next is no step that somebody wants to take back.
    if (isWide) router.replace(address);
    else {
      openedFromList.current = key;
      router.push(address);
    }
  }

  /** Shows the list again. It takes the same step as the phone's own back button, which then doesn't lead back here. */
  function close(): void {
    if (openedFromList.current === thread) window.history.back();
    else router.replace(PATH);
    openedFromList.current = null;
  }

  return { thread, open, close };
}
