// Stands after the newest message, and says when somebody has had time to read all that is there.
import { useEffect, useEffectEvent } from "react";
import { useInView } from "../list-window/use-in-view.ts";

const READ_MS = 2000;

type NewestSeenProps = {
  messages: { id: string }[];
  onSeen: () => void;
};

export function NewestSeen({ messages, onSeen }: NewestSeenProps) {
  const [end, isInView] = useInView<HTMLDivElement>(0);
  const tell = useEffectEvent(onSeen);
  // biome-ignore lint/correctness/useExhaustiveDependencies: new messages take their time too
  useEffect(() => {
    if (!isInView) return;
    const timer = setTimeout(tell, READ_MS);
    return () => clearTimeout(timer);
  }, [messages, isInView]);
  return <div ref={end} style={{ height: 1 }} />;
}
