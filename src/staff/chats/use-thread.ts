// The conversation that is open is in the address, so links, a reload and the back button lead to it.
import { useEffect, useRef, useState } from "react";
import { useSearch } from "wouter";
import type { Id } from "../../data/records/session.ts";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { backToList, FROM_LIST, useShellRouter } from "../../shell/routes/router.ts";
import { useNotifications, useStaff } from "../workspace/staff-context.tsx";
import type { ThreadKey } from "./threads.ts";
import type { Chats } from "./use-chats.ts";

const PATH = "/app/chats";

/**
 * The conversation that the address names, if any: `?thread=` and its key, or `?patient=` and an id. A colleague who signs in
 * where another one's session has ended may be led to a conversation with themselves, which is none.
 */
export function threadOf(search: string, viewerId: Id): ThreadKey | "" {
  const asked = new URLSearchParams(search);
  const [thread, patient] = [asked.get("thread") ?? "", asked.get("patient")];
  if (thread === `team:${viewerId}`) return "";
  if (thread === "all" || /^team:./.test(thread)) return thread;
  if (patient) return `patient:${patient}`;
  return /^patient:./.test(thread) ? thread : "";
}

export function useThread({ patientThreads: [newest], verdict, readNews }: Chats) {
  const { isWide } = usePhoneTier();
  const router = useShellRouter();
  const asked = threadOf(useSearch(), useStaff().session.clinician.id);

  /** Beside the list a conversation is open from the start. It stays when another patient writes. */
  const [first, setFirst] = useState<ThreadKey | "">("");
  const isRead = verdict.kind === "rows";
  const newestKey = newest ? `patient:${newest.pid}` : "all";
  // This device's copy may lack the newest question.
  if (!first && isRead && !verdict.cached) setFirst(newestKey);
  const thread = asked || (isWide && isRead ? first || newestKey : "");
  /** For somebody who has begun to do something there. */
  const stay = () => setFirst(first || thread);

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
    else router.push(address, FROM_LIST);
  }

  const close = () => backToList(() => router.replace(PATH));

  return { thread, asked, open, close, stay };
}
